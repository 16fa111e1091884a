/*
 * Saves the price typed in the price panel and then commits the line with it. After the checks the
 * form is locked and one of two routes runs: an approval for this order's line, or a new menu
 * price sent to the server. Each route leaves its result in the editor's override and token and
 * answers whether the line may still be committed. Approvals take time, so both routes ask again
 * afterwards whether the ticket is still current.
 */
import type { CartLine } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { rowById } from '../../../shared/row-by-id';
import { toast } from '../../../shell/dialogs/notices';
import { posCanEditPrices } from '../../../shell/permissions';
import { sendChange } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { authorizePosLinePrice, authorizePosMenuPrice } from '../../approvals/admin-approvals';
import { dropCartPreview } from '../../ticket/prices/cart-preview';
import { repriceCart } from '../../ticket/prices/reprice-cart';
import { takeMenuPrice } from '../selling/saved-menu-price';
import { buildDraftLine, commitDraftLine, validateDraft } from './draft-line';
import { type Editor, field, part, readSelection } from './editor';
import { isPricePanelOpen, priceScope, syncPricePanel } from './price-panel';
import { draftPrice } from './sync-editor';

/** Takes the changed price over, with an admin's leave where that is needed, and then the line. */
export async function savePriceDraft(editor: Editor): Promise<void> {
  if (editor.saving || editor.committed || !isPricePanelOpen(editor)) return;
  if (!posCanEditPrices()) {
    toast(tr('Your role cannot change item prices.'), 'error');
    return;
  }
  if (!editor.isCurrent()) {
    toast(tr('The current order changed. Reopen the item before saving.'), 'error');
    return;
  }
  if (!validateDraft(editor)) return;
  // Line and selection are read before the first wait, so what is committed is what the price was
  // asked for.
  const line = buildDraftLine(editor);
  const selection = readSelection(editor);
  const save = priceScope(editor) === 'menu' ? saveMenuPrice : saveOrderPrice;
  const unlock = lockForm(editor);
  try {
    if (!(await save(editor, line))) return;
    const { priceOverride, priceApprovalToken } = editor;
    // The line was built before the save and may carry the former override and token. They are
    // taken out here and come back only as the editor holds them now.
    const { priceOverride: _price, priceApprovalToken: _token, ...rest } = line;
    // An override of 0 is kept, since only undefined means none. With an override of 15000 and one
    // topping of 2000 taken twice, the unit price is 19000; a gift costs 0.
    commitDraftLine(editor, {
      ...rest,
      unitPrice: line.is_gift ? 0 : draftPrice(editor, selection),
      ...(priceOverride !== undefined && { priceOverride }),
      ...(priceApprovalToken && { priceApprovalToken }),
    });
  } catch (failure) {
    toast((failure as Error).message, 'error');
  } finally {
    unlock();
  }
}

/** Nothing can be pressed or typed until the price is saved. */
function lockForm(editor: Editor): () => void {
  const controls = [...editor.form.querySelectorAll<HTMLInputElement | HTMLButtonElement>('button, input, select')];
  // Only what was enabled is remembered, so a choice disabled by a scan stays disabled after
  // unlocking.
  const open = controls.filter(control => !control.disabled);
  for (const control of open) control.disabled = true;
  editor.saving = true;
  part(editor, 'save-price').textContent = tr('Saving…');
  return () => {
    editor.saving = false;
    // The flag is cleared in any case, but a panel that has left the page has no controls worth
    // restoring.
    if (!editor.panel.isConnected) return;
    for (const control of open) control.disabled = false;
    syncPricePanel(editor);
  };
}

/** For this order only; false when the ticket is no longer the one that it was for. */
async function saveOrderPrice(editor: Editor, line: CartLine): Promise<boolean> {
  const price = Number(field(editor.form, 'order_price').value);
  const approval = await authorizePosLinePrice(line, price);
  if (!editor.isCurrent()) return false;
  editor.priceOverride = price;
  editor.priceApprovalToken = approval?.token;
  return true;
}

async function saveMenuPrice(editor: Editor): Promise<boolean> {
  const { form, item } = editor;
  // An untouched field leaves the member price out of the request, an emptied one sends null, and
  // a typed 12000 sends 12000.
  const { value, defaultValue } = field(form, 'member_price');
  const values = {
    sell_price: Number(field(form, 'sell_price').value),
    // The office may have changed it since: what nobody typed stays as it is by now.
    ...(value !== defaultValue && { member_price: value === '' ? null : Number(value) }),
  };
  const approved = await authorizePosMenuPrice('items', item.id, values);
  if (!editor.isCurrent()) return false;
  const body = JSON.stringify(approved satisfies SentTo<'PATCH /api/pos/items/{id}/prices'>);
  const address = `/api/pos/items/${item.id}/prices`;
  const { data } = await sendChange<ReplyTo<'PATCH /api/pos/items/{id}/prices'>>(address, { method: 'PATCH', body });
  // The server has the new price by now, so it is taken over even if the ticket has changed; only
  // the line is held back. The reply is spread last and wins over what was typed.
  takeMenuPrice('items', item.id, { ...values, ...data });
  if (!editor.isCurrent()) {
    toast(tr('Menu price updated. Reopen the item to add it to the current order.'), 'error');
    return false;
  }
  // The catalog may have been read anew since the editor opened.
  Object.assign(item, rowById(state.posData?.items, item.id));
  // An override would outrank the menu price in basePrice, so it has to go before draftPrice is
  // asked.
  editor.priceOverride = undefined;
  editor.priceApprovalToken = undefined;
  repriceCart();
  dropCartPreview();
  return true;
}
