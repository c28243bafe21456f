import { Component, computed, type ElementRef, inject, output, signal, viewChild } from '@angular/core';
import type { Supplier } from '#common/catalogue/supplier';
import { focusAndSelect, injectAfterRender } from '#screens/shared/ui/focus';
import { UI_KIT } from '#screens/shared/ui-kit';
import { MOST_CREDIT_DAYS } from './supplier-fields';
import { SupplierFormStore } from './supplier-form-store';
import { SUPPLIER_STEPS } from './supplier-steps';

@Component({
  selector: 'app-supplier-form',
  imports: [UI_KIT],
  templateUrl: './supplier-form.html',
  styleUrl: './supplier-form.css',
  host: { class: 'om-stack' },
})
export class SupplierForm {
  readonly supplierSaved = output<Supplier>();
  readonly cancelled = output();

  protected readonly store = inject(SupplierFormStore);
  protected readonly form = this.store.form;
  protected readonly steps = SUPPLIER_STEPS;
  protected readonly mostCreditDays = MOST_CREDIT_DAYS;
  protected readonly activeStep = signal(0);
  protected readonly isLastStep = computed(() => this.activeStep() === this.steps.length - 1);
  protected readonly invalidSteps = computed(() =>
    this.steps.map((step) => step.controls.some(({ name }) => this.form.showsInvalid(name))),
  );
  protected readonly openingBalanceHint = computed(() =>
    this.store.supplier()
      ? 'Opening balance cannot be edited after supplier creation. Future corrections must use the ledger.'
      : 'Positive means amount payable to the supplier. Negative means supplier credit.',
  );

  private readonly controls = viewChild<ElementRef<HTMLElement>>('controls');
  private readonly afterRender = injectAfterRender();

  constructor() {
    if (!this.store.supplier()) {
      this.moveTo(0);
    }
  }

  protected setStep(index: number): void {
    this.store.feedback.clear();
    this.moveTo(index);
  }

  protected moveTo(index: number): void {
    this.activeStep.set(index);
    this.afterRender(() => focusAndSelect(this.controls()?.nativeElement));
  }

  protected async submit(event: Event): Promise<void> {
    event.preventDefault();
    const supplier = this.isLastStep() && (await this.store.save());
    if (supplier) {
      this.supplierSaved.emit(supplier);
    } else if (this.invalidSteps().includes(true)) {
      this.activeStep.set(this.invalidSteps().indexOf(true));
    }
  }
}
