import { expect, test } from 'vitest';
import type { MasterInput, MasterSearchInput } from '#common/catalogue/master';
import { aMaster, aProduct } from '#tests/support/catalogue';
import { expectRefusal } from '#tests/support/refusals';
import { useShop } from '#tests/support/shop';
import { MasterRepository } from './master-repository.ts';

useShop();

const masters = () => MasterRepository.getInstance();

test('creation keeps the fields of its own type, while an update stores them for any', () => {
  const extras = { colorHex: ' #ff00aa ', decimalAllowed: true };
  expect(aMaster('COLOR', 'Pink', extras)).toMatchObject({
    code: 'CLR000001',
    colorHex: '#FF00AA',
    decimalAllowed: false,
  });
  expect(aMaster('UNIT', 'Metre', extras)).toMatchObject({ code: 'UNT000001', colorHex: null, decimalAllowed: true });

  const brand = aMaster('BRAND', 'Loom', { description: 'Handwoven' });
  masters().updateMaster(brand.id, { ...extras, name: 'LOOM' }, 1);
  expect(masters().findById(brand.id)).toMatchObject({
    name: 'LOOM',
    description: 'Handwoven',
    colorHex: '#FF00AA',
    decimalAllowed: true,
    version: 2,
  });
  expectRefusal(
    () => masters().updateMaster(brand.id, { isActive: false }, 1),
    `MASTER record "${brand.id}" was modified by another operation.`,
  );
});

test('bad input is refused before a code is issued', () => {
  const cases: [MasterInput, string][] = [
    [{ masterType: 'BRAND', name: ' ' }, 'Name is required.'],
    [{ masterType: 'BRAND', name: 'x'.repeat(121) }, 'Name cannot exceed 120 characters.'],
    [{ masterType: 'COLOR', name: 'Red', colorHex: 'FF0000' }, 'Color hex must use the format #RRGGBB.'],
    [{ masterType: 'UNIT', name: 'Box', shortName: 'x'.repeat(13) }, 'Unit short name cannot exceed 12 characters.'],
    [{ masterType: 'EXPENSE_TYPE', name: ' labour ' }, 'Expense_type "labour" already exists.'],
  ];
  for (const [input, message] of cases) {
    expectRefusal(() => masters().createMaster(input), message);
  }
});

test('neither a failed write nor a deletion gives a code back, but a deletion frees the name', () => {
  expectRefusal(() => aMaster('EXPENSE_TYPE', 'Tea', { displayOrder: 2.5 }), 'Failed to create MASTER.', [
    'identity_counters',
  ]);
  const tea = aMaster('EXPENSE_TYPE', 'Tea');
  masters().deleteMaster(tea.id, tea.version);
  expect([tea.code, aMaster('EXPENSE_TYPE', 'Tea').code]).toEqual(['EXT000012', 'EXT000013']);
});

test('the search matches patterns and orders by display order, then name', () => {
  aMaster('SIZE', 'small', { displayOrder: 1, shortName: 'Petite' });
  aMaster('SIZE', 'Tall', { displayOrder: 1 });
  aMaster('SIZE', 'XL');
  aMaster('SIZE', 'Old', { isActive: false });
  const names = (input: Partial<MasterSearchInput>) =>
    masters()
      .search({ masterType: 'SIZE', ...input })
      .map(({ name }) => name);

  expect(names({ limit: 0 })).toEqual(['XL', 'small', 'Tall']);
  expect(names({ includeInactive: true, limit: 2 })).toEqual(['Old', 'XL']);
  expect(names({ query: ' PET ' })).toEqual(['small']);
  expect(names({ query: 't_ll' })).toEqual(['Tall']);
  expect(names({ query: "' OR 1 --" })).toEqual([]);
});

test('a product holds its category and the colours of its SKUs', () => {
  const product = aProduct({ variants: [{ color: 'Red' }] });
  for (const id of [product.categoryId, aMaster('COLOR', 'Red').id]) {
    expectRefusal(
      () => masters().deleteMaster(id, 1),
      'This master cannot be deleted because it is used by 1 record(s). Deactivate it instead.',
    );
  }
});
