/*
 * Starts the requests that a load needs for its floor and hands them out as promises, together
 * with the readers that later requests should use. Drawing the floor and building the full data
 * both await these same promises, so nothing is asked twice. The profile and the layout come
 * first, because they settle `alone`, and the cashier options and the guest QR settings wait for
 * that answer. Where the floor stands alone, those two resolve without a request from here.
 */
import type { CashierProfile, GuestQrConfig, PosData, SalesType } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { can } from '../../shell/permissions';
import { startedTogether } from './all-of';
import { cacheKeys } from './cache-keys';
import { readProfile } from './cashier-profile';
import { type KeptRead, keptReads, outletAddress } from './kept-reads';
import { readLayout, type TableLayout } from './layout';
import { floorSuffices, type Load } from './load';
import { type LoadedOrders, readOrders } from './orders';
import { knownExtras, readExtra } from './view-extras';
import { directReads, type Read, readsFor } from './view-reads';

type CashierOptions = Pick<PosData, 'salesSettings' | 'paymentMethods'>;

/** The reads that every load begins with, and how its others go. */
export interface FloorReads {
  reads: {
    cashierProfile: Promise<CashierProfile>;
    layout: Promise<TableLayout>;
    orders: Promise<LoadedOrders>;
    salesTypes: Promise<SalesType[]>;
    cashierOptions: Promise<CashierOptions>;
    guestQrConfig: Promise<GuestQrConfig>;
  };
  /** On the tablet: whether the floor is drawn from these reads alone. */
  alone: Promise<boolean>;

  /**
   * Later reads of the same load go through these instead of making their own, `kept` being built
   * on `read`.
   */
  read: Read;
  direct: Read;
  kept: KeptRead;
}

/**
 * Nulls mean that the options weren't read, not that the outlet has none.
 */
const NO_OPTIONS: CashierOptions = { salesSettings: null, paymentMethods: null };

/**
 * Returns at once with running promises. The two groups are started one after the other because
 * the second needs `alone` from the first.
 */
export function startFloorReads(load: Load): FloorReads {
  const read = readsFor(load);
  const direct = directReads(load);
  const kept = keptReads(load, read);
  const { startup } = load;

  const profile = readProfile(kept, load.download && !load.force, startup?.cashierProfile);
  const layout = readLayout(load, kept);
  // `alone` is taken out of the group, so that waiting for all of `reads` yields just the data of
  // the floor.
  const { alone, ...reads } = startedTogether({
    alone: floorAlone(load, profile, layout),
    cashierProfile: profile,
    layout,
    orders: readOrders(load, { profile, layout, read, direct }),
    salesTypes: can('orders')
      ? kept<ReplyTo<'GET /api/sales-types'>['data']>(cacheKeys.salesTypes(), 'sales-types', {
          given: startup?.salesTypes,
        })
      : Promise.resolve([]),
  });
  // These belong to `reads` too, so whoever awaits the whole floor also waits for `alone` through
  // them.
  const others = startedTogether({
    cashierOptions: readOptions(load, read, alone),
    guestQrConfig: readGuestQr(load, { alone, profile, read }),
  });
  return { reads: { ...reads, ...others }, alone, read, direct, kept };
}

async function floorAlone(
  load: Load,
  profile: Promise<CashierProfile>,
  layout: Promise<TableLayout>,
): Promise<boolean> {
  // Without `load.floorAlone` this is false at once, and the other reads needn't wait for the
  // profile and the layout.
  return load.floorAlone && floorSuffices(await profile, await layout);
}

async function readOptions(load: Load, read: Read, alone: Promise<boolean>): Promise<CashierOptions> {
  // `alone` is awaited last, so a load of orders alone, or a person who may not create orders,
  // gets the empty options without waiting.
  if (load.ordersAlone || !can('orders', 'create') || (await alone)) return NO_OPTIONS;
  // The access check of the tablet's floor doesn't ask for them.
  const access = load.onTablet && load.floorView && load.access instanceof Promise ? undefined : await load.access;
  const { salesSettings, paymentMethods = null } = access ?? {};
  // An access answer with sales settings saves the request; missing payment methods then stay null
  // and aren't asked for separately.
  if (salesSettings) return { salesSettings, paymentMethods };
  const { data } = await read<ReplyTo<'GET /api/cashier-options'>>(outletAddress('cashier-options'));
  return { salesSettings: data.salesSettings ?? null, paymentMethods: data.paymentMethods ?? null };
}

async function readGuestQr(
  load: Load,
  { alone, ...reads }: { alone: Promise<boolean>; profile: Promise<CashierProfile>; read: Read },
): Promise<GuestQrConfig> {
  // A lone floor takes the settings that are already known; floor-data.ts reads them after the
  // paint.
  return (await alone) ? knownExtras().guestQrConfig : readExtra('guestQrConfig', load, reads);
}
