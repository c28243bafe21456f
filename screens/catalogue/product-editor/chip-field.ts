import { Component, type ElementRef, input, signal, viewChild } from '@angular/core';
import { injectAfterRender } from '#screens/shared/ui/focus';
import { UI_KIT } from '#screens/shared/ui-kit';
import type { VariantChoice } from '../shared/variant-choices';
import type { ChipSource } from './chip-source';

/** Several values as chips, followed by an input that suggests or adds the next. */
@Component({
  selector: 'app-chip-field',
  imports: [UI_KIT],
  templateUrl: './chip-field.html',
  styleUrl: './chip-field.css',
})
export class ChipField {
  readonly source = input.required<ChipSource>();

  protected readonly open = signal(false);

  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');
  private readonly afterRender = injectAfterRender();

  protected onInput(text: string): void {
    this.source().text.set(text);
    this.open.set(true);
  }

  protected onKeydown(event: KeyboardEvent): void {
    const text = this.source().text();
    const last = this.source().chosen().at(-1);
    if (event.key === ',' || event.key === 'Enter' || (event.key === 'Tab' && text.trim())) {
      event.preventDefault();
      void this.commit();
    } else if (event.key === 'Backspace' && !text && last) {
      this.source().remove(last);
    } else if (event.key === 'Escape') {
      this.open.set(false);
    }
  }

  /** A press anywhere in the field or its panel leaves the focus in the input. */
  protected keepFocus(event: MouseEvent): void {
    if (event.target !== this.field().nativeElement) {
      event.preventDefault();
      this.field().nativeElement.focus();
    }
  }

  protected choose(choice: VariantChoice): void {
    this.source().choose(choice);
    this.showText();
  }

  protected async commit(): Promise<void> {
    await this.source().commit();
    this.showText();
    // A creation disables the input, which can take the focus again only once that is undone on screen.
    this.afterRender(() => this.field().nativeElement.focus());
  }

  /** Written directly: a text typed and cleared between two renders would look unchanged to a binding. */
  private showText(): void {
    this.field().nativeElement.value = this.source().text();
  }
}
