import { html, type Markup, raw } from '../../../shared/page/html';
import { patchElement } from '../../../shared/page/patch';
import type { PosData } from '../../../shared/records';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';
import { paintInFrame } from '../../views/view-painting';
import { alertsLoading, cashierMessageAlerts, loadCashierMessageAlerts } from './message-alerts';
import { keepsInbox, mountCashierQrApprovals } from './qr-approvals-mount';

/** Draws what wants the cashier's attention. The register's data isn't needed for it. */
export async function renderCashierMessages(force: boolean, local: boolean, signal: AbortSignal | null): Promise<void> {
  const usesSaved = local || state.offlineMode.active || offline.localFirstEnabled();
  const saved = usesSaved ? state.posData : null;
  paintInFrame('messages', cashierMessages(saved), 'Messages');
  mountCashierQrApprovals('messages', signal);
  globalThis.NalvoPosOperations?.mount({ view: 'messages', data: state.posData ?? null, signal });
  if (!saved) loadAlertsOnceOpened(force, signal);
}

/** The page, with its alerts when there is data to count them from. */
export function cashierMessages(data?: PosData | null): Markup {
  return html`<div class="cashier-message-page">
    <h2 class="unseen">${tr('Register messages')}</h2>
    <details class="card message-alerts-fold" data-pos-message-alerts>
      <summary>${tr('Other alerts')}</summary>
      <div data-pos-message-alerts-content>${raw(data ? cashierMessageAlerts(data) : alertsLoading())}</div>
    </details>
  </div>`;
}

/** Others' orders draw the page again and again: the messages on it stay, and read by themselves what is new. */
export function patchCashierMessages(shown: Element, next: Element): void {
  if (!keepsInbox('messages')) {
    shown.replaceWith(next);
    return;
  }
  const [alerts, nextAlerts] = [shown, next].map(page => $('[data-pos-message-alerts-content]', page)!);
  if (!nextAlerts!.querySelector('[role="status"]')) patchElement(alerts!, nextAlerts!);
}

function loadAlertsOnceOpened(force: boolean, signal: AbortSignal | null): void {
  const fold = $<HTMLDetailsElement>('[data-pos-message-alerts]')!;
  const storeId = state.storeId!;
  let isKnown = false;
  // The fold may have been there before.
  fold.ontoggle = () => {
    if (!fold.open || isKnown) return;
    isKnown = true;
    const host = $('[data-pos-message-alerts-content]', fold)!;
    void loadCashierMessageAlerts(storeId, force, host, signal);
  };
}
