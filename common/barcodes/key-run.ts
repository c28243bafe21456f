export const SCAN_NOT_TAKEN = 'The scan was not taken. Finish this step first, then scan again.';

/** Makers' tags hold no shorter codes. A PIN has fewer digits. */
const SHORTEST_SCAN = 6;
/** A slow scanner keeps this pace. Fingers reach it for two or three keys, never for six. */
const PACE_MS = 35;
const ALLOWANCE_MS = 40;

/** Characters that follow each other as fast as a scanner sends them. */
export class KeyRun {
  private readonly startedAt: number;

  /** What the characters spell. */
  text = '';

  constructor(startedAt: number) {
    this.startedAt = startedAt;
  }

  /** A key that comes later is no part of the run. */
  get deadline(): number {
    return this.startedAt + ALLOWANCE_MS + this.text.length * PACE_MS;
  }

  /** Two keys roll off fast fingers within the allowance, but not at a scanner's pace. */
  mayHaltAt(time: number): boolean {
    return this.text.length > 1 && time - this.startedAt <= (this.text.length - 1) * PACE_MS;
  }

  /** Space may be the command that follows a typed amount. */
  get isLongEnoughForScan(): boolean {
    return this.text.trimEnd().length >= SHORTEST_SCAN;
  }

  add(character: string): void {
    this.text += character;
  }
}

/** The others are commands of the till while its scan field is empty. */
export function mayBeginScan(character: string): boolean {
  return !' +-'.includes(character);
}
