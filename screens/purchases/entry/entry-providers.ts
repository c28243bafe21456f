import { PurchaseLists } from '../purchase-lists';
import { ChargesStore } from './charges/charges-store';
import { EntryFeedback } from './entry-feedback';
import { PurchaseEntryStore } from './purchase-entry-store';
import { ProductSearchStore } from './sheet/product-search-store';
import { VariantEditorStore } from './variant-editor/variant-editor-store';
import { VariantTagsStore } from './variant-editor/variant-tags-store';

/** What lives for one visit of the entry screen. */
export const ENTRY_PROVIDERS = [
  ChargesStore,
  EntryFeedback,
  ProductSearchStore,
  PurchaseEntryStore,
  PurchaseLists,
  VariantEditorStore,
  VariantTagsStore,
];
