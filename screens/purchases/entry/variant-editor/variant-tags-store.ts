import { computed, inject, Injectable, signal } from '@angular/core';
import { containsText, sameName } from '#screens/shared/format/names';
import type { Tag, TagSuggestion } from '#screens/shared/ui/tags';
import { nameMeant } from '../../one-spelling';
import { PurchaseLists } from '../../purchase-lists';
import { EntryFeedback } from '../entry-feedback';
import { VariantEditorStore } from './variant-editor-store';
import type { VariantDimension } from './variant-order';

type MasterDimension = Exclude<VariantDimension, 'MODEL'>;

const DISPLAY_ORDER_STEP = 10;

const WORDING: Record<VariantDimension, { note: string; create: string }> = {
  MODEL: { note: 'Existing model', create: 'Add model' },
  COLOR: { note: 'Color Master', create: 'Create color' },
  SIZE: { note: 'Size Master', create: 'Create size' },
};

interface Value {
  name: string;
  isChosen: boolean;
  toggle: () => Promise<void>;
}

/** The three tag fields of the variant editor. Each change ends when the editor's rows match it. */
@Injectable()
export class VariantTagsStore {
  private readonly editor = inject(VariantEditorStore);
  private readonly lists = inject(PurchaseLists);
  private readonly feedback = inject(EntryFeedback);
  private readonly models = computed(() => this.editor.editor()?.selectedModelNames ?? []);
  private readonly colorIds = computed(() => this.editor.editor()?.selectedColorIds ?? []);
  private readonly sizeIds = computed(() => this.editor.editor()?.selectedSizeIds ?? []);

  private readonly allSizesSelected = computed(() => {
    const sizes = this.valuesOf('SIZE');
    return Boolean(this.editor.product()?.hasSizeVariants) && sizes.length > 0 && sizes.every((size) => size.isChosen);
  });

  readonly creatingVariantMaster = signal<MasterDimension | null>(null);

  tags(dimension: VariantDimension): Tag[] {
    const general = {
      name: 'General',
      isChosen: this.colorIds().includes(null),
      toggle: () => this.toggleColorMaster(null),
    };
    return [...(dimension === 'COLOR' ? [general] : []), ...this.valuesOf(dimension)]
      .filter((value) => value.isChosen)
      .map(({ name, toggle }) => ({ label: name, removeLabel: `Remove ${name}`, remove: toggle }));
  }

  suggestions(dimension: VariantDimension, filter: string): TagSuggestion[] {
    const { note, create } = WORDING[dimension];
    const text = filter.trim();
    const values = this.valuesOf(dimension)
      .filter((value) => !value.isChosen)
      .map(({ name, toggle }) => ({ label: name, note, choose: toggle }));
    const standing = this.standingSuggestions(dimension);
    if (!text) {
      return [...standing, ...values];
    }
    const matching = [...values, ...standing].filter(
      ({ label }) => containsText(label, text) || nameMeant([label], text),
    );
    const addition = { label: `${create} “${text}”`, isNew: true, choose: () => this.enter(dimension, text) };
    return matching.length > 0 ? matching : [addition];
  }

  /** Chooses the value of that name, and makes it first when there is none. */
  async enter(dimension: VariantDimension, name: string): Promise<void> {
    const values = this.valuesOf(dimension);
    const names = values.map((value) => value.name);
    const known = values[names.indexOf(nameMeant(names, name) ?? '')];
    if (!known) {
      await (dimension === 'MODEL' ? this.addModelVariant(name) : this.addVariantMaster(dimension, name));
    } else if (!known.isChosen) {
      await known.toggle();
    }
  }

  async dropLast(dimension: VariantDimension): Promise<void> {
    const fields = { MODEL: 'selectedModelNames', COLOR: 'selectedColorIds', SIZE: 'selectedSizeIds' } as const;
    const chosen = this.editor.editor()?.[fields[dimension]];
    if (chosen?.length) {
      await this.editor.choose({ [fields[dimension]]: chosen.slice(0, -1) });
    }
  }

  private valuesOf(dimension: VariantDimension): Value[] {
    if (dimension === 'MODEL') {
      return this.editor.editorModelNames().map((name) => ({
        name,
        isChosen: this.models().includes(name),
        toggle: () => this.toggleModel(name),
      }));
    }
    return this.lists.masters(dimension).map(({ id, name }) => ({
      name,
      isChosen: this.isChosen(dimension, id),
      toggle: () => this.toggleMaster(dimension, id),
    }));
  }

  private standingSuggestions(dimension: VariantDimension): TagSuggestion[] {
    if (dimension === 'COLOR') {
      return [{ label: 'General', note: 'Default color', choose: () => void this.toggleColorMaster(null) }];
    }
    const note = this.allSizesSelected() ? 'Selected' : 'Select all';
    return dimension === 'SIZE' ? [{ label: 'All sizes', note, choose: () => void this.toggleAllSizes() }] : [];
  }

  private isChosen(dimension: MasterDimension, id: string): boolean {
    return (dimension === 'COLOR' ? this.colorIds() : this.sizeIds()).includes(id);
  }

  private toggleModel(name: string): Promise<void> {
    return this.editor.choose({ selectedModelNames: toggled(this.models(), name) });
  }

  private toggleMaster(dimension: MasterDimension, id: string): Promise<void> {
    return dimension === 'COLOR' ? this.toggleColorMaster(id) : this.toggleSizeMaster(id);
  }

  /** "General" and the colors exclude one another. */
  private toggleColorMaster(id: string | null): Promise<void> {
    const isChosen = this.colorIds().includes(id);
    const companions = this.colorIds().filter((chosen) => isChosen || (id !== null && chosen !== null));
    return this.editor.choose({ selectedColorIds: toggled(companions, id) });
  }

  private toggleSizeMaster(id: string): Promise<void> {
    return this.editor.choose({ selectedSizeIds: toggled(this.sizeIds(), id) });
  }

  private toggleAllSizes(): Promise<void> {
    const selectedSizeIds = this.allSizesSelected() ? [] : this.lists.masters('SIZE').map((size) => size.id);
    return this.editor.choose({ selectedSizeIds });
  }

  /** A model is no master: it comes into being with its SKUs. */
  private async addModelVariant(name: string): Promise<void> {
    if (!this.models().some((chosen) => sameName(chosen, name))) {
      await this.toggleModel(name);
    }
  }

  private async addVariantMaster(masterType: MasterDimension, name: string): Promise<void> {
    const opening = this.editor.editor()?.opening;
    const lastOrder = Math.max(0, ...this.lists.masters(masterType).map((master) => master.displayOrder));
    this.creatingVariantMaster.set(masterType);
    try {
      const { id } = await this.lists
        .createMaster({
          masterType,
          name,
          shortName: masterType === 'SIZE' ? name : null,
          displayOrder: lastOrder + DISPLAY_ORDER_STEP,
        })
        .finally(() => this.creatingVariantMaster.set(null));
      if (this.editor.editor()?.opening === opening && !this.isChosen(masterType, id)) {
        await this.toggleMaster(masterType, id);
      }
    } catch (failure) {
      const word = masterType.toLowerCase();
      const advice = `If the ${word} “${name}” is inactive, activate it in Masters, then enter it here again.`;
      this.feedback.showError(failure, `Unable to create ${word}`, advice);
    }
  }
}

function toggled<Item>(items: readonly Item[], item: Item): Item[] {
  return items.includes(item) ? items.filter((other) => other !== item) : [...items, item];
}
