import { Component, input } from '@angular/core';

/** The product's mark and name. */
@Component({
  selector: 'app-brand',
  template: `
    <span class="mark" aria-hidden="true">O</span>
    @if (!markOnly()) {
      <span class="name"><strong>Ormida</strong> <small class="om-muted">Retail ERP</small></span>
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: 10px;
    }
    .mark {
      display: grid;
      flex: none;
      place-items: center;
      width: 32px;
      height: 32px;
      border-radius: 9px;
      background: linear-gradient(
        145deg,
        var(--om-accent-solid),
        color-mix(in srgb, var(--om-accent-solid) 72%, black)
      );
      color: var(--om-text-on-solid);
      font-size: var(--om-text-xl);
      font-weight: 800;
    }
    .name {
      display: grid;
      line-height: 1.2;
      text-align: left;
    }
    strong {
      font-size: var(--om-text-xl);
      font-weight: 700;
      letter-spacing: -0.02em;
    }
    small {
      font-size: var(--om-text-xs);
    }
  `,
})
export class Brand {
  readonly markOnly = input(false);
}
