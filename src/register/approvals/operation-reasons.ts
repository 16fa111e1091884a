import { html, type Markup, raw } from '../../shared/page/html';
import type { OperationReason, PosData, ReasonCategory } from '../../shared/records';
import type { ReplyTo, SentTo } from '../../shared/requests/service';
import { sameId } from '../../shared/row-by-id';
import { currentStore } from '../../shell/current-outlet';
import { closeModal, modal } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { can } from '../../shell/permissions';
import { api } from '../../shell/request/request';
import { cachedPosRequest } from '../../shell/request/request-cache';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { offline } from '../../subsystems';
import { cacheKeys } from '../data/cache-keys';
import { outletAddress } from '../data/kept-reads';

const GIVE_UP_AFTER_MS = 6500;

/**
 * Loads the outlet's reasons where the register has read no more than its floor: there, an empty list doesn't mean that
 * nobody has to give one. Nothing to wait for elsewhere.
 */
export function ensureOperationReasons(): Promise<void> | undefined {
  const data = state.posData;
  const isPartial = data?.screenDataOnly || data?.reservationsScreenOnly;
  const isMissing = isPartial && !data.operationReasons.length && !state.offlineMode.active;
  return isMissing && mayReadReasons() ? readReasons(data) : undefined;
}

/** Whoever changes bills has to say why, whatever else they may see. */
export function mayReadReasons(): boolean {
  return can('features') || can('orders', 'update');
}

async function readReasons(data: PosData): Promise<void> {
  const address = outletAddress('features/operation_reasons', { company_id: currentStore()?.company_id ?? '' });
  type Reply = ReplyTo<'GET /api/features/operation_reasons'>;
  const read = async () => (await api<Reply>(address, { timeoutMs: GIVE_UP_AFTER_MS })).data;
  data.operationReasons = await cachedPosRequest(cacheKeys.operationReasons(), false, read);
}

/** The reasons that the outlet gives for such a step. */
export function operationReasonsFor(category: ReasonCategory): OperationReason[] {
  return (state.posData?.operationReasons ?? []).filter(
    ({ active, status, data }) => active && status === 'active' && (data.applies_to || data.category) === category,
  );
}

/**
 * Asks why, where the outlet has reasons, and then acts. Answers what the action does when there is nothing to ask;
 * else whether it was done.
 */
export async function withOperationReason<Result>(
  category: ReasonCategory,
  title: string,
  description: string,
  details: object,
  act: (reason: OperationReason | null) => Result | Promise<Result>,
  report = true,
): Promise<Result | boolean> {
  const loading = ensureOperationReasons();
  if (loading) await loading;
  const reasons = operationReasonsFor(category);
  if (!reasons.length) return act(null);
  return new Promise(resolve => {
    let decided = false;
    // However the dialog is closed, somebody waits for the answer.
    const onClose = () => !decided && resolve(false);
    const optional = category === 'cancel_item';
    modal({ title: tr(title), subtitle: tr(description), ...reasonDialog(reasons, optional), onClose });

    $('#keep-ticket')!.addEventListener('click', () => closeModal());
    const form = $<HTMLFormElement>('#operation-reason-form')!;
    const button = $<HTMLButtonElement>('#confirm-reason')!;
    form.addEventListener('submit', async event => {
      event.preventDefault();
      if (button.disabled) return;
      button.disabled = true;
      const reason = chosenReason(form, reasons);
      try {
        if (report) await reportUse(category, reason, details);
        if (!form.isConnected) return;
        decided = true;
        closeModal();
        await act(reason);
        resolve(true);
      } catch (failure) {
        toast((failure as Error).message, 'error');
        button.disabled = false;
        if (decided) resolve(false);
      }
    });
  });
}

/** Without the network the register goes on alone, and the reason stays untold. */
async function reportUse(category: ReasonCategory, reason: OperationReason | null, details: object): Promise<void> {
  if (state.offlineMode.active) return;
  try {
    await useCartReason(category, reason, details);
  } catch (failure) {
    if (!offline.offlineNetworkFailure(failure) || !(await offline.activateOfflineMode(failure))) throw failure;
  }
}

function reasonDialog(reasons: OperationReason[], optional: boolean): { body: Markup; footer: Markup } {
  return {
    body: html`<form id="operation-reason-form">${raw(reasonField(reasons, { optional }))}</form>`,
    footer: html`<button type="button" class="button" id="keep-ticket">${tr('Keep ticket')}</button>
      <button type="submit" form="operation-reason-form" class="button danger" id="confirm-reason">${tr('Continue')}</button>`,
  };
}

interface ReasonFieldOptions {
  optional?: boolean;
  /** The id of the reason that is chosen already. */
  chosen?: number | null;
  hint?: string;
}

export function reasonField(reasons: OperationReason[], { optional, chosen, hint }: ReasonFieldOptions = {}): Markup {
  const choices = reasons.map(
    ({ id, name }) =>
      html`<option value="${id}" data-no-translate${raw(sameId(id, chosen) && html` selected`)}>${name}</option>`,
  );
  return html`<label class="labelled-field">
    <span>${tr('Reason')}${optional && ` (${tr('Optional')})`}</span>
    <span class="field"><select name="reason"${raw(!optional && html` required`)}><option value="">${tr('Choose a reason')}</option>${raw(choices)}</select></span>
    ${raw(!!hint && html`<small>${hint}</small>`)}
  </label>`;
}

export function chosenReason(form: HTMLFormElement, reasons: OperationReason[]): OperationReason | null {
  const id = $<HTMLSelectElement>('[name="reason"]', form)?.value;
  return reasons.find(reason => String(reason.id) === id) ?? null;
}

/** Tells the service which reason was used. */
async function useCartReason(category: ReasonCategory, reason: OperationReason | null, details: object): Promise<void> {
  if (!reason) return;
  const use: SentTo<'POST /api/operation-reasons/use'> = {
    store_id: state.storeId,
    category,
    reason_id: reason.id,
    details,
  };
  const body = JSON.stringify(use);
  await api('/api/operation-reasons/use', { method: 'POST', body, timeoutMs: GIVE_UP_AFTER_MS });
}
