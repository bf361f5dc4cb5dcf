// picking.ts: draws lots that don't all weigh the same.

export function pick<T>(lots: readonly (readonly [T, weight: number])[]): T {
  let left = Math.random() * lots.reduce((sum, [, weight]) => sum + weight, 0);
  for (const [what, weight] of lots) {
    left -= weight;
    if (left <= 0) return what;
  }
  return lots[0][0];
}
