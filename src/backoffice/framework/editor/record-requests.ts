import type { RecordType } from '../../../shared/requests/service/records';
import { recordSaver, sendBy } from '../../../shared/screen/record-saver';
import { currentStore } from '../../../shell/current-outlet';
import { api } from '../../../shell/request/request';
import { resource } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import type { RecordBody } from './record-edit';
import { readList } from './record-reads';
import type { RecordRow } from './record-row';

const BELONGS_TO_OUTLET = [
  'categories',
  'topping-categories',
  'items',
  'combos',
  'toppings',
  'ingredient-categories',
  'ingredients',
  'suppliers',
  'fees',
  'table-groups',
  'reservations',
];

/** Lists that are long, and can be asked for a single record. */
const READ_ALONE = ['items', 'combos', 'members', 'toppings', 'fees', 'reservations'];

const TOGETHER: Readonly<Partial<Record<string, readonly string[][]>>> = {
  fees: [['calculation', 'value']],
  promotions: [['discount_type', 'value']],
  stores: [
    ['attendance_latitude', 'attendance_longitude'],
    ['province', 'city'],
  ],
  suppliers: [['province', 'city']],
};

/** People have addresses of their own; those of the platform's operator belong to no company. */
export function recordAddress(type: string, id: number | null = null): string {
  const collection = type === 'users' || type === 'provider-users' ? type : `resources/${type}`;
  const company = type === 'provider-users' ? '' : `?company_id=${currentStore()?.company_id ?? ''}`;
  return `/api/${collection}${id === null ? '' : `/${id}`}${company}`;
}

/** What a request needs to know of a record in its dialog. */
export interface SentRecord {
  readonly type: string;
  /** Null until the service has made it. */
  id: number | null;
  /** As it was when the dialog opened. */
  readonly record: { id?: number };
  /** Those that were there then. */
  readonly known: readonly { id?: number }[];
  /** With which a new employee unlocks the register: the service says it once. */
  pin?: { name: string; code: string };
}

interface Sent {
  read: (form: HTMLFormElement) => RecordBody;
  /** What a new one is told as well. */
  toMake?: RecordBody;
  /** What the service has under other names than the form. */
  wordsOf?: (row: RecordRow) => object;
  groups?: readonly string[];
  nameOf?: (row: object) => unknown;
  /** What else of the stored record is sent with it. */
  readParts?: (id: number) => Promise<object>;
}

/** Saves the record of an open dialog, as often as it is called. */
export function savingRecord(
  form: HTMLFormElement,
  edit: SentRecord,
  { read, toMake = {}, wordsOf, groups = [], readParts, nameOf }: Sent,
): () => Promise<RecordRow> {
  const { type, record, known } = edit;
  let code: string | undefined;
  const send = sendBy(async <Reply>(url: string, request: object) => {
    const reply = await api<Reply>(url, request);
    code = (reply as { generated_pos_pin?: string } | null)?.generated_pos_pin;
    return reply;
  });
  const list = () => readList(type, true) as Promise<StoredRow[]>;
  const save = recordSaver<StoredRow, RecordBody>(form, {
    stored: edit.id === null ? undefined : (record as StoredRow),
    known: known as readonly StoredRow[],
    read,
    wordsOf: row => ({ ...row, ...wordsOf?.(row) }),
    together: TOGETHER[type] ?? [],
    groups,
    ...(nameOf && { nameOf }),
    moving: ['points_balance', 'stock_quantity'],
    balances: ['points_balance'],
    url: recordAddress(type),
    send(url, method, fields) {
      const { password, ...known } = fields;
      if (method === 'PATCH') return send(url, method, password === '' ? known : fields);
      return send(url, method, {
        ...fields,
        ...toMake,
        ...(BELONGS_TO_OUTLET.includes(type) && { store_id: state.storeId }),
      });
    },
    list,
    async one(id) {
      const rows = await (READ_ALONE.includes(type)
        ? (resource(type as RecordType, true, `ids=${id}`) as Promise<object[]> as Promise<StoredRow[]>)
        : list());
      const row = rows.find(row => Number(row.id) === id);
      return row && { ...row, ...(await readParts?.(id)) };
    },
  });
  return async () => {
    const row = await save();
    edit.id = Number(row.id);
    if (code) edit.pin = { name: String(row['name']), code };
    return row;
  };
}

type StoredRow = RecordRow & { id: number };
