/*
 * Reads the payment report for the choice kept in state, paints it and lets the user change that
 * choice. Every control works the same way: it writes its change into state and calls
 * renderPaymentReports again, which reads the choice back, asks for the report and paints the page
 * with fresh handlers. Replies can arrive out of order, so a rendering paints only while it is the
 * newest one. If a reading fails, the state and the fields go back to the choice of the report
 * still on show.
 */
import { draw } from '../../../shared/page/html';
import type { PaymentReport } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { toast } from '../../../shell/dialogs/notices';
import { $, $$ } from '../../../shell/dom';
import { notePage } from '../../../shell/late-replies';
import { api } from '../../../shell/request/request';
import { cachedPosRequest } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { noteReport } from '../note-report';
import { exportReport } from '../preview/report-export';
import { defaultReportAnchor, reportAnchor } from '../report-anchor';
import { type PaymentChoice, paymentReportContent } from './payment-report-content';

/** The money that an outlet took in a day or a month. */
export async function renderPaymentReports(force = false): Promise<void> {
  // Taken before anything is awaited, so that a later rendering can make this one stale.
  const isNewest = notePage();
  const choice = currentChoice();
  const { period, anchor, method, search } = choice;
  const query = new URLSearchParams({ store_id: String(state.storeId), period, anchor, method, search });
  // The key holds everything the query depends on, and a new query parameter must be added to it
  // too, or two choices would share one report. The tab is left out, as one report serves all
  // tabs.
  const report = await cachedPosRequest(
    `payment-report:${state.storeId}:${period}:${anchor}:${method}:${search}`,
    force,
    async () => (await api<ReplyTo<'GET /api/reports/payments'>>(`/api/reports/payments?${query}`)).data,
    Number.POSITIVE_INFINITY,
  );
  if (isNewest()) paint(report, choice);
}

function currentChoice(): PaymentChoice {
  const period = state.reportPeriod === 'monthly' ? 'monthly' : 'daily';
  // An anchor is used only for the period it was chosen for. With 2026-01-05 kept for daily and
  // the period now monthly, null is passed and reportAnchor has to settle on a month. The result
  // is written back, so state always holds a matching pair.
  const anchor = reportAnchor('report', period, state.reportAnchorPeriod === period ? state.reportAnchor : null);
  Object.assign(state, { reportAnchor: anchor, reportAnchorPeriod: period });
  state.paymentReportTab ||= 'summary';
  state.paymentReportMethod ||= 'all';
  return {
    period,
    anchor,
    tab: state.paymentReportTab,
    method: state.paymentReportMethod,
    search: state.paymentReportSearch ?? '',
  };
}

/**
 * Counts choices over all paintings, not for one, so a handler from an earlier painting can also
 * tell that it has been overtaken.
 */
let choices = 0;

/** Until another choice is read, the page and its exports stay with the figures on show; after a failure too. */
function paint(report: PaymentReport, choice: PaymentChoice): void {
  const host = $('#main-content')!;
  const { period, anchor, method, search } = choice;
  draw(host, paymentReportContent(report, choice));
  // State has to change before the reading starts, since renderPaymentReports takes its choice
  // from there.
  const redraw = async (changes: Partial<typeof state>, force = true) => {
    Object.assign(state, changes);
    const isCurrent = noteReport();
    const own = ++choices;
    try {
      await renderPaymentReports(force);
    } catch (failure) {
      // A later choice, or another report opened meanwhile, has already set the state for itself.
      // Putting the old values back would undo it.
      if (own !== choices || !isCurrent()) return;
      toast((failure as Error).message, 'error');
      Object.assign(state, { reportPeriod: period, reportAnchor: anchor, reportAnchorPeriod: period });
      Object.assign(state, { paymentReportMethod: method, paymentReportSearch: search });
      // The page was not drawn again, so these fields still show the choice that failed.
      field('payment_anchor').value = anchor;
      field('payment_method').value = method;
    }
  };
  const press = (mark: string, act: (value: string, button: HTMLButtonElement) => unknown) => {
    for (const button of $$<HTMLButtonElement>(`[data-payment-${mark}]`, host))
      button.addEventListener('click', () => void act(button.value, button));
  };
  // Sets a new anchor along with the period, so pressing the active period leads back to the
  // current day or month.
  press('period', period =>
    redraw({ reportPeriod: period, reportAnchor: defaultReportAnchor(period), reportAnchorPeriod: period }),
  );
  // Not forced, so the report that was already read can be used again.
  press('tab', tab => redraw({ paymentReportTab: tab }, false));
  // Uses the choice this page was painted with, not state, which may already hold a choice whose
  // report hasn't arrived.
  press('export', (format, button) => downloadPaymentReport(format, button, { period, anchor, method, search }));
  // Looked up at each call. It is defined below redraw, which uses it only after an event, when
  // paint has finished.
  const field = (name: string) => $<HTMLInputElement>(`[name="${name}"]`, host)!;
  const choose = (name: string, changes: (value: string) => Partial<typeof state>) =>
    field(name).addEventListener('change', () => redraw(changes(field(name).value)));
  choose('payment_anchor', reportAnchor => ({ reportAnchor }));
  choose('payment_method', paymentReportMethod => ({ paymentReportMethod }));

  const form = $<HTMLFormElement>('.topup-search', host)!;
  form.addEventListener('submit', event => {
    // Otherwise the browser would send the form itself and load the page anew.
    event.preventDefault();
    void redraw({ paymentReportSearch: String(new FormData(form).get('search')).trim() });
  });
  $('[data-topup-clear]', form)!.addEventListener('click', () => void redraw({ paymentReportSearch: '' }));
}

/** All of the report, whichever part is on show. */
function downloadPaymentReport(
  format: string,
  button: HTMLButtonElement,
  query: Record<'period' | 'anchor' | 'method' | 'search', string>,
): Promise<void> {
  return exportReport(format, button, {
    path: '/api/reports/payments',
    query,
    name: 'kuvo-pos-payment-report',
    done: 'Report downloaded.',
  });
}
