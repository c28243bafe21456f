import { gs1CheckDigit } from './check-digit.ts';

interface Ean13Encoding {
  input: string;
  /** The 12 digits of the payload followed by their check digit. */
  encodedValue: string;
  /** 95 modules from left to right: "0" is light, "1" is dark. */
  modules: string;
  checksum: number;
}

const EDGE_GUARD = '101';
const CENTRE_GUARD = '01010';

/** The modules of the digits 0 to 9 in each number set of the symbology. */
const NUMBER_SETS = {
  A: ['0001101', '0011001', '0010011', '0111101', '0100011', '0110001', '0101111', '0111011', '0110111', '0001011'],
  B: ['0100111', '0110011', '0011011', '0100001', '0011101', '0111001', '0000101', '0010001', '0001001', '0010111'],
  C: ['1110010', '1100110', '1101100', '1000010', '1011100', '1001110', '1010000', '1000100', '1001000', '1110100'],
};

/** The first digit has no bars of its own: it chooses the number sets of the six digits that follow it. */
const PARITY_PATTERNS = [
  'AAAAAA',
  'AABABB',
  'AABBAB',
  'AABBBA',
  'ABAABB',
  'ABBAAB',
  'ABBBAA',
  'ABABAB',
  'ABABBA',
  'ABBABA',
];

export function calculateEan13Checksum(twelveDigits: string): number {
  if (!/^\d{12}$/.test(twelveDigits)) {
    throw new Error('EAN-13 requires exactly 12 digits to calculate its checksum.');
  }
  return gs1CheckDigit(twelveDigits);
}

export function encodeEan13(value: string): Ean13Encoding {
  const input = value.trim();
  if (!/^\d{12,13}$/.test(input)) {
    throw new Error('EAN-13 requires a numeric 12/13 digit value.');
  }
  const payload = input.slice(0, 12);
  const checksum = calculateEan13Checksum(payload);
  const encodedValue = `${payload}${checksum}`;
  if (input.length === 13 && input !== encodedValue) {
    throw new Error('EAN-13 checksum is invalid.');
  }
  return {
    input,
    encodedValue,
    modules: symbolModules(encodedValue),
    checksum,
  };
}

function symbolModules(encodedValue: string): string {
  const digits = Array.from(encodedValue, Number);
  const parity = PARITY_PATTERNS[Number(encodedValue.charAt(0))];
  const left = digits.slice(1, 7).map((digit, index) => NUMBER_SETS[parity?.[index] === 'B' ? 'B' : 'A'][digit]);
  const right = digits.slice(7).map((digit) => NUMBER_SETS.C[digit]);
  return [EDGE_GUARD, ...left, CENTRE_GUARD, ...right, EDGE_GUARD].join('');
}
