import { distance, type Point, point } from '../../shared/map/location-policy';
import type { DeliveryPin } from '../../shared/records';

/** How far from the outlet a pin lies, and whether the outlet delivers there. */
export interface Reach {
  /** None without a pin, or where the outlet hasn't said where it is. */
  km: number | null;
  isInside: boolean;
}

export function reachOf(pin: Point | null, outlet: Point | null | undefined, areaKm: number | undefined): Reach {
  const [from, to] = [outlet, pin].map(place => place && point(place.latitude, place.longitude));
  if (!from || !to) return { km: null, isInside: false };
  const exact = distance(from, to);
  return { km: Math.max(0.001, Math.ceil(exact * 1000) / 1000), isInside: exact <= Number(areaKm ?? Number.NaN) };
}

/** Whether the service still vouches for where the pin began. */
export function isFresh(pin: DeliveryPin | null): pin is DeliveryPin {
  return !!pin?.location_proof && Number(pin.expires_at) > Date.now();
}
