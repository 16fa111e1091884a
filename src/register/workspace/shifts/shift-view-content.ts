/*
 * Builds the markup of the shift view from rows, a chosen record and a summary. The body comes
 * first, with a placeholder where the totals belong and with its print and end buttons disabled;
 * the cash cards and the report are made separately, once a summary is there. Nothing here sends
 * requests or listens to clicks: the data attributes are what other code finds the parts by.
 * Making a report also stores its snapshot in the shared state, so that a print has the same
 * figures as the screen.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import { keySign } from '../../../shared/page/key-sign';
import type { HandoverRecord, HandoverSummary, RegisterShift, ShiftSummary } from '../../../shared/records';
import { can } from '../../../shell/permissions';
import { state } from '../../../shell/state';
import { languageText, tr } from '../../../shell/texts/language';
import { idr, number } from '../../../shell/texts/money-text';
import { dateTime } from '../../../shell/texts/store-time';
import { offline } from '../../../subsystems';
import { controlIcon } from '../../frame/control-icons';
import { type AnyShiftSummary, cashierShiftUnavailable, isMissing } from './shift-records';

const CHECKING = {
  en: 'Checking register shift…',
  id: 'Memeriksa sif kasir…',
  'zh-CN': '正在检查收银班次…',
};
const LOADING = { en: 'Loading shift totals…', id: 'Memuat ringkasan sif…', 'zh-CN': '正在加载班次汇总…' };
const PENDING = {
  en: 'Shift is open on this POS. Synchronization is pending.',
  id: 'Sif aktif dan tersimpan di POS ini. Menunggu sinkronisasi.',
  'zh-CN': '班次已在此收银机开启，等待同步。',
};

/** Says that the shifts, or one's totals, are on their way. */
export function cashierShiftLoading(ofReport = false): Markup {
  // The text is already in the chosen language, so it is marked to be left alone by the page's
  // translation.
  return html`<p class="shift-loading quiet" role="status" data-no-translate>${languageText(ofReport ? LOADING : CHECKING)}</p>`;
}

/** The view's body: the open shift, one to start, or the past ones. */
export function cashierShiftContent(
  rows: readonly RegisterShift[],
  record: RegisterShift | undefined,
  isHistory: boolean,
): Markup {
  // The history needs both rows and a chosen one among them; lacking either, it offers to start a
  // shift.
  if (isHistory) return rows.length && record ? history(rows, record) : noHistory();
  if (!record) return html`${raw(startCard())}${raw(attendanceFold())}`;
  // A shift that waits in the device's queue is open here but not yet known to the service.
  const notice =
    !!record.offline_pending && html`<p class="note warn shift-pending" data-no-translate>${languageText(PENDING)}</p>`;
  // Without the register's own database there are no totals for such a shift yet. Only the notice
  // and the opening cash are shown, with no buttons to print or end it.
  if (notice && !offline.localFirstEnabled())
    return html`<div class="shift-aside">${raw(notice)}${raw(openingCard(record))}</div>`;
  // Both buttons start disabled, because the totals they work with are not there when this is
  // drawn.
  return html`<div class="shift-actions">
      ${raw(notice)}
      <button type="button" class="button primary" data-shift-cash-end disabled>${tr('End current shift')}</button>
      ${raw(printButton('Print current shift'))}
    </div>
    ${raw(totalsArea())}
    ${raw(attendanceFold())}`;
}

/**
 * Shows the loading text until the totals are put in its place. The polite live region has them
 * read out without interrupting.
 */
const totalsArea = (): Markup =>
  html`<div class="shift-totals" data-cashier-shift-totals aria-live="polite">${raw(cashierShiftLoading(true))}</div>`;

function printButton(label: string): Markup {
  return html`<button type="button" class="button" data-shift-print disabled>${raw(controlIcon('print'))}<span>${tr(label)}</span></button>`;
}

function openingCard({ opening_cash }: RegisterShift): Markup {
  return html`<dl class="card drawer-cash"><div><dt>${tr('Opening cash')}</dt><dd>${idr(opening_cash)}</dd></div></dl>`;
}

function startCard(): Markup {
  // The digits come in rows from 1 to 9, and the last row is clear, 0 and back. The 0 is added
  // apart from the others so that it stands between those two.
  const keys = ['1', '2', '3', '4', '5', '6', '7', '8', '9'].map(digit => cashKey('data-shift-cash-key', digit, digit));
  return html`<form class="card start-shift" novalidate data-start-shift>
    <p class="eyebrow">${tr('Cash drawer')}</p>
    <h2>${tr('Start the current shift')}</h2>
    <p class="quiet">${tr('Enter the cash already in the drawer before taking orders.')}</p>
    <label class="labelled-field"><span>${tr('Opening cash')}</span>
      <span class="field amount-field"><b>Rp</b><input id="cashier-opening-cash" type="text" inputmode="numeric" autocomplete="off" data-number="money" value="0"></span>
    </label>
    <div class="shift-keypad" data-reference-input="cashier-opening-cash">
      ${raw(keys)}
      ${raw(cashKey('data-shift-cash-clear', 'clear', tr('Clear opening cash')))}
      ${raw(cashKey('data-shift-cash-key', '0', '0'))}
      ${raw(cashKey('data-shift-cash-back', 'back', tr('Delete last digit')))}
    </div>
    <button type="submit" class="button primary" data-shift-cash-start>${tr('Start shift')}</button>
    <p class="note" role="status" data-cash-since-shift data-no-translate hidden></p>
    <p class="quiet">${tr('Shift records are saved to Kuvo POS; sales totals are calculated from orders and bookkeeping.')}</p>
  </form>`;
}

function cashKey(mark: string, key: string, label: string): Markup {
  // Only digit keys carry a value: 7 becomes data-shift-cash-key="7", while the clear key has an
  // empty data-shift-cash-clear, as its mark alone says what to do.
  const value = mark === 'data-shift-cash-key' ? key : '';
  return html`<button type="button" ${mark}="${value}" aria-label="${label}">${raw(keySign(key))}</button>`;
}

/**
 * The panel is left empty here, and the fold stays closed until someone opens it.
 */
function attendanceFold(): Markup {
  return html`<details class="card attendance" data-shift-attendance>
    <summary>${tr('Employee attendance')}</summary>
    <div class="attendance-panel"></div>
  </details>`;
}

/**
 * The button carries the same mark as the tabs, with the value 'current', so it leads to the view
 * where a shift is started.
 */
function noHistory(): Markup {
  return html`<section class="card empty shift-wide">
    <strong>${tr('No register shifts yet')}</strong>
    <p>${tr('Start a shift to create the first history record.')}</p>
    <button type="button" class="button primary" data-cashier-shift-view="current">${tr('Start a shift')}</button>
  </section>`;
}

const isHandover = ({ record_type }: RegisterShift): boolean => record_type === 'handover';
const isReversed = ({ status }: RegisterShift): boolean => status === 'reversed';

function history(rows: readonly RegisterShift[], record: RegisterShift): Markup {
  // The 200 and the choice between everybody and oneself repeat what recordsQuery asks the service
  // for. A change there has to be made here as well.
  const scope = can('reports') ? 'Latest 200 sessions, all cashiers' : 'Latest 200 sessions for this operator';
  // Reversed is asked first, because a reversed handover is still a handover and would otherwise
  // be titled as a saved one. A handover is asked before the end time for the same reason.
  const title = isReversed(record)
    ? 'Reversed handover'
    : isHandover(record)
      ? 'Saved handover'
      : record.end_time
        ? 'Completed shift'
        : 'Current shift';
  // The chosen row is found by identity, so the record has to be one of the objects in rows; an
  // equal copy would leave no row marked.
  return html`<section class="card shift-list">
      <header><h2>${tr('Shift history')}</h2><p class="quiet">${tr(scope)}</p></header>
      <div class="shift-rows">${raw(rows.map(row => historyRow(row, row === record)))}</div>
    </section>
    <div class="shift-actions cashier-shift-history-actions">
      <h2>${tr(title)}</h2>
      ${raw(printButton('Print summary'))}
    </div>
    ${raw(totalsArea())}`;
}

function historyRow(row: RegisterShift, chosen: boolean): Markup {
  // Within this function the name hides the imported shared state: here it is the text that says
  // how the row stands.
  const state = isReversed(row)
    ? tr('Reversed handover')
    : row.end_time
      ? `${tr('Ended')} ${dateTime(row.end_time)}`
      : tr('Current shift');
  // Whose shift it was matters only to those who see everybody's; others have just their own in
  // the list.
  const operator = can('reports') && html` · <span data-no-translate>${row.operator_name || '—'}</span>`;
  // A handover is listed with the amount of its orders, a shift with its opening cash. A missing
  // amount is shown as 0.
  const [amount, meaning] = isHandover(row) ? [row.order_amount, 'order amount'] : [row.opening_cash, 'opening'];
  const active = chosen && html` aria-current="true"`;
  return html`<button type="button" class="shift-row${chosen && ' active'}" data-shift-history-select="${row.id}"${raw(active)}>
    <span><strong>${dateTime(row.start_time)}</strong><small>${state}${raw(operator)}</small></span>
    <span class="shift-row-amount"><strong>${idr(Number(amount || 0))}</strong><small>${tr(meaning)}</small></span>
  </button>`;
}

/** What went into the drawer and what should be in it. */
export function cashierShiftKpis(record: RegisterShift, summary: AnyShiftSummary): Markup | null {
  const report = globalThis.NalvoShiftReport;
  // Handovers have a report of their own and get no cash cards. Null tells the caller that there
  // is nothing to show, also when the summary is missing.
  if (isMissing(summary) || isHandover(record) || !report) return null;
  // The defaults help with summaries that lack these fields. A null amount gets past them and is
  // turned into 0 where the cards are drawn.
  const { cash_revenue, other_income = 0, other_expenses = 0, closed_order_count = 0 } = summary;
  const cards: [label: string, value: number, note: string][] = [
    ['Opening balance', record.opening_cash, tr('Cash drawer at shift start')],
    ['Order revenue (cash)', cash_revenue, `${number(closed_order_count)} ${tr('closed orders')}`],
    ['Other income', other_income, tr('Recorded in bookkeeping')],
    ['Other expenses', other_expenses, tr('Recorded in bookkeeping')],
    [
      'Estimated cash',
      report.expectedCash(record, summary),
      tr('Opening + cash sales + net cash top-ups + cash income − cash expense'),
    ],
  ];
  // The last card is styled as the total, so the estimated cash has to stay at the end: with five
  // cards that is index 4.
  const items = cards.map(
    ([label, value, note], index) =>
      html`<div class="${index === cards.length - 1 && 'total'}"><dt>${tr(label)}</dt><dd>${idr(Number(value || 0))}</dd><dd class="quiet">${note}</dd></div>`,
  );
  return html`<dl class="card drawer-cash" aria-label="${tr('Shift cash summary')}" data-no-translate>${raw(items)}</dl>`;
}

/**
 * Bills and payments are counted by different moments, so sales and cash of one shift need not
 * agree, and the text says so. The extra line appears only when the summary carries a correction.
 */
function cashierShiftSummaryNotice({ summary_correction }: ShiftSummary): Markup {
  const corrected = tr(
    'Sales and profit recalculated for this older shift. Original cash reconciliation is unchanged.',
  );
  return html`<p class="quiet shift-basis">
    ${tr('Sales count bills finalized in this shift. Cash totals count payments collected in this shift.')}
    ${raw(!!summary_correction && html`<br>${corrected}`)}
  </p>`;
}

/** The report, which prints take over as it stands. */
export function cashierShiftReport(record: RegisterShift, summary: AnyShiftSummary): Markup {
  // Leaves before any snapshot is taken, so a failed reading doesn't replace the one stored for
  // printing.
  if (isMissing(summary)) return cashierShiftUnavailable(summary.error);
  const report = globalThis.NalvoShiftReport!;
  // Record and summary are drawn from this snapshot rather than from the arguments, so what is on
  // the screen and what is printed come from the same capture. Its token goes into the markup's
  // texts along with them.
  const snapshot = report.capture(state, record, summary);
  state.cashierShiftPrintSnapshot = snapshot;
  const texts = { idr, number, dateTime, tr, token: snapshot.token };
  if (isHandover(record)) {
    // The cast relies on loadCashierShiftSummary having copied the whole handover into this
    // record; a row as the history lists it may lack fields.
    const handover = record as unknown as HandoverRecord;
    return globalThis.NalvoHandoverView!.render(handover, snapshot.summary as HandoverSummary, texts);
  }
  // Profit is shown only to those with the 'cogs' permission, and the report itself is told so.
  return html`<div class="shift-report">${raw(cashierShiftSummaryNotice(summary))}
    ${raw(report.render(snapshot.record, snapshot.summary, { ...texts, canProfit: can('cogs') }))}</div>`;
}
