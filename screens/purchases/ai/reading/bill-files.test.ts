import { expect, test } from 'vitest';
import { importText } from './bill-files';

test.each([
  ['1\tShirt, blue\t2\t150\r\n', [[1, 'Shirt, blue', 2, 150]]],
  ['2, Jeans, 3, 500, 1400', [[2, 'Jeans', 3, 500]]],
  [',Shirt,2,', [[0, 'Shirt', 2, 0]]],
  ['SL,Item,Qty,Price\n1,Cap,2\n"1","Cap","2","80"\n\tCap\t2\t80\n1,Cap,0x10,80', []],
])('the text %j', (text, lines) => {
  expect(importText(text).map(Object.values)).toEqual(lines);
});
