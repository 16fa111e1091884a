import type { LocalCopyHeader, LocalPosActions, SectionSizes } from '../../../../../src/bridge/bridge-records';
import type { Order } from '../../../../../src/shared/records';
import type { OrderRow } from '../../../device-database';
import { deviceRecord, readEntries, removeEntries, writeEntry } from '../../../device-record';
import { DeviceFault } from '../../device-fault';
import { editWork, type RegisterWork, readWork } from '../register-work';
import { findOrder, hasUnsentWork, ORDERS, orderRow } from './database';

type Asked<Action extends keyof LocalPosActions> = LocalPosActions[Action][0];

interface Copy {
  generation: string;
  header: LocalCopyHeader;
  sections: SectionSizes;
}

interface Copies {
  /** In use. */
  committed?: Copy;
  /** Being written. */
  begun?: Copy;
}

const COPIES = 'local-copies';
const copies = deviceRecord<Copies>(COPIES, {});

const partKey = (generation: string | number, section: string, offset: number) =>
  `local-part:${generation}:${section}:${String(offset).padStart(8, '0')}`;

export async function committedCopy(): Promise<Copy | undefined> {
  return (await copies.read()).committed;
}

/** The outlet's copy in sections: it comes and goes in pages, and nobody sees a new one before it is whole. */
export const savedCopy = {
  async manifest() {
    const copy = await committedCopy();
    inUse = copy;
    return { available: Boolean(copy), ...copy };
  },
  async page({ section, offset, limit }: Asked<'page'>) {
    const { generation = '', sections = {} } = inUse ?? (await committedCopy()) ?? {};
    const key = `${generation} ${section}`;
    if (opened?.key !== key) opened = { key, rows: allRows(generation, section, sections[section] ?? 0) };
    return { generation, rows: (await opened.rows).slice(offset, offset + limit) };
  },
  projections: ({ offset, limit }: Asked<'projections'>) =>
    readWork(async ({ changes }) => {
      const rows = await changes.index('written').getAll(null, offset + limit);
      return { changes: rows.slice(offset).map(({ section, key, value }) => ({ section, key, value })) };
    }),
  async begin({ header, sections }: Asked<'begin'>) {
    const generation = crypto.randomUUID();
    const unfinished = await copies.edit(kept => {
      const { begun } = kept;
      kept.begun = { generation, header, sections };
      return begun?.generation;
    });
    if (unfinished) await removeCopy(unfinished);
    return { generation };
  },
  async part({ generation, section, offset, rows }: Asked<'part'>) {
    if (section !== ORDERS) return writeEntry(partKey(generation, section, offset), rows);
    await editWork(async ({ orders }) => {
      for (const order of rows as Order[])
        await orders.put(orderRow(String(generation), order, 0, Number(order.update_time) || 0));
    });
  },
  /** What was changed here while the copy was made stays, as the copy may not have it yet. */
  async commit({ generation }: Asked<'commit'>) {
    const replaced = await editWork(async work => {
      const kept = ((await work.records.get(COPIES)) ?? {}) as Copies;
      const { begun, committed } = kept;
      if (!begun || begun.generation !== generation)
        throw new DeviceFault('LOCAL_COPY_REPLACED', 'Another copy of the outlet is being saved.');
      await work.records.put({ committed: begun }, COPIES);
      const since = Number(begun.header._local_watermark ?? 0);
      await keepNewerOrders(work, begun.generation, since);
      for (const row of await work.changes.index('written').getAll(IDBKeyRange.upperBound(since)))
        if (!(await hasUnsentWork(work, row))) await work.changes.delete([row.section, row.key]);
      work.state.generation = begun.generation;
      work.state.watermark++;
      return committed?.generation;
    });
    inUse = undefined;
    if (replaced) await removeCopy(replaced);
  },
};

/** Takes orders along that the new copy has in an older form, or doesn't know. */
async function keepNewerOrders(work: RegisterWork, generation: string, since: number): Promise<void> {
  const { orders, state } = work;
  const written = IDBKeyRange.bound([state.generation, since], [state.generation, Infinity], true);
  for (const row of await orders.index('written').getAll(written)) {
    const copied = await orders.get([generation, row.id]);
    if (!copied || copied.version <= row.version) await takeAlong(work, generation, row);
  }
  for (const { kind, state: stands, touches } of await work.work.getAll()) {
    // An order that was refused exists nowhere else.
    if (kind === 'mutation' && stands === 'refused') continue;
    for (const touched of touches) {
      const [section, id] = touched.split(' ') as [string, string];
      const row = section === ORDERS && (await findOrder(work, id));
      if (row) await takeAlong(work, generation, row);
    }
  }
}

async function takeAlong({ orders, state }: RegisterWork, generation: string, row: OrderRow): Promise<void> {
  await orders.put({ ...row, generation });
  // The copy may have been made before the service's number for the order was known here.
  const serviceId = row.id.startsWith('-') && state.mappings.orders?.[row.id];
  if (serviceId) await orders.delete([generation, String(serviceId)]);
}

/** The copy whose pages are asked for: its record is long as well. */
let inUse: Copy | undefined;

/** The section that was read last: its pages are asked for one after the other. */
let opened: { key: string; rows: Promise<unknown[]> } | undefined;

async function allRows(generation: string, section: string, count: number): Promise<unknown[]> {
  const rows = (await readEntries<unknown[]>(`local-part:${generation}:${section}:`)).flat();
  if (rows.length !== count) throw new DeviceFault('LOCAL_COPY_INCOMPLETE', `Part of ${section} is missing.`);
  return rows;
}

async function removeCopy(generation: string): Promise<void> {
  await removeEntries(`local-part:${generation}:`);
  await editWork(({ orders }) => orders.delete(IDBKeyRange.bound([generation, ''], [generation, '\uffff'])));
}
