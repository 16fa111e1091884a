import type { StaffShift } from '../../../src/shared/records';
import type { DemoUser, Row } from './demo-business';
import type { MoreRows } from './more-rows';
import { DAY_MS, HOUR_MS, midnightBefore } from './tills';

/** From today on the two weeks that are planned, then the three that were. */
const DAYS = Array.from({ length: 35 }, (_, index) => (index < 14 ? index : 13 - index));

/** The office names so many of those who share a shift. */
const TOGETHER = 4;
/** Sari and Wulan: the register can still record them today. */
const TO_COME = [4, 6];

/** When people work in the outlets, with when they came and went. */
export const staffShifts: MoreRows = ({ outlets, users, now }) => {
  const midnight = midnightBefore(now);
  const planned = outlets.flatMap(({ outlet }) => {
    const staff = users
      .filter(({ company_id, store_ids }) => company_id === outlet.company_id && store_ids?.[0] === outlet.id)
      .slice(0, 2 * TOGETHER);
    return DAYS.flatMap(day =>
      staff.map((user, index) =>
        shiftOf(user, outlet.id, midnight + day * DAY_MS, {
          isLate: index % 2 === 1,
          until: day === 0 && TO_COME.includes(user.id) ? 0 : now,
        }),
      ),
    );
  });
  return { shifts: planned.map((shift, index) => ({ ...shift, id: index + 1 })) };
};

function shiftOf(
  { id: user_id, company_id }: DemoUser,
  store_id: number,
  midnight: number,
  { isLate, until }: { isLate: boolean; until: number },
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
    status: gone < until ? 'completed' : come < until ? 'checked_in' : 'scheduled',
    ...(come < until && { check_in_time: come, check_in_distance_m: 12 }),
    ...(gone < until && { check_out_time: gone, check_out_distance_m: 18 }),
  };
}
