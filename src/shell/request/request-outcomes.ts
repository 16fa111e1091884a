/*
 * Carries what a reply or refusal reveals over into the page's shared state and the subsystems.
 * The checks are independent of each other, so one refusal can have several effects. Nothing is
 * returned or thrown on purpose here: the caller still has to deal with the refusal itself.
 */
import type { Boot, Store } from '../../shared/records';
import { devices, offline, ticket } from '../../subsystems';
import { showPosAccountInUse } from '../account/account-in-use';
import { noteSessionEnd } from '../account/session-renewal';
import { syncStoreRecord } from '../current-outlet';
import { page, state } from '../state';
import type { ApiError } from './api-error';
import type { ApiRequest } from './api-request';

/** What the page learns from a refusal, whoever asked. */
export function heedRefusal({ settingsWrite, options, accountChange }: ApiRequest, refusal: ApiError): void {
  const { code = '', payload, status } = refusal;
  globalThis.KuvoServiceMaintenance?.observe(payload);
  if (settingsWrite && code.startsWith('ADMIN_APPROVAL')) loseSettingsApproval();
  if (code === 'POS_ACCOUNT_IN_USE' && !options.offlineReplay) showPosAccountInUse(refusal);
  if (status === 401 && !accountChange && !options.offlineReplay) offline.heedEndedSession();
  if (code === 'AUTH_REQUIRED' && !options.offlineReplay && !options.backgroundRead) noteSessionEnd();
  if (code === 'ZAZAVEVO_CASHIER_REQUIRED' && state.boot) requireMainRegister(state.boot);
}

function loseSettingsApproval(): void {
  ticket.dropPosSettingsApproval();
  // The timer lets the work in hand finish before the settings are drawn again.
  if (state.route === 'pos' && state.posView === 'settings') setTimeout(() => void devices.renderCashierSettings(true));
}

function requireMainRegister(boot: Boot): void {
  boot.pos_role_policy = { zazavevo_dependency: true };
  // The new status has no `mainReachable` and no proof, so requests stop going through the main
  // register until another status arrives.
  page.zazavevoPresence.status = { required: true, ready: false };
  offline.paintZazaVevoStatus();
}

/** What the page learns from an answer, whoever asked. */
export function heedReply({ url, options }: ApiRequest, body: unknown): void {
  // The body is null after a 204, hence the empty object.
  const { data, bootstrap } = (body ?? {}) as { data?: unknown; bootstrap?: Boot };
  offline.noteServedBills(data, options.offlineReplay);
  // A list of stores is an array and is passed over; only a single record is synced.
  if (url.startsWith('/api/resources/stores') && data && !Array.isArray(data)) syncStoreRecord(data as Store);
  if (url === '/api/bootstrap') offline.observeServerClock(body as Boot);
  if (url.startsWith('/api/pos-access?navigation=1')) offline.observeServerClock(bootstrap);
}
