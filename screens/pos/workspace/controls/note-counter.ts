import { Component, ElementRef, input, output, viewChildren } from '@angular/core';
import { MoneyPipe } from '#screens/shared/format/pipes';
import { focusAndSelect, injectAfterRender } from '#screens/shared/ui/focus';
import type { NoteCount } from './note-count';
import { TypedText } from './typed-text';

/** One field for each note, and one for the coins. */
@Component({
  selector: 'app-note-counter',
  imports: [MoneyPipe, TypedText],
  templateUrl: './note-counter.html',
  styleUrl: './note-counter.css',
})
export class NoteCounter {
  private readonly fields = viewChildren<ElementRef<HTMLInputElement>>('field');
  private readonly afterRender = injectAfterRender();

  readonly count = input.required<NoteCount>();
  /** Enter was pressed in the last field. */
  readonly finished = output();

  /** The coins field has no note value. */
  protected pressKey(event: KeyboardEvent, position: number, noteValue?: number): void {
    if (event.key === 'Enter') {
      event.preventDefault();
      this.moveDenominationFocus(Math.max(0, position + (event.shiftKey ? -1 : 1)));
    } else if (event.key === 'ArrowUp' || event.key === 'ArrowDown') {
      event.preventDefault();
      this.step(event.key === 'ArrowUp' ? 1 : -1, noteValue);
      this.afterRender(() => queueMicrotask(() => this.moveDenominationFocus(position)));
    }
  }

  private step(step: 1 | -1, noteValue?: number): void {
    if (noteValue) {
      this.count().stepCount(noteValue, step);
    } else {
      this.count().stepCoins(step);
    }
  }

  private moveDenominationFocus(position: number): void {
    const field = this.fields()[position];
    if (field) {
      focusAndSelect(field.nativeElement);
    } else {
      this.finished.emit();
    }
  }
}
