/*
 * Ties the action names for masters, suppliers, purchases, products and the shop profile to calls
 * on their repositories. Each entry holds a `run` function and, where the members of a routed body
 * need it, the readers that check them before `run` gets them. Most writes also carry
 * `afterRouted`, which starts a business sync once a routed run is done. Purchase search alone
 * goes to a background thread; the other entries call a repository from here. A purchase status
 * change and a profile save are wrapped in `withCheckpointAfter`, which is part of `run` and so
 * applies to local and routed calls alike.
 */
import { isMasterType, type MasterChanges, type MasterInput, type MasterSearchInput } from '#common/catalogue/master';
import type { ProductChanges, ProductInput, ProductSearchInput, SkuInput } from '#common/catalogue/product';
import type {
  SupplierChanges,
  SupplierInput,
  SupplierPaymentInput,
  SupplierSearchInput,
} from '#common/catalogue/supplier';
import { isOneOf, isRecord } from '#common/plain-values';
import type { FinalPurchaseStatus, PurchaseSaveInput, PurchaseSearchInput } from '#common/purchases/purchase';
import type { ShopProfileInput } from '#common/shop-profile';
import { withCheckpointAfter } from '#core/database/checkpoints';
import { MasterRepository } from '#core/masters/master-repository';
import { ProductRepository } from '#core/products/product-repository';
import { PurchaseRepository } from '#core/purchases/purchase-repository';
import { ShopProfileRepository } from '#core/settings/shop-profile-repository';
import { SupplierRepository } from '#core/suppliers/supplier-repository';
import { invalidInput } from '../hub-failure.ts';
import { inBackground } from './background-reads.ts';
import { optionalObject, recordId, recordVersion, requestObject, text } from './member-readers.ts';
import { action, type ById } from './route-action.ts';

/**
 * Goes with a change or removal of an existing record. The shared rules below admit only whole
 * numbers from 1 as the version of a routed body.
 */
interface AtVersion extends ById {
  expectedVersion: number;
}

/**
 * The body of an update. `input` holds the changes, while the record and its version stay beside
 * it, as the repositories take them as separate arguments.
 */
interface Change<Input> extends AtVersion {
  input: Input;
}

interface ByProduct {
  productId: string;
}

/**
 * These are functions so that an instance is asked for on each call. Loading the route tables does
 * not by itself call `getInstance`.
 */
const masters = () => MasterRepository.getInstance();
const suppliers = () => SupplierRepository.getInstance();
const purchases = () => PurchaseRepository.getInstance();
const products = () => ProductRepository.getInstance();
const shopProfile = () => ShopProfileRepository.getInstance();

/**
 * One constant for the tables below, so that the routed writes using it start the same follow-up.
 */
const afterRouted = 'BUSINESS_SYNC';
const READ_RECORD = { reads: { id: recordId } };
/**
 * Without `as const` the shared object would widen `afterRouted` to `string`, which `action` does
 * not accept. Rules written inside the call need no such help.
 */
const CREATE_RECORD = { reads: { input: requestObject }, afterRouted } as const;
/**
 * Readers run in the order they are written. A body with a blank ID and version 0 is therefore
 * refused for its ID, before the version is looked at.
 */
const UPDATE_RECORD = {
  reads: { id: recordId, input: requestObject, expectedVersion: recordVersion },
  afterRouted,
} as const;
const DELETE_RECORD = { reads: { id: recordId, expectedVersion: recordVersion }, afterRouted } as const;

/**
 * Search and create must name a valid master type, so both use `masterInput`; an update only has
 * to bring an object. The table can use that reader above its declaration because function
 * declarations are hoisted. A `const` arrow function there would fail while the module loads.
 */
export const MASTER_ROUTES = {
  search: action(({ input }: { input: MasterSearchInput }) => masters().search(input), {
    reads: { input: masterInput },
  }),
  'get-by-id': action(({ id }: ById) => masters().findById(id), READ_RECORD),
  'get-usage': action(({ id }: ById) => masters().getUsage(id), READ_RECORD),
  create: action(({ input }: { input: MasterInput }) => masters().createMaster(input), {
    reads: { input: masterInput },
    afterRouted,
  }),
  update: action(
    ({ id, input, expectedVersion }: Change<MasterChanges>) => masters().updateMaster(id, input, expectedVersion),
    UPDATE_RECORD,
  ),
  delete: action(({ id, expectedVersion }: AtVersion) => masters().deleteMaster(id, expectedVersion), DELETE_RECORD),
};

/**
 * `optionalObject` lets a routed search leave `input` out and gives the repository an empty
 * object. Readers are for routed bodies, so a local search without `input` passes `undefined` on.
 */
export const SUPPLIER_ROUTES = {
  search: action(({ input }: { input?: SupplierSearchInput }) => suppliers().search(input), {
    reads: { input: optionalObject },
  }),
  'get-by-id': action(({ id }: ById) => suppliers().findById(id), READ_RECORD),
  'get-usage': action(({ id }: ById) => suppliers().getUsage(id), READ_RECORD),
  'get-current-balance': action(({ id }: ById) => suppliers().getCurrentBalance(id), READ_RECORD),
  'list-payments': action(({ id }: ById) => suppliers().listPayments(id), READ_RECORD),
  create: action(({ input }: { input: SupplierInput }) => suppliers().createSupplier(input), CREATE_RECORD),
  update: action(
    ({ id, input, expectedVersion }: Change<SupplierChanges>) => suppliers().updateSupplier(id, input, expectedVersion),
    UPDATE_RECORD,
  ),
  delete: action(
    ({ id, expectedVersion }: AtVersion) => suppliers().deleteSupplier(id, expectedVersion),
    DELETE_RECORD,
  ),
  'create-payment': action(
    ({ input }: { input: SupplierPaymentInput }) => suppliers().createPayment(input),
    CREATE_RECORD,
  ),
};

/**
 * `input ?? {}` repeats the default of `optionalObject` because a local call does not go through
 * the readers. In `change-status` the status is read first, so a wrong status is reported before a
 * wrong ID or version.
 */
export const PURCHASE_ROUTES = {
  search: action(({ input }: { input?: PurchaseSearchInput }) => inBackground('searchPurchases', input ?? {}), {
    reads: { input: optionalObject },
  }),
  'get-by-id': action(({ id }: ById) => purchases().getById(id), READ_RECORD),
  save: action(({ input }: { input: PurchaseSaveInput }) => purchases().save(input), {
    reads: { input: purchaseInput },
    afterRouted,
  }),
  'delete-draft': action(
    ({ id, expectedVersion }: AtVersion) => purchases().deleteDraft(id, expectedVersion),
    DELETE_RECORD,
  ),
  'change-status': action(
    ({ id, status, expectedVersion }: AtVersion & { status: FinalPurchaseStatus }) =>
      withCheckpointAfter(() => purchases().changeStatus(id, status, expectedVersion)),
    { reads: { status: finalStatus, id: recordId, expectedVersion: recordVersion }, afterRouted },
  ),
};

/**
 * IDs are converted to text here, where the tables above refuse a blank one: a missing ID reaches
 * the repository as an empty string. Search has no readers, so its own `?? {}` covers a missing
 * `input`.
 */
export const PRODUCT_ROUTES = {
  search: action(({ input }: { input?: ProductSearchInput }) => products().search(input ?? {})),
  'get-by-id': action(({ id }: ById) => products().findById(id), { reads: { id: text } }),
  'get-skus': action(({ productId }: ByProduct) => products().getSkusByProductId(productId), {
    reads: { productId: text },
  }),
  create: action(({ input }: { input: ProductInput }) => products().createProduct(input), CREATE_RECORD),
  update: action(
    ({ id, input, expectedVersion }: Change<ProductChanges>) => products().updateProduct(id, input, expectedVersion),
    {
      reads: { id: text, input: requestObject, expectedVersion: Number },
      afterRouted,
    },
  ),
  'create-variant': action(
    ({ productId, input }: ByProduct & { input: SkuInput }) => products().createVariantSku(productId, input),
    {
      reads: { productId: text, input: requestObject },
      afterRouted,
    },
  ),
  'delete-preview': action(({ productId }: ByProduct) => products().getDeletePreview(productId), {
    reads: { productId: text },
  }),
  'delete-unused': action(({ productId }: ByProduct) => products().deleteUnusedProduct(productId), {
    reads: { productId: text },
    afterRouted,
  }),
};

/**
 * A routed save has no `afterRouted`, so it starts no follow-up on the Main / Host.
 */
export const SHOP_PROFILE_ROUTES = {
  get: action(() => shopProfile().getActiveProfile()),
  save: action(({ input }: { input: ShopProfileInput }) => withCheckpointAfter(() => shopProfile().save(input)), {
    reads: { input: shopProfileInput },
  }),
};

/**
 * Checks the type and hands back the same object, so the other members go on to the repository as
 * they came.
 */
function masterInput(value: unknown): unknown {
  // `requestObject` comes first because a member cannot be read from null or undefined.
  if (!isMasterType(requestObject(value)['masterType'])) {
    throw new Error('Invalid master type.');
  }
  return value;
}

function purchaseInput(value: unknown): unknown {
  const { items, status } = requestObject(value);
  // One item that is not a record refuses the whole purchase. What the items contain is not looked
  // at here.
  if (!Array.isArray(items) || !items.every(isRecord)) {
    throw new Error('Purchase items are required.');
  }
  // A missing status and DRAFT pass. VERIFIED goes through `finalStatus` and is accepted, while
  // any other value throws there; its return value is not needed.
  if (status !== undefined && status !== 'DRAFT') {
    finalStatus(status);
  }
  return value;
}

/**
 * Serves as the reader of `change-status` too. DRAFT is not in the list, so a routed status change
 * cannot ask for it.
 */
function finalStatus(value: unknown): FinalPurchaseStatus {
  if (!isOneOf(['VERIFIED', 'CANCELLED'], value)) {
    throw new Error('Invalid purchase status.');
  }
  return value;
}

function shopProfileInput(value: unknown): unknown {
  if (!isRecord(value)) {
    throw invalidInput('Invalid shop profile input.');
  }
  const { shopName } = value;
  // Trimming is for the test alone. A name of three spaces is refused, but " Corner Shop " is
  // passed on with its spaces.
  if (typeof shopName !== 'string' || !shopName.trim()) {
    throw invalidInput('Shop name is required.');
  }
  return value;
}
