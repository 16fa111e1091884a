import { billIdIn } from '../../shared/bills';
import type { Row } from '../../shared/local-changes';
import type { ExpectedTotals, LocalIdMappings, Order, StoredMutation } from '../../shared/records';
import { CodedError } from '../../shared/requests/coded-error';
import { expectedTotals } from './expected-totals';

/** A queued change as the service takes it. */
export interface SyncOperation {
  operation_id: string;
  device_id: string;
  sequence: number;
  store_id: number;
  captured_at: number;
  method: string;
  path: string;
  body: Row;
  /** What the device came to. */
  expected: ExpectedTotals | null;
}

type Group = keyof LocalIdMappings;

const GROUP_OF_PATH: Record<string, Group> = {
  orders: 'orders',
  'register-shifts': 'register_shifts',
  reservations: 'reservations',
  'seasonal-prices': 'seasonalPrices',
  promotions: 'promotions',
  'timed-items': 'order_lines',
};
const DEVICE_MADE = new RegExp(`/(${Object.keys(GROUP_OF_PATH).join('|')})/(-\\d+)(?=[/?]|$)`, 'g');

const GROUP_OF_MEMBER: Record<string, Group> = {
  order_line_id: 'order_lines',
  line_id: 'order_lines',
  line_ids: 'order_lines',
  order_id: 'orders',
  source_order_id: 'orders',
  target_order_id: 'orders',
  register_shift_id: 'register_shifts',
  member_card_account_id: 'member_card_accounts',
  reservation_id: 'reservations',
};

/** Names the service's records in place of those that the device made; fails while it doesn't know one of them yet. */
export function syncOperation(entry: StoredMutation, mappings: LocalIdMappings = {}): SyncOperation {
  const { method, path, body } = entry.request;
  const serviceId = (id: unknown, group: Group) => idAtService(id, mappings[group]);
  const optimistic = entry.optimistic?.data as (Partial<Order> & { source?: Order }) | null | undefined;
  return {
    operation_id: entry.mutationId,
    device_id: entry.deviceId,
    sequence: entry.sequence,
    store_id: entry.storeId,
    captured_at: entry.capturedAt,
    method,
    path: path.replace(DEVICE_MADE, (_all, kind, id) => `/${kind}/${serviceId(id, GROUP_OF_PATH[kind]!)}`),
    body: atServiceVersion(withServiceIds(body ?? {}, serviceId) as Row, path, mappings.order_versions),
    expected: expectedTotals(optimistic?.source ?? (optimistic as Order | null | undefined)),
  };
}

/** The service's own ids stay as they are. */
function idAtService(id: unknown, known: Record<string, number> | undefined): unknown {
  if (id === undefined || id === null || id === '' || Number(id) >= 0) return id;
  const found = Number(known?.[String(id)]);
  if (Number.isSafeInteger(found) && found >= 1) return found;
  throw new CodedError('LOCAL_DEPENDENCY_PENDING', 'An earlier local record must synchronize first.');
}

function withServiceIds(value: unknown, serviceId: (id: unknown, group: Group) => unknown, isLine = false): unknown {
  if (Array.isArray(value)) return value.map(row => withServiceIds(row, serviceId));
  if (typeof value !== 'object' || value === null) return value;
  const members = Object.entries(value).map(([name, member]) => {
    const group = isLine && name === 'id' ? 'order_lines' : GROUP_OF_MEMBER[name];
    if (group) return [name, Array.isArray(member) ? member.map(id => serviceId(id, group)) : serviceId(member, group)];
    if (name === 'lines' && Array.isArray(member))
      return [name, member.map(line => withServiceIds(line, serviceId, true))];
    return [name, withServiceIds(member, serviceId)];
  });
  return Object.fromEntries(members);
}

/**
 * A version of the bill that the device made is none of the service's, which has its own for it by now. One that came
 * from the service goes out as it is: when another register has changed the bill since, the service must notice.
 */
function atServiceVersion(body: Row, path: string, versions: LocalIdMappings['order_versions']): Row {
  const { expected_offline_operation_id: before, ...sent } = body;
  const version = versions?.[billIdIn(path)];
  const isOurs = before !== null;
  if (isOurs && version && (sent.expected_update_time ?? null) !== null) sent.expected_update_time = version;
  return sent;
}
