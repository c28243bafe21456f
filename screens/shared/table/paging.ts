import { computed, signal } from '@angular/core';

/** A list shown a page at a time; `app-pager` turns the pages. */
export class Paging<Row> {
  private readonly wantedPage = signal(0);
  private readonly chosenSize = signal<number | null>(null);

  readonly total = computed(() => this.rows().length);
  readonly pageSize = computed(() => this.chosenSize() ?? this.defaultSize());
  readonly pageCount = computed(() => Math.max(1, Math.ceil(this.total() / this.pageSize())));
  /** Counted from 0, and the last page when the list has shrunk below the wanted one. */
  readonly page = computed(() => Math.min(this.wantedPage(), this.pageCount() - 1));
  /** A list that fits the default size is shown whole, whatever size the user chose. */
  readonly needed = computed(() => this.total() > this.defaultSize());
  readonly firstIndex = computed(() => (this.needed() ? this.page() * this.pageSize() : 0));
  readonly visible = computed(() =>
    this.needed() ? this.rows().slice(this.firstIndex(), this.firstIndex() + this.pageSize()) : this.rows(),
  );

  constructor(
    private readonly rows: () => readonly Row[],
    private readonly defaultSize: () => number = () => 15,
  ) {}

  goTo(page: number): void {
    this.wantedPage.set(Math.max(0, page));
  }

  reveal(index: number): void {
    this.goTo(Math.floor(index / this.pageSize()));
  }

  resize(pageSize: number): void {
    const firstIndex = this.firstIndex();
    this.chosenSize.set(pageSize);
    this.reveal(firstIndex);
  }
}
