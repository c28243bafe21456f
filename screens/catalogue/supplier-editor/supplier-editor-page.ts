import { Component, inject } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import type { Supplier } from '#common/catalogue/supplier';
import type { ConfirmsLeave } from '#screens/shared/access/guards';
import { LayoutPreferenceService } from '#screens/shared/session/layout-preference-service';
import { readOnceConnected } from '#screens/shared/state/once-connected';
import { injectLeaveQuestion } from '#screens/shared/state/unsaved-work';
import { UI_KIT } from '#screens/shared/ui-kit';
import { SupplierForm } from './supplier-form';
import { SupplierFormStore } from './supplier-form-store';

@Component({
  selector: 'app-supplier-editor-page',
  imports: [UI_KIT, SupplierForm],
  providers: [SupplierFormStore],
  templateUrl: './supplier-editor-page.html',
  host: { class: 'om-page om-page--narrow' },
})
export class SupplierEditorPage implements ConfirmsLeave {
  private readonly router = inject(Router);

  protected readonly store = inject(SupplierFormStore);
  readonly confirmLeave = injectLeaveQuestion(() => this.store.isUnsaved());

  protected readonly supplierId = inject(ActivatedRoute).snapshot.paramMap.get('id');
  protected readonly title = this.supplierId ? 'Edit Supplier' : 'New Supplier';

  constructor() {
    inject(LayoutPreferenceService).setLayoutMode('WORKSPACE');
    const { supplierId } = this;
    if (supplierId) {
      void this.store.load(supplierId);
      readOnceConnected(
        () => !this.store.supplier(),
        () => this.store.load(supplierId),
      );
    }
  }

  protected goBack(): void {
    const path = this.supplierId ? ['/suppliers', this.supplierId] : ['/suppliers'];
    void this.router.navigate(path, { queryParamsHandling: 'preserve' });
  }

  protected handleSaved({ supplierName }: Supplier): void {
    if (this.supplierId) {
      this.goBack();
    } else {
      void this.router.navigate(['/suppliers'], { state: { successMessage: `${supplierName} saved successfully.` } });
    }
  }
}
