/*
 * Lets the user choose colors or sizes from the active masters and create those that are missing.
 * loadMasters fills the list, known sorts it for the suggestions, and offer names the entry for a
 * typed name without a match. On commit the base class calls create for such a name and chooses
 * the master it answers.
 */
import { computed, inject, signal } from '@angular/core';
import type { Master } from '#common/catalogue/master';
import { MasterClient } from '#screens/shared/clients/master-client';
import { createOrFindMaster } from '#screens/shared/masters/create-or-find-master';
import type { Feedback } from '#screens/shared/state/feedback';
import {
  choicesOfVariants,
  type Dimensions,
  distinctChoices,
  searchActiveMasters,
  type VariantChoice,
  type VariantMasterType,
} from '../shared/variant-choices';
import { ChipSource, findByName } from './chip-source';

const ORDER_STEP = 10;

/** Colors or sizes: masters that are created on the spot when the typed name is new. */
export class MasterChips extends ChipSource {
  private readonly client = inject(MasterClient);
  private readonly masters = signal<readonly Master[]>([]);

  readonly label;
  readonly suggestionNote;
  readonly noMatchesText = 'No matches found';
  readonly known = computed(() =>
    this.masters().toSorted(
      (left, right) => left.displayOrder - right.displayOrder || left.name.localeCompare(right.name),
    ),
  );
  readonly offer = computed((): string => {
    const name = this.typedName();
    // Names are compared in normalized form, so a different spacing of a known name offers nothing
    // new.
    return name && !findByName(this.known(), name) ? `Create new ${this.masterType.toLowerCase()} “${name}”` : '';
  });

  constructor(
    private readonly masterType: VariantMasterType,
    private readonly feedback: Feedback,
    changed: () => void,
  ) {
    super(changed);
    this.label = masterType === 'COLOR' ? ('Color' as const) : ('Size' as const);
    this.suggestionNote = `${this.label} Master`;
  }

  async loadMasters(): Promise<void> {
    this.masters.set(await searchActiveMasters(this.client, this.masterType));
  }

  /** Chosen masters that are no longer active come last. */
  inMasterOrder(): VariantChoice[] {
    // The chosen values are appended whole and distinctChoices takes out the repeats, so only
    // those missing from the active list are added at the end.
    return distinctChoices([...this.known().filter(({ id }) => this.isChosen(id)), ...this.chosen()]);
  }

  rankOf(id: string | null): number {
    // A null or unknown id gets the largest rank and so sorts last.
    return this.masters().find((master) => master.id === id)?.displayOrder ?? Number.MAX_SAFE_INTEGER;
  }

  protected choicesOf(variants: readonly Dimensions[]): VariantChoice[] {
    return choicesOfVariants(variants, this.masterType);
  }

  protected async create(name: string): Promise<Master | undefined> {
    this.creating.set(true);
    this.feedback.clear();
    try {
      const { masterType } = this;
      // Places the new master behind the loaded ones: orders 10 and 25 give 35, and an empty list
      // gives 10.
      const displayOrder = Math.max(0, ...this.masters().map((master) => master.displayOrder)) + ORDER_STEP;
      const shortName = masterType === 'SIZE' ? name : null;
      const master = await createOrFindMaster(this.client, { masterType, name, shortName, displayOrder });
      // createOrFindMaster may answer a master that is already in the list, so the old entry is
      // taken out first to avoid a duplicate.
      this.masters.update((masters) => [...masters.filter(({ id }) => id !== master.id), master]);
      return master;
    } catch (failure) {
      this.feedback.fail(failure, `Unable to create ${this.masterType.toLowerCase()}.`);
      // Answering undefined makes commit put the name back into the input.
      return undefined;
    } finally {
      // Also runs after a failure, as the field would otherwise stay disabled.
      this.creating.set(false);
    }
  }
}
