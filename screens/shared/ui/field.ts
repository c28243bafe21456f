import { afterEveryRender, booleanAttribute, Component, ElementRef, inject, input, viewChild } from '@angular/core';

let fieldCount = 0;

/** A label, a control and its hint or error. The first control inside is tied to all three. */
@Component({
  selector: 'app-field',
  template: `
    <label #caption class="om-label" [class.om-label--required]="required()" [for]="id">{{ label() }}</label>
    <ng-content />
    @if (error()) {
      <small class="om-text-danger" role="alert" [id]="noteId">{{ error() }}</small>
    } @else if (hint()) {
      <small class="om-muted" [id]="noteId">{{ hint() }}</small>
    }
  `,
  styles: ':host { display: flex; flex-direction: column; gap: var(--om-space-1); min-width: 0; }',
})
export class Field {
  readonly label = input.required<string>();
  readonly hint = input<string | null>();
  readonly error = input<string | null>();
  /** Marks the control as wrong where there is no message to show. */
  readonly invalid = input(false);
  readonly required = input(false, { transform: booleanAttribute });

  protected readonly id = `om-field-${++fieldCount}`;
  protected readonly noteId = `${this.id}-note`;
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly caption = viewChild.required<ElementRef<HTMLLabelElement>>('caption');

  constructor() {
    // The control belongs to the parent's template and may be swapped at any render.
    afterEveryRender({
      write: () => {
        this.describeControl();
      },
    });
  }

  private describeControl(): void {
    const control = this.host.querySelector('input, select, textarea');
    if (!control) {
      return;
    }
    control.id ||= this.id;
    keepAttribute(this.caption().nativeElement, 'for', control.id);
    keepAttribute(control, 'aria-required', this.required() ? 'true' : null);
    keepAttribute(control, 'aria-invalid', this.error() || this.invalid() ? 'true' : null);
    keepAttribute(control, 'aria-describedby', this.error() || this.hint() ? this.noteId : null);
  }
}

function keepAttribute(element: Element, name: string, value: string | null): void {
  if (value === null) {
    element.removeAttribute(name);
  } else if (element.getAttribute(name) !== value) {
    element.setAttribute(name, value);
  }
}
