import {
  booleanAttribute,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  model,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { FormsModule } from '@angular/forms';
import { type NzFilterOptionType, NzSelectComponent } from 'ng-zorro-antd/select';
import { containsText, hasWordsFrom } from '../format/names';
import type { Option } from './option';

/** A drop-down for long lists, narrowed by typing. Put it in an `app-field`; a short list is a native select. */
@Component({
  selector: 'app-select',
  imports: [FormsModule, NzSelectComponent],
  template: `
    <nz-select
      nzShowSearch
      nzNotFoundContent="No matches found"
      [nzOptions]="kitOptions()"
      [nzFilterOption]="isMeant"
      [nzPlaceHolder]="placeholder()"
      [nzAllowClear]="clearable()"
      [nzDisabled]="disabled()"
      [ngModel]="value()"
      (ngModelChange)="choose($event)"
      (nzOnSearch)="searched.emit($event)"
    />
  `,
  styles: ':host { display: block; min-width: 0; } nz-select { width: 100%; vertical-align: top; }',
})
export class SearchSelect<Value> {
  readonly options = input.required<readonly Option<Value>[]>();
  readonly value = model<Value | null>(null);
  readonly placeholder = input('Select');
  readonly clearable = input(false, { transform: booleanAttribute });
  readonly disabled = input(false, { transform: booleanAttribute });

  /** The typed text. A list that holds only the first of many fetches more by it. */
  readonly searched = output<string>();

  protected readonly kitOptions = computed(() =>
    this.options().map(({ value, label, note, disabled }) => ({
      value,
      disabled,
      label: note === undefined ? label : `${label} · ${note}`,
    })),
  );
  private readonly typed = signal('');
  /** Enter takes the first one that is listed, so "om" lists no "Bombay". But "ganesh" is in "Shreeganesh". */
  private readonly matches = computed(() => {
    const beginsWord = this.kitOptions().some(({ label }) => hasWordsFrom(label, this.typed()));
    return beginsWord ? hasWordsFrom : containsText;
  });
  protected readonly isMeant: NzFilterOptionType = (text, { nzLabel }) => this.matches()(String(nzLabel), text);
  private readonly kit = viewChild.required(NzSelectComponent);

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // Both come before the kit, which narrows its list at once, and at Tab closes it and drops what was typed.
    host.addEventListener('input', ({ target }) => this.typed.set((target as HTMLInputElement).value), {
      capture: true,
    });
    host.addEventListener('keydown', (event) => this.takeTyped(event), { capture: true });
  }

  /** A click on an option takes the focus from the field, and what is typed next would go nowhere. */
  protected choose(value: Value | null): void {
    this.value.set(value);
    this.kit().focus();
  }

  /** Tab takes the option that was typed for, as in a native list: "raj" is not "Maharaj". */
  private takeTyped({ key, target }: KeyboardEvent): void {
    const kit = this.kit();
    const isTyped = target instanceof HTMLInputElement && target.value && this.matches() === hasWordsFrom;
    if (key === 'Tab' && kit.nzOpen && kit.activatedValue && isTyped) {
      kit.onItemClick(kit.activatedValue);
    }
  }
}
