import { PurchaseLists } from '../purchase-lists';
import { HandOverStore } from './hand-over/hand-over-store';
import { WaitingDraftStore } from './hand-over/waiting-draft-store';
import { MappingSkus } from './mapping/mapping-skus';
import { MappingStore } from './mapping/mapping-store';
import { QuickProductStore } from './mapping/quick-product-store';
import { VariantMasters } from './mapping/variant-masters';
import { BillReadingStore } from './reading/bill-reading-store';
import { ReviewStore } from './review-store';
import { StructureTableStore } from './table/structure-table-store';

/** What lives for one visit of the AI screen. `AI_MODE` has to be provided beside it. */
export const AI_PROVIDERS = [
  BillReadingStore,
  HandOverStore,
  MappingSkus,
  MappingStore,
  PurchaseLists,
  QuickProductStore,
  ReviewStore,
  StructureTableStore,
  VariantMasters,
  WaitingDraftStore,
];
