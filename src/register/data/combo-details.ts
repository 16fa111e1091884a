/*
 * Completes combos with their components, barcodes and fee ids. posComboCatalog splits the list
 * into batches, and each batch passes through the request cache, so that only combos without a
 * kept or running read reach the service. Those are asked for in one request, or combo by combo
 * where the service doesn't know the batch path. Whatever is still unknown in the end is marked as
 * pending instead of being left out. The right to see fees is part of the cache key and is checked
 * again while the batches go on.
 */
import type { Combo } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import type { ComboDetails } from '../../shared/requests/service/catalog';
import { can } from '../../shell/permissions';
import type { ApiError } from '../../shell/request/api-error';
import { api } from '../../shell/request/request';
import { cachedPosRequest, keptRead } from '../../shell/request/request-cache';
import { state } from '../../shell/state';
import { noteData } from '../views/drawing';
import { cacheKeys } from './cache-keys';
import { outletAddress } from './kept-reads';
import { extendedRows } from './known-rows';

const COMBOS_AT_ONCE = 40;
const READS_AT_ONCE = 2;
/** Stands in the cache generation of a service that sends the details of one combo only. */
const ONE_BY_ONE = 'comboDetailsBatchUnsupported';

/** What a combo has whose details aren't known yet. */
const PENDING: Partial<Combo> = { items: [], barcodes: [], fee_ids: [], details_pending: true };

/** The combos with their components, barcodes and fees: all of them, or without `hydrate` those that are known. */
export async function posComboCatalog(combos: Combo[], force: boolean, hydrate = true): Promise<Combo[]> {
  // Read once, so that the reads, the keys and the lookup below agree even if the right changes
  // meanwhile.
  const withFees = can('fees');
  // An order elsewhere begins a cache generation that lacks what is on its way.
  const read = hydrate ? await readAllDetails(combos, force, withFees) : undefined;
  // The kept copy goes first; the map of this read fills in when the cache no longer has it.
  const details = (combo: Combo) =>
    keptRead<ComboDetails>(cacheKeys.comboDetails(combo, withFees)) ?? read?.get(combo.id);
  return extendedRows(combos, combo => details(combo) ?? PENDING);
}

/**
 * Both workers take batches from the shared `next`. Nothing is awaited between reading and
 * advancing it, so no batch is taken twice. For 81 combos there are two workers: they take 0 to 39
 * and 40 to 79, and the one that finishes first takes the last combo.
 */
async function readAllDetails(combos: Combo[], force: boolean, withFees: boolean): Promise<Map<number, ComboDetails>> {
  const all = new Map<number, ComboDetails>();
  const stillHere = noteData();
  const { posView } = state;
  // When this turns false no further batch starts, and the combos left over come out as pending
  // unless the cache has them.
  const isCurrent = () => stillHere() && state.posView === posView && can('fees') === withFees;
  let next = 0;
  const work = async () => {
    while (next < combos.length && isCurrent()) {
      const start = next;
      next += COMBOS_AT_ONCE;
      const some = combos.slice(start, next);
      const details = await readDetails(some, { force, withFees, isCurrent });
      some.forEach(({ id }, place) => {
        all.set(id, details[place]!);
      });
    }
  };
  const workers = Math.min(READS_AT_ONCE, Math.ceil(combos.length / COMBOS_AT_ONCE));
  await Promise.all(Array.from({ length: workers }, work));
  return all;
}

interface DetailsRead {
  force: boolean;
  withFees: boolean;
  isCurrent(): boolean;
}

/** Asks together for those that nobody has, or is asking for. */
function readDetails(combos: Combo[], { force, ...read }: DetailsRead): Promise<ComboDetails[]> {
  // Filled by the `load` calls below. readMissing starts one microtask later and gets the array
  // itself, so this works only as long as cachedPosRequest calls `load` before that microtask
  // runs.
  const missing: Combo[] = [];
  const found = Promise.resolve().then(() => readMissing(missing, read));
  return Promise.all(
    combos.map(combo => {
      const load = async () => {
        missing.push(combo);
        return (await found).get(combo.id)!;
      };
      return cachedPosRequest(cacheKeys.comboDetails(combo, read.withFees), force, load, Number.POSITIVE_INFINITY);
    }),
  );
}

async function readMissing(combos: Combo[], read: Omit<DetailsRead, 'force'>): Promise<Map<number, ComboDetails>> {
  // Held from before the request, so that the mark goes to the generation in which the service was
  // asked, not to one that began meanwhile.
  const { cache } = state;
  if (!combos.length) return new Map();
  if (!cache[ONE_BY_ONE]) {
    try {
      return await readTogether(combos, read.withFees);
    } catch (failure) {
      const { status, code } = failure as ApiError;
      // A bare 404 or 405 means that the path doesn't exist. With a code, such as STORE_GONE, the
      // service did answer, and asking for each combo would hide that.
      if (code || (status !== 404 && status !== 405) || !read.isCurrent()) throw failure;
      cache[ONE_BY_ONE] = true;
    }
  }
  const details = new Map<number, ComboDetails>();
  for (const combo of combos) {
    // Throws instead of returning a part, because the waiting loads expect an entry for every
    // combo.
    if (!read.isCurrent()) throw new Error('Combo download superseded.');
    details.set(combo.id, await readPosComboDetails(combo, read.withFees));
  }
  return details;
}

async function readTogether(combos: Combo[], withFees: boolean): Promise<Map<number, ComboDetails>> {
  const ids = combos.map(({ id }) => id);
  const url = outletAddress('catalog/combo-details', { ids: ids.join(',') });
  const { data } = await api<ReplyTo<'GET /api/catalog/combo-details'>>(url);
  const rows = new Map((Array.isArray(data) ? data : []).map(row => [Number(row.id), row]));
  const isWhole = (row: ComboDetails | undefined) =>
    !!row && [row.items, row.barcodes, row.fee_ids].every(list => Array.isArray(list));
  // One row for two ids fails on the length, and a row without one of its three lists fails as
  // well. Nothing of such an answer is kept.
  if (data?.length !== ids.length || !ids.every(id => isWhole(rows.get(id))))
    throw new Error('Incomplete combo details.');
  return new Map(
    [...rows].map(([id, { items, barcodes, fee_ids }]) => [id, { items, barcodes, fee_ids: withFees ? fee_ids : [] }]),
  );
}

async function readPosComboDetails({ id }: Pick<Combo, 'id'>, withFees: boolean): Promise<ComboDetails> {
  const read = async <Part extends 'items' | 'barcodes' | 'fees'>(part: Part) =>
    (await api<Partial<ReplyTo<`GET /api/combos/{id}/${Part}`>>>(`/api/combos/${id}/${part}`))?.data ?? [];
  // The three parts of a combo are read side by side, but the combos one after another. An answer
  // without `data` counts as an empty list.
  const [items, barcodes, fees] = await Promise.all([read('items'), read('barcodes'), withFees ? read('fees') : []]);
  return { items, barcodes, fee_ids: fees.map(fee => fee.id) };
}
