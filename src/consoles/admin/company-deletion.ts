/*
 * Lets an administrator count what deleting a company or outlet would remove, confirm it with a
 * phrase and a password, and watch the deletion run. The company list fills the choices, a choice
 * allows a preview, and an eligible preview opens the form whose submit starts a job that is
 * polled until it ends. The shared state holds the list, the current preview and the two busy
 * flags, and the buttons are worked out anew from it after each change. Any change of the choice
 * throws the preview and the typed confirmation away, so what is sent belongs to what was counted
 * last.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { failureSentence } from '../../shared/requests/failure-sentence';
import { type DataOf, moduleRequest } from '../../shared/requests/module-request';
import { isRefusal } from '../../shared/requests/refusal';
import type { SentTo } from '../../shared/requests/service';
import type {
  TenantCompany,
  TenantDeletionJob,
  TenantDeletionPreview,
} from '../../shared/requests/service/consoles/tenants';

/**
 * Milliseconds between two looks at a running job.
 */
const CHECK = 1500;
/** The deletion that this tab has started last: it tells its end even after a reload. */
const JOB = 'nalvo-tenant-delete-job';
const request = moduleRequest('/api/zorim/tenants', 'Tenant operation failed.');

/**
 * The flags exclude each other's work: neither a count nor a deletion starts while one of them is
 * set.
 */
const state = {
  companies: [] as TenantCompany[],
  preview: null as TenantDeletionPreview | null,
  /** Rises with each change of the choice: what was counted for an earlier one means nothing any more. */
  choice: 0,
  isCounting: false,
  isDeleting: false,
  timer: undefined as ReturnType<typeof setTimeout> | undefined,
};

/**
 * The cast hides a null, so the ids must be on the page; bindTenants looks for the panel before it
 * binds anything.
 */
const element = <Found extends HTMLElement = HTMLElement>(id: string) => document.getElementById(id) as Found;
const select = (id: string) => element<HTMLSelectElement>(id);
const input = (id: string) => element<HTMLInputElement>(id);
const button = (id: string) => element<HTMLButtonElement>(id);
const tell = (message: string) => {
  element('tenant-message').textContent = message;
};
const isBusy = () => state.isCounting || state.isDeleting;
const number = (value: number) => value.toLocaleString();
/**
 * Ids are numbers and option values are text, hence the String. The placeholder's empty value
 * finds no company, which gives undefined.
 */
const company = () => state.companies.find(({ id }) => String(id) === select('tenant-company').value);

const savedJob = {
  read: (): string | null => tried(() => sessionStorage.getItem(JOB)),
  keep: (id: string) => tried(() => sessionStorage.setItem(JOB, id)),
  forget: () => tried(() => sessionStorage.removeItem(JOB)),
};

/**
 * Storage throws where the browser forbids it or it is full. That reads as "nothing saved": the
 * deletion itself goes on, and just the memory across a reload is lost.
 */
function tried<Result>(work: () => Result): Result | null {
  try {
    return work();
  } catch {
    return null;
  }
}

/**
 * Works out every disabled state from the flags, the choice and the typed text, so it has to run
 * after a change of any of them.
 */
function controls(): void {
  const { preview } = state;
  // Both lists stay open during a count, because another choice is the way to abandon it.
  for (const id of ['tenant-company', 'tenant-outlet']) select(id).disabled = state.isDeleting;
  const mayPreview = !isBusy() && !!company() && !company()!.protected_demo;
  button('tenant-company-preview').disabled = !mayPreview;
  button('tenant-outlet-preview').disabled = !mayPreview || !select('tenant-outlet').value;
  // Without a preview the right side is undefined, which even an empty field doesn't equal, so
  // nothing counts as confirmed.
  const isConfirmed = input('tenant-confirmation').value === preview?.confirmation_phrase;
  button('tenant-delete').disabled = isBusy() || !preview?.eligible || !isConfirmed || !input('tenant-password').value;
}

/** Nothing stays of what was counted, nor of what was typed to delete it. */
function invalidate(): void {
  state.choice++;
  // The flags are read before they are cleared below. They tell whether a count was cut short,
  // which needs a word, or a finished preview goes, whose message no longer holds.
  if (state.isCounting) tell('The choice has changed. Preview again.');
  else if (state.preview) tell('');
  state.preview = null;
  state.isCounting = false;
  draw(element('tenant-preview'), html``);
  element('tenant-delete-form').hidden = true;
  input('tenant-password').value = '';
  input('tenant-confirmation').value = '';
  controls();
}

function setDeleting(isDeleting: boolean): void {
  state.isDeleting = isDeleting;
  controls();
}

const option = (value: string | number, label: string): Markup => html`<option value="${value}">${label}</option>`;

/**
 * Outlets disabled earlier stay in the list and can be chosen. The placeholder has an empty value,
 * which keeps the outlet preview closed until one is picked. A redrawn list has lost its choice,
 * so the preview goes too.
 */
function showOutlets(): void {
  const outlets = (company()?.outlets ?? []).map(({ id, name, delete_time }) =>
    option(id, `${name}${delete_time ? ' (previously disabled)' : ''}`),
  );
  draw(select('tenant-outlet'), html`${raw([option('', 'Choose an outlet'), ...outlets])}`);
  invalidate();
}

/**
 * Keeps the chosen company over the redraw if it is still listed, and falls back to the
 * placeholder if not. When the request fails, the old list and choice stay and the message alone
 * changes.
 */
async function load(): Promise<void> {
  const kept = select('tenant-company').value;
  try {
    state.companies = await request<DataOf<'GET /api/zorim/tenants/'>>('/');
    const options = state.companies.map(({ id, name, outlets, protected_demo }) =>
      option(id, `${name} · ${outlets.length} outlets${protected_demo ? ' · protected demo' : ''}`),
    );
    draw(select('tenant-company'), html`${raw([option('', 'Choose a company'), ...options])}`);
    const isListed = state.companies.some(({ id }) => String(id) === kept);
    select('tenant-company').value = isListed ? kept : '';
    showOutlets();
  } catch (error) {
    tell((error as Error).message);
  }
}

async function preview(type: 'company' | 'outlet'): Promise<void> {
  if (isBusy()) return;
  const id = Number(select(`tenant-${type}`).value);
  // This must come before the number is read below: it raises the number, and a count that had
  // noted the old one would drop its own reply.
  invalidate();
  const { choice } = state;
  state.isCounting = true;
  controls();
  tell('Counting dependent records and checking shared data…');
  try {
    const body: SentTo<'POST /api/zorim/tenants/preview'> = { type, id };
    const found = await request<DataOf<'POST /api/zorim/tenants/preview'>>('/preview', body);
    // Both the reply and the failure of an abandoned count are ignored; the screen already belongs
    // to another choice.
    if (choice !== state.choice) return;
    state.preview = found;
    draw(element('tenant-preview'), previewMarkup(found));
    element('tenant-confirmation-phrase').textContent = found.confirmation_phrase;
    element('tenant-delete-form').hidden = !found.eligible;
    tell(
      found.eligible
        ? 'Review the counts, then enter the confirmation and your password. The preview expires in ten minutes.'
        : 'Nothing has been deleted. Resolve the listed blockers and preview again.',
    );
  } catch (error) {
    if (choice === state.choice) tell(failureSentence(error));
  } finally {
    // After a change of choice the counting flag may belong to a newer request, and clearing it
    // here would open the buttons too early.
    if (choice === state.choice) {
      state.isCounting = false;
      controls();
    }
  }
}

/**
 * A company without an outlet is shown as "ALL outlets", since the deletion then covers each of
 * them. Thousands in the figures are grouped in the browser's own way.
 */
export function previewMarkup(found: TenantDeletionPreview): Markup {
  const { counts, detached, retained, notes = [], blockers } = found;
  const lines = counts.map(
    ({ table_name, rows }) => html`<tr><td>${table_name}</td><td class="figure">${number(rows)}</td></tr>`,
  );
  // Two entries a with 3 rows and b with 1 become "a (3), b (1)". An empty list joins to an empty
  // string, which turns into "none".
  const kept = detached.map(({ table_name, rows }) => `${table_name} (${rows})`).join(', ') || 'none';
  return html`<h2>${found.company.name} / ${found.outlet?.name ?? 'ALL outlets'}</h2>
    <p><strong>${number(found.rows)} records across ${number(counts.length)} tables will be permanently deleted.</strong></p>
    <p>Retained: ${retained.join('; ')}.</p>${raw(notes.map(note => html`<p>${note}</p>`))}
    ${raw(blockers.map(({ code, table, message }) => html`<p class="note warn"><strong>${code}</strong> ${table} ${message}</p>`))}
    <div class="scroll"><table class="data-table"><thead><tr><th>Table</th><th class="figure">Records to delete</th></tr></thead><tbody>${raw(lines)}</tbody></table></div>
    <p>References detached in surviving data: ${kept}.</p>`;
}

const MAY_RUN =
  'The deletion may be running all the same. Press “Refresh” in a while: what was deleted is gone from the list of companies and outlets.';

/**
 * Refreshes the button and takes its state as the verdict, so a submit by the Enter key meets the
 * same conditions as a click. An enabled button also proves that there is a preview, which the
 * body below relies on.
 */
async function deleteTenant(): Promise<void> {
  controls();
  if (button('tenant-delete').disabled) return;
  const body: SentTo<'POST /api/zorim/tenants/delete'> = {
    preview_token: state.preview!.preview_token,
    confirmation: input('tenant-confirmation').value,
    password: input('tenant-password').value,
  };
  // The body already holds the password, so the field is emptied at once. The phrase stays, and
  // after a lost reply the password is all that has to be typed again.
  input('tenant-password').value = '';
  setDeleting(true);
  tell('The deletion has been sent…');
  try {
    const { public_id } = await request<DataOf<'POST /api/zorim/tenants/delete'>>('/delete', body);
    // Saved before the first look at the job, so a reload from here on can pick it up.
    savedJob.keep(public_id);
    // Not awaited: follow handles its own failures and ends the deleting state itself.
    follow(public_id);
  } catch (error) {
    setDeleting(false);
    tell(isRefusal(error) ? failureSentence(error) : `${failureSentence(error)} ${MAY_RUN}`);
  }
}

/**
 * Looks at the job once and, while it is still going, arranges the next look. Both a fresh
 * deletion and one found in the session storage come through here.
 */
async function follow(id: string): Promise<void> {
  try {
    const job = await request<DataOf<'GET /api/zorim/tenants/jobs/{id}'>>(`/jobs/${encodeURIComponent(id)}`);
    if (job.status === 'completed') {
      setDeleting(false);
      invalidate();
      await load();
      // Told after the list is loaded again, because a failed load writes its own message to the
      // same line and would hide how the deletion ended.
      tell(outcome(job));
      // While files are pending or blocked the job stays saved, so the next refresh asks again and
      // tells the newer figures.
      if (!job.file_cleanup?.pending && !job.file_cleanup?.blocked) savedJob.forget();
    } else if (job.status === 'failed') {
      setDeleting(false);
      invalidate();
      const { code, message = 'No uncommitted changes were kept.' } = job.error ?? {};
      // A message that speaks of the preview itself gets no second advice. The default one becomes
      // "Deletion failed: No uncommitted changes were kept. Preview again before retrying."
      const advice = /preview/i.test(message) ? '' : ' Preview again before retrying.';
      tell(`${code || 'Deletion failed'}: ${message}${advice}`);
    } else {
      setDeleting(true);
      tell(
        'Deletion is running in the background. Checking the reviewed state, saving recovery backup and deleting dependencies…',
      );
      // Opening the view again can start a second follow of the same job; clearing first leaves
      // one timer waiting.
      clearTimeout(state.timer);
      state.timer = setTimeout(() => follow(id), CHECK);
    }
  } catch (error) {
    // A failed look says nothing about the job. Its id stays saved, and with the flag cleared the
    // refresh button can follow it again.
    setDeleting(false);
    tell(`${failureSentence(error)} Refresh to check the saved deletion job.`);
  }
}

/**
 * A missing result or cleanup counts as zero. With 12 rows, 2 pending and 0 blocked, the text
 * names 12 records and 2 files and leaves out the sentence on paths.
 */
export function outcome({ result, file_cleanup }: Pick<TenantDeletionJob, 'result' | 'file_cleanup'>): string {
  const { rows_deleted = 0, backup_name = '' } = result ?? {};
  const { pending = 0, blocked = 0 } = file_cleanup ?? {};
  return [
    `Deletion completed: ${number(rows_deleted)} records removed. Recovery backup: ${backup_name} (seven days).`,
    ...(pending ? [`${pending} files await automatic cleanup.`] : []),
    ...(blocked ? [`${blocked} file paths require administrator review.`] : []),
    'Database pages can be reused; the SQLite file may not shrink immediately.',
  ].join(' ');
}

/** Also tells how a deletion ended that this tab has started before. */
async function open(): Promise<void> {
  if (document.body.dataset['migrationTransferAllowed'] !== 'true') return;
  await load();
  const job = savedJob.read();
  if (job) follow(job);
}

/**
 * To be called once per page, since the listeners made here would be added again by a second call.
 * Where the panel is absent nothing is bound.
 */
export function bindTenants(): void {
  if (!element('tenant-preview')) return;
  document.addEventListener('nalvo-tenants-load', open);
  document.addEventListener('nalvo-tenants-unload', () => {
    invalidate();
    tell('');
  });
  select('tenant-company').addEventListener('change', showOutlets);
  select('tenant-outlet').addEventListener('change', invalidate);
  button('tenant-company-preview').addEventListener('click', () => preview('company'));
  button('tenant-outlet-preview').addEventListener('click', () => preview('outlet'));
  // A refresh invalidates the preview, so it is ignored while a count or a deletion is under way.
  button('tenants-refresh').addEventListener('click', () => {
    if (!isBusy()) open();
  });
  for (const id of ['tenant-confirmation', 'tenant-password']) input(id).addEventListener('input', controls);
  element('tenant-delete-form').addEventListener('submit', event => {
    event.preventDefault();
    deleteTenant();
  });
}
