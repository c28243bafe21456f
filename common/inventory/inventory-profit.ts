export interface InventoryProfit {
  profitPerUnit: number;
  /** Profit as a percentage of the cost; null for stock that cost nothing. */
  marginPercent: number | null;
  potentialProfit: number;
}

export function calculateInventoryProfit(
  purchaseCost: number,
  sellingPrice: number,
  availableQuantity: number,
): InventoryProfit {
  const profitPerUnit = sellingPrice - purchaseCost;
  return {
    profitPerUnit,
    marginPercent: purchaseCost > 0 ? (profitPerUnit / purchaseCost) * 100 : null,
    potentialProfit: profitPerUnit * availableQuantity,
  };
}
