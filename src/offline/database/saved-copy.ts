import type { POSBridge } from '../../bridge/android/pos-bridge';
import type { LocalPosActions, LocalPosReply, SectionSizes } from '../../bridge/bridge-records';
import { applyLocalChanges } from '../../shared/local-changes';
import type { LocalChange, OfflineSnapshot, Order } from '../../shared/records';
import { placeSection, placeWholeMember, splitCopy } from './copy-sections';

const ROWS_A_PAGE = 40;
const PAGE_CHARACTERS = 128_000;
const PAGES_AT_ONCE = 8;
const SECTIONS_AT_ONCE = 6;
/** Orders have a table of their own in the device's database. */
const ORDERS = 'data.orders';

/** Writes an outlet copy into the device's database, where it replaces the one before as soon as it is whole. */
export async function saveCopy(bridge: POSBridge, snapshot: OfflineSnapshot): Promise<LocalPosReply<'commit'>> {
  const { header, sections } = splitCopy(snapshot);
  const sizes = Object.fromEntries(Object.entries(sections).map(([section, rows]) => [section, rows.length]));
  const { generation } = await bridge.localPosData({ action: 'begin', header, sections: sizes });
  for (const [section, rows] of Object.entries(sections)) {
    for (let offset = 0; offset < rows.length; ) {
      const page = pageFrom(rows, offset);
      await bridge.localPosData({ action: 'part', generation, section, offset, rows: page });
      offset += page.length;
      await letOthersWork();
    }
  }
  return bridge.localPosData({ action: 'commit', generation });
}

function pageFrom(rows: readonly unknown[], offset: number): unknown[] {
  const page: unknown[] = [];
  let characters = 0;
  for (const row of rows.slice(offset, offset + ROWS_A_PAGE)) {
    characters += (JSON.stringify(row) ?? '').length;
    if (page.length && characters > PAGE_CHARACTERS) break;
    page.push(row);
  }
  return page;
}

/** The outlet copy as it is now: with what was changed since it was saved, and with the orders that are worked on. */
export async function readCopy(bridge: POSBridge): Promise<OfflineSnapshot | null> {
  const manifest = await bridge.localPosData({ action: 'manifest' });
  if (manifest.available !== true) return null;
  const copy = manifest.header as unknown as OfflineSnapshot & { _local_parts_format?: 2 };
  const { posData: data } = copy;
  const place = copy._local_parts_format === 2 ? placeSection : placeWholeMember;
  const read = async (section: string) => place(data, section, await readSectionRows(bridge, manifest, section));
  const [orders] = await Promise.all([readWorkingOrders(bridge), readSections(manifest, read)]);

  await inPages(async page => {
    const { changes = [] } = await bridge.localPosData({ action: 'projections', ...page });
    applyLocalChanges(data, changes satisfies LocalChange[]);
    return changes.length;
  });
  data.orders = orders;
  return copy;
}

async function readWorkingOrders(bridge: POSBridge): Promise<Order[]> {
  const orders: Order[] = [];
  await inPages(async page => {
    const { orders: more = [] } = await bridge.localPosData({ action: 'orders', ...page, working: true });
    orders.push(...more);
    return more.length;
  });
  return orders;
}

/** Most sections are a few rows, for which the device only makes one wait: they come side by side, then the long ones. */
async function readSections(
  { sections = {} }: LocalPosReply<'manifest'>,
  read: (section: string) => Promise<void>,
): Promise<void> {
  const names = Object.keys(sections).filter(section => section !== ORDERS);
  const short = names.filter(section => sections[section]! <= ROWS_A_PAGE);
  const lane = async () => {
    for (let section = short.pop(); section; section = short.pop()) await read(section);
  };
  const long = names.filter(section => sections[section]! > ROWS_A_PAGE);
  await Promise.all(Array.from({ length: SECTIONS_AT_ONCE }, lane));
  for (const section of long) await read(section);
}

/** Several pages are on their way at once: each is a message of its own, between which the register works on. */
async function readSectionRows(
  bridge: POSBridge,
  { generation, sections }: LocalPosReply<'manifest'>,
  section: string,
): Promise<unknown[]> {
  const size = (sections as SectionSizes)[section]!;
  const rows: unknown[] = [];
  let next = 0;
  const lane = async () => {
    while (next < size) {
      let offset = next;
      next += ROWS_A_PAGE;
      for (const end = Math.min(next, size); offset < end; ) {
        const request = { section, offset, limit: end - offset } satisfies LocalPosActions['page'][0];
        const page = await bridge.localPosData({ action: 'page', ...request });
        if (page.generation !== generation || !page.rows?.length)
          throw new Error('Local data changed while opening the register');
        for (const row of page.rows) rows[offset++] = row;
      }
    }
  };
  await Promise.all(Array.from({ length: PAGES_AT_ONCE }, lane));
  return rows;
}

/** Reads on until a page isn't full. */
async function inPages(readPage: (page: { offset: number; limit: number }) => Promise<number>): Promise<void> {
  for (let offset = 0; ; offset += ROWS_A_PAGE) {
    const count = await readPage({ offset, limit: ROWS_A_PAGE });
    if (count < ROWS_A_PAGE) return;
    await letOthersWork();
  }
}

/** A long copy must not hold up whoever stands at the register. */
function letOthersWork(): Promise<void> {
  return new Promise(done => setTimeout(done, 0));
}
