import { migration001Initial } from './001-initial.ts';
import { migration002ShopProfile } from './002-shop-profile.ts';
import { migration003Masters } from './003-masters.ts';
import { migration004Suppliers } from './004-suppliers.ts';
import { migration005Products } from './005-products.ts';
import { migration006AlignProductSchema } from './006-align-product-schema.ts';
import { migration007ProductReturnPolicy } from './007-product-return-policy.ts';
import { migration008ProductVariantFlags } from './008-product-variant-flags.ts';
import { migration009RepairProductReturnPolicy } from './009-repair-product-return-policy.ts';
import { migration010PurchaseCore } from './010-purchase-core.ts';
import { migration011NormalizePurchaseSchema } from './011-normalize-purchase-schema.ts';
import { migration012ExpenseTypeMasters } from './012-expense-type-masters.ts';
import { migration013InventoryLedger } from './013-inventory-ledger.ts';
import { migration014BarcodeCenter } from './014-barcode-center.ts';
import { migration015BarcodeCenterBridge } from './015-barcode-center-bridge.ts';
import { migration016RawLabelPrinting } from './016-raw-label-printing.ts';
import { migration017LabelCalibrationLayout } from './017-label-calibration-layout.ts';
import { migration018EnterprisePrintExecution } from './018-enterprise-print-execution.ts';
import { migration019ReprintNotes } from './019-reprint-notes.ts';
import { migration020ProductItemBarcodeIntegrity } from './020-product-item-barcode-integrity.ts';
import { migration021PrintBoundaryTolerance } from './021-print-boundary-tolerance.ts';
import { migration022ColumnCalibrationOffsets } from './022-column-calibration-offsets.ts';
import { migration023AccessoriesTwoZoneTemplate } from './023-accessories-two-zone-template.ts';
import { migration024ProfileSpecificPrinterCalibration } from './024-profile-specific-printer-calibration.ts';
import { migration025RemoveLegacyAccessoriesTemplate } from './025-remove-legacy-accessories-template.ts';
import { migration026LabelBoundaryFeedNormalization } from './026-label-boundary-feed-normalization.ts';
import { migration027RepairLabelPrinterProfileCompatibility } from './027-repair-label-printer-profile-compatibility.ts';
import { migration028PrinterFeedAndProfileFinalization } from './028-printer-feed-and-profile-finalization.ts';
import { migration029ZebraRowPitchCalibration } from './029-zebra-row-pitch-calibration.ts';
import { migration030ClearLegacySellingPriceAffixes } from './030-clear-legacy-selling-price-affixes.ts';
import { migration031NormalizeUnicodeSellingPrice } from './031-normalize-unicode-selling-price.ts';
import { migration032TemplateTimestampsPrintAudit } from './032-template-timestamps-print-audit.ts';
import { migration033PosSales } from './033-pos-sales.ts';
import { migration034CentralPrinterConfiguration } from './034-central-printer-configuration.ts';
import { migration035ReceiptPrinterProfileSettings } from './035-receipt-printer-profile-settings.ts';
import { migration036ReceiptBottomFeed } from './036-receipt-bottom-feed.ts';
import { migration037ReceiptTemplatePurposes } from './037-receipt-template-purposes.ts';
import { migration038ReceiptCurrencyMode } from './038-receipt-currency-mode.ts';
import { migration039ReceiptPaperFeed } from './039-receipt-paper-feed.ts';
import { migration040PosDailyBillSequence } from './040-pos-daily-bill-sequence.ts';
import { migration041ProductItemPriceSnapshots } from './041-product-item-price-snapshots.ts';
import { migration042InventoryProductItemState } from './042-inventory-product-item-state.ts';
import { migration043ProductItemLifecycleStatus } from './043-product-item-lifecycle-status.ts';
import { migration044InventoryStocktake } from './044-inventory-stocktake.ts';
import { migration045SharedBarcodePools } from './045-shared-barcode-pools.ts';
import { migration046BillTemplateRoles } from './046-bill-template-roles.ts';
import { migration047FixReceiptTemplateRoleUniqueness } from './047-fix-receipt-template-role-uniqueness.ts';
import { migration048SimplifyJewelryLabel } from './048-simplify-jewelry-label.ts';
import { migration049SyncFoundation } from './049-sync-foundation.ts';
import { migration050BusinessEntityOutbox } from './050-business-entity-outbox.ts';
import { migration051SalesWorkspace } from './051-sales-workspace.ts';
import { migration052SalesDiscounts } from './052-sales-discounts.ts';
import { migration053ExchangeWorkflow } from './053-exchange-workflow.ts';
import { migration054TemplateCatalogCleanup } from './054-template-catalog-cleanup.ts';
import { migration055OpeningStockLedgerRepair } from './055-opening-stock-ledger-repair.ts';
import { migration056OpeningStockPartialLedgerRepair } from './056-opening-stock-partial-ledger-repair.ts';
import { migration057ResoldProductItemHistory } from './057-resold-product-item-history.ts';
import { migration058PosCashSessions } from './058-pos-cash-sessions.ts';
import { migration059FinanceCashInAndShiftVariance } from './059-finance-cash-in-and-shift-variance.ts';
import { migration060SingleStandardReceiptTemplate } from './060-single-standard-receipt-template.ts';
import { migration061ProductModelVariants } from './061-product-model-variants.ts';
import { migration062SupplierPurchaseLedgerRepair } from './062-supplier-purchase-ledger-repair.ts';
import { migration063SupplierPayments } from './063-supplier-payments.ts';
import { migration064CloudPrintTemplateMetadata } from './064-cloud-print-template-metadata.ts';
import { migration065EmployeeWorkforce } from './065-employee-workforce.ts';
import { migration066AttendanceCaptureSource } from './066-attendance-capture-source.ts';
import { migration067EmployeePinLogin } from './067-employee-pin-login.ts';
import { migration068EmployeeRecoveryVerification } from './068-employee-recovery-verification.ts';
import { migration069EmployeePinResetRequired } from './069-employee-pin-reset-required.ts';
import { migration070SharedSkuBarcodeLabels } from './070-shared-sku-barcode-labels.ts';
import { migration071CloudSyncPullState } from './071-cloud-sync-pull-state.ts';
import { migration072CloudBootstrapState } from './072-cloud-bootstrap-state.ts';
import { migration073PosWorkflowSettings } from './073-pos-workflow-settings.ts';
import { migration074PosShortcuts } from './074-pos-shortcuts.ts';
import { migration075ExpenseModule } from './075-expense-module.ts';
import { migration076SeparateBillingCashier } from './076-separate-billing-cashier.ts';
import { migration077AiPurchaseLineAudit } from './077-ai-purchase-line-audit.ts';
import { migration078CloudSkuAliases } from './078-cloud-sku-aliases.ts';
import { migration079CloudMasterAliases } from './079-cloud-master-aliases.ts';
import { migration080ReceiptLogo } from './080-receipt-logo.ts';
import { migration081ExchangeSettlement } from './081-exchange-settlement.ts';
import { migration082PosCashReturn } from './082-pos-cash-return.ts';
import { migration083CompletePaidExchanges } from './083-complete-paid-exchanges.ts';
import { migration084DraftPurchaseWithoutSupplier } from './084-draft-purchase-without-supplier.ts';
import { migration085RepairPurchaseDraftForeignKeys } from './085-repair-purchase-draft-foreign-keys.ts';
import { migration086RepairPurchaseChildForeignKeys } from './086-repair-purchase-child-foreign-keys.ts';
import { migration087BillKeys } from './087-bill-keys.ts';
import { migration088SharedBarcodeLabels } from './088-shared-barcode-labels.ts';
import { migration089SyncWaitingChanges } from './089-sync-waiting-changes.ts';
import { migration090CloseAbandonedShifts } from './090-close-abandoned-shifts.ts';
import { migration091LabelsOfMovedUnits } from './091-labels-of-moved-units.ts';
import { migration092PrintedLabelIndex } from './092-printed-label-index.ts';
import { migration093IndexesOfReads } from './093-indexes-of-reads.ts';
import type { Migration } from './migration.ts';

/** Every migration, in version order. */
export const MIGRATIONS: readonly Migration[] = [
  migration001Initial,
  migration002ShopProfile,
  migration003Masters,
  migration004Suppliers,
  migration005Products,
  migration006AlignProductSchema,
  migration007ProductReturnPolicy,
  migration008ProductVariantFlags,
  migration009RepairProductReturnPolicy,
  migration010PurchaseCore,
  migration011NormalizePurchaseSchema,
  migration012ExpenseTypeMasters,
  migration013InventoryLedger,
  migration014BarcodeCenter,
  migration015BarcodeCenterBridge,
  migration016RawLabelPrinting,
  migration017LabelCalibrationLayout,
  migration018EnterprisePrintExecution,
  migration019ReprintNotes,
  migration020ProductItemBarcodeIntegrity,
  migration021PrintBoundaryTolerance,
  migration022ColumnCalibrationOffsets,
  migration023AccessoriesTwoZoneTemplate,
  migration024ProfileSpecificPrinterCalibration,
  migration025RemoveLegacyAccessoriesTemplate,
  migration026LabelBoundaryFeedNormalization,
  migration027RepairLabelPrinterProfileCompatibility,
  migration028PrinterFeedAndProfileFinalization,
  migration029ZebraRowPitchCalibration,
  migration030ClearLegacySellingPriceAffixes,
  migration031NormalizeUnicodeSellingPrice,
  migration032TemplateTimestampsPrintAudit,
  migration033PosSales,
  migration034CentralPrinterConfiguration,
  migration035ReceiptPrinterProfileSettings,
  migration036ReceiptBottomFeed,
  migration037ReceiptTemplatePurposes,
  migration038ReceiptCurrencyMode,
  migration039ReceiptPaperFeed,
  migration040PosDailyBillSequence,
  migration041ProductItemPriceSnapshots,
  migration042InventoryProductItemState,
  migration043ProductItemLifecycleStatus,
  migration044InventoryStocktake,
  migration045SharedBarcodePools,
  migration046BillTemplateRoles,
  migration047FixReceiptTemplateRoleUniqueness,
  migration048SimplifyJewelryLabel,
  migration049SyncFoundation,
  migration050BusinessEntityOutbox,
  migration051SalesWorkspace,
  migration052SalesDiscounts,
  migration053ExchangeWorkflow,
  migration054TemplateCatalogCleanup,
  migration055OpeningStockLedgerRepair,
  migration056OpeningStockPartialLedgerRepair,
  migration057ResoldProductItemHistory,
  migration058PosCashSessions,
  migration059FinanceCashInAndShiftVariance,
  migration060SingleStandardReceiptTemplate,
  migration061ProductModelVariants,
  migration062SupplierPurchaseLedgerRepair,
  migration063SupplierPayments,
  migration064CloudPrintTemplateMetadata,
  migration065EmployeeWorkforce,
  migration066AttendanceCaptureSource,
  migration067EmployeePinLogin,
  migration068EmployeeRecoveryVerification,
  migration069EmployeePinResetRequired,
  migration070SharedSkuBarcodeLabels,
  migration071CloudSyncPullState,
  migration072CloudBootstrapState,
  migration073PosWorkflowSettings,
  migration074PosShortcuts,
  migration075ExpenseModule,
  migration076SeparateBillingCashier,
  migration077AiPurchaseLineAudit,
  migration078CloudSkuAliases,
  migration079CloudMasterAliases,
  migration080ReceiptLogo,
  migration081ExchangeSettlement,
  migration082PosCashReturn,
  migration083CompletePaidExchanges,
  migration084DraftPurchaseWithoutSupplier,
  migration085RepairPurchaseDraftForeignKeys,
  migration086RepairPurchaseChildForeignKeys,
  migration087BillKeys,
  migration088SharedBarcodeLabels,
  migration089SyncWaitingChanges,
  migration090CloseAbandonedShifts,
  migration091LabelsOfMovedUnits,
  migration092PrintedLabelIndex,
  migration093IndexesOfReads,
];
