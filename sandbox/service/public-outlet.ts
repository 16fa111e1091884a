/*
 * Finds an outlet by its public id and puts together the rules by which it takes orders right now.
 * The rules are spread over several collections, looked up by the outlet's id, and a record that
 * was never saved gives way to defaults. Whether it is open is worked out at call time from the
 * service's clock and the outlet's time zone, so the result goes stale.
 */
import { isDeliveryOpen, isOutletOpen } from '../../src/shared/opening-hours';
import type {
  DeliveryRules,
  OnlineOutletRules,
  OrderingRules,
  OutletPhoto,
  ReservationRules,
  Store,
} from '../../src/shared/records';
import type { Row } from './demo/demo-business';
import type { Service } from './service';
import { notFound } from './service-error';

export type PublicOutlet = Store & Row;

/** The outlet whose pages a guest has open. */
export function publicOutlet({ records }: Service, publicId: string): PublicOutlet {
  const store = records.first<PublicOutlet>('stores', { where: { public_id: publicId } });
  if (!store) throw notFound('This outlet');
  return store;
}

/** How the outlet takes orders, queuing guests and bookings at this moment. */
export function orderingRules({ records, now }: Service, { id, timezone }: PublicOutlet): OrderingRules {
  const saved = records.list('settings', { where: { store_id: id, scope: 'online' } });
  // A switch is on unless `false` itself was saved, so an outlet without settings has them all on.
  const isOn = (name: string) => saved.find(({ key }) => key === name)?.value !== false;
  const { rules: outlet = {}, photos = [] } = records.get<OutletRow>('online-outlets', id) ?? {};
  // The pickup place is saved among the delivery rules but handed out as `outlet_location`, null
  // where there is none.
  const { pickup_location: outlet_location = null, ...delivery } =
    records.get<Row & { rules: Partial<DeliveryRules> }>('delivery-rules', id)?.rules ?? {};
  // `daily_hours` and `info` get no default, because the reply leaves them out when they are
  // empty.
  const { by_week = false, daily_hours, days = [], info } = outlet;
  const reservation = records.get<Row & { rules: Partial<ReservationRules> }>('reservation-rules', id)?.rules;
  return {
    pickup_enabled: isOn('pickup_enabled'),
    pickup_offline_payment: isOn('pickup_offline_payment'),
    dine_in_enabled: isOn('dine_in_enabled'),
    outlet: {
      open_now: isOutletOpen(outlet, now(), timezone),
      ...{ by_week, days, photos },
      ...(daily_hours && { daily_hours }),
      ...(info && { info }),
    },
    delivery: { ...delivery, outlet_location, open_now: isDeliveryOpen(delivery, outlet, now(), timezone) },
    queue: { active: !!records.get('queue-rules', id)?.active },
    reservation: { active: false, ...reservation },
  };
}

interface OutletRow extends Row {
  rules: Partial<OnlineOutletRules>;
  photos?: OutletPhoto[];
}
