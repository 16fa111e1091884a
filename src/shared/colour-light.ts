/** Light of each primary colour, from 0 to 1. */
export type Rgb = readonly [red: number, green: number, blue: number];

/**
 * Expects linear light, as readColour returns it. The weights add up to 1, so white gives 1 and
 * black 0.
 */
export function luminance([red, green, blue]: Rgb): number {
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

export function readColour(text: string): Rgb | null {
  const digits = /^#([\da-f]{3}|[\da-f]{6})$/i.exec(text.trim())?.[1];
  if (!digits) return null;
  // Short colours double each digit: "#f80" reads as ff, 88, 00.
  const pairs = digits.length === 3 ? [...digits].map(digit => digit + digit) : digits.match(/../g)!;
  return pairs.map(pair => {
    const value = Number.parseInt(pair, 16) / 255;
    // Undoes the sRGB curve: 80 is 0.502 as written, but about 0.216 as light.
    return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
  }) as unknown as Rgb;
}
