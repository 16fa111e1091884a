import type { LocalCopyHeader, LocalPosActions, SectionSizes } from '../../../../../src/bridge/bridge-records';
import type { Order } from '../../../../../src/shared/records';
import { deviceRecord, readEntry, removeEntries, writeEntry } from '../../../device-record';
import { DeviceFault } from '../../device-fault';
import { registerWork } from '../work-queue';

type Asked<Action extends keyof LocalPosActions> = LocalPosActions[Action][0];

interface Copy {
  generation: string;
  header: LocalCopyHeader;
  sections: SectionSizes;
}

/** The copy in use, and the one that is being written. */
const copies = deviceRecord<{ committed?: Copy; begun?: Copy }>('local-copies', {});

const partKey = (generation: string | number, section: string, offset: number) =>
  `local-part:${generation}:${section}:${offset}`;

export async function committedCopy(): Promise<Copy | undefined> {
  return (await copies.read()).committed;
}

/** The outlet's copy in sections: it comes and goes in pages, and nobody sees a new one before it is whole. */
export const savedCopy = {
  async manifest() {
    const copy = await committedCopy();
    return { available: Boolean(copy), ...copy };
  },
  /** Pages are given as they came. */
  async page({ section, offset }: Asked<'page'>) {
    const generation = (await committedCopy())?.generation ?? '';
    return { generation, rows: (await readEntry<unknown[]>(partKey(generation, section, offset))) ?? [] };
  },
  async projections({ offset, limit }: Asked<'projections'>) {
    const { changes } = await registerWork.read();
    return { changes: changes.slice(offset, offset + limit).map(({ change }) => change) };
  },
  async begin({ header, sections }: Asked<'begin'>) {
    const generation = crypto.randomUUID();
    const unfinished = await copies.edit(kept => {
      const { begun } = kept;
      kept.begun = { generation, header, sections };
      return begun?.generation;
    });
    if (unfinished) await removeEntries(`local-part:${unfinished}:`);
    return { generation };
  },
  part: ({ generation, section, offset, rows }: Asked<'part'>) =>
    writeEntry(partKey(generation, section, offset), rows),
  /** What was changed here while the copy was made stays, as the copy may not have it yet. */
  async commit({ generation }: Asked<'commit'>) {
    const replaced = await copies.edit(kept => {
      if (kept.begun?.generation !== generation)
        throw new DeviceFault('LOCAL_COPY_REPLACED', 'Another copy of the outlet is being saved.');
      const old = kept.committed?.generation;
      kept.committed = kept.begun;
      delete kept.begun;
      return old;
    });
    const { header, sections } = (await committedCopy())!;
    const orders = await allRows<Order>(String(generation), 'data.orders', sections['data.orders'] ?? 0);
    const since = Number(header._local_watermark ?? 0);
    await registerWork.edit(work => {
      const kept = Object.entries(work.databaseOrders).filter(
        ([, { order, changedAt }]) => changedAt > since || order.offline_pending,
      );
      work.databaseOrders = {
        ...Object.fromEntries(orders.map(order => [String(order.id), { order, changedAt: 0 }])),
        ...Object.fromEntries(kept),
      };
      work.changes = work.changes.filter(({ at }) => at > since);
      work.watermark++;
    });
    if (replaced) await removeEntries(`local-part:${replaced}:`);
  },
};

async function allRows<Row>(generation: string, section: string, count: number): Promise<Row[]> {
  const rows: Row[] = [];
  while (rows.length < count) {
    const page = await readEntry<Row[]>(partKey(generation, section, rows.length));
    if (!page?.length) throw new DeviceFault('LOCAL_COPY_INCOMPLETE', `Part of ${section} is missing.`);
    rows.push(...page);
  }
  return rows;
}
