/*
 * Registers the 'suppliers' requests. Supplier records and payments go through dataRoute after
 * their arguments are checked. Payment reference files are handled by a service on this computer
 * instead, so those two requests need their own answer for an Additional System.
 */
import { requiredText } from '#core/repositories/field-rules';
import { ShopInfrastructureManager } from '#core/shop-infrastructure/shop-infrastructure-manager';
import { SupplierPaymentFileService } from '#core/suppliers/supplier-payment-file-service';
import { requireRecord, requireVersion } from '../argument-checks.ts';
import { HandlerRegistry } from '../handler-registry.ts';
import { refuseOnAdditionalSystem } from '../host-only.ts';

const supplierId = (id: string) => requiredText(id, 'Supplier ID');
/**
 * Shared by update and delete, so both refuse a bad version with the same words.
 */
const supplierVersion = (version: number) => requireVersion(version, 'A valid supplier version is required.');

export function registerSupplierIpcHandlers(): void {
  const shop = ShopInfrastructureManager.getInstance();
  const referenceFiles = SupplierPaymentFileService.getInstance();

  HandlerRegistry.getInstance().handleGroup('suppliers', {
    // A missing or null input becomes an empty record before the check, so it does not count as
    // invalid.
    search: (input) =>
      shop.dataRoute('suppliers', 'search', { input: requireRecord(input ?? {}, 'Invalid supplier search input.') }),
    getById: (id) => shop.dataRoute('suppliers', 'get-by-id', { id: supplierId(id) }),
    create(input) {
      requireRecord(input, 'Invalid supplier input.');
      requiredText(input.supplierName, 'Supplier name');
      return shop.dataRoute('suppliers', 'create', { input });
    },
    update: (id, input, version) =>
      shop.dataRoute('suppliers', 'update', {
        input: requireRecord(input, 'Invalid supplier update input.'),
        id: supplierId(id),
        expectedVersion: supplierVersion(version),
      }),
    getUsage: (id) => shop.dataRoute('suppliers', 'get-usage', { id: supplierId(id) }),
    delete: (id, version) =>
      shop.dataRoute('suppliers', 'delete', { id: supplierId(id), expectedVersion: supplierVersion(version) }),
    getCurrentBalance: (id) => shop.dataRoute('suppliers', 'get-current-balance', { id: supplierId(id) }),
    listPayments: (id) => shop.dataRoute('suppliers', 'list-payments', { id: supplierId(id) }),
    createPayment: (input) =>
      shop.dataRoute('suppliers', 'create-payment', { input: requireRecord(input, 'Invalid supplier payment input.') }),

    choosePaymentReference() {
      // Refuses before the file is chosen, so nobody on an Additional System picks one in vain.
      refuseOnAdditionalSystem('Record the payment without its file, or record it at the Main / Host.');
      return referenceFiles.chooseReferenceFile();
    },
    async openPaymentReference(input) {
      const filePath = requiredText(input, 'Reference file path');
      // Opening is tried in every mode, and the mode matters only once it has failed.
      await referenceFiles.openReferenceFile(filePath).catch((failure: unknown) => {
        // On an Additional System this throws, and its advice replaces the original failure.
        // Elsewhere it returns, and the original is thrown on the next line.
        refuseOnAdditionalSystem('Open the file at the Main / Host.');
        throw failure;
      });
    },
  });
}
