import { booleanAttribute, Component, computed, input, model } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { NzDatePickerComponent } from 'ng-zorro-antd/date-picker';
import { localDate, localNoon } from '#common/local-date';

/** A local date as YYYY-MM-DD, empty when none is chosen. It is shown and typed as DD/MM/YYYY. Put it in an `app-field`. */
@Component({
  selector: 'app-date-picker',
  imports: [FormsModule, NzDatePickerComponent],
  template: `
    <nz-date-picker
      nzFormat="dd/MM/yyyy"
      [nzPlaceHolder]="placeholder()"
      [nzAllowClear]="clearable()"
      [nzDisabled]="disabled()"
      [ngModel]="date()"
      (ngModelChange)="choose($event)"
    />
  `,
  styles: ':host { display: block; min-width: 0; } nz-date-picker { width: 100%; vertical-align: top; }',
  // Enter takes the typed date only when the key comes up, so it must not submit a form on its way down.
  host: { '(keydown.enter)': '$event.preventDefault()' },
})
export class DatePicker {
  readonly value = model('');
  readonly placeholder = input('DD/MM/YYYY');
  readonly clearable = input(false, { transform: booleanAttribute });
  readonly disabled = input(false, { transform: booleanAttribute });

  protected readonly date = computed(() => (this.value() ? new Date(localNoon(this.value())) : null));

  protected choose(date: Date | null): void {
    this.value.set(date ? localDate(date) : '');
  }
}
