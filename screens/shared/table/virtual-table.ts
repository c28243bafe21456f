import { Component, computed, DestroyRef, ElementRef, inject, input, numberAttribute, signal } from '@angular/core';

/** Rows drawn beyond each edge, so that a quick scroll shows no gap. */
const SPARE_ROWS = 12;

/**
 * A table that draws only the rows in view. Its content is a `thead` and a `tbody` that repeats over `visible()`.
 * Every row must be `rowHeight` high, and the table needs a bounded height. Content marked `belowTable` follows it.
 */
@Component({
  selector: 'app-virtual-table',
  template: `
    <table
      class="om-table om-table--fixed om-table--hover"
      [attr.aria-label]="label()"
      [style.min-width.px]="minWidth()"
      [style.--om-row-height.px]="rowHeight()"
    >
      <ng-content select="colgroup, thead" />
      <tbody aria-hidden="true">
        <tr [style.height.px]="firstIndex() * rowHeight()"></tr>
      </tbody>
      <ng-content />
      <tbody aria-hidden="true">
        <tr [style.height.px]="rowsBelow() * rowHeight()"></tr>
      </tbody>
    </table>
    <ng-content select="[belowTable]" />
  `,
  styles: `
    :host {
      display: block;
      max-height: 100vh;
      outline-offset: -2px;
      overflow-anchor: none;
    }
    table {
      --om-cell-padding: 0 var(--om-cell-inset, var(--om-space-3));

      white-space: nowrap;
    }
  `,
  host: { class: 'om-table-frame om-table-frame--virtual', tabindex: '0', '(scroll)': 'measure()' },
})
export class VirtualTable<Row> {
  readonly rows = input.required<readonly Row[]>();
  readonly label = input.required<string>();
  readonly rowHeight = input(40, { transform: numberAttribute });
  /** In pixels; a narrower frame scrolls sideways. */
  readonly minWidth = input(0, { transform: numberAttribute });

  private readonly frame = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly scrollTop = signal(0);
  private readonly frameHeight = signal(0);
  private readonly drawnCount = computed(() => Math.ceil(this.frameHeight() / this.rowHeight()) + 2 * SPARE_ROWS);

  /** The position in `rows` of the first visible row. */
  readonly firstIndex = computed(() => {
    const wanted = Math.floor(this.scrollTop() / this.rowHeight()) - SPARE_ROWS;
    return Math.max(0, Math.min(wanted, this.rows().length - this.drawnCount()));
  });
  readonly visible = computed(() => this.rows().slice(this.firstIndex(), this.firstIndex() + this.drawnCount()));
  protected readonly rowsBelow = computed(() => this.rows().length - this.firstIndex() - this.visible().length);

  constructor() {
    const observer = new ResizeObserver(() => {
      this.measure();
    });
    observer.observe(this.frame);
    inject(DestroyRef).onDestroy(() => {
      observer.disconnect();
    });
  }

  /** Scrolls as little as it takes to bring a row into view. */
  scrollToIndex(index: number): void {
    const headerHeight = this.frame.querySelector('thead')?.offsetHeight ?? 0;
    const atTop = index * this.rowHeight();
    const atBottom = atTop + this.rowHeight() + headerHeight - this.frame.clientHeight;
    this.frame.scrollTop = Math.min(atTop, Math.max(atBottom, this.frame.scrollTop));
    this.measure();
  }

  protected measure(): void {
    this.scrollTop.set(this.frame.scrollTop);
    this.frameHeight.set(this.frame.clientHeight);
  }
}
