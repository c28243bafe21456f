import { computed, inject, signal } from '@angular/core';
import type { Master, MasterType } from '#common/catalogue/master';
import { MasterClient } from '../clients/master-client';
import { containsText, normalized, sameName } from '../format/names';
import { Busy } from '../state/busy';
import { LatestRequest } from '../state/latest-request';
import { Timer } from '../state/timer';
import { localStore } from '../state/window-storage';
import { masterTypeDefinition } from './master-type-definitions';

const RECENT_LIMIT = 5;
const MATCH_LIMIT = 8;
const LOAD_LIMIT = 500;
const TYPING_PAUSE_MS = 160;
const STATUS_MS = 2200;

interface PickerHost {
  masterType(): MasterType;
  chosenId(): string | undefined;
  chosen(master: Master): void;
}

/** The suggestions of one master picker, and the choosing or creating of a master. */
export class MasterPickerStore {
  private readonly client = inject(MasterClient);
  private readonly loadTimer = new Timer();
  private readonly statusTimer = new Timer();
  private readonly items = signal<readonly Master[]>([]);
  private readonly recentIds = signal<readonly unknown[]>([]);

  readonly text = signal('');
  readonly activeIndex = signal(0);
  readonly status = signal<{ text: string; failed: boolean } | null>(null);
  readonly listing = new LatestRequest();
  readonly creating = new Busy();

  readonly definition = computed(() => masterTypeDefinition(this.host.masterType()));
  readonly cleanText = computed(() => this.text().trim().replace(/,+$/, '').trim());

  private readonly offered = computed(() =>
    this.items().filter(
      ({ id, name, isActive }) => isActive && id !== this.host.chosenId() && containsText(name, this.text()),
    ),
  );
  readonly recentItems = computed(() =>
    this.recentIds()
      .flatMap((recentId) => this.offered().filter(({ id }) => id === recentId))
      .slice(0, RECENT_LIMIT),
  );
  readonly matchingItems = computed(() =>
    this.offered()
      .filter((master) => !this.recentItems().includes(master))
      .sort((first, second) => this.rank(first) - this.rank(second) || first.name.localeCompare(second.name))
      .slice(0, MATCH_LIMIT),
  );
  /** The masters in the order that the arrow keys walk; the offer to create follows them. */
  readonly suggestions = computed(() => [...this.recentItems(), ...this.matchingItems()]);
  readonly offersCreation = computed(() => this.cleanText() !== '' && !this.named(this.cleanText()));
  readonly activeMaster = computed(() => this.suggestions().at(this.activeIndex()));
  readonly creationActive = computed(() => this.offersCreation() && this.activeIndex() === this.suggestions().length);
  private readonly entryCount = computed(() => this.suggestions().length + Number(this.offersCreation()));

  constructor(private readonly host: PickerHost) {}

  /** Also reads the recent masters again, which another picker of the type may have changed. */
  refresh(): Promise<void> {
    this.recentIds.set(this.storedRecentIds());
    this.activeIndex.set(0);
    return this.load();
  }

  type(text: string): void {
    this.text.set(text);
    this.activeIndex.set(0);
    this.loadTimer.after(TYPING_PAUSE_MS, () => this.load());
  }

  moveActive(step: 1 | -1): void {
    const count = this.entryCount();
    this.activeIndex.update((index) => (count === 0 ? index : (index + step + count) % count));
  }

  choose(master: Master, status = `${master.name} selected`): void {
    this.host.chosen(master);
    this.type('');
    const recentIds = [master.id, ...this.storedRecentIds().filter((id) => id !== master.id)].slice(0, RECENT_LIMIT);
    localStore.writeJson(this.recentKey(), recentIds);
    this.recentIds.set(recentIds);
    this.showStatus(status);
  }

  /** Chooses the master of the typed name, creating it if need be. Answers whether there was anything to do. */
  async commitText(): Promise<boolean> {
    const name = this.cleanText();
    if (!name || this.creating.active()) {
      return false;
    }
    const existing = this.named(name);
    if (existing) {
      this.choose(existing);
    } else {
      await this.creating.run(() => this.create(name));
    }
    return true;
  }

  /** For a picker that is left with a master's whole name in it. Nothing is created. */
  async chooseExactMatch(): Promise<void> {
    const name = this.cleanText();
    if (!name || this.creating.active()) {
      return;
    }
    if (!this.named(name)) {
      this.loadTimer.cancel();
      await this.load();
    }
    const master = this.named(name);
    if (this.cleanText() !== name) {
      return;
    }
    if (master) {
      this.choose(master);
    } else {
      this.showStatus(`“${name}” is not chosen yet`, true);
    }
  }

  private async create(name: string): Promise<void> {
    const { type, singularLabel } = this.definition();
    this.loadTimer.cancel();
    try {
      const master = await this.client.create({
        masterType: type,
        name,
        shortName: type === 'SIZE' ? name : null,
        displayOrder: this.items().length,
        isActive: true,
      });
      this.items.update((items) => [...items, master]);
      this.choose(master, `${singularLabel} “${name}” created`);
    } catch {
      // The name may exist after all: made at another counter, or missing from the list loaded before.
      await this.load();
      const existing = this.named(name);
      if (existing) {
        this.choose(existing);
      } else {
        this.showStatus(`Unable to create ${singularLabel.toLowerCase()}`, true);
      }
    }
  }

  private load(): Promise<void> {
    const masterType = this.host.masterType();
    return this.listing.run(
      () => this.client.search({ masterType, query: this.cleanText(), includeInactive: false, limit: LOAD_LIMIT }),
      (items) => this.showItems(items),
      (failure) => {
        console.error('[Master Picker] Unable to load masters.', failure);
        this.showItems([]);
      },
    );
  }

  private showItems(items: readonly Master[]): void {
    this.items.set(items);
    this.activeIndex.update((index) => (index < this.entryCount() ? index : 0));
  }

  private showStatus(text: string, failed = false): void {
    this.status.set({ text, failed });
    this.statusTimer.after(STATUS_MS, () => this.status.set(null));
  }

  private named(name: string): Master | undefined {
    return this.items().find((master) => sameName(master.name, name));
  }

  private rank(master: Master): number {
    const name = normalized(master.name);
    const text = normalized(this.text());
    if (name === text) {
      return 0;
    }
    return name.startsWith(text) ? 1 : 2;
  }

  private recentKey(): string {
    return `ormida.master-picker.recent.${this.host.masterType()}`;
  }

  private storedRecentIds(): unknown[] {
    const stored = localStore.readJson(this.recentKey());
    return Array.isArray(stored) ? stored.filter((id) => typeof id === 'string') : [];
  }
}
