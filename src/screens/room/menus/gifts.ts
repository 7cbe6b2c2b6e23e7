/** The gifts that members can buy for each other, with their price in coins. */
export const GIFTS = [
  { code: 'gift000', coins: 20 },
  { code: 'gift001', coins: 50 },
  { code: 'gift002', coins: 100 },
  { code: 'gift003', coins: 200 },
  { code: 'gift004', coins: 500 },
  { code: 'gift005', coins: 750 },
  { code: 'gift006', coins: 1000 },
  { code: 'gift007', coins: 1500 },
  { code: 'gift008', coins: 2000 },
  { code: 'gift009', coins: 3000 },
  { code: 'gift010', coins: 5000 },
  { code: 'gift011', coins: 10_000 },
] as const;
