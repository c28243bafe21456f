/*
 * Hosts the receipt designer: it opens the template named in the address, or passes null when none
 * is named, and leaves editing and saving to the store. The zoom and the guides are signals of the
 * page and do not enter the design. A change of the shop's profile redraws the preview, and both
 * leaving the page and closing the window depend on the store's unsaved state.
 */
import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { ActivatedRoute, RouterLink } from '@angular/router';
import type { ConfirmsLeave } from '#screens/shared/access/guards';
import { ShopProfileStore } from '#screens/shared/session/shop-profile-store';
import { askBeforeClosing } from '#screens/shared/state/unsaved-work';
import { UI_KIT } from '#screens/shared/ui-kit';
import { optionsOf } from '../controls/edits';
import { PrintingPageShell } from '../frame/printing-page-shell';
import { StatusLine } from '../frame/status-line';
import { ElementList } from './element-list';
import { ElementProperties } from './element-properties';
import { ReceiptDesignerStore } from './receipt-designer-store';
import { ReceiptPreview } from './receipt-preview';

/**
 * The store is provided here, so it lives as long as the page, and components inside the page such
 * as the preview inject the same one.
 */
@Component({
  selector: 'app-receipt-template-page',
  imports: [UI_KIT, ElementList, ElementProperties, PrintingPageShell, ReceiptPreview, RouterLink, StatusLine],
  providers: [ReceiptDesignerStore],
  templateUrl: './receipt-template-page.html',
  styleUrl: './receipt-template-page.css',
  host: { 'data-needs-width': '' },
})
export class ReceiptTemplatePage implements ConfirmsLeave {
  protected readonly store = inject(ReceiptDesignerStore);
  /**
   * Zero is no percentage but the choice to fit.
   */
  protected readonly zooms = optionsOf([50, '50%'], [75, '75%'], [100, '100%'], [125, '125%'], [0, 'Fit']);
  protected readonly zoom = signal(100);
  protected readonly showPrintableWidth = signal(false);
  protected readonly showCharacterGuide = signal(true);
  protected readonly showMargins = signal(false);

  /**
   * Read only takes precedence over a save that is running.
   */
  protected readonly saveText = computed(() => {
    if (this.store.templateReadOnly()) {
      return 'Read Only';
    }
    return this.store.saving.active() ? 'Saving...' : 'Save';
  });

  /**
   * Bad widths come first and hide the store's own error until the rows add up again.
   */
  protected readonly error = computed(() =>
    this.store.widthsValid() ? this.store.feedback.error() : 'All configured row widths must total exactly 100%.',
  );

  constructor() {
    askBeforeClosing(() => this.store.isUnsaved());
    const { profile } = inject(ShopProfileStore);
    // Read once from the snapshot, so a later change of the parameter alone does not open another
    // template.
    void this.store.open(inject(ActivatedRoute).snapshot.queryParamMap.get('templateId'));
    // Calling profile() makes it the effect's dependency. Without untracked, signals that are read
    // while refreshing would become dependencies too, and edits could set off further refreshes.
    effect(() => {
      profile();
      void untracked(() => this.store.refreshPreview());
    });
  }

  confirmLeave(): Promise<boolean> {
    return this.store.confirmLeaving();
  }
}
