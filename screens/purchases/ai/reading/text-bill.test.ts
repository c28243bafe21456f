import { expect, test } from 'vitest';
import { importText } from './text-bill';

test.each([
  ['1\tShirt, blue\t2\t1,150\r\n', [1, 'Shirt, blue', 2, 1150]],
  ['\t1\tCap\t2\t80\t', [1, 'Cap', 2, 80]],
  ['\tCap\t2\t80', [0, 'Cap', 2, 80]],
  [',SL,Item,Qty,Price\n,1,Cap,2,80\n,2,,,', [1, 'Cap', 2, 80]],
  [',2201,2,80', [0, '2201', 2, 80]],
  [',Shirt,2,', [0, 'Shirt', 2, 0]],
  ['2,Silk Saree,3,"1,250.00"', [2, 'Silk Saree', 3, 1250]],
  ['3,"Shirt, full sleeve",4,300,,', [3, 'Shirt, full sleeve', 4, 300]],
  ['"1","Belt 32"" wide","2","₹ 1,25,000"', [1, 'Belt 32" wide', 2, 125000]],
  ['1,Belt 32",2,Rs. 150/-', [1, 'Belt 32"', 2, 150]],
  ['1,"Kurti\r\nAnarkali",2,₹300', [1, 'Kurti Anarkali', 2, 300]],
  ['1,"Cap,2,80', [1, '"Cap', 2, 80]],
  ['SL,Item,Qty,Price\r,,,\r1,Cap,2,80\r2,,,\r\rSL,Item,Qty,Price', [1, 'Cap', 2, 80]],
  ['S.No,Particulars,Qty.,Rate (Rs.),\n1,Jeans,2 Pcs,500,', [1, 'Jeans', 2, 500]],
  [',Item,Pcs,Purchase Price\n,Jeans,2,', [0, 'Jeans', 2, 0]],
  ['SL,Item,Qty,Cost\n1,Jeans,2,500', [1, 'Jeans', 2, 500]],
  ['SL,Item,Qty,Purchase (Rs.)\n1,Jeans,2,500', [1, 'Jeans', 2, 500]],
])('%j is read without a remark', (text, line) => {
  const { lines, remarks } = importText(text);
  expect([lines.map(Object.values), remarks]).toEqual([[line], []]);
});

test.each([
  ['4,Jeans,5,1,100', 'a comma may have split its description or price'],
  ['4,Saree,1,₹1,25,000.00', 'a comma may have split its description or price'],
  ['1,Shirt, full sleeve,4,300', 'its quantity or price is no number of 0 or more'],
  ['1,Cap,0x10,80', 'its quantity or price is no number of 0 or more'],
  ['1,Cap,2,"80,5"', 'its quantity or price is no number of 0 or more'],
  ['1,Returned cap,-2,80', 'its quantity or price is no number of 0 or more'],
  [',Freight,nil,free', 'its quantity or price is no number of 0 or more'],
  ['A1,Cap,2,80', 'its SL is no number'],
  ['1;Cap;2;80', 'it has fewer than four fields'],
  [',TOTAL PCS,20,"12,550"', 'it is a total'],
  ['Grand Total,,20,"12,550"', 'it is a total'],
  [',,20,', 'it is a total'],
])('%j is named and not taken', (text, reason) => {
  const { lines, remarks } = importText(`1,"Belt\nbrown",2,150\n${text}`);
  expect([lines.length, remarks]).toEqual([1, [`Line 3 was not taken, as ${reason}: ${text}`]]);
});

test.each([
  '2, Jeans, 3, 500, 1400\n3,Cap,1,80,80',
  '2\tJeans\t3\t500\t450\n3\tCap\t1\t80\t75',
  'SL,Item,Qty,Rate,MRP\n2,Jeans,3,500,999\n3,Cap,1,80,120',
])('further columns are ignored, with one remark for all lines: %j', (text) => {
  const { lines, remarks } = importText(text);
  expect(lines).toMatchObject([{ description: 'Jeans', purchasePrice: 500 }, { purchasePrice: 80 }]);
  expect(remarks).toEqual([expect.stringContaining('Only the first four columns')]);
});

test.each([
  'Bill No,12,Date,05/06/26\nSL,Item,Qty,Rate\n1,Jeans,2,500',
  'Sharma Traders,,Date,June\nSL,Item,Qty,Rate\n1,Jeans,2,500',
  'Bill No,12,Date,05/06/26\n1,Jeans,2,500',
])('a title above the table is named and not taken: %j', (text) => {
  const { lines, remarks } = importText(text);
  expect(lines).toEqual([{ sl: 1, description: 'Jeans', quantity: 2, purchasePrice: 500 }]);
  expect(remarks).toEqual([expect.stringContaining('Line 1 was not taken')]);
});

test.each([
  ['SL,Item,Boxes,Pcs per Box,Rate', '1,Shirt,5,12,100'],
  ['SL,Item Code,Item,Qty,Rate', '1,4411,Shirt,2,500'],
  ['SL,Item,Price,Qty', '1,Shirt,250,5'],
  ['SL,Item,Qty,MRP,Rate', '1,Jeans,2,999,500'],
  ['SL,Item,38,40,42,Total,Rate', '1,Jeans,2,4,4,10,450'],
  ['9876543210\nSL,Item,Rate,Qty', '1,Shirt,180,6'],
  ['Bill No,12,Date,05/06/26\nSL,Item,Rate,Qty', '1,Shirt,180,6'],
  ['Stock List,,,,\n,Item,Size,Qty,Rate', ',Jeans,32,2,500'],
])('under "%s" nothing is guessed', (header, text) => {
  expect(() => importText(`${header}\n${text}`)).toThrow('Expected: SL, description, quantity, purchase price.');
});

test.each([
  ['SL,Item,Qty,Rate,Amount', '1,Saree,2,1,450,2900'],
  ['SL,Item,Qty,Rate,Amount', '1,Belt, 34,2,500,1000'],
  ['SL,Item,Qty,Rate,Amount,Remark', '1,Saree,2,1,100'],
])('under the header %j, %j is seen to be split', (header, text) => {
  const { lines, remarks } = importText(`${header}\n${text}`);
  expect([lines.length, remarks]).toEqual([0, [expect.stringContaining('a comma may have split')]]);
});
