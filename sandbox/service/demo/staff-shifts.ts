import type { StaffShift } from '../../../src/shared/records';
import type { DemoUser, Row } from './demo-business';
import type { MoreRows } from './more-rows';
import { DAY_MS, HOUR_MS, midnightBefore } from './tills';

/** From today on the two weeks that are planned, then the three that were. */
const DAYS = Array.from({ length: 35 }, (_, index) => (index < 14 ? index : 13 - index));

/** When everybody works in the outlets. Those before today have come and gone. */
export const staffShifts: MoreRows = ({ outlets, users, now }) => {
  const midnight = midnightBefore(now);
  const planned = outlets.flatMap(({ outlet }) => {
    const staff = users.filter(
      ({ company_id, store_ids }) => company_id === outlet.company_id && store_ids?.[0] === outlet.id,
    );
    return DAYS.flatMap(day =>
      staff.map((user, index) =>
        shiftOf(user, outlet.id, midnight + day * DAY_MS, { isLate: index % 2 === 1, hasBeen: day < 0 }),
      ),
    );
  });
  return { shifts: planned.map((shift, index) => ({ ...shift, id: index + 1 })) };
};

function shiftOf(
  { id: user_id, company_id }: DemoUser,
  store_id: number,
  midnight: number,
  { isLate, hasBeen }: { isLate: boolean; hasBeen: boolean },
): Omit<StaffShift, 'id'> & Omit<Row, 'id'> {
  const [start, end] = isLate ? [14, 22] : [7, 15];
  const come = midnight + start * HOUR_MS - user_id * 47_000;
  const gone = midnight + end * HOUR_MS + user_id * 61_000;
  return {
    store_id,
    company_id,
    user_id,
    shift_date: new Date(midnight + DAY_MS / 2).toISOString().slice(0, 10),
    start_time: `${String(start).padStart(2, '0')}:00`,
    end_time: `${end}:00`,
    notes: isLate ? 'Sore' : 'Pagi',
    status: hasBeen ? 'completed' : 'scheduled',
    ...(hasBeen && { check_in_time: come, check_out_time: gone, check_in_distance_m: 12, check_out_distance_m: 18 }),
  };
}
