/*
 * Holds the state of the label designer: the template as it was on entry, the layout being edited,
 * the selected object and the messages. Opening completes the stored layout and remembers two
 * texts, the completed one to tell whether there are changes and the raw one to notice that the
 * stored layout was replaced meanwhile. Edits swap in new objects and arrays instead of changing
 * the old ones, which the signals and the comparisons by identity rely on. Saving reads the row
 * again, asks where needed, writes, and then moves both texts forward.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import type { LabelField, LabelLayout } from '#common/labels/layout';
import { readField } from '#common/labels/parse-layout';
import type { ListedLabelTemplate } from '#common/labels/template-records';
import { BarcodeCenterClient } from '#screens/shared/clients/barcode-center-client';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { Busy } from '#screens/shared/state/busy';
import { Feedback } from '#screens/shared/state/feedback';
import { formOf } from '../calibration/calibration-form';
import { APPAREL, profileOf } from '../context/label-rows';
import { PrintingSelectionService } from '../context/printing-selection-service';
import type { Changes } from '../controls/edits';
import { mayReplace } from '../frame/replace-question';
import { injectWriteAccess } from '../frame/write-access';
import { fieldId } from '../preview/label-geometry';
import { changedField, copyOfField, defaultField, isInsideLabel, placedInside } from './label-objects';
import { normalizeLayout, templateInputOf } from './stored-layout';
import { testPrintError, testPrintRefusal } from './test-print-messages';

const BRING_BACK = 'This template was deleted while it was open here. Bring it back with your design?';

@Injectable()
export class LabelDesignerStore {
  private readonly client = inject(BarcodeCenterClient);
  private readonly selection = inject(PrintingSelectionService);
  private readonly boxes = inject(MessageBoxes);
  /** The layout as it is stored. */
  private settledText = '';
  /** The stored text that it was made from. */
  private storedText = '';

  readonly canWrite = injectWriteAccess();
  /**
   * Set once the attempt to load is over, also when there was no template to select.
   */
  readonly opened = signal(false);
  /** The row as it was on entry. A save does not replace it, so "Reset" always leads back there. */
  readonly template = signal<ListedLabelTemplate | null>(null);
  readonly layout = signal<LabelLayout>({ profileCode: APPAREL, fields: [] });
  /** Bars are whole dots of the printer, so their width depends on its resolution. */
  readonly printerDpi = signal<number | undefined>(undefined);
  /**
   * The id rather than the object, because each edit replaces the object while its id stays.
   */
  readonly selected = signal('');
  /**
   * True only after a save with no later edit. A template just opened has no changes and yet is
   * not "saved".
   */
  readonly saved = signal(false);
  readonly feedback = new Feedback();
  readonly testPrinting = new Busy();

  /**
   * Undefined when nothing is selected. If two objects share an id, the first one is found.
   */
  readonly field = computed(() => this.layout().fields.find((field) => fieldId(field) === this.selected()));

  /** The layout as label printing reads it, without the members that are emptied or unusable. */
  readonly printedLayout = computed<LabelLayout>(() => ({
    ...this.layout(),
    fields: this.layout().fields.map((field) => readField({ ...field })),
  }));

  async open(requestedId: string | null): Promise<void> {
    await this.feedback.attempt('Unable to load templates.', async () => {
      const template = this.selection.selectPreferredTemplate(await this.client.getTemplates(), APPAREL, requestedId);
      this.template.set(template);
      // Reads the template signal, so that has to be set first.
      this.resetLayout();
      // Taken after the layout was completed, so the members filled in for an older layout do not
      // count as a change.
      this.settledText = JSON.stringify(this.layout());
      this.storedText = template?.layout_json ?? '';
      // Comes last, so the template and its layout are in place even if the printer cannot be
      // read.
      const printer = await this.client.getDefaultPrinter(profileOf(template));
      this.printerDpi.set(printer ? formOf(printer, profileOf(template)).dpi : undefined);
    });
    this.opened.set(true);
  }

  /**
   * Leaves the settled text alone, so a reset after a saved edit counts as a change that can be
   * saved in turn. Without a template it does nothing.
   */
  resetLayout(): void {
    const template = this.template();
    if (template) {
      this.layout.set(normalizeLayout(template));
      this.saved.set(false);
      this.selectField(this.layout().fields[0]);
    }
  }

  selectField(field: LabelField | undefined): void {
    this.selected.set(field ? fieldId(field) : '');
  }

  /** Changes the selected object, unless that leaves any of it outside the label. */
  update(changes: Changes<LabelField>): void {
    const field = this.field();
    this.saved.set(false);
    if (!field) {
      return;
    }
    const changed = changedField(field, changes);
    if (this.keepInsidePrintableZone(changed)) {
      // Finds the object by identity, which works because the selected one comes from this very
      // array.
      this.setFields(this.layout().fields.map((other) => (other === field ? changed : other)));
    }
  }

  /**
   * Goes through update, so a step over the edge is refused like a typed position. A missing
   * coordinate counts as 0.
   */
  nudgeSelected(dx: number, dy: number): void {
    const field = this.field();
    if (field) {
      this.update({ x: (field.x ?? 0) + dx, y: (field.y ?? 0) + dy });
    }
  }

  addField(key: string): void {
    this.append(defaultField(key));
  }

  duplicateSelected(): void {
    const field = this.field();
    if (field) {
      this.append(copyOfField(field));
    }
  }

  moveSelected(step: -1 | 1): void {
    const { fields } = this.layout();
    const from = fields.findIndex((field) => field === this.field());
    // At either end of the list, or with nothing selected, one of the two is undefined and the
    // order stays as it is.
    const [moved, neighbour] = [fields[from], fields[from + step]];
    this.setFields(moved && neighbour ? fields.with(from, neighbour).with(from + step, moved) : fields);
  }

  removeSelected(): void {
    const remaining = this.layout().fields.filter((field) => field !== this.field());
    this.setFields(remaining);
    // The first remaining object takes over the selection; after the last one is gone nothing is
    // selected.
    this.selectField(remaining[0]);
  }

  async save(): Promise<void> {
    const template = this.template();
    if (!template) {
      return;
    }
    if (!this.canWrite()) {
      this.feedback.refuse('Your role can view the printing settings but not change them.');
      return;
    }
    // Taken before the first wait, so edits made during the save are not written and stay
    // recognisable as unsaved.
    const layout = this.layout();
    await this.feedback.attempt('Unable to save layout.', async () => {
      // The present row supplies the name, the default mark and the rest, so a change made
      // elsewhere is not undone. If the id is no longer listed, the row from entry stands in.
      const present = (await this.client.getTemplates()).find(({ id }) => id === template.id) ?? template;
      if (!present.is_active && !(await this.boxes.confirm(BRING_BACK))) {
        return;
      }
      const input = { ...templateInputOf(present, layout), isActive: true };
      // Passes the two layouts that are no surprise to find stored: the one this design started
      // from and the one about to be written.
      if (!(await mayReplace(this.boxes, present.layout_json, [this.storedText, input.layoutJson]))) {
        return;
      }
      // Without moving this text forward, the next save would take its own predecessor for
      // somebody else's layout.
      this.storedText = (await this.client.updateTemplate(template.id, input)).layout_json;
      this.settledText = input.layoutJson;
      // Editing goes on while the core works.
      this.saved.set(!this.hasChanges());
    });
  }

  async testPrint(): Promise<void> {
    const template = this.template();
    if (!template || this.testPrinting.active()) {
      return;
    }
    // An empty text clears an earlier message, so the error read next belongs to this attempt.
    this.feedback.refuse(testPrintRefusal(template, this.layout()));
    if (this.feedback.error()) {
      return;
    }
    // Prints the layout on screen, saved or not.
    const input = { ...templateInputOf(template, this.layout()), isDefault: false, isActive: true };
    try {
      await this.testPrinting.run(() => this.client.testDesignerLabel(input));
    } catch (failure) {
      // The screen shows only a short sentence, so the full failure goes to the console.
      console.error('[LabelDesigner] Test Print failed.', failure);
      this.feedback.refuse(testPrintError(failure));
    }
  }

  /** Asks what is to become of a layout that is not saved, and answers whether the designer may be left. */
  async confirmLeaving(): Promise<boolean> {
    if (!this.hasChanges()) {
      return true;
    }
    const typed = await this.boxes.prompt('Unsaved changes. Type SAVE, DISCARD, or CANCEL.', 'CANCEL');
    // " save " counts as SAVE. A dismissed box or another word ends in false, which keeps the user
    // in the designer.
    const answer = typed?.trim().toUpperCase();
    if (answer === 'SAVE') {
      await this.save();
      // A save that was declined, refused or overtaken by an edit leaves this false, so nothing is
      // lost by leaving.
      return this.saved();
    }
    return answer === 'DISCARD';
  }

  /**
   * Compares texts, so an x moved from 10 to 20 and back to 10 is no change.
   */
  hasChanges(): boolean {
    return this.template() !== null && JSON.stringify(this.layout()) !== this.settledText;
  }

  /** Answers whether the changed object may stay, and says so on the message line when it may not. */
  private keepInsidePrintableZone(changed: LabelField): boolean {
    const template = this.template();
    const isInside = !template || isInsideLabel(changed, template);
    this.feedback.refuse(isInside ? '' : 'Object extends outside the label.');
    return isInside;
  }

  /**
   * Unlike update, which refuses, this moves the new object into the label.
   */
  private append(field: LabelField): void {
    const template = this.template();
    const placed = template ? placedInside(field, template) : field;
    this.setFields([...this.layout().fields, placed]);
    this.selectField(placed);
  }

  private setFields(fields: LabelField[]): void {
    this.layout.update((layout) => ({ ...layout, fields }));
    this.saved.set(false);
  }
}
