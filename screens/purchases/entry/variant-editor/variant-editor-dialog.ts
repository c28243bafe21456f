import { Component, inject, signal } from '@angular/core';
import { AmountPipe } from '#screens/shared/format/amount-pipes';
import { injectLeaveQuestion } from '#screens/shared/state/unsaved-work';
import { UI_KIT } from '#screens/shared/ui-kit';
import { NumberInput } from '#screens/shared/ui/number-input';
import { TagField } from '#screens/shared/ui/tag-field';
import { PurchaseFeedbackPanel } from '../../feedback/purchase-feedback-panel';
import { EntryFeedback } from '../entry-feedback';
import { VariantEditorStore } from './variant-editor-store';
import { VariantRows } from './variant-rows';
import { VariantTagsStore } from './variant-tags-store';

@Component({
  selector: 'app-variant-editor-dialog',
  imports: [UI_KIT, AmountPipe, NumberInput, PurchaseFeedbackPanel, TagField, VariantRows],
  templateUrl: './variant-editor-dialog.html',
  styleUrl: './variant-editor-dialog.css',
})
export class VariantEditorDialog {
  protected readonly store = inject(VariantEditorStore);
  protected readonly tags = inject(VariantTagsStore);
  protected readonly feedback = inject(EntryFeedback);
  protected readonly fields = [
    { dimension: 'MODEL', label: 'Model', filter: signal('') },
    { dimension: 'COLOR', label: 'Color', filter: signal('') },
    { dimension: 'SIZE', label: 'Size', filter: signal('') },
  ] as const;

  private readonly confirmClosing = injectLeaveQuestion(() => this.store.isChanged());

  /** The cross. "Cancel" asks nothing. */
  protected async close(): Promise<void> {
    if (await this.confirmClosing()) {
      this.store.closeEditor();
    }
  }
}
