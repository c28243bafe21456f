/** How a stock source is named to the user. */
export function sourceLabel(sourceType: string, purchaseNumber: string | null): string {
  switch (sourceType) {
    case 'OPENING_STOCK':
      return 'Opening Stock';
    case 'PURCHASE':
      return purchaseNumber ?? 'Purchase';
    default:
      return sourceType;
  }
}
