/*
 * Takes the position a guest's phone reports and hands back a random proof tied to one outlet. The
 * order side later passes that proof to isLocated, which looks it up in the same stored values.
 * Only the outlet and the expiry are kept; the coordinates go back to the guest in the reply.
 */
import { randomUUID } from 'node:crypto';
import { point } from '../../../../src/shared/map/location-policy';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes, type Service } from '../../service';
import { ServiceError } from '../../service-error';
import { orderingRules } from './menu/ordering-rules';
import { publicStore } from './menu/public-menu';

/**
 * 30 minutes, or 1,800,000 milliseconds.
 */
const KEPT_MS = 30 * 60_000;
const LOCATED = 'delivery-locations';

interface Located {
  store: number;
  expires_at: number;
}

/** Vouches for where a guest's phone was, for as long as it takes to order. */
export const deliveryLocations: Family = service =>
  newRoutes().post('/api/public/store/:publicId/delivery-location', async c => {
    const store = publicStore(service, c);
    if (!orderingRules(service, store).delivery?.active)
      throw new ServiceError(409, 'DELIVERY_OFF', 'This outlet does not deliver.');
    const { latitude, longitude } = await bodyFields(c);
    // The body is unchecked input despite the casts; a position that yields no point is refused.
    const place = point(latitude as number, longitude as number);
    if (!place) throw new ServiceError(422, 'NO_PLACE', 'Your location could not be found. Check GPS and try again.');
    const location_proof = randomUUID();
    const expires_at = service.now() + KEPT_MS;
    service.values.set(LOCATED, location_proof, { store: store.id, expires_at } satisfies Located);
    return { data: { ...place, location_proof, expires_at } };
  });

/** Whether an order's proof is one of this outlet's, and still holds. */
export function isLocated({ values, now }: Service, store: number, proof: unknown): boolean {
  const located = values.get<Located>(LOCATED, String(proof));
  // An unknown proof finds nothing and gives false, as does another outlet's. At the very moment
  // of expiry it no longer holds. Checking does not use a proof up.
  return located?.store === store && located.expires_at > now();
}
