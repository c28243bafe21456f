/*
 * Works out the page sizes and page links that the pager's template can offer, from the `Paging`
 * it is given.
 */
import { Component, computed, input } from '@angular/core';
import { PageTurner } from './page-turner';
import type { Paging } from './paging';

const PAGE_LINKS = 5;

/** Shows itself only while its list needs more than one page of the default size. */
@Component({
  selector: 'app-pager',
  imports: [PageTurner],
  templateUrl: './pager.html',
  styles: `
    nav {
      padding: var(--om-space-2) var(--om-space-4);
      border-top: 1px solid var(--om-border);
    }
    select {
      width: auto;
      padding-right: 28px;
    }
  `,
})
export class Pager<Row> {
  readonly paging = input.required<Paging<Row>>();
  readonly sizes = input<readonly number[]>([15, 30, 50, 100]);

  /**
   * The size in use is added when the list lacks it, so that it can be shown as selected: 20 gives
   * 15, 20, 30, 50, 100.
   */
  protected readonly offeredSizes = computed(() =>
    [...new Set([...this.sizes(), this.paging().pageSize()])].sort((left, right) => left - right),
  );
  protected readonly nearbyPages = computed(() => {
    const pageCount = this.paging().pageCount();
    // Centres the links on the current page but holds them within the list. Of 10 pages, page 6
    // gives 4 to 8 and page 9 gives 5 to 9; with 3 pages the start would be -2 and becomes 0.
    const first = Math.max(0, Math.min(this.paging().page() - Math.floor(PAGE_LINKS / 2), pageCount - PAGE_LINKS));
    return Array.from({ length: Math.min(PAGE_LINKS, pageCount) }, (_, offset) => first + offset);
  });
}
