import { serviceIdOf } from '../../shared/bills';
import { applyLocalChanges } from '../../shared/local-changes';
import type { Combo, LocalChange, LocalRevision, Order } from '../../shared/records';
import { noteOwner } from '../../shell/late-replies';
import { api } from '../../shell/request/request';
import { beginCacheGeneration } from '../../shell/request/request-cache';
import { noteSilentFailure } from '../../shell/silent-failures';
import { page, state } from '../../shell/state';
import { orders } from '../../subsystems';
import { ruledWrite } from '../changes/change-rules';
import { queueMutationSave } from '../changes/save-queue';
import { offlineQueuedMutations } from '../device-queues';
import { localFirstAllowed, localFirstEnabled } from '../device-support';
import { zazavevoRequired } from '../lite/lite-presence';
import { offlineData } from '../offline-data';
import { offlinePendingCount } from '../status/offline-status';
import { localRegisterProgress } from '../status/register-progress';
import { holdOrder } from './held-orders';
import { leaveLocalRegister } from './leave-register';
import { acknowledgeLocalRevision, readServiceRevision } from './local-revision';
import { completeCombo, mayRead } from './outlet-download';
import { localConfigurationChanges } from './outlet-settings';
import { provisionLocalRegister } from './provisioning';
import { databaseWatermark } from './steady-read';
import { normalizeLocalServerOrders, trimLocalWorkingOrders } from './working-orders';

const GIVE_UP_AFTER_MS = 15_000;
const LONGEST_PAUSE_MS = 300_000;
const NEXT_AFTER_MS = 1000;

interface News {
  manual?: boolean;
  /** Where the service stands, when it has just said so. */
  revision?: Partial<LocalRevision> | undefined;
}

/** Somebody asks for news while others are read: those may be older. */
let isAskedAgain = false;

/** Takes over what the service changed since the register database was last in step with it. Never fails. */
export async function catchUpLocalRegister({ manual = false, revision }: News = {}): Promise<void> {
  const { offlineMode } = state;
  if (!localFirstEnabled()) return;
  if (revision) offlineMode.wantedRevision = newest(offlineMode.wantedRevision, revision);
  if (offlineMode.localCatchup && !revision) isAskedAgain = true;
  offlineMode.localCatchup ??= run(manual, revision).finally(() => {
    offlineMode.localCatchup = null;
  });
  await offlineMode.localCatchup;
}

/** Announcements may overtake each other. */
function newest(known: LocalRevision | null | undefined, { catalog, orders }: Partial<LocalRevision>): LocalRevision {
  return { catalog: Math.max(known?.catalog ?? 0, catalog ?? 0), orders: Math.max(known?.orders ?? 0, orders ?? 0) };
}

async function run(manual: boolean, revision: News['revision']): Promise<void> {
  const { offlineMode } = state;
  const isCurrent = noteOwner();
  isAskedAgain = false;
  try {
    const isHeld = await catchUp(manual, revision, isCurrent);
    if (!isCurrent()) return;
    Object.assign(offlineMode, { catchupRetry: 0, lastMaintenanceCheck: Date.now() });
    const { wantedRevision } = offlineMode;
    if (isAskedAgain) tryAgain(NEXT_AFTER_MS, isCurrent);
    else if (isBehind()) tryAgain(isHeld ? GIVE_UP_AFTER_MS : NEXT_AFTER_MS, isCurrent, wantedRevision!);
  } catch (failure) {
    if (!isCurrent()) return;
    noteSilentFailure(failure);
    localRegisterProgress('Saved data stays available; update will retry', 0, 0, false);
    const failures = offlineMode.catchupRetry ?? 0;
    offlineMode.catchupRetry = failures + 1;
    // What was missed may be newer than all that was announced: the service is asked.
    tryAgain(Math.min(LONGEST_PAUSE_MS, GIVE_UP_AFTER_MS * 2 ** failures), isCurrent);
  }
}

function isBehind(): boolean {
  const { wantedRevision: wanted, remoteRevision: seen, heldOrders } = state.offlineMode;
  // Orders whose news was held back are read again by themselves.
  return !!wanted && !!seen && (seen.catalog < wanted.catalog || (!heldOrders && seen.orders < wanted.orders));
}

function tryAgain(delay: number, isCurrent: () => boolean, revision?: LocalRevision): void {
  const { offlineMode } = state;
  clearTimeout(offlineMode.catchupTimer);
  offlineMode.catchupTimer = setTimeout(() => {
    if (isCurrent()) void catchUpLocalRegister({ revision });
  }, delay);
}

/** Tells whether changes that wait here hold something up. It may be hours until they have gone out. */
async function catchUp(manual: boolean, announced: News['revision'], isCurrent: () => boolean): Promise<boolean> {
  const { offlineMode, storeId } = state;
  const { localRevisions, localDeltas } = offlineMode.status ?? {};
  const copyAnew = async (target?: LocalRevision) => {
    if (!(await provisionLocalRegister(null, { manual: manual || !!target })) || !isCurrent()) return;
    // A main register's copy may be as old as what it replaces: what is newer there comes with its news, not by copying again.
    if (target && zazavevoRequired() && page.zazavevoPresence.status?.mainReachable)
      await acknowledgeLocalRevision(newest(offlineMode.remoteRevision, target));
    if (state.route === 'pos') orders.refreshPosFromLiveEvent();
  };
  if (Number(localRevisions) !== 1) {
    await copyAnew();
    return false;
  }
  const seen = offlineMode.remoteRevision ?? (await readDeviceRevision());
  const target = announced ? newest(seen, announced) : await readServiceRevision(storeId!);
  if (!isCurrent()) return false;
  offlineMode.remoteRevision = seen;
  if (seen.catalog === target.catalog && seen.orders === target.orders) return false;
  const refresher = globalThis.KuvoLocalRefresh;
  if (Number(localDeltas) !== 1 || !refresher || seen.catalog < 0 || seen.orders < 0) {
    await copyAnew(target);
    return false;
  }

  const watermark = await databaseWatermark();
  const unsent = await unsentRecords();
  let isHeld = false;
  localRegisterProgress('Updating saved data');
  const outcome = await refresher.refresh({
    storeId: storeId!,
    seen,
    revision: target,
    read: url =>
      api<{ data?: unknown }>(url, { offlineReplay: true, backgroundRead: true, timeoutMs: GIVE_UP_AFTER_MS }),
    // Nothing may be saved between the database's answer and what the register shows.
    apply: changes =>
      queueMutationSave(async () => {
        const unsentSince = await unsentRecords();
        const news = changes.filter(change => !unsent(change) && !unsentSince(change));
        isHeld ||= news.length < changes.length;
        await takeChanges(news, watermark, isCurrent);
      }),
    configuration: () => localConfigurationChanges(storeId!),
    normalizeOrders,
    combo: row => completeCombo(row as unknown as Combo),
    current: isCurrent,
    allowed,
  });
  if ('reset' in outcome) await copyAnew(target);
  if (!('updated' in outcome) || !isCurrent()) return false;
  takeOver();
  // A view that somebody waits for begins anew when the menu changes, not with each order of another register.
  if (seen.catalog === target.catalog) orders.invalidatePosTransactionData();
  else beginCacheGeneration();
  if (!localFirstAllowed(state.cashierProfile)) void leaveLocalRegister();
  // What was held back is read again after a restart, too.
  if (isHeld) offlineMode.wantedRevision = newest(offlineMode.wantedRevision, target);
  await acknowledgeLocalRevision({
    catalog: isHeld ? seen.catalog : target.catalog,
    orders: offlineMode.heldOrders ? seen.orders : target.orders,
  });
  localRegisterProgress('Saved data is up to date', 0, 0, false);
  // A payment that is open may offer what the outlet doesn't take any more.
  void orders.rememberPaymentMethodSettings(offlineData()?.paymentMethods);
  if (state.route === 'pos') orders.refreshPosFromLiveEvent();
  return isHeld;
}

/**
 * Which records changes are about that wait here. They may go out while the service's records are read: what was read is then
 * older than they are, and the database no longer knows. Changes of bills hold up nothing, and may wait for hours behind a
 * refusal: the database knows bills by their version, and what their customers have left is right again when a payment arrives.
 */
async function unsentRecords(): Promise<(change: LocalChange) => boolean> {
  const waiting = offlinePendingCount() ? await offlineQueuedMutations() : [];
  const writes = waiting
    .flatMap(({ request }) => ruledWrite(request.method, request.path) ?? [])
    .filter(({ rule }) => !rule.touches.includes('data.orders'));
  return ({ section, key }) =>
    writes.some(({ rule, id }) => rule.touches.some(part => part === section) && (key === '$' || key === String(id)));
}

async function readDeviceRevision(): Promise<LocalRevision> {
  const { revision } = await globalThis.POSBridge!.localPosData({ action: 'remote-revision' });
  return revision ?? { catalog: -1, orders: -1 };
}

/** The database refuses what was changed here in the meantime; only the rest reaches the register. */
async function takeChanges(changes: LocalChange[], watermark: number, isCurrent: () => boolean): Promise<void> {
  const reply = await globalThis.POSBridge!.localPosData({ action: 'remote-changes', changes, watermark });
  const data = offlineData();
  if (!isCurrent()) return;
  const taken = new Set(reply.changes?.map(({ section, key }) => `${section} ${key}`));
  for (const { section, key, value } of changes)
    if (section === 'data.orders' && value && !taken.has(`${section} ${key}`)) holdOrder(serviceIdOf(value as Order)!);
  if (data) applyLocalChanges(data, reply.changes ?? []);
}

function normalizeOrders(rows: Order[], deletedId?: number): LocalChange[] {
  if (rows.length)
    return normalizeLocalServerOrders(rows).flatMap(order => {
      const change = { section: 'data.orders', key: String(order.id), value: order };
      // A linked tablet's order may have come from the service first: under its name, it would stay open here for good.
      const known = { section: 'data.orders', key: String(serviceIdOf(order)), value: null };
      return order.id < 0 ? [known, change] : [change];
    });
  const [own] = normalizeLocalServerOrders([{ id: deletedId } as Order]);
  return [{ section: 'data.orders', key: String(own!.id), value: null }];
}

function allowed(section: string): boolean {
  const boot = state.boot!;
  if (section === 'members' || section === 'reservations') return mayRead(boot, section);
  return section !== 'registerShifts' || boot.permissions.sales_totals?.read !== false;
}

function takeOver(): void {
  const { snapshot } = state.offlineMode;
  const data = offlineData();
  if (data) {
    state.cashierProfile = data.cashierProfile;
    trimLocalWorkingOrders(data);
    if (snapshot) snapshot.posData = data;
  }
}
