/** The finest quantity that bills keep. */
export function quantity(value: number): number {
  return Math.round((value + Number.EPSILON) * 1e6) / 1e6;
}
