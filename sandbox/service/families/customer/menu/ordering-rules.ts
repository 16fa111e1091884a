import type {
  DeliveryRules,
  HourRange,
  OnlineOutletRules,
  OrderingRules,
  OutletDayHours,
  OutletPhoto,
  OutletPublicInfo,
  Store,
} from '../../../../../src/shared/records';
import { wallClock } from '../../../../../src/shared/wall-clock';
import type { Row } from '../../../demo/demo-business';
import type { Service } from '../../../service';
import { guestSalesType } from './public-menu';

/** How an outlet takes orders now, from what its office stores. */
export function orderingRules(service: Service, store: Store & Row): OrderingRules {
  const { records } = service;
  const clock = wallClock(service.now(), store.timezone ?? 'Asia/Jakarta');
  const queue = records.get<Row & { active?: boolean }>('queue-rules', store.id);
  return {
    pickup_enabled: !!guestSalesType(service, store.id, 'pickup'),
    pickup_offline_payment: true,
    dine_in_enabled: !!guestSalesType(service, store.id, 'dine_in'),
    outlet: outletInfo(service, store, clock),
    delivery: deliveryRules(service, store, clock),
    queue: { active: !!queue?.active },
    reservation: { active: true, advance_days: 30, weekdays: [0, 1, 2, 3, 4, 5, 6] },
  };
}

function outletInfo({ records }: Service, { id }: Row, clock: string): OutletPublicInfo {
  const outlet = records.get<Row & { rules: Partial<OnlineOutletRules>; photos?: OutletPhoto[] }>('online-outlets', id);
  const { by_week, days, daily_hours, info } = outlet?.rules ?? {};
  return {
    open_now: by_week ? isOpenInWeek(days ?? [], clock) : !daily_hours?.enabled || isWithin(daily_hours, clock),
    ...(by_week !== undefined && { by_week }),
    ...(days && { days }),
    ...(daily_hours && { daily_hours }),
    ...(info && { info }),
    photos: outlet?.photos ?? [],
  };
}

function deliveryRules({ records }: Service, { id }: Row, clock: string): OrderingRules['delivery'] {
  const { rules } = records.get<Row & { rules: DeliveryRules }>('delivery-rules', id) ?? {};
  if (!rules) return { active: false };
  const { pickup_location, ...rest } = rules;
  const hours = rules.opening_hours;
  return {
    ...rest,
    outlet_location: pickup_location,
    open_now: !hours.length || hours.some(row => isWithin(row, clock)),
  };
}

/** Past midnight, the hours of an evening still belong to its weekday. */
function isOpenInWeek(days: OutletDayHours[], clock: string): boolean {
  const today = new Date(`${clock.slice(0, 10)}T00:00:00Z`).getUTCDay();
  const time = clock.slice(11, 16);
  return days.some(({ day, enabled, start, end, intervals }) => {
    if (!enabled) return false;
    const periods = intervals?.length ? intervals : [{ start, end }];
    return periods.some(period => {
      if (period.start < period.end) return day === today && isWithin(period, clock);
      return (day === today && time >= period.start) || (day === (today + 6) % 7 && time < period.end);
    });
  });
}

/** Equal hours are the whole day. */
function isWithin({ start, end }: HourRange, clock: string): boolean {
  const time = clock.slice(11, 16);
  if (start === end) return true;
  return start < end ? time >= start && time < end : time >= start || time < end;
}
