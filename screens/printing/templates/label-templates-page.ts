/*
 * Shows the label and bill templates and starts their duplication. The store loads and changes the
 * templates, while the page keeps track of which one is being copied. After a successful copy it
 * closes the dialog and moves on to the designer for that kind of template. A refused copy leaves
 * the page as it is.
 */
import { Component, inject, signal } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import type { ListedLabelTemplate } from '#common/labels/template-records';
import type { BillTemplate } from '#common/templates/template';
import { Busy } from '#screens/shared/state/busy';
import { UI_KIT } from '#screens/shared/ui-kit';
import { PrintingPageShell } from '../frame/printing-page-shell';
import { StatusLine } from '../frame/status-line';
import { injectWriteAccess } from '../frame/write-access';
import { type CopyNames, DuplicateDialog } from './duplicate-dialog';
import { TemplateCard } from './template-card';
import { TemplatesStore } from './templates-store';

/**
 * The page provides its own store, so lists and notices start afresh with each visit that creates
 * the page.
 */
@Component({
  selector: 'app-label-templates-page',
  imports: [UI_KIT, DuplicateDialog, PrintingPageShell, RouterLink, StatusLine, TemplateCard],
  providers: [TemplatesStore],
  templateUrl: './label-templates-page.html',
  styleUrl: './label-templates-page.css',
})
export class LabelTemplatesPage {
  private readonly router = inject(Router);

  protected readonly store = inject(TemplatesStore);
  protected readonly canWrite = injectWriteAccess();
  /**
   * Labels and bills have separate sources, because their copies take different input and open in
   * different designers.
   */
  protected readonly duplicateSource = signal<ListedLabelTemplate | null>(null);
  protected readonly billDuplicateSource = signal<BillTemplate | null>(null);
  /**
   * Shared by both kinds of copy.
   */
  protected readonly duplicating = new Busy();

  constructor() {
    // A constructor cannot wait. Failures while loading end up in the store's feedback.
    void this.store.loadAll();
  }

  protected async createDuplicate(source: ListedLabelTemplate, { name, code }: CopyNames): Promise<void> {
    const copyId = await this.duplicating.run(() => this.store.createDuplicate(source, name, code));
    // Without an id the copy was refused. The source then stays set, so the user can correct the
    // name or code and submit again.
    if (copyId) {
      this.closeDuplicate();
      await this.router.navigate(['/settings/printing/designer', copyId]);
    }
  }

  /**
   * The code is ignored, since a bill is copied under a name alone.
   */
  protected async createBillDuplicate(source: BillTemplate, { name }: CopyNames): Promise<void> {
    const copyId = await this.duplicating.run(() => this.store.createBillDuplicate(source, name));
    if (copyId) {
      this.closeBillDuplicate();
      await this.openBill(copyId);
    }
  }

  protected closeDuplicate(): void {
    this.duplicateSource.set(null);
  }

  protected closeBillDuplicate(): void {
    this.billDuplicateSource.set(null);
  }

  protected async openBill(templateId: string): Promise<void> {
    // ReceiptTemplatePage looks the parameter up by this very name.
    await this.router.navigate(['/settings/printing/receipt-template'], { queryParams: { templateId } });
  }
}
