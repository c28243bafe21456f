export const SCAN_NOT_TAKEN = 'The scan was not taken. Finish this step first, then scan again.';

const SHORTEST_SCAN = 8;
/** A slow scanner keeps this pace. Fingers reach it for two or three keys, never for eight. */
const PACE_MS = 35;
const ALLOWANCE_MS = 40;

/** Characters that follow each other as fast as a scanner sends them. */
export class KeyRun {
  private readonly startedAt: number;
  private length = 0;

  constructor(startedAt: number) {
    this.startedAt = startedAt;
  }

  /** A key that comes later is no part of the run. */
  get deadline(): number {
    return this.startedAt + ALLOWANCE_MS + this.length * PACE_MS;
  }

  get isLongEnoughForScan(): boolean {
    return this.length >= SHORTEST_SCAN;
  }

  addCharacter(): void {
    this.length++;
  }
}

/** Some scanners press Enter twice. After a scan that was refused, the second one belongs to it and confirms nothing. */
export class RefusedScan {
  private endsAt = 0;

  /** At the Enter that was refused. */
  begin(time: number): void {
    this.endsAt = time + PACE_MS + ALLOWANCE_MS;
  }

  /** To be asked of every key that follows. */
  includes(key: string, time: number): boolean {
    if (key === 'Enter' && time <= this.endsAt) {
      this.begin(time);
      return true;
    }
    this.endsAt = 0;
    return false;
  }
}
