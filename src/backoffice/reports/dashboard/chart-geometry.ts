type Point = { revenue?: number | string | null };

export interface ChartGeometry {
  maximum: number;
  minimum: number;
  /** There is nothing but zeros. */
  empty: boolean;
  zeroY: number;
  /** What the lines of the grid stand for, from the top. */
  ticks: number[];
  points: { x: number; y: number }[];
}

const [LEFT, WIDTH] = [10, 980];

/** Where a line of amounts runs on a drawing 1000 units wide, between round numbers above and below it. */
export function chartGeometry(points: readonly Point[], { top = 15, bottom = 280 } = {}): ChartGeometry {
  const values = points.map(({ revenue }) => Number(revenue) || 0);
  const [highest, lowest] = [Math.max(0, ...values), Math.min(0, ...values)];
  const above = roundUp(highest);
  const maximum = above || (lowest < 0 ? 0 : 1);
  const minimum = 0 - roundUp(-lowest);
  const y = (value: number) => bottom - ((value - minimum) / (maximum - minimum)) * (bottom - top);
  const x = (index: number) => (values.length === 1 ? 500 : LEFT + (index * WIDTH) / (values.length - 1));
  return {
    maximum,
    minimum,
    zeroY: y(0),
    empty: highest === 0 && lowest === 0,
    ticks: [1, 0.75, 0.5, 0.25, 0].map(part => minimum + part * (maximum - minimum)),
    points: values.map((value, index) => ({ x: x(index), y: y(value) })),
  };
}

/** To one leading digit: 1,234,567 becomes 2,000,000. */
function roundUp(value: number): number {
  if (value <= 0) return 0;
  // The power's own digits are exact, a logarithm's are not.
  const unit = Number(`1e${value.toExponential().split('e')[1]}`);
  return Math.ceil(value / unit) * unit;
}
