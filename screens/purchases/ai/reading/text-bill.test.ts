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
  ['SL,Description,Price,Qty\n1,Shirt,250,5', [1, 'Shirt', 5, 250]],
])('%j is read without a remark', (text, line) => {
  const { lines, remarks } = importText(text);
  expect([lines.map(Object.values), remarks]).toEqual([[line], []]);
});

test.each([
  ['4,Jeans,5,1,100', 'its price may hold a comma'],
  ['4,Saree,1,₹1,25,000.00', 'its price may hold a comma'],
  ['1,Shirt, full sleeve,4,300', 'its quantity or price is no number of 0 or more'],
  ['1,Cap,0x10,80', 'its quantity or price is no number of 0 or more'],
  ['1,Cap,2,"80,5"', 'its quantity or price is no number of 0 or more'],
  ['1,Returned cap,-2,80', 'its quantity or price is no number of 0 or more'],
  [',Freight,nil,free', 'its quantity or price is no number of 0 or more'],
  ['A1,Cap,2,80', 'its SL is no number'],
  ['1;Cap;2;80', 'it has fewer than four fields'],
  [',Total,20,"12,550"', 'it is a total'],
])('%j is named and not taken', (text, reason) => {
  const { lines, remarks } = importText(`1,"Belt\nbrown",2,150\n${text}`);
  expect([lines.length, remarks]).toEqual([1, [`Line 3 was not taken, as ${reason}: ${text}`]]);
});

test.each(['2, Jeans, 3, 500, 1400', '2,Jeans,1,500,500', '2\tJeans\t3\t500\t450'])(
  '%j is read, and its further field is named',
  (text) => {
    const { lines, remarks } = importText(text);
    expect(lines).toMatchObject([{ description: 'Jeans', purchasePrice: 500 }]);
    expect(remarks).toEqual([`Line 1 was read without its further fields: ${text}`]);
  },
);

test.each([
  ['S.No,Particulars,HSN,Qty,Rate,Amount', '1,Jeans,6203,2,500,1000'],
  ['S.Nos\tItem\tGST Rate\tMRP\tRate\tUnit\tPcs', '1\tJeans\t5\t999\t500\tpair\t2'],
  ['SL,Item,Qty,MRP,Rate', '1,Jeans,2,999,500'],
  ['SL,Item,Qty,Rate,MRP', '1,Jeans,2,500,999'],
  ['SL,Item,Size,Stock,Cost,MRP', '1,Jeans,32,2,500,999'],
  ['SL,Item,In Stock,Qty,Rate', '1,Jeans,7,2,500'],
  ['SL,Item,Size,Units,Sale Price,Purchase Price', '1,Jeans,32,2,999,500'],
  ['SL,Item,HSN,Qty,Rate,CGST 2.5%,SGST 2.5%', '1,Jeans,6203,2,500,25,25'],
  ['SL,Item,HSN/SAC,Quantity,Rate (Incl. of Tax),Amount', '1,Jeans,6203,2,500,1000'],
  ['Sl No.,Description of Goods,HSN/SAC,Quantity,Rate,per,Amount', '1,Jeans,6203,2 Pcs.,500.00,Pcs,1000.00'],
  ['SL,Item,Size,Disc %,Stock,CP', '1,Jeans,32,10,2,500'],
  ['SL,Item,Size,Balance,Cost', '1,Jeans,32,2,500'],
  ['SL,Item,Opening Stock,Inward,Outward,Closing Stock,Cost', '1,Jeans,7,3,8,2,500'],
  ['SL,Item,Rate/Pcs,Pcs,Amount', '1,Jeans,500,2,1000'],
  [',Item,HSN,Qty,Rate', '1,Jeans,6203,2,500'],
  ['SL,Item,Size,Qty,Price,Purchase Price', '1,Jeans,32,2,999,500'],
  ['SL,Item,Qty,S.Rate,P.Rate', '1,Jeans,2,999,500'],
  ['SL,Item,Design No,Stock in Hand,Cost Price', '1,Jeans,4411,2,500'],
  ['SL,Item,Rate (%),Qty,Total Price,Unit Price', '1,Jeans,5,2,1000,500'],
])('under "%s" the quantity and the price are those of the header', (header, text) => {
  const { lines, remarks } = importText(`${header}\n${text}`);
  expect(lines).toEqual([{ sl: 1, description: 'Jeans', quantity: 2, purchasePrice: 500 }]);
  expect(remarks).toEqual([`Line 2 was read without its further fields: ${text}`]);
});

test.each([
  ['SL,Item,Colour,S,M,L,Total,Rate', '1,Jeans,Blue,2,4,4,10,450'],
  ['SL,Item,38,40,42,Total,Rate', '1,Jeans,2,4,4,10,450'],
  ['SL,Item,Qty,SP,CP', '1,Jeans,2,999,500'],
  ['SL,Item,Qty,Amount', '1,Jeans,2,1000'],
  ['SL,Item,Ordered Qty,Supplied Qty,Rate', '1,Jeans,5,2,500'],
])('under "%s" nothing is guessed', (header, text) => {
  const { lines, remarks } = importText(`${header}\n${text}`);
  expect([lines.length, remarks]).toEqual([0, [expect.stringContaining('the header leaves open')]]);
});

test.each(['S.No\tItem\tHSN\tQty\tRate\n1\tShirt\t6205\t3\t', 'SL,Item,Size,Stock,MRP\n1,Shirt,40,3,999'])(
  'under a header, a row without its price keeps its quantity: %j',
  (text) => {
    expect(importText(text).lines).toMatchObject([{ quantity: 3, purchasePrice: 0 }]);
  },
);

test.each([
  '\tStock List\t\t\t\nSL,Item,Size,Qty,Rate\n1,Jeans,32,2,500',
  ',Invoice No.,55,,\nSL,Item,Size,Qty,Rate\n1,Jeans,32,2,500',
  ',Item,Size,Qty,Rate\n,Jeans,32,2,500',
])('the header holds also below a title and without serial numbers: %j', (text) => {
  expect(importText(text).lines.at(-1)).toMatchObject({ description: 'Jeans', quantity: 2, purchasePrice: 500 });
});

test.each([
  ['1,Saree,5007,2,1,450,2,900', 'its price may hold a comma'],
  ['1,Jeans, blue,6203,2,1150,2300', 'it has more fields than the header'],
])('under a header too, what a comma has split is not taken: %j', (text, reason) => {
  const { lines, remarks } = importText(`S.No,Particulars,HSN,Qty,Rate,Amount\n${text}`);
  expect([lines.length, remarks]).toEqual([0, [expect.stringContaining(reason)]]);
});
