/*
 * Reads the outlet's settings anew and turns them into changes that each replace a whole section.
 * The session is renewed first, because its permissions decide what addSupport asks for and which
 * lists are emptied. The device's database gets the new session before the state does, and a
 * change of owner on the way there stops the work.
 */
import type { Boot, LocalChange, PosData } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import type { LocalPolicy } from '../../shared/requests/service/local-register';
import { noteOwner } from '../../shell/late-replies';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { offlineData } from '../offline-data';
import { continuesSession, saveSession } from '../replay/sync-session';
import { addSupport, mayRead } from './outlet-download';
import { readAll } from './read-pool';

const GIVE_UP_AFTER_MS = 15_000;

interface Settings {
  policy: LocalPolicy;
  options: ReplyTo<'GET /api/cashier-options'>['data'];
  layout: Partial<ReplyTo<'GET /api/pos-tables'>['data']>;
  itemFees: ReplyTo<'GET /api/catalog/item-fees'>['data'];
  [section: string]: unknown;
}

/** The outlet's settings, which change as a whole, and with them what this person may do. */
export async function localConfigurationChanges(storeId: number): Promise<LocalChange[]> {
  const boot = await renewSession();
  const of = `store_id=${storeId}`;
  const device = encodeURIComponent(state.offlineMode.status?.deviceId ?? '');
  const { policy, options, layout, itemFees, ...whole } = (await readAll({
    cashierProfile: `/api/cashier-profile?${of}`,
    'views.receiptProfile': `/api/receipt-profile?${of}`,
    'views.branding': `/api/branding?${of}`,
    policy: `/api/pos/local-policy?${of}&device_id=${device}`,
    options: `/api/cashier-options?${of}`,
    layout: `/api/pos-tables?${of}`,
    salesTypes: `/api/sales-types?${of}`,
    itemBarcodes: `/api/catalog/item-barcodes?${of}`,
    itemFees: `/api/catalog/item-fees?${of}`,
    toppings: `/api/catalog/item-toppings?${of}`,
  })) as Settings;
  const { fees, seasonalPrices, operationReasons, rules, promotions, birthdayBenefit, pointRules } = policy;
  // The point rules come with the policy, the other member programs from the data in use.
  const support = { memberPrograms: { ...offlineData()?.offlineViews?.memberPrograms, pointRules } };
  // Writes its views into support, so it has to be done before support is spread into the values.
  await addSupport({ offlineViews: support } as PosData, storeId, boot);
  // Who may not read members or reservations gets an empty list over the old one; with the right,
  // these two are left out of the changes.
  const values = {
    ...whole,
    itemFees: { data: itemFees },
    fees,
    seasonalPrices,
    operationReasons,
    'views.promotions': promotions,
    'views.birthdayBenefit': birthdayBenefit,
    ...Object.fromEntries(Object.entries(support).map(([name, view]) => [`views.${name}`, view])),
    salesSettings: { ...options.salesSettings, rules },
    paymentMethods: options.paymentMethods,
    tables: layout.tables ?? [],
    tableGroups: layout.table_groups ?? [],
    tableCount: layout.table_count ?? 0,
    ...(!mayRead(boot, 'members') && { members: [] }),
    ...(!mayRead(boot, 'reservations') && { reservations: [] }),
  };
  // 'views.branding' keeps its name, while 'fees' becomes 'data.fees'.
  return Object.entries(values).map(([name, value]) => {
    return { section: name.startsWith('views.') ? name : `data.${name}`, key: '$', value };
  });
}

async function renewSession(): Promise<Boot> {
  // Noted before the request and asked after each wait until the state changes, so that a late
  // reply can't put one owner's session in the place of another's.
  const isCurrent = noteOwner();
  const options = { offlineReplay: true, backgroundRead: true, timeoutMs: GIVE_UP_AFTER_MS };
  const boot = await api<ReplyTo<'GET /api/bootstrap'>>('/api/bootstrap', options);
  if (!isCurrent()) throw new Error('The saved outlet changed during its update.');
  if (!continuesSession(boot)) throw new Error('This account no longer has access to the saved outlet.');
  await globalThis.POSBridge!.localPosData({ action: 'rebind-session', boot });
  if (!isCurrent()) throw new Error('The saved outlet changed during its update.');
  state.boot = boot;
  await saveSession(boot);
  return boot;
}
