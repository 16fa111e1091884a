/*
 * Records when staff come and go, with a photo and the distance from the outlet, and lists those
 * times again. A post settles the outlet, then the person, the PIN, the photo and the distance,
 * and only then looks at the planned shift and writes to it. Times go into the shift's own row,
 * while photos are kept in a separate collection that points back to it by shift id and action.
 * The readers build on the same outlet and person lookups, and show colleagues' history and photos
 * only to accounts with the right to see users.
 */
import type { Context } from 'hono';
import type { AttendanceDay, AttendanceRecord, StaffShift, Store } from '../../../../src/shared/records';
import { addDays } from '../../../../src/shared/time/calendar-days';
import { wallClock } from '../../../../src/shared/time/wall-clock';
import { hasRight, requireStore } from '../../access';
import type { Account, UserRow } from '../../accounts';
import type { Row } from '../../demo/demo-business';
import { secretMatches } from '../../secrets';
import { type Family, newRoutes, type RequestContext } from '../../service';
import { notFound, ServiceError } from '../../service-error';

type Call = Context<RequestContext>;
type ShiftRow = StaffShift & Row;
type Outlet = Store & Row;

/** Pictures of people aren't kept with those that everybody may see. */
const PHOTOS = 'attendance-photos';
/**
 * Prefix of the shift's columns for each action: check-in fills check_in_time,
 * check_in_distance_m, check_in_notes and check_in_address.
 */
const FIELDS = { 'check-in': 'check_in', 'check-out': 'check_out' } as const;
const MESSAGES = { 'check-in': 'Checked in successfully.', 'check-out': 'Checked out successfully.' };

/** Who comes and goes. What was recorded stands with the planned shift, and has its id. */
export const attendance: Family = service => {
  const { records } = service;
  // The row is taken from the account's own outlets, so an outlet that isn't among them ends in a
  // 404.
  const outletOf = (c: Call, asked: unknown): Outlet => {
    const store = requireStore(c.var.account, asked);
    const outlet = c.var.account.stores.find(({ id }) => id === store);
    if (!outlet) throw notFound('This outlet');
    return outlet;
  };
  // People without a list of outlets, or with an empty one, belong to all of the company's
  // outlets. A missing active flag counts as active.
  const peopleOf = ({ id, company_id }: Outlet) =>
    records
      .list<UserRow>('users', { company: Number(company_id) })
      .filter(({ active = true, store_ids }) => active && (!store_ids?.length || store_ids.includes(id)));
  const personOf = (outlet: Outlet, id: number) => {
    const person = peopleOf(outlet).find(user => user.id === id);
    if (!person) throw notFound('This employee');
    return person;
  };
  // The date on the outlet's clock, not the server's: at 23:30 UTC it is already the next day in
  // Jakarta.
  const today = ({ timezone }: Outlet) => wallClock(service.now(), timezone).slice(0, 10);
  const hasPhoto = (shift: number, action: string) => !!records.count(PHOTOS, { where: { shift, action } });

  const record = async (c: Call) => {
    const action = c.req.param('action') as keyof typeof FIELDS;
    const { photo, notes, ...sent } = await c.req.parseBody();
    const { user } = c.var.account;
    const outlet = outletOf(c, sent.store_id);
    const person = personOf(outlet, Number(sent.employee_id));
    // On a shared device one person can record for another, but then that person's PIN is needed.
    // For the account that is signed in, the session is enough.
    if (person.id !== user.id && !(await secretMatches(String(sent.pin), person.pos_pin_hash ?? '')))
      throw new ServiceError(422, 'WRONG_PIN', 'This PIN is not right.');
    if (!(photo instanceof File) || !photo.type.startsWith('image/'))
      throw new ServiceError(422, 'NO_PHOTO', 'Take a photo first.');
    const distance = metresTo(outlet, Number(sent.latitude), Number(sent.longitude));
    // Written as a negated comparison because a missing or unreadable coordinate gives NaN: NaN <=
    // radius is false, so it is refused. With distance > radius it would slip through.
    if (!(distance <= Number(outlet.attendance_radius_m)))
      throw new ServiceError(422, 'TOO_FAR', `You are ${distance} m from the store. Come closer and try again.`);

    // The photo is read before the block below, whose callback is synchronous and can't wait for
    // it.
    const content = Buffer.from(await photo.arrayBuffer()).toString('base64');
    return records.together(() => {
      // The shift is read only now, and nothing waits between this check and the change. Of two
      // requests for the same check-in, the second finds check_in_time set and gets a 409.
      const shift = records.get<ShiftRow>('shifts', Number(sent.shift_id));
      if (!shift || shift.user_id !== person.id || shift.store_id !== outlet.id || !isDue(shift, action, today(outlet)))
        throw new ServiceError(409, 'NO_SHIFT', 'There is no shift to record. Open attendance again.');
      const own = { company_id: outlet.company_id, store_id: outlet.id };
      records.create(PHOTOS, { ...own, shift: shift.id, action, content, media_type: photo.type });
      const field = FIELDS[action];
      records.change('shifts', shift, {
        status: action === 'check-in' ? 'checked_in' : 'completed',
        [`${field}_time`]: service.now(),
        [`${field}_distance_m`]: distance,
        [`${field}_notes`]: String(notes ?? ''),
        [`${field}_address`]: outlet.address,
      });
      return { message: MESSAGES[action] };
    });
  };

  return newRoutes()
    .get('/api/attendance/me', c => {
      const outlet = outletOf(c, c.req.query('store_id'));
      // A missing or unreadable user_id becomes NaN or 0, and then the signed-in user is meant.
      const employee = personOf(outlet, Number(c.req.query('user_id')) || c.var.account.user.id);
      const current_date = today(outlet);
      // Who works past midnight still has to check out.
      const where = { user_id: employee.id, shift_date: [addDays(current_date, -1)!, current_date] };
      // The two dates are alternatives: yesterday's and today's shifts are fetched together,
      // sorted by their start.
      const planned = records.list<ShiftRow>('shifts', { store: outlet.id, where, sort: 'start_time' });
      const isOpen = ({ check_in_time, check_out_time }: ShiftRow) => !!check_in_time && !check_out_time;
      // From yesterday only shifts that were begun and not ended remain. One that was missed
      // altogether can no longer be recorded, so it isn't offered.
      const late = planned.filter(shift => shift.shift_date !== current_date && isOpen(shift));
      const { name, attendance_enabled = 0, attendance_radius_m = 0 } = outlet;
      // Open shifts from yesterday come before today's. Of the PIN, only whether there is one is
      // told; the hash stays here.
      const data: AttendanceDay = {
        store: { name, attendance_enabled, attendance_radius_m },
        current_date,
        shifts: [...late, ...planned.filter(({ shift_date }) => shift_date === current_date)],
        employees: peopleOf(outlet).map(({ id, name, pos_pin_hash }) => ({ id, name, has_pos_pin: !!pos_pin_hash })),
        employee_id: employee.id,
      };
      return { data };
    })
    .get('/api/attendance/history', c => {
      const outlet = outletOf(c, c.req.query('store_id'));
      const shift_date = c.req.query('date') ?? today(outlet);
      const { account } = c.var;
      // Without the right to see users, the query itself is narrowed to the account's own shifts.
      const where = seesColleagues(account) ? { shift_date } : { shift_date, user_id: account.user.id };
      const came = records
        .list<ShiftRow & AttendanceRecord>('shifts', { store: outlet.id, where, sort: 'check_in_time' })
        .filter(({ check_in_time }) => check_in_time);
      const data = came.map((shift): AttendanceRecord => {
        // A shift whose user can't be found is still listed, with an empty name and role.
        const { name = '', role = '' } = records.get<UserRow>('users', shift.user_id) ?? {};
        return {
          ...shift,
          attendance_id: shift.id,
          employee_name: name,
          role,
          check_in_photo_available: hasPhoto(shift.id, 'check-in'),
          check_out_photo_available: hasPhoto(shift.id, 'check-out'),
        };
      });
      return { data };
    })
    .get('/api/attendance/:id{\\d+}/photo/:action{check-in|check-out}', c => {
      const where = { shift: Number(c.req.param('id')), action: c.req.param('action') };
      const photo = records.first(PHOTOS, { where });
      const { account } = c.var;
      // The photo knows only its shift, so whose it is has to be looked up there.
      const person = photo && records.get<ShiftRow>('shifts', Number(photo.shift))?.user_id;
      // A colleague's photo gets the same 404 as one that doesn't exist, so the reply doesn't give
      // away that it is there.
      if (!photo || (person !== account.user.id && !seesColleagues(account))) throw notFound('This photo');
      requireStore(account, photo.store_id);
      const headers = { 'Content-Type': String(photo.media_type), 'Cache-Control': 'private, no-store' };
      return new Response(Buffer.from(String(photo.content), 'base64'), { headers });
    })
    .post('/api/attendance/:action{check-in|check-out}', record);
};

/** Registers show the same list to everybody who comes and goes there: they find their own times. */
const seesColleagues = (account: Account) => hasRight(account, 'users');

/**
 * Check-out ignores the date, so a shift from 22:00 to 06:00 can be ended the next morning.
 * Check-in is bound to today, and each works only once per shift.
 */
function isDue(
  { shift_date, status, check_in_time, check_out_time }: ShiftRow,
  action: string,
  today: string,
): boolean {
  if (action === 'check-out') return !!check_in_time && !check_out_time;
  return !check_in_time && status === 'scheduled' && shift_date === today;
}

const EARTH_M = 6_371_000;

/** Along the ground. Within a city, it may as well be flat. */
function metresTo({ attendance_latitude, attendance_longitude }: Outlet, latitude: number, longitude: number): number {
  const radians = (degrees: number) => (degrees * Math.PI) / 180;
  const north = radians(latitude - Number(attendance_latitude));
  // Degrees of longitude shrink towards the poles, hence the cosine. A difference of 0.001 degrees
  // to the north is about 111 m at any latitude.
  const east = radians(longitude - Number(attendance_longitude)) * Math.cos(radians(latitude));
  return Math.round(EARTH_M * Math.hypot(north, east));
}
