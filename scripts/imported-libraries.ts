const PE_HEADER_POINTER = 0x3c;
const PE_SIGNATURE = 'PE\0\0';
const MACHINE_X64 = 0x8664;
const IMPORT_TABLE_ENTRY = 120;
const SECTION_BYTES = 40;
const IMPORT_BYTES = 20;

/** The libraries without which Windows will not load a binary. Null for a file that is no 64-bit Intel binary of Windows. */
export function importedLibraries(binary: Buffer): string[] | null {
  const header = binary.toString('latin1', 0, 2) === 'MZ' ? binary.readUInt32LE(PE_HEADER_POINTER) : 0;
  if (
    binary.toString('latin1', header, header + 4) !== PE_SIGNATURE ||
    binary.readUInt16LE(header + 4) !== MACHINE_X64
  ) {
    return null;
  }
  const optionalHeader = header + 24;
  const firstSection = optionalHeader + binary.readUInt16LE(header + 20);
  const sections = Array.from({ length: binary.readUInt16LE(header + 6) }, (_, index) => {
    const section = firstSection + index * SECTION_BYTES;
    return { address: binary.readUInt32LE(section + 12), offset: binary.readUInt32LE(section + 20) };
  });

  /** The tables name places in the loaded image, not in the file. */
  const offsetOf = (address: number) => {
    const section = sections.findLast((candidate) => candidate.address <= address);
    return section ? address - section.address + section.offset : address;
  };

  const tableAddress = binary.readUInt32LE(optionalHeader + IMPORT_TABLE_ENTRY);
  const names: string[] = [];
  for (let entry = offsetOf(tableAddress); tableAddress && binary.readUInt32LE(entry + 12); entry += IMPORT_BYTES) {
    const name = offsetOf(binary.readUInt32LE(entry + 12));
    names.push(binary.toString('latin1', name, binary.indexOf(0, name)).toLowerCase());
  }
  return names;
}
