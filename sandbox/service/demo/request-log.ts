/*
 * Makes up a month of requests to the service. Random moments are drawn first, cut off at now and
 * sorted; then each becomes a row with a request, a person, a place and an outcome. All draws come
 * from one generator with a fixed seed, so adding, removing or moving a draw changes the rows that
 * follow it.
 */
import type { LoggedRequest } from '../request-log';
import { Chance } from './chance';
import type { MoreRows } from './more-rows';

const DAYS = 30;
const DAY = 24 * 3_600_000;
const A_DAY = 120;
/**
 * The numbers are weights and add up to 100, so each reads as a percentage. A key is split at its
 * space into method and path, so it needs exactly one.
 */
const REQUESTS = {
  'GET /api/orders': 30,
  'POST /api/orders': 22,
  'GET /api/pos-access': 9,
  'GET /api/bootstrap': 9,
  'PATCH /api/items/412': 2,
  'GET /api/reports/sales': 4,
  'GET /': 10,
  'GET /menu/kopi-nusantara-menteng': 14,
};
const PLACES = [
  { ip_address: '203.0.113.24', city_name: 'Jakarta Pusat', region_name: 'DKI Jakarta', region_code: 'JK' },
  { ip_address: '203.0.113.80', city_name: 'Bandung', region_name: 'Jawa Barat', region_code: 'JB' },
  { ip_address: '198.51.100.61', city_name: 'Surabaya', region_name: 'Jawa Timur', region_code: 'JI' },
];
const BROWSERS = [
  'Mozilla/5.0 (Linux; Android 13; Tablet) Chrome/120.0 Safari/537.36',
  'Mozilla/5.0 (Windows NT 10.0; Win64; x64) Chrome/143.0 Safari/537.36',
  'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) Mobile Safari/604.1',
];
const FAILURES = [
  { status_code: 409, error_code: 'ORDER_CHANGED', error_message: 'Somebody else changed this order.' },
  { status_code: 404, error_code: 'NOT_FOUND', error_message: 'This record was not found.' },
];
const SLOW_REPORT = {
  status_code: 500,
  error_code: 'REPORT_TIME_LIMIT',
  error_message: 'The report took longer than 8 seconds.',
};

/** What the service was asked in the weeks before, mostly while the outlets are open. */
export const requestLog: MoreRows = ({ now, users, outlets }) => {
  // The seed is fixed, so the draws repeat from one run to the next as long as their order stays
  // the same.
  const chance = new Chance(55);
  const staff = users.filter(({ company_id, role }) => company_id && role !== 'customer');
  const times = Array.from({ length: DAYS * A_DAY }, () => {
    // Days are cut at midnight UTC. The minutes drawn next reach to 15:00 UTC, so in Jakarta,
    // seven hours ahead, the requests fall between 07:00 and about 22:00.
    const midnight = Math.floor(now / DAY) * DAY - chance.between(0, DAYS) * DAY;
    return midnight + chance.between(0, 15 * 60) * 60_000 + chance.between(0, 59_999);
  });
  // Moments of today that are still to come are dropped, so there may be fewer than 30 × 120 =
  // 3600 rows. Sorting before the rows are made lets their ids rise with time.
  const past = times.filter(time => time < now).sort((one, other) => one - other);
  const rows = past.map((start_time, index): LoggedRequest => {
    const [method, path] = chance.weighted(REQUESTS).split(' ') as [string, string];
    // Only paths under /api/ belong to somebody; pages such as the public menu are logged without
    // user, company or store.
    const person = path.startsWith('/api/') ? chance.pick(staff) : undefined;
    const isReport = path.startsWith('/api/reports/');
    const failed = chance.happens(isReport ? 0.06 : 0.015);
    const failure = isReport ? SLOW_REPORT : chance.pick(FAILURES);
    // A failed report is this very SLOW_REPORT object, which the duration below recognises by
    // identity: it gets 8000 ms or more, the others 2 to 90 ms.
    const outcome = failed ? failure : { status_code: method === 'POST' ? 201 : 200 };
    return {
      id: index + 1,
      request_id: `demo-${index + 1}`,
      start_time,
      duration_ms: outcome === SLOW_REPORT ? 8000 + chance.between(0, 400) : chance.between(200, 9000) / 100,
      method,
      path,
      query: null,
      ...chance.pick(PLACES),
      user_agent: chance.pick(BROWSERS),
      referer: null,
      user_id: person?.id ?? null,
      user_name: person?.name ?? null,
      company_id: person?.company_id ?? null,
      store_id: person ? (person.store_ids?.[0] ?? outlets[0]!.outlet.id) : null,
      ...outcome,
    };
  });
  return { 'request-log': rows };
};
