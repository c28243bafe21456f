/*
 * Registers the 'products' requests and passes them on through productRoute of the shared
 * ShopInfrastructureManager. Arguments are checked before the route is called, so a refused
 * request never reaches it, and the route's own result is returned unchanged.
 */
import { requiredText } from '#core/repositories/field-rules';
import { ShopInfrastructureManager } from '#core/shop-infrastructure/shop-infrastructure-manager';
import { requireRecord, requireVersion } from '../argument-checks.ts';
import { HandlerRegistry } from '../handler-registry.ts';

const productId = (id: string) => requiredText(id, 'Product ID');

export function registerProductIpcHandlers(): void {
  const shop = ShopInfrastructureManager.getInstance();

  HandlerRegistry.getInstance().handleGroup('products', {
    // An absent or null input is searched as an empty record, so a search without criteria is
    // accepted.
    search: (input) =>
      shop.productRoute('search', { input: requireRecord(input ?? {}, 'Invalid product search input.') }),
    getById: (id) => shop.productRoute('get-by-id', { id: productId(id) }),
    create(input) {
      // This check has to precede the next lines, because reading a member of null would raise a
      // TypeError instead of this message.
      requireRecord(input, 'Invalid product input.');
      requiredText(input.productName, 'Product name');
      if (!Array.isArray(input.skus)) {
        throw new Error('Product SKUs are required.');
      }
      return shop.productRoute('create', { input });
    },
    update: (id, input, version) =>
      shop.productRoute('update', {
        input: requireRecord(input, 'Invalid product update input.'),
        id: productId(id),
        expectedVersion: requireVersion(version, 'A valid product version is required.'),
      }),
    // This action and those below expect the id as productId, while get-by-id and update take it
    // as id.
    getSkus: (id) => shop.productRoute('get-skus', { productId: productId(id) }),
    createVariantSku: (id, input) =>
      shop.productRoute('create-variant', {
        input: requireRecord(input, 'Invalid variant input.'),
        productId: productId(id),
      }),
    deletePreview: (id) => shop.productRoute('delete-preview', { productId: productId(id) }),
    deleteUnused: (id) => shop.productRoute('delete-unused', { productId: productId(id) }),
  });
}
