import { expect, test } from 'vitest';
import type { AiBillLine } from '#common/purchases/ai-bill';
import { aProduct } from '#tests/support/catalogue';
import { useShop } from '#tests/support/shop';
import { purchaseMappingIssue } from '../rows/mapping-check';
import { rowOfAiLine } from './bill-matching';

useShop();

test('an AI line is matched to the longest product name, whose words give no hints', () => {
  const variants = ['Red', 'Blue'].flatMap((color) => ['S', 'M'].map((size) => ({ color, size })));
  const polo = aProduct({ productName: 'Polo Shirt', variants });
  const products = [aProduct({ productName: 'Shirt' }), aProduct({ productName: 'Red Shirt', variants }), polo];
  const read = (description: string, fields: Partial<AiBillLine> = {}) => {
    const names = { suggestedProductName: '', modelNames: [], colorNames: [], sizeNames: [] };
    const line = { sl: 1, description, ...names, quantity: 10, purchasePrice: 100, total: 0, confidence: 1, page: 1 };
    return rowOfAiLine({ ...line, ...fields }, { products, colorNames: ['Red', 'Blue'], sizeNames: ['S', 'M', 'XL'] });
  };

  expect(read('red  shirt XL')).toMatchObject({ productName: 'Red Shirt', hints: { colorName: [], sizeName: ['XL'] } });
  expect(read('redwood', { colorNames: ['blue', 'Teal'] }).hints.colorName).toEqual(['blue', 'Teal']);
  expect(read('PS-1', { suggestedProductName: 'polo shirt; Blue' }).productId).toBe(polo.id);

  expect(read('Ladies Shirting black').productId).toBeNull();
  expect(read("Men's Polo Shirt red M").hints.sizeName).toEqual(['M']);
  expect(read('Polo Shirt size S', { sizeNames: ['m'] }).hints.sizeName).toEqual(['M']);
  expect(read('Polo Shirt S-XL', { sizeNames: ['S', 'XL'] }).hints.sizeName).toEqual(['S', 'M', 'XL']);
  for (const unknown of [
    read('Polo Shirt red S M L XXL'),
    read('Polo Shirt red S', { sizeNames: ['S', 'Free'] }),
    read('Polo Shirt red S 2XL', { sizeNames: ['S'] }),
  ]) {
    expect(purchaseMappingIssue(unknown, polo, 'PURCHASE')).toMatch(/^Review and confirm/);
  }

  const mapped = read('Kids polo shirt red/blue S,M');
  expect([...(mapped.valuesBySku?.values() ?? [])].map(({ quantity }) => quantity)).toEqual([3, 3, 2, 2]);
  expect(purchaseMappingIssue(mapped, polo, 'PURCHASE')).toBeNull();
  expect(purchaseMappingIssue(read('Polo Shirt red S XL'), polo, 'PURCHASE')).toMatch(/^Review and confirm/);
  expect(purchaseMappingIssue(read('Polo Shirt red S', { quantity: 2.5 }), polo, 'PURCHASE')).toMatch(/whole-number/);
});
