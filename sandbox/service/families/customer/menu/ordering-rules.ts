/*
 * Gathers an outlet's stored settings, hours, delivery, queue and booking rules into one answer on
 * how it takes orders. A channel is on only when the outlet's ordering switch, the channel's own
 * setting and a matching sales type agree. Being switched on and being open are kept apart:
 * `open_now` follows the hours at this moment and doesn't change the enabled flags.
 */
import type {
  Channel,
  DeliveryRules,
  OnlineOutletRules,
  OrderingRules,
  OutletPhoto,
  Store,
} from '../../../../../src/shared/records';
import { isDeliveryOpen, isOutletOpen } from '../../../../../src/shared/time/opening-hours';
import type { Row } from '../../../demo/demo-business';
import { isSwitchedOn } from '../../../outlet-settings';
import { reservationRules, takesOnlineBookings } from '../../../reservations';
import type { Service } from '../../../service';
import { guestSalesType } from './public-menu';

interface OutletRow extends Row {
  rules: Partial<OnlineOutletRules>;
  photos?: OutletPhoto[];
}

/** How an outlet takes orders now, from what its office stores; at a table, whether it takes them from there. */
export function orderingRules(service: Service, store: Store & Row, table?: Row): Required<OrderingRules> {
  const { records } = service;
  const { id, timezone = 'Asia/Jakarta' } = store;
  const now = service.now();
  const saved = records.list('settings', { where: { store_id: id, scope: 'online' } });
  // A setting that was never saved counts as on; only a stored `false` switches it off.
  const isOn = (name: string) => saved.find(({ key }) => key === name)?.value !== false;
  const isOrdering = isSwitchedOn(service, id, 'qr.customer_ordering_enabled');
  const takes = (channel: Channel) =>
    isOrdering && isOn(`${channel}_enabled`) && !!guestSalesType(service, id, channel);
  const { rules: outlet = {}, photos = [] } = records.get<OutletRow>('online-outlets', id) ?? {};
  // Without a list each table may order, and with one only those on it, so an empty list shuts out
  // all tables. With no table given this check passes.
  const isTableOn = !table || !outlet.table_ids || outlet.table_ids.includes(table.id);
  const delivery = records.get<Row & { rules: DeliveryRules }>('delivery-rules', id)?.rules;
  // `pickup_location` is taken out so that it goes to guests only under the name
  // `outlet_location`. An outlet without delivery rules counts as not delivering.
  const { pickup_location: outlet_location = null, ...rules }: Partial<DeliveryRules> = delivery ?? { active: false };
  const hasTables = records.count('tables', { store: id }) > 0;
  const { advance_days, weekdays } = reservationRules(service, id);
  return {
    pickup_enabled: takes('pickup'),
    pickup_offline_payment: isOn('pickup_offline_payment'),
    dine_in_enabled: takes('dine_in') && isTableOn,
    outlet: { ...outlet, photos, open_now: isOutletOpen(outlet, now, timezone) },
    delivery: {
      ...rules,
      active: isOrdering && rules.active,
      outlet_location,
      open_now: isDeliveryOpen(rules, outlet, now, timezone),
    },
    queue: { active: !!records.get('queue-rules', id)?.active },
    // Guests who book need something to sit at.
    reservation: { active: hasTables && takesOnlineBookings(service, id), advance_days, weekdays },
  };
}
