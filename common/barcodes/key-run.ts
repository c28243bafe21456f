export const SCAN_NOT_TAKEN = 'The scan was not taken. Finish this step first, then scan again.';

/** Makers' tags hold no shorter codes. A PIN has fewer digits. */
const SHORTEST_SCAN = 6;
/** A slow scanner keeps this pace. Fingers reach it for two or three keys, never for six. */
const PACE_MS = 35;
const ALLOWANCE_MS = 40;

/** How long a scanner may halt in the middle of a code, a wireless one above all. */
const HALT_MS = 250;

/** Characters that follow each other as fast as a scanner sends them. It may halt in between. */
export class KeyRun {
  /** Of the part since the latest halt. */
  private startedAt: number;
  private partStart = 0;
  private latestAt: number;

  /** What the characters spell. */
  text = '';
  /** They came as no finger types. */
  isScan = false;

  constructor(startedAt: number) {
    this.startedAt = startedAt;
    this.latestAt = startedAt;
  }

  /** A key that comes later is no part of the run, unless the scanner has halted. */
  get deadline(): number {
    return this.startedAt + ALLOWANCE_MS + this.partLength * PACE_MS;
  }

  /** How long the next key may be on its way. */
  get patience(): number {
    return this.isScan || this.mayHalt ? HALT_MS : this.deadline - this.latestAt;
  }

  mayHaveHaltedUntil(time: number): boolean {
    return this.mayHalt && time <= this.latestAt + HALT_MS;
  }

  /** The next character is on its way. A click at that moment must not cut the code in two. */
  isUnderWay(time: number): boolean {
    return this.mayHalt && time <= this.latestAt + PACE_MS;
  }

  add(character: string, time: number): void {
    if (time > this.deadline) {
      this.startedAt = time;
      this.partStart = this.text.length;
    }
    this.text += character;
    this.latestAt = time;
    // Behind a halt no allowance is made.
    const isAtPace = this.partStart === 0 || this.isExact;
    this.isScan ||= isAtPace && this.text.trimEnd().length >= SHORTEST_SCAN;
  }

  /** A single key is a finger's, such as the quantity before a scan. */
  private get mayHalt(): boolean {
    return this.partLength > 1 && this.isExact;
  }

  /** Two or three keys roll off fast fingers within the allowance, but not at a scanner's own pace. */
  private get isExact(): boolean {
    return this.latestAt - this.startedAt <= (this.partLength - 1) * PACE_MS;
  }

  private get partLength(): number {
    return this.text.length - this.partStart;
  }
}

/** The others are commands of the till while its scan field is empty. */
export function mayBeginScan(character: string): boolean {
  return !' +-'.includes(character);
}
