/*
 * Checks deliveryFee by distance and by clock. Times are built with a +07:00 offset and read back
 * in Asia/Jakarta, so the table doesn't depend on the device's zone.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { DeliveryRules } from '../records';
import { deliveryFee } from './delivery-fee';

/**
 * No fee_mode is set, so distance decides. The nearer band must come first, as the first one that
 * reaches far enough wins.
 */
const rules: Partial<DeliveryRules> = {
  area_km: 5,
  distance_fees: [
    { id: 'near', max_km: 2, fee: 8000 },
    { id: 'far', max_km: 5, fee: 15_000 },
  ],
  time_fees: [
    { id: 'night', start: '22:00', end: '02:00', fee: 20_000 },
    { id: 'noon', start: '11:00', end: '13:00', fee: 5000 },
  ],
};

test('a delivery costs by its distance, or by the time at the outlet', () => {
  const at = (clock: string) => Date.parse(`2026-03-02T${clock}:00+07:00`);
  const byTime = { ...rules, fee_mode: 'time' } as const;
  const always = { ...byTime, time_fees: [{ id: 'day', start: '08:00', end: '08:00', fee: 9000 }] };
  // A band includes its max_km: 2 km costs 8000, 2.001 km the next band's 15 000. A time window
  // leaves out its end, so 02:00 costs nothing.
  const cases: [Partial<DeliveryRules>, distance: number, clock: string, fee: number][] = [
    [rules, 2, '12:00', 8000],
    [rules, 2.001, '12:00', 15_000],
    [rules, 5, '12:00', 15_000],
    [rules, 5.001, '12:00', 0],
    [rules, 0, '12:00', 0],
    [rules, Number.NaN, '12:00', 0],
    [{ ...rules, area_km: undefined as never }, 1, '12:00', 0],
    [byTime, 1, '23:30', 20_000],
    [byTime, 1, '01:59', 20_000],
    [byTime, 1, '02:00', 0],
    [byTime, 1, '12:59', 5000],
    [always, 1, '03:00', 9000],
  ];
  for (const [outlet, distance, clock, fee] of cases)
    assert.equal(deliveryFee(outlet, distance, at(clock), 'Asia/Jakarta'), fee, `${distance} km at ${clock}`);
  // An unknown zone falls back to the device's clock; a window from 08:00 to 08:00 lasts all day,
  // so the fee holds whatever that clock shows.
  assert.equal(deliveryFee(always, 1, at('12:00'), 'Nowhere/Else'), 9000);
});
