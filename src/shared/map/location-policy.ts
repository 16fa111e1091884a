/**
 * Turns raw coordinates into a checked point, or null, and measures the great-circle distance
 * between two points with the haversine formula.
 */
export interface Point {
  latitude: number;
  longitude: number;
}

type Coordinate = number | string | null | undefined;

/** A place on earth; null for anything else. */
export function point(latitude: Coordinate, longitude: Coordinate): Point | null {
  // Number('') is 0, so a blank has to be caught before it passes for a place at 0.
  const given = [latitude, longitude].map(value => (value === null || value === undefined ? '' : String(value).trim()));
  if (given.includes('')) return null;
  const [north, east] = given.map(Number) as [number, number];
  // NaN fails both comparisons, so text that is no number gives null too.
  return Math.abs(north) <= 90 && Math.abs(east) <= 180 ? { latitude: north, longitude: east } : null;
}

const EARTH_KM = 6371.0088;

/** Kilometres along the ground. */
export function distance(from: Point, to: Point): number {
  const radians = (degrees: number) => (degrees * Math.PI) / 180;
  const half = (one: number, other: number) => Math.sin(radians(other - one) / 2) ** 2;
  const across = Math.cos(radians(from.latitude)) * Math.cos(radians(to.latitude));
  const h = half(from.latitude, to.latitude) + across * half(from.longitude, to.longitude);
  // Rounding can lift the root just above 1, where asin gives NaN.
  return 2 * EARTH_KM * Math.asin(Math.min(1, Math.sqrt(h)));
}
