import { Component, type ElementRef, input, viewChild } from '@angular/core';
import { focusAndSelect } from '#screens/shared/ui/focus';
import { UI_KIT } from '#screens/shared/ui-kit';

/**
 * A field for one scan after another. The text is selected on Enter, so the next scan replaces it whether or not an
 * answer has come, and it is emptied only when it was accepted and nothing has been typed since.
 */
@Component({
  selector: 'app-scan-field',
  imports: [UI_KIT],
  template: `
    <app-field [label]="label()" [error]="error()">
      <div class="om-input-group om-input--lg">
        <app-icon name="upc-scan" /><input
          #field
          appAutofocus
          class="om-code"
          inputmode="numeric"
          data-takes-scans="anywhere"
          autocomplete="off"
          (input)="edits = edits + 1"
          (keydown.enter)="submit($event)"
          (scan)="submit($event)"
        />
      </div>
    </app-field>
  `,
  styles: 'input { font-size: var(--om-text-xl); }',
})
export class ScanField {
  readonly label = input.required<string>();
  readonly error = input<string>();
  /** Takes the text of a scan and answers whether it was accepted. */
  readonly accept = input.required<(text: string) => boolean | Promise<boolean>>();

  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');
  protected edits = 0;
  private editsBeingTaken: number | null = null;

  focus(): void {
    focusAndSelect(this.field().nativeElement);
  }

  protected async submit(event: Event): Promise<void> {
    event.preventDefault();
    const field = this.field().nativeElement;
    const editsAtEnter = this.edits;
    // Some scanners press Enter twice.
    if (editsAtEnter === this.editsBeingTaken) {
      return;
    }
    this.editsBeingTaken = editsAtEnter;
    field.select();
    const accepted = await this.accept()(field.value);
    if (this.editsBeingTaken === editsAtEnter) {
      this.editsBeingTaken = null;
    }
    if (accepted && this.edits === editsAtEnter) {
      field.value = '';
    }
  }
}
