/*
 * Builds the text that goes to the model ahead of the bill pages. Three fixed blocks of rules come
 * first, and the shop's own product, colour and size names follow, cut to a limit so that a large
 * catalogue cannot grow the prompt without end.
 */
import type { AiExtractRequest } from '#common/purchases/ai-bill';

const MAX_PRODUCT_NAMES = 1000;
const MAX_MASTER_NAMES = 500;

/**
 * The member names used in these rules, such as purchasePrice and confidence, must match those of
 * billSchema. The date format is asked for here alone, since the schema accepts any text.
 */
const READING_RULES = `You are reading a supplier's purchase bill for a retail shop.
- All attached pages together form one invoice.
- Give every item line the serial number printed on the bill. Never renumber; the numbering runs on across pages.
- Headers repeated on later pages and page footers are not item lines.
- Answer with JSON of the given schema and nothing else.
- For each line give the quantity, the rate (purchasePrice) and the line total.
- Never guess a figure. Write 0 for one that you cannot read, and lower the line's confidence.
- Where you can, check that quantity times rate agrees with the line total.
- confidence is a fraction from 0 to 1, where 1 means certain.
- Give the supplier's name, the invoice number and the invoice date (as YYYY-MM-DD) when they can be seen.`;

const CONTINUATION_RULE = `Handwritten bills often continue an item on the next line.
- A line with no serial number, quantity or price of its own that holds only model, colour or size words belongs to
  the numbered item before it. It is not an item of its own.
- Every new serial number opens a new item.
- Put such words into the item's modelNames, colorNames and sizeNames as candidate values.
For example, these two lines are one item:
  7  Cotton kurti   12   250   3000
     Anarkali  M L XL  Red Blue
Its lists are modelNames ["Anarkali"], sizeNames ["M", "L", "XL"] and colorNames ["Red", "Blue"].
The lists are hints, not variant combinations or quantities. Do not pair colours with sizes and do not split the
quantity unless the bill says so.`;

const MATCHING_RULE = `Match the lines to the shop's own lists, which follow.
- suggestedProductName is exactly one name from the product catalog when you are confident of the match, else empty.
- Take colours and sizes only from the master lists. Never guess them.
- Put model words that you can read into modelNames; otherwise leave it empty.`;

export function billPrompt(request: AiExtractRequest): string {
  // Products stand one to a line, while colours and sizes are joined by commas. The lists must
  // stay last, because the matching rule announces them as what follows.
  const lists = [
    'Ormida product catalog:',
    ...firstNames(request.productNames, MAX_PRODUCT_NAMES),
    '',
    'Colour masters:',
    firstNames(request.colorNames, MAX_MASTER_NAMES).join(', '),
    '',
    'Size masters:',
    firstNames(request.sizeNames, MAX_MASTER_NAMES).join(', '),
  ];
  return [READING_RULES, CONTINUATION_RULE, MATCHING_RULE, lists.join('\n')].join('\n\n');
}

/**
 * Empty names go before the cut, so they take up no places: ['', 'A', 'B'] with a limit of 2 gives
 * A and B.
 */
function firstNames(names: string[], limit: number): string[] {
  return names.filter(Boolean).slice(0, limit);
}
