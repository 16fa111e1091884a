/*
 * Opens an account's statement in a dialog and keeps it in step with its filter. A read stores the
 * account, its entries and an optional summary in the workspace, and the dialog is drawn from
 * there. Typing and paging patch only the entries, while a new tab or cleared dates open the whole
 * statement again, since those controls stand in the head. Reads may overlap, so each takes a
 * number and only the latest may store its reply.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import { patchContent } from '../../../shared/page/patch';
import type { ReplyTo } from '../../../shared/requests/service';
import { pageOf, sizeOf } from '../../../shared/screen/pager';
import { message } from '../../../shared/time/date-range-limit';
import { repayment, reverse } from './credit-repayment';
import { type CreditSalesWorkspace, guarded, type StatementFilter } from './credit-sales-context';
import { rangeFault, statementFilter, timesOf } from './credit-statement-rows';
import { statementEntries } from './credit-statement-table';

const MOST = 2000;

const TABS = { billing: 'Billing record', repayment: 'Repayment record', all: 'All activity' } as const;

/** Opens what an account has gone through. */
export async function statement(workspace: CreditSalesWorkspace, accountId: number): Promise<void> {
  const filter = statementFilter(workspace.context);
  // The filter is shared between accounts, but a page number means nothing in another account's
  // entries. The page is kept when the same account is opened again.
  if (workspace.account?.id !== accountId) filter.page = 1;
  // A range left faulty in an earlier dialog is dropped, both ends at once, before the read below
  // would send it.
  if (rangeFault(filter)) Object.assign(filter, { from: '', to: '' });
  if (await loadStatement(workspace, accountId)) statementView(workspace);
}

/** Reads what the filter asks for; false when nobody waits for it any more. */
async function loadStatement(workspace: CreditSalesWorkspace, accountId: number): Promise<boolean> {
  const { context } = workspace;
  const filter = statementFilter(context);
  workspace.requestSequence += 1;
  // Compared again after the wait. If read 3 is still on its way when read 4 starts, the reply to
  // 3 finds the count at 4 and is dropped, whichever arrives first.
  const request = workspace.requestSequence;
  const size = sizeOf(filter.size);
  // Pages count from 1 and the offset from 0: page 3 at 20 a page skips 40 entries.
  const query = queryOf(workspace, { limit: size, offset: (filter.page - 1) * size });
  const { data } = await context.api<ReplyTo<'GET /api/receivables/{id}'>>(`/api/receivables/${accountId}?${query}`);
  if (!context.isCurrent() || request !== workspace.requestSequence) return false;
  const { account, transactions = [], summary = null } = data;
  // A reply without a summary counts as the complete set, and paging is then done in the browser.
  Object.assign(workspace, { account, transactions, summary, isServerPaged: !!summary });
  const last = summary && pageOf(summary.count, filter.page, size).page;
  if (!last || last === filter.page) return true;
  // The page asked for isn't the one that fits the count, perhaps because there are fewer entries
  // now. The entries just read belong to the wrong page, so the right one is read under a new
  // number.
  filter.page = last;
  return loadStatement(workspace, accountId);
}

/**
 * Serves both the read and the export link. The read adds a limit and an offset; the export adds
 * only a language, so it isn't held to one page.
 */
function queryOf({ context }: CreditSalesWorkspace, more: Record<string, string | number>): URLSearchParams {
  const filter = statementFilter(context);
  const query = new URLSearchParams({ tab: filter.tab, q: filter.q.trim() });
  // An open end of the range is null and is left out, rather than sent as the text "null".
  for (const [name, value] of Object.entries({ ...more, ...timesOf(filter, context.epoch) }))
    if (value !== null) query.set(name, String(value));
  return query;
}

function statementView(workspace: CreditSalesWorkspace): void {
  const { context, tr } = workspace;
  const { canUpdate, modal, closeModal, adjust, viewOrder } = context;
  const { id } = workspace.account!;
  const filter = statementFilter(context);
  modal({
    title: tr('Credit Sales'),
    wide: true,
    trackChanges: false,
    body: html`<div class="credit-statement">${raw(statementHead(workspace))}<div data-entries></div></div>`,
    footer: html`${raw(canUpdate && html`<button type="button" class="button foot-start" data-adjust>${tr('Adjustment')}</button>`)}
      <button type="button" class="button" data-close-statement>${tr('Close')}</button>`,
  });
  const view = document.querySelector<HTMLElement>('.credit-statement')!;
  // The footer with its buttons lies outside the statement's own element, so clicks are caught on
  // the dialog around both.
  const dialog = view.closest('.modal')!;
  const entries = view.querySelector<HTMLElement>('[data-entries]')!;

  // Brings the warning, the export link and the entries into line with the filter. The head is
  // left alone, so the field being typed in is not replaced.
  const refresh = () => {
    const fault = rangeFault(filter);
    const alert = view.querySelector<HTMLElement>('[data-range-fault]')!;
    alert.hidden = !fault;
    alert.textContent =
      fault === 'too long' ? message(context.language) : fault ? tr('The end must be after the start.') : '';
    const link = view.querySelector<HTMLAnchorElement>('[data-export]')!;
    link.href = `/api/receivables/${id}/export?${queryOf(workspace, { lang: context.language || 'en' })}`;
    // The attribute alone doesn't stop a link from being followed; the click listener below does
    // that when it finds it set.
    link.setAttribute('aria-disabled', String(!!fault));
    patchContent(entries, statementEntries(workspace));
  };
  const reload = async () => {
    if (rangeFault(filter)) {
      // Nothing is read for a faulty range, but the count still goes up, so that a reply to an
      // earlier filter is dropped when it comes.
      workspace.requestSequence += 1;
      workspace.summary = null;
      refresh();
      return;
    }
    entries.setAttribute('aria-busy', 'true');
    try {
      // The dialog may have been closed during the wait, and then there is nothing left to patch.
      if ((await loadStatement(workspace, id)) && entries.isConnected) refresh();
    } finally {
      entries.removeAttribute('aria-busy');
    }
  };
  const again = () => guarded(workspace, statement(workspace, id));
  const turn = (change: Partial<StatementFilter>) => {
    Object.assign(filter, change);
    if (workspace.isServerPaged) guarded(workspace, reload());
    else refresh();
  };

  view.addEventListener('input', ({ target }) => {
    const { name, value } = target as HTMLInputElement;
    // A control without a name has no key in the filter to write to.
    if (!name) return;
    Object.assign(filter, { [name]: value, page: 1 });
    // What is in hand shows at once, until the service has found the rest.
    workspace.summary = null;
    refresh();
    if (workspace.isServerPaged) guarded(workspace, reload());
  });
  view.addEventListener('change', ({ target }) => {
    if ((target as Element).matches('[data-size]'))
      turn({ size: Number((target as HTMLSelectElement).value), page: 1 });
  });
  dialog.addEventListener('click', event => {
    const pressed = (event.target as Element).closest<HTMLElement>('button, a');
    if (!pressed) return;
    // Attributes such as data-repay have no value and read as empty text, so they are compared
    // with undefined; a plain test would miss them.
    const { tab, page, order, reverse: entry, clear, repay, adjust: adjustment, closeStatement } = pressed.dataset;
    if (pressed.getAttribute('aria-disabled') === 'true') event.preventDefault();
    if (page) turn({ page: Number(page) });
    if (order) guarded(workspace, viewOrder(Number(order)));
    if (entry) reverse(workspace, Number(entry));
    if (repay !== undefined) guarded(workspace, repayment(workspace, id));
    if (adjustment !== undefined) guarded(workspace, adjust(id));
    if (closeStatement !== undefined) closeModal();
    // The filter has to be changed before the statement is opened again below, because that read
    // takes the tab and dates from it.
    if (tab) Object.assign(filter, { tab, page: 1 });
    if (clear !== undefined) Object.assign(filter, { from: '', to: '', page: 1 });
    if (tab || clear !== undefined) again();
  });
  refresh();
}

function statementHead({ context, tr, account, transactions }: CreditSalesWorkspace): Markup {
  // The balance is shown without its sign and the label tells the direction: -5000 reads as 5,000
  // of customer credit. Repayment is offered only above zero, to those who may create.
  const { name, contact_name, phone, balance } = account!;
  const filter = statementFilter(context);
  const tabs = Object.entries(TABS).map(
    ([key, label]) =>
      html`<button type="button" data-tab="${key}" aria-pressed="${String(key === filter.tab)}" class="${key === filter.tab && 'active'}">${tr(label)}</button>`,
  );
  // The name given to each input is the filter key that the input listener writes to.
  const time = (field: 'from' | 'to', label: string) =>
    html`<label class="field with-label"><span>${tr(label)}</span><input type="datetime-local" name="${field}" value="${filter[field]}"></label>`;
  const search = tr(filter.tab === 'repayment' ? 'Repayer name' : 'Account or receipt');
  return html`<header class="credit-account">
      <div data-no-translate><h3>${name}</h3><p class="quiet">${[contact_name, phone].filter(Boolean).join(' · ') || tr('Non-member')}</p></div>
      <div><span class="quiet">${tr(balance < 0 ? 'Customer credit' : 'Remaining arrears')}</span> <strong>${context.money(Math.abs(balance))}</strong></div>
      ${raw(context.canCreate && balance > 0 && html`<button type="button" class="button primary" data-repay>${tr('Repayment')}</button>`)}
    </header>
    <div class="tabs">${raw(tabs)}</div>
    <div class="list-filters">
      ${raw(time('from', 'From'))}${raw(time('to', 'To'))}
      <button type="button" class="button plain" data-clear>${tr('Clear dates')}</button>
      <label class="field search"><input type="search" name="q" value="${filter.q}" placeholder="${search}" aria-label="${search}" autocomplete="off"></label>
      <a class="button list-download" data-export download>${tr('Download')}</a>
    </div>
    <p class="form-failure" role="alert" data-range-fault hidden></p>
    ${raw(transactions.length >= MOST && html`<p class="quiet">${tr('Showing the latest 2,000 records. Download includes all matching records.')}</p>`)}`;
}
