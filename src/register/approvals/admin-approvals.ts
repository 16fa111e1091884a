import { deepCopy } from '../../shared/deep-copy';
import { lineVariantIds } from '../../shared/prices/line-choices';
import type { AdminApproval, ApprovalScope, CartLine, OrderLine, OrderPayloadLine } from '../../shared/records';
import type { CodedError } from '../../shared/requests/coded-error';
import type { ReplyTo, SentTo } from '../../shared/requests/service';
import type { ApprovedSteps, MenuPrices, PricedLine } from '../../shared/requests/service/approvals';
import { noteOwner } from '../../shell/late-replies';
import { posDirectEdit } from '../../shell/permissions';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { languageText, tr } from '../../shell/texts/language';
import { idr } from '../../shell/texts/money-text';
import { offline } from '../../subsystems';
import { cartLineOf } from '../ticket/drafts/taken-back';
import { askAdminPin } from './admin-pin-dialog';

const GIVE_UP_AFTER_MS = 15_000;
const ON_DEVICE: ApprovalScope[] = ['settings', 'order_price', 'menu_price', 'order_cancel'];

/**
 * Asks an admin to approve, with a PIN on this register, what the signed-in person may not do alone. A store admin
 * needs no PIN. `submitCancellation` does the step itself, with the PIN in its own request.
 */
export function requestPosAdminApproval<Scope extends ApprovalScope>(
  scope: Scope,
  details?: ApprovedSteps[Scope],
  submitCancellation?: undefined,
  about?: string,
): Promise<AdminApproval>;
export function requestPosAdminApproval<Result>(
  scope: 'order_cancel',
  details: ApprovedSteps['order_cancel'],
  submitCancellation: (pin?: string) => Promise<Result>,
): Promise<Result>;
export async function requestPosAdminApproval(
  scope: ApprovalScope,
  details: Partial<ApprovedSteps['order_cancel']> = {},
  submitCancellation?: (pin?: string) => Promise<unknown>,
  about?: string,
): Promise<unknown> {
  const isAdmin = state.boot?.user.role === 'admin_store';
  if (isAdmin && !submitCancellation && mayApproveOnDevice(scope, details)) return approveOnDevice(scope, details);
  if (state.offlineMode.active) throw new Error(reconnectText());

  const approve = approvalRequest(scope, details);
  if (isAdmin) return submitCancellation ? submitCancellation() : approve();
  if (submitCancellation)
    return askAdminPin({
      submit: submitCancellation,
      waitingNote: true,
      // The cancellation itself failed: another PIN wouldn't help.
      mayTryAgain: failure => (failure as CodedError).code === 'INVALID_ADMIN_PIN',
    });
  const cancelsOrder = scope === 'order_cancel';
  return askAdminPin({ submit: approve, about, waitingNote: cancelsOrder, mayStopWaiting: cancelsOrder });
}

function mayApproveOnDevice(scope: ApprovalScope, { cancellation_type }: { cancellation_type?: string }): boolean {
  return offline.localFirstEnabled() && ON_DEVICE.includes(scope) && cancellation_type !== 'after_payment';
}

/** The register's own database learns what was approved, and sends it along with the step. */
function approveOnDevice(scope: ApprovalScope, details: object): AdminApproval {
  const { id, name } = state.boot!.user;
  const token = `local-admin:${offline.offlineUuid()}`;
  state.offlineMode.approvals ??= {};
  state.offlineMode.approvals[token] = { ...deepCopy(details), scope };
  const store_id = Number(state.storeId);
  return { token, scope, store_id, user_id: id, admin_name: name, authorization_method: 'local_admin_session' };
}

/** The approval is for whoever asked: it is refused when another person or outlet is there when it arrives. */
function approvalRequest(
  scope: ApprovalScope,
  details: object,
): (pin?: string, signal?: AbortSignal) => Promise<AdminApproval> {
  const sameOwner = noteOwner();
  const userId = state.boot!.user.id;
  const fields = { store_id: state.storeId, scope, ...details } as SentTo<'POST /api/pos/admin-approval'>;
  return async (pin, signal) => {
    const { data } = await api<ReplyTo<'POST /api/pos/admin-approval'>>('/api/pos/admin-approval', {
      method: 'POST',
      body: JSON.stringify({ ...fields, ...(pin && { pin }) }),
      ...(signal ? { signal, timeoutMs: -1 } : { timeoutMs: GIVE_UP_AFTER_MS }),
    });
    if (!sameOwner()) throw new Error(tr('The current order changed. Reopen the item before saving.'));
    return { ...data, user_id: userId };
  };
}

function reconnectText(): string {
  return languageText({
    en: 'Reconnect to authorize this action.',
    id: 'Hubungkan kembali untuk mengizinkan tindakan ini.',
    'zh-CN': '请重新连接以授权此操作。',
  });
}

/** Somebody closed the question: there is nothing to say about it. */
export function approvalCancelled(failure: unknown): boolean {
  return (failure as CodedError).code === 'ADMIN_APPROVAL_CANCELLED';
}

/** Asks again for the price of a line that was ordered already; answers the new approval's token. */
export async function approveLinePrice(asked: OrderPayloadLine, made: OrderLine | undefined): Promise<string> {
  const line = cartLineOf(asked, made);
  const { token = '' } = (await authorizePosLinePrice(line, asked.unit_price_override!)) ?? {};
  return token;
}

/** The leave to sell a line at this price, for this order only; nothing when the user needs none. */
export async function authorizePosLinePrice(line: CartLine, value: number): Promise<AdminApproval | null> {
  if (posDirectEdit('item_prices')) return null;
  const { name, custom_category_id = null } = line;
  const custom = line.is_custom && { custom_item: { name, category_id: custom_category_id } };
  const details = { line: { ...pricedLine(line, value), ...custom } };
  return requestPosAdminApproval('order_price', details, undefined, `${name} · ${idr(value)}`);
}

/** New menu prices with the leave to save them, as their request wants both. */
export async function authorizePosMenuPrice(
  type: 'items' | 'combos',
  id: number,
  values: MenuPrices,
  line?: CartLine | null,
): Promise<MenuPrices & { admin_approval_token?: string; order_price_token?: string }> {
  if (posDirectEdit('item_prices')) return values;
  const target = { type, id, values };
  const { token, order_price_token } = await requestPosAdminApproval('menu_price', {
    target,
    ...(line && { line: pricedLine(line, values.sell_price) }),
  });
  return { ...values, admin_approval_token: token, ...(order_price_token && { order_price_token }) };
}

function pricedLine(line: CartLine, unit_price_override: number): PricedLine {
  return {
    item_id: line.item_id ?? null,
    combo_id: line.combo_id ?? null,
    option_id: line.option_id ?? null,
    variant_ids: lineVariantIds(line),
    unit_price_override,
  };
}
