import { booleanAttribute, Component, input, output } from '@angular/core';
import { IconButton } from './icon-button';

/** The top of every page. Its content stands on the right; content marked `besideHeading` follows the heading. */
@Component({
  selector: 'app-page-header',
  imports: [IconButton],
  template: `
    @if (backLabel(); as label) {
      <button
        appIconButton="arrow-left"
        look=""
        [label]="label"
        [disabled]="backDisabled()"
        (click)="back.emit()"
      ></button>
    }
    <div class="titles">
      @if (eyebrow()) {
        <p class="om-eyebrow">{{ eyebrow() }}</p>
      }
      <div class="om-row om-row--wrap">
        <h1>{{ heading() }}</h1>
        <ng-content select="[besideHeading]" />
      </div>
      @if (subheading()) {
        <p class="om-muted" [class.om-truncate]="cutsSubheading()">{{ subheading() }}</p>
      }
    </div>
    <div class="om-row om-row--wrap"><ng-content /></div>
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: var(--om-space-3);
    }
    .titles {
      display: grid;
      flex: 1 1 240px;
      gap: 2px;
      min-width: 0;
      overflow-wrap: anywhere;
    }
    @media (height <= 760px) {
      .titles {
        display: flex;
        flex-wrap: wrap;
        align-items: baseline;
        column-gap: var(--om-space-3);
      }
      .om-eyebrow {
        flex-basis: 100%;
      }
    }
  `,
})
export class PageHeader {
  readonly heading = input.required<string>();
  readonly subheading = input<string | null>();
  /** For one that ends in a long id: it stays on one line. */
  readonly cutsSubheading = input(false, { transform: booleanAttribute });
  readonly eyebrow = input<string | null>();
  /** Shows a back arrow with this name. */
  readonly backLabel = input<string>();
  readonly backDisabled = input(false);
  readonly back = output();
}
