import {
  booleanAttribute,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  model,
  output,
  viewChild,
} from '@angular/core';
import { FormsModule } from '@angular/forms';
import { type NzFilterOptionType, NzSelectComponent } from 'ng-zorro-antd/select';
import { hasWordsFrom } from '../format/names';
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
      (ngModelChange)="value.set($event)"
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
  /** Enter and Tab take the first one that is listed. */
  protected readonly isMeant: NzFilterOptionType = (text, { nzLabel }) => hasWordsFrom(String(nzLabel), text);
  private readonly kit = viewChild.required(NzSelectComponent);

  constructor() {
    // Before the kit, which closes the list at Tab and drops what was typed.
    inject<ElementRef<HTMLElement>>(ElementRef).nativeElement.addEventListener(
      'keydown',
      (event) => this.takeTyped(event),
      { capture: true },
    );
  }

  /** Tab takes the option that was typed for, as in a native list. */
  private takeTyped({ key, target }: KeyboardEvent): void {
    const kit = this.kit();
    if (key === 'Tab' && kit.nzOpen && kit.activatedValue && target instanceof HTMLInputElement && target.value) {
      kit.onItemClick(kit.activatedValue);
    }
  }
}
