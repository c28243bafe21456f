/** One row of a spreadsheet's text export. */
export interface TextRecord {
  lineNumber: number;
  text: string;
  separator: string;
  fields: string[];
}

/** A field is quoted only when the quotes enclose all of it, so the inch mark in `Belt 32"` is a mere character. */
function fieldPattern(separator: string): RegExp {
  return new RegExp(` *"((?:[^"]|"")*)" *(?=[${separator}\\n]|$)|[^${separator}\\n]*`, 'y');
}

const FIELD_PATTERNS = { ',': fieldPattern(','), '\t': fieldPattern('\t') };

/** A line that holds a tab is split at tabs, any other at commas. A quoted field may run over several lines. */
export function readRecords(content: string): TextRecord[] {
  const text = `${content.replace(/\r\n?/g, '\n')}\n`;
  const records: TextRecord[] = [];
  for (let start = 0, lineNumber = 1; start < text.length;) {
    const separator = text.slice(start, text.indexOf('\n', start)).includes('\t') ? '\t' : ',';
    const { fields, end } = readFields(text, start, FIELD_PATTERNS[separator]);
    const recordText = text.slice(start, end);
    records.push({ lineNumber, text: recordText.trim(), separator, fields });
    lineNumber += recordText.split('\n').length;
    start = end + 1;
  }
  return records;
}

function readFields(text: string, start: number, pattern: RegExp): { fields: string[]; end: number } {
  const fields: string[] = [];
  let end = start - 1;
  do {
    pattern.lastIndex = end + 1;
    const [plain = '', quoted] = pattern.exec(text) ?? [];
    fields.push((quoted?.replaceAll('""', '"').replaceAll('\n', ' ') ?? plain).trim());
    end += 1 + plain.length;
  } while (text[end] !== '\n');
  return { fields, end };
}
