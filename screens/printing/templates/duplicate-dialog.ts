import { Component, computed, input, linkedSignal, output, signal } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';

export interface CopyNames {
  name: string;
  code: string;
}

/** Asks for the name of a template's copy. A label, which is known by its suggested code, needs a code as well. */
@Component({
  selector: 'app-duplicate-dialog',
  imports: [UI_KIT],
  templateUrl: './duplicate-dialog.html',
})
export class DuplicateDialog {
  readonly suggestedName = input.required<string>();
  readonly suggestedCode = input<string>();
  readonly error = input.required<string>();
  readonly busy = input.required<boolean>();
  readonly confirmed = output<CopyNames>();
  readonly closed = output();

  protected readonly name = linkedSignal(this.suggestedName);
  protected readonly code = linkedSignal(() => this.suggestedCode() ?? '');
  protected readonly isLabel = computed(() => this.suggestedCode() !== undefined);
  protected readonly isComplete = computed(() => this.name().trim() && (this.code().trim() || !this.isLabel()));
  /** An error of the page from before the dialog opened is not this dialog's. */
  protected readonly wasSubmitted = signal(false);

  protected submit(): void {
    if (this.isComplete()) {
      this.wasSubmitted.set(true);
      this.confirmed.emit({ name: this.name().trim(), code: this.code().trim() });
    }
  }
}
