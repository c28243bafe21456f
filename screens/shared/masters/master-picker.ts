import {
  booleanAttribute,
  Component,
  computed,
  effect,
  type ElementRef,
  input,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import type { Master, MasterType } from '#common/catalogue/master';
import { Timer } from '../state/timer';
import { refuseSavingWhile } from '../ui/refuse-saving';
import { focusNextControl, injectAfterRender, keepsFocus } from '../ui/focus';
import { UI_KIT } from '../ui-kit';
import { MasterPickerStore } from './master-picker-store';
import { DEFAULT_SWATCH } from './master-type-definitions';

const CLOSE_DELAY_MS = 160;

let pickerCount = 0;

type PickedMaster = Pick<Master, 'id' | 'name'> & Partial<Pick<Master, 'colorHex'>>;

/**
 * Chooses one master of a type by typing, and creates a missing one on the spot. No button saves anything while a typed
 * name is not chosen.
 */
@Component({
  selector: 'app-master-picker',
  imports: [UI_KIT],
  templateUrl: './master-picker.html',
  styleUrl: './master-picker.css',
})
export class MasterPicker {
  readonly masterType = input.required<MasterType>();
  readonly label = input<string | null>();
  readonly value = input<PickedMaster | null>();
  readonly placeholder = input<string | null>();
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly required = input(false, { transform: booleanAttribute });
  readonly invalid = input(false);
  readonly valueChange = output<Master | null>();

  protected readonly id = `master-picker-${++pickerCount}`;
  protected readonly defaultSwatch = DEFAULT_SWATCH;
  protected readonly store = new MasterPickerStore({
    masterType: this.masterType,
    chosenId: () => this.value()?.id,
    chosen: (master) => this.valueChange.emit(master),
  });
  protected readonly open = signal(false);
  protected readonly panelShown = computed(() => this.open() && !this.disabled());
  protected readonly sections = computed(() => {
    const { singularLabel, pluralLabel } = this.store.definition();
    const recent = this.store.recentItems();
    const title = this.store.text().trim() ? 'Matching results' : `All ${pluralLabel.toLowerCase()}`;
    return [
      { title: 'Recent', icon: 'clock-history', note: 'Recently used', offset: 0, masters: recent },
      { title, icon: '', note: `${singularLabel} Master`, offset: recent.length, masters: this.store.matchingItems() },
    ].filter((section) => section.masters.length > 0);
  });

  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');
  private readonly panel = viewChild<ElementRef<HTMLElement>>('panel');
  private readonly closeTimer = new Timer();
  private readonly afterRender = injectAfterRender();

  constructor() {
    refuseSavingWhile(() => this.store.creating.active() || this.store.cleanText() !== '');
    effect(() => {
      this.masterType();
      untracked(() => void this.store.refresh());
    });
  }

  focus(): void {
    this.field().nativeElement.focus();
  }

  protected onFocus(): void {
    this.closeTimer.cancel();
    this.open.set(true);
    void this.store.refresh();
  }

  protected async onBlur(): Promise<void> {
    this.closeTimer.after(CLOSE_DELAY_MS, () => this.open.set(false));
    const field = this.field().nativeElement;
    await this.store.chooseExactMatch();
    field.value = this.store.text();
  }

  protected onInput(text: string): void {
    this.open.set(true);
    this.store.type(text);
  }

  protected onKeydown(event: KeyboardEvent): void {
    const isHeldBackspace = event.key === 'Backspace' && event.repeat;
    if (!isHeldBackspace && this.takeKey(event.key)) {
      event.preventDefault();
    }
  }

  /** A press anywhere in the field or the panel leaves the focus in the input. */
  protected keepFocus(event: MouseEvent): void {
    if (event.target !== this.field().nativeElement) {
      event.preventDefault();
      this.focus();
    }
  }

  protected choose(master: Master): void {
    this.store.choose(master);
    this.showText();
    this.open.set(false);
  }

  protected async commit(afterwards: 'STAY' | 'MOVE_ON'): Promise<void> {
    if (!(await this.store.commitText())) {
      return;
    }
    this.showText();
    // A creation disables the input, which can take the focus again only once that is undone on screen.
    this.afterRender(() => {
      const field = this.field().nativeElement;
      if (!keepsFocus(field)) {
        return;
      }
      field.focus();
      this.closePanel();
      if (afterwards === 'MOVE_ON') {
        focusNextControl(field);
      }
    });
  }

  /** Answers whether the key's own action is to be held back. */
  private takeKey(key: string): boolean {
    switch (key) {
      case 'ArrowDown':
      case 'ArrowUp':
        this.moveActive(key === 'ArrowDown' ? 1 : -1);
        return true;
      case 'Escape':
        return this.closePanel();
      case ',':
        void this.commit('MOVE_ON');
        return true;
      case 'Enter':
        // A second Enter must not replace the choice just made.
        if (this.open()) {
          this.takeActive('STAY');
        }
        return true;
      case 'Tab':
        return this.takeTab();
      case 'Backspace':
        if (!this.store.text() && this.value()) {
          this.valueChange.emit(null);
        }
        return false;
      default:
        return false;
    }
  }

  private takeTab(): boolean {
    const creates = this.store.creationActive();
    if (this.store.text().trim() && (creates || this.store.activeMaster())) {
      this.takeActive('MOVE_ON');
    }
    return creates;
  }

  private takeActive(afterCreating: 'STAY' | 'MOVE_ON'): void {
    const master = this.store.activeMaster();
    if (master) {
      this.choose(master);
    } else {
      void this.commit(afterCreating);
    }
  }

  private moveActive(step: 1 | -1): void {
    this.open.set(true);
    this.store.moveActive(step);
    this.afterRender(() => {
      this.panel()?.nativeElement.querySelector('[aria-selected="true"]')?.scrollIntoView({ block: 'nearest' });
    });
  }

  /** Answers whether it was open; otherwise Escape belongs to the dialog around the picker. */
  private closePanel(): boolean {
    const wasOpen = this.open();
    this.open.set(false);
    this.store.activeIndex.set(0);
    return wasOpen;
  }

  /** Written directly: a text typed and cleared between two renders would look unchanged to a binding. */
  private showText(): void {
    this.field().nativeElement.value = this.store.text();
  }
}
