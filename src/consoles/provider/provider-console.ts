/*
 * Starts the provider console and fills the state that the other modules draw from. The bootstrap
 * reply comes first, since its role decides which elements show and whether the lists are read at
 * all. Companies, users and audit entries are then fetched together and drawn in one go. Stores
 * come from the bootstrap alone, so a bare loadData() after a save leaves their total as it was.
 */
import type { ReplyTo } from '../../shared/requests/service';
import { initials } from '../../shared/texts/initials';
import { renderAdministrators } from './administrators';
import { renderAudit } from './audit-trail';
import { renderCleanupScope } from './cleanup-scope';
import { showCompanies } from './company-directory';
import { isIT, state } from './console-state';
import { toastFailure } from './provider-dialog';
import { $, $$, integer } from './provider-helpers';
import { api } from './provider-request';

const ROLES: Record<string, [line: string, pill: string] | undefined> = {
  admin_it_provider: ['Admin IT · System owner', 'Admin IT'],
  admin_operation_provider: ['Admin Operation Provider', 'Operations'],
};

/** Who works here decides what there is; then everything is read. The outlets come with the session, also on a refresh. */
export async function init(): Promise<void> {
  try {
    const boot = await api<ReplyTo<'GET /api/bootstrap'>>('/api/bootstrap');
    $('#migrationLink').hidden = boot.migration_access !== true;
    const role = ROLES[boot.user.role];
    // A role missing from ROLES ends in the catch below: its message stays in the notice,
    // state.boot keeps its former value and no list is requested.
    if (!role) throw new Error('This workspace is available only to Kuvo POS provider administrators.');
    state.boot = boot;
    state.stores = boot.stores ?? [];
    $('#accessNotice').hidden = true;
    $('#accountInitials').textContent = initials(boot.user.name, 'K');
    $('#accountName').textContent = boot.user.name;
    [$('#accountRole').textContent, $('#rolePill').textContent] = role;
    for (const element of $$('[data-it-only]')) element.hidden = !isIT();
    for (const element of $$('[data-operations-only]')) element.hidden = isIT();
    // Comes after the notice was hidden above; the other way round, this message would vanish at
    // once.
    if (!isIT()) tellAccess('Provider administrator records are view-only for your account.');
  } catch (failure) {
    tellAccess((failure as Error).message);
    toastFailure(failure);
    return;
  }
  await loadData();
}

function tellAccess(message: string): void {
  $('#accessNotice').textContent = message;
  $('#accessNotice').hidden = false;
}

let latestLoad = 0;

/** Reads everything anew. Of several loads only the newest is drawn: an older one doesn't know the last change. */
export async function loadData(): Promise<void> {
  const load = ++latestLoad;
  const refresh = $<HTMLButtonElement>('#refreshData');
  refresh.disabled = true;
  try {
    // One failed request rejects all three, so the state keeps its former lists rather than a mix
    // of old and new.
    const [companies, users, audits] = await Promise.all([
      api<ReplyTo<'GET /api/provider/companies'>>('/api/provider/companies'),
      api<ReplyTo<'GET /api/provider-users'>>('/api/provider-users'),
      api<ReplyTo<'GET /api/provider/audit'>>('/api/provider/audit'),
    ]);
    // If load 2 starts while load 1 waits, load 1 finds 1 !== 2 and leaves without touching the
    // state. Its finally block also leaves the refresh button disabled, which load 2 releases when
    // it ends.
    if (load !== latestLoad) return;
    state.companies = companies.data ?? [];
    state.users = users.data ?? [];
    state.audits = audits.data ?? [];
    renderOverview();
    showCompanies();
    renderAdministrators();
    renderAudit();
    renderCleanupScope();
  } catch (failure) {
    if (load === latestLoad) toastFailure(failure);
  } finally {
    if (load === latestLoad) refresh.disabled = false;
  }
}

function renderOverview(): void {
  $('#companyTotal').textContent = integer(state.companies.length);
  $('#storeTotal').textContent = integer(state.stores.length);
  const suspended = state.companies.filter(({ status }) => status === 'suspended');
  $('#suspendedTotal').textContent = integer(suspended.length);
}
