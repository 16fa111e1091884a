/*
 * Reads a kind and a part from the address and hands over to the first screen that fits: handover,
 * workspace, transactions or sales, each a global that may be absent. If none fits, the payment
 * report or the sales report imported here is drawn. The order matters, since a kind the workspace
 * supports is taken before the later checks see it. The multi-outlet report also looks for new
 * outlets in the background and is drawn again when some are found.
 */
import { esc } from '../../shared/page/html';
import type { ReportModuleContext } from '../../shared/reports/report-reply';
import type { ReplyTo } from '../../shared/requests/service';
import { sameId } from '../../shared/row-by-id';
import { androidPosHost } from '../../shell/android-host';
import { currentStore } from '../../shell/current-outlet';
import { showApp } from '../../shell/navigation/app-shell';
import { services } from '../../shell/services';
import { state } from '../../shell/state';
import { offline, orders } from '../../subsystems';
import { noteReport } from './note-report';
import { renderPaymentReports } from './payments/payment-report';
import { minutesOf } from './report-anchor';
import { renderSalesReport } from './sales/sales-report-screen';

/** Opens the report that the address names: `#reports/KIND/PART`. A report whose script is missing has a simpler one. */
export async function renderReports(force = false): Promise<unknown> {
  const [, kind, part] = location.hash.split('/');
  const inBrowser = !androidPosHost();
  const context = moduleContext();
  // The workspace screens get `common`, without the user id and without `isCurrent`.
  const { isCurrent, userId, ...common } = context;

  const handover = globalThis.NalvoHandoverReports;
  if (kind === 'handover' && inBrowser && handover) return handover.render({ ...context, kind: part });

  const workspace = globalThis.NalvoWorkspaceReports;
  if (kind && workspace?.supports(kind)) {
    // Not awaited, so the report is drawn at once with the outlets known so far, and a failed
    // lookup costs no more than a warning.
    if (kind === 'multi-outlet')
      learnOutlets(context).catch(() => console.warn('New outlets could not be looked for.'));
    return workspace.render({ ...common, stores: state.boot!.stores, group: kind, kind: part });
  }

  const isTopups = kind === 'topups';
  const operations = globalThis.NalvoOperationsReports;
  if ((kind === 'transaction' || isTopups) && inBrowser && operations)
    return operations.render({
      ...context,
      group: 'transaction',
      kind: isTopups ? 'topups' : part || 'summary',
      // The statements lead to the top-ups of their day or month.
      range: isTopups ? minutesOf(part ?? '', context.store) : undefined,
    });
  if (isTopups) {
    state.paymentReportTab = 'topups';
    return renderPaymentReports(force);
  }

  const sales = globalThis.NalvoSalesReports;
  const isSummary = !kind || kind === 'sales';
  // `hasOwn` keeps inherited names such as 'constructor' from counting as a report.
  if (sales && (isSummary || Object.hasOwn(sales.titles, kind)))
    return sales.render({ ...context, kind: isSummary ? 'monthly-sales' : kind });
  return kind === 'transaction' ? renderPaymentReports(force) : renderSalesReport(force);
}

/** A colleague may have opened an outlet since this page was loaded. */
async function learnOutlets({ api, isCurrent }: ReportModuleContext): Promise<void> {
  const { stores } = await api<ReplyTo<'GET /api/bootstrap'>>('/api/bootstrap');
  const added = stores.filter(({ id }) => !state.boot?.stores.some(known => sameId(known.id, id)));
  // Asked after the reply has come, so whoever has gone on to another screen is not pulled back.
  if (!added.length || !isCurrent?.()) return;
  state.boot!.stores.push(...added);
  showApp();
  // Looks for outlets once more, and stops there when nothing new turns up, because the added ones
  // are known by then.
  await renderReports();
}

/**
 * Called for each drawing before a screen is chosen, so `noteReport` also runs when a built-in
 * report follows. It needs a loaded session, since the user id is read from `state.boot`.
 */
function moduleContext(): ReportModuleContext {
  const { api, tr, number, idr, can } = services;
  return {
    store: currentStore()!,
    userId: state.boot!.user.id,
    api,
    esc,
    tr,
    number,
    idr,
    can,
    nav: orders.legacyReportNav,
    isCurrent: noteReport(),
    now: offline.trustedClockNow,
  };
}
