/** The price of a physical item: the one recorded at its receipt, else its SKU's. A recorded price of 0 stands. */
export function resolveStockPrice(snapshot: unknown, fallback: unknown): number {
  return usablePrice(snapshot) ?? usablePrice(fallback) ?? 0;
}

function usablePrice(value: unknown): number | null {
  if (value === null || value === '') {
    return null;
  }
  const price = Number(value);
  return Number.isFinite(price) && price >= 0 ? price : null;
}
