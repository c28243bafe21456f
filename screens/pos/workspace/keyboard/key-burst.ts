import { KeyRun } from '#common/barcodes/key-run';

/** Held characters that came as fast as a scanner sends them. With an Enter behind them they are one scan. */
export class KeyBurst {
  private readonly run: KeyRun;
  private text = '';
  private isScan = false;
  private isTyped = false;

  constructor(startedAt: number) {
    this.run = new KeyRun(startedAt);
  }

  get deadline(): number {
    return this.run.deadline;
  }

  add(character: string): void {
    this.run.addCharacter();
    this.text += character;
  }

  /** Answers the barcode. A burst whose first characters have had their turn already goes on as typed text. */
  endAsScan(): string | null {
    this.isScan = this.run.isLongEnoughForScan && !this.isTyped;
    return this.isScan ? this.text : null;
  }

  /** To be asked when a character's turn comes. */
  typesSingly(): boolean {
    this.isTyped = !this.isScan;
    return this.isTyped;
  }
}
