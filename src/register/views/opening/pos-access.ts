import { html, raw } from '../../../shared/page/html';
import type { Boot } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import type { CashierOptions, FloorStartup } from '../../../shared/requests/service/accounts';
import { openLayer } from '../../../shared/screen/layer';
import { androidPosHost } from '../../../shell/android-host';
import { noteOwner } from '../../../shell/late-replies';
import { showApp } from '../../../shell/navigation/app-shell';
import { ApiError } from '../../../shell/request/api-error';
import { api } from '../../../shell/request/request';
import { beginCacheGeneration } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';
import { beginTicket } from '../../ticket/ticket-in-hand';
import { readAndroidPosNavigation } from './hedged-read';

/** What the access check brings along for the load of the register's data. */
export interface PosAccess extends CashierOptions {
  startup?: FloorStartup;
}

type AccessReply = ReplyTo<'GET /api/pos-access'>;

export interface AccessCheck {
  cashierOptions?: boolean;
  /** The messages view makes do with less, and gives up sooner. */
  messagesOnly?: boolean;
  startup?: boolean;
  isCurrent?: () => boolean;
  signal?: AbortSignal | null;
}

/**
 * Asks the service whether this person may still use the register here, and takes the session over as it is now.
 * Nothing when the outlet or the person changed meanwhile, also by the answer itself.
 */
export async function refreshPosAccess(check: AccessCheck = {}): Promise<PosAccess | undefined> {
  if (offline.localFirstEnabled()) {
    const { salesSettings = null, paymentMethods = null } = state.posData ?? {};
    return { salesSettings, paymentMethods };
  }
  const { storeId, cache } = state;
  const sameOwner = noteOwner();
  const isCurrent = () => check.isCurrent?.() !== false && sameOwner();
  let reply: AccessReply;
  try {
    reply = await readAccess(check, isCurrent);
    reply.bootstrap ??= check.messagesOnly ? undefined : await readSession(check.signal);
  } catch (failure) {
    if (!isCurrent()) return undefined;
    throw failure;
  }
  if (!isCurrent()) return undefined;

  const { bootstrap, cashierOptions, cashierStartup } = reply;
  // The floor that came along lacks what was done since it was asked for, and would be kept as if it had just been read.
  const isOutdated = state.cache !== cache;
  if (!bootstrap || (check.messagesOnly && !opensRegister(bootstrap))) throw forbidden();
  takeSession(bootstrap);
  if (state.storeId !== storeId) return undefined;
  const startup = check.startup && !isOutdated && cashierStartup;
  return startup ? { ...cashierOptions, startup } : cashierOptions;
}

function readAccess(
  { cashierOptions = true, messagesOnly, startup, signal = null }: AccessCheck,
  isCurrent: () => boolean,
): Promise<AccessReply> {
  const url = `/api/pos-access?navigation=1&store_id=${state.storeId}${cashierOptions ? '' : '&cashier_options=0'}`;
  if (messagesOnly) return api(url, { timeoutMs: 5500, backgroundRead: true, signal });
  const withStartup = startup ? `${url}&cashier_startup=1&cashier_floor=1` : url;
  if (!androidPosHost()) return api(withStartup, { signal });
  const wanted = () => isCurrent() && state.route === 'pos' && !state.offlineMode.active;
  return readAndroidPosNavigation(withStartup, wanted, {
    backupUrl: url,
    timeoutMs: 9000,
    backupAfterMs: startup ? 1800 : 2800,
    signal,
  });
}

function readSession(signal: AbortSignal | null = null): Promise<Boot> {
  return api<ReplyTo<'GET /api/bootstrap'>>('/api/bootstrap', {
    signal,
    ...(androidPosHost() && { timeoutMs: 6000, backgroundRead: true }),
  });
}

function opensRegister({ pos_entry, permissions, user, stores }: Boot): boolean {
  return (
    pos_entry === true &&
    permissions?.pos?.read === true &&
    user?.id === state.boot?.user.id &&
    stores?.some(({ id }) => Number(id) === state.storeId)
  );
}

function forbidden(): ApiError {
  const message = 'You do not have permission to perform this action.';
  return new ApiError(403, { error: { code: 'FORBIDDEN', message } });
}

function takeSession(boot: Boot): void {
  const known = state.boot;
  const rights = ({ permissions, stores }: Boot) => JSON.stringify([permissions, stores]);
  const same = known && known.user.id === boot.user.id && rights(known) === rights(boot);
  const keepsOutlet = boot.stores.some(({ id }) => Number(id) === state.storeId);
  const lostItems = state.cart.length > 0;
  // While the outlet is still known, its customer display can be told.
  if (!keepsOutlet) beginTicket();
  if (!same) beginCacheGeneration();
  state.boot = boot;
  if (!keepsOutlet) {
    state.storeId = boot.stores[0]?.id ?? null;
    offline.resetOfflineContext();
    beginCacheGeneration();
  }
  // The office around the register names the outlet and the person as well.
  if (!keepsOutlet || known?.user.id !== boot.user.id) showApp();
  if (!keepsOutlet && known) tellNewOutlet(boot, lostItems);
}

/** Nobody goes on selling at one counter for another outlet without knowing. */
function tellNewOutlet({ stores: [outlet] }: Boot, lostItems: boolean): void {
  if (!outlet) return;
  const title = tr('This register now works for {outlet}').replace('{outlet}', outlet.name);
  const layer = openLayer({
    host: document.body,
    className: 'question',
    content: html`<section class="modal" role="alertdialog" aria-modal="true" tabindex="-1" aria-label="${title}">
      <h2 data-no-translate>${title}</h2>
      <p>${tr('The office has changed where you work. What you sell from now on is booked there.')}${raw(lostItems && html` ${tr('The items on your ticket were not ordered: enter them again.')}`)}</p>
      <footer><button type="button" class="button primary" autofocus>${tr('Understood')}</button></footer>
    </section>`,
  });
  layer.root.querySelector('button')!.addEventListener('click', () => layer.close());
}
