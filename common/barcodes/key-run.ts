export const SCAN_NOT_TAKEN = 'The scan was not taken. Finish this step first, then scan again.';

const SHORTEST_SCAN = 8;
const SHORTEST_CODE = 6;
/** A slow scanner keeps this pace. Fingers reach it for two or three keys, never for eight. */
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

  /** Fingers don't keep the pace for so long, but a PIN or a name may be no longer. */
  get isCode(): boolean {
    return this.text.length >= SHORTEST_CODE;
  }

  get isLongEnoughForScan(): boolean {
    return this.text.length >= SHORTEST_SCAN;
  }

  add(character: string): void {
    this.text += character;
  }
}

const COMMAND_KEYS = /^(Enter|Delete|F\d+)$/;

/** The others are commands of the till while its scan field is empty. */
export function mayBeginScan(character: string): boolean {
  return !' +-'.includes(character);
}

/**
 * Tells the commands that a code holds from those of fingers. Some scanners press Enter twice, and the code that a
 * customer brings may hold any key. Of the commands that come at a scanner's pace, only the first and the end of a scan
 * count.
 */
export class CommandPace {
  private deadline = 0;
  private hasCommand = false;
  /** Those since the last other key. */
  private characters = 0;

  /**
   * To be asked of every key. True for a command that no finger has pressed. Fingers that are as fast roll over two keys;
   * a scanner lets go of the first.
   */
  isOfScanner(key: string, time: number, rollsOver = false): boolean {
    if (rollsOver || time > this.deadline) {
      this.hasCommand = false;
      this.characters = 0;
    }
    this.deadline = time + ALLOWANCE_MS;
    const isCharacter = key.length === 1;
    if (isCharacter && (this.characters > 0 || mayBeginScan(key))) {
      this.characters += 1;
      return false;
    }
    const endsScan = key === 'Enter' && this.characters >= SHORTEST_SCAN;
    this.characters = 0;
    if (!isCharacter && !COMMAND_KEYS.test(key)) {
      return false;
    }
    const isOfScanner = this.hasCommand && !endsScan;
    this.hasCommand = true;
    return isOfScanner;
  }
}
