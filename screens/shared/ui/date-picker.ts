import { booleanAttribute, Component, computed, ElementRef, inject, input, linkedSignal, model } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { NzDatePickerComponent } from 'ng-zorro-antd/date-picker';
import { localDate, localNoon } from '#common/local-date';
import { refuseSavingWhile } from './refuse-saving';
import { readTypedDate } from './typed-date';

/**
 * A local date as YYYY-MM-DD, empty when none is chosen. It is shown as DD/MM/YYYY and typed as people write dates. Put
 * it in an `app-field`. A text that is no date stays, marked, and no button saves anything until it is mended.
 */
@Component({
  selector: 'app-date-picker',
  imports: [FormsModule, NzDatePickerComponent],
  template: `
    <nz-date-picker
      nzFormat="dd/MM/yyyy"
      [nzPlaceHolder]="placeholder()"
      [nzAllowClear]="clearable()"
      [nzDisabled]="disabled()"
      [nzStatus]="unreadable() ? 'error' : ''"
      [ngModel]="date()"
      (ngModelChange)="choose($event)"
    />
    @if (unreadable()) {
      <small class="om-text-danger" role="alert">Enter a date as DD/MM/YYYY.</small>
    }
  `,
  styles: ':host { display: block; min-width: 0; } nz-date-picker { width: 100%; vertical-align: top; }',
  host: {
    '[attr.data-unreadable]': "unreadable() ? '' : null",
    '(input)': 'typed = true',
    '(focusout)': 'readText()',
    // The kit takes Enter only when the key comes up, so it must not submit a form on its way down.
    '(keydown.enter)': '$event.preventDefault(); readText()',
  },
})
export class DatePicker {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly value = model('');
  readonly placeholder = input('DD/MM/YYYY');
  readonly clearable = input(false, { transform: booleanAttribute });
  readonly disabled = input(false, { transform: booleanAttribute });

  protected readonly date = computed(() => (this.value() ? new Date(localNoon(this.value())) : null));
  protected readonly unreadable = linkedSignal({ source: this.value, computation: () => false });
  protected typed = false;

  constructor() {
    refuseSavingWhile(this.unreadable);
  }

  protected choose(date: Date | null): void {
    this.value.set(date ? localDate(date) : '');
  }

  /** The kit itself drops every text but a full DD/MM/YYYY. */
  protected readText(): void {
    const field = this.host.querySelector('input');
    if (!field || !(this.typed || this.unreadable())) {
      return;
    }
    const date = this.clearable() && !field.value.trim() ? '' : readTypedDate(field.value);
    if (date !== undefined) {
      this.value.set(date);
      field.value = date.split('-').reverse().join('/');
    }
    this.unreadable.set(date === undefined);
    // Otherwise the kit would put the earlier date back.
    field.dispatchEvent(new Event('input', { bubbles: true }));
    this.typed = false;
  }
}
