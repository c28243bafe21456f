import {
  booleanAttribute,
  Component,
  computed,
  effect,
  type ElementRef,
  input,
  linkedSignal,
  model,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { clamp } from '#common/plain-values';
import { injectAfterRender } from './focus';
import { Icon } from './icon';
import { refuseSavingWhile } from './refuse-saving';
import type { Tag, TagSuggestion } from './tags';

let fieldCount = 0;

/**
 * Chosen values as tags, followed by an input in which Enter, comma and Tab add one more. No button saves anything while
 * a typed value is not added.
 */
@Component({
  selector: 'app-tag-field',
  imports: [Icon],
  templateUrl: './tag-field.html',
  styleUrl: './tag-field.css',
})
export class TagField {
  readonly label = input.required<string>();
  readonly placeholder = input.required<string>();
  readonly tags = input.required<readonly Tag[]>();
  readonly suggestions = input.required<readonly TagSuggestion[]>();
  /** The last line of the suggestion list. */
  readonly hint = input<string>();
  /** The first line of the list while it suggests no existing value. */
  readonly noMatchesText = input('');
  readonly disabled = input(false);
  /** Shows a spinner beside the input. */
  readonly busy = input(false);
  /** The list stays open after a typed value was added. */
  readonly staysOpen = input(false, { transform: booleanAttribute });
  /** Tab adds the typed text and moves on, where it would otherwise keep the focus. */
  readonly leavesOnTab = input(false, { transform: booleanAttribute });
  readonly leavesOnEscape = input(false, { transform: booleanAttribute });
  readonly text = model('');

  readonly entered = output<string>();
  /** Backspace in the empty input. */
  readonly backedUp = output();

  protected readonly id = `tag-field-${++fieldCount}`;
  protected readonly open = signal(false);
  protected readonly leftText = signal('');
  /** The suggestion that the arrow keys have reached. None at first, so Enter takes the typed text. */
  protected readonly active = linkedSignal({ source: this.text, computation: () => -1 });
  protected readonly hasMatches = computed(() => this.suggestions().some(({ isNew }) => !isNew));
  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');
  private readonly afterRender = injectAfterRender();
  private resumesFocus = false;

  constructor() {
    refuseSavingWhile(() => this.busy() || this.text().trim() !== '');
    // Disabling an input takes its focus away; whoever was typing here wants to go on afterwards.
    effect(() => {
      if (this.disabled()) {
        this.resumesFocus = document.activeElement === this.field().nativeElement;
      } else if (this.resumesFocus) {
        this.resumesFocus = false;
        this.afterRender(() => this.resume());
      }
    });
  }

  protected onFocus(): void {
    this.leftText.set('');
    this.open.set(true);
  }

  protected onBlur(): void {
    this.leftText.set(this.text().trim());
    this.open.set(false);
  }

  protected onInput(text: string): void {
    this.text.set(text);
    this.open.set(true);
  }

  protected onKeydown(event: KeyboardEvent): void {
    const text = this.text().replace(/,+$/, '').trim();
    const reached = this.open() ? this.suggestions()[this.active()] : undefined;
    if (event.key === 'Escape') {
      this.dismiss(event);
    } else if (event.key === 'ArrowDown' || event.key === 'ArrowUp') {
      event.preventDefault();
      this.moveActive(event.key === 'ArrowDown' ? 1 : -1);
    } else if (event.key === 'Enter' && reached) {
      event.preventDefault();
      this.choose(reached);
    } else if (event.key === 'Backspace' && !text && !event.repeat) {
      this.backedUp.emit();
    } else if (event.key === 'Enter' || event.key === ',' || (event.key === 'Tab' && text)) {
      if (event.key !== 'Tab' || !this.leavesOnTab()) {
        event.preventDefault();
      }
      this.enter(text);
    }
  }

  protected choose(suggestion: TagSuggestion): void {
    suggestion.choose();
    this.active.set(-1);
    this.clearText();
  }

  /** A press on a tag or a suggestion leaves the focus in the input. */
  protected keepFocus(event: MouseEvent): void {
    const field = this.field().nativeElement;
    if (event.target !== field) {
      event.preventDefault();
      field.focus();
    }
  }

  private moveActive(step: 1 | -1): void {
    this.open.set(true);
    this.active.update((index) => clamp(index + step, -1, this.suggestions().length - 1));
  }

  private enter(text: string): void {
    if (text) {
      this.entered.emit(text);
      this.clearText();
      this.open.set(this.staysOpen());
    }
  }

  /** With nothing to close here, Escape belongs to the dialog around the field. */
  private dismiss(event: KeyboardEvent): void {
    if (this.open() || this.text()) {
      event.preventDefault();
    }
    this.clearText();
    this.open.set(false);
    if (this.leavesOnEscape()) {
      this.field().nativeElement.blur();
    }
  }

  private resume(): void {
    if (document.activeElement === document.body) {
      this.field().nativeElement.focus();
      this.open.set(this.staysOpen());
    }
  }

  /** Written directly too: a text typed and cleared between two renders would look unchanged to a binding. */
  private clearText(): void {
    this.text.set('');
    this.field().nativeElement.value = '';
  }
}
