/*
 * Lets the cashier change the quantities of a placed bill in a dialog and saves them in one
 * request. The bill in hand, or one read for the purpose, is copied if it may be edited, and the
 * copy is what entries are compared with. Input, changes and steps all end in refresh, which
 * derives the dialog's look from the fields, the copied lines and the saving flag. Submitting
 * checks the entries, then hands a cleared bill to the cancellation or sends the quantities, after
 * which the bill is shown and the kitchen told.
 */
import { deepCopy } from '../../../shared/deep-copy';
import type { Order } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { amountIn, writeAmount } from '../../../shared/screen/fields';
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $, $$ } from '../../../shell/dom';
import { noteOwner } from '../../../shell/late-replies';
import { refreshNotificationCount } from '../../../shell/navigation/notification-count';
import { can } from '../../../shell/permissions';
import { state } from '../../../shell/state';
import { languageText, tr } from '../../../shell/texts/language';
import { offline, orders } from '../../../subsystems';
import { reserveKitchenPrintWindow } from '../../deeds/kitchen-print-routes';
import { refuseWhilePlacing } from '../../ticket/ticket-state';
import { renderPOS } from '../../views/render-pos';
import { openOrderCancellation } from '../cancellation/order-cancellation';
import { paintSavedBill, readBill, showRefusal, takeSavedBill } from './current-bill';
import { placedOrderItemsEditable } from './editable-items';
import { itemEditorDialog, MOST_OF_A_LINE } from './item-editor-markup';
import { type LineQuantities, sendLineRevision, tellKitchen } from './line-revision';

const NOTHING_CHANGED = {
  en: 'No changes to save.',
  id: 'Tidak ada perubahan untuk disimpan.',
  'zh-CN': '没有需要保存的更改。',
  ko: '저장할 변경 사항이 없습니다.',
  ja: '保存する変更はありません。',
};

/** Opens the quantities of the bill that is in hand, or of any other. */
export async function editPlacedOrderItems(orderId: number): Promise<void> {
  // Ids of 0 and below pass only where the register works from its own database: 12 goes through
  // anywhere, -3 only there.
  const isKnown = Number.isSafeInteger(orderId) && (orderId > 0 || offline.localFirstEnabled());
  if (!isKnown || !can('orders', 'update') || refuseWhilePlacing()) return;
  const sameOwner = noteOwner();
  try {
    const order = sameId(state.order?.id, orderId) ? state.order! : await readBill(orderId);
    // Reading takes time, so nothing opens if the owner noted before it is no longer the same.
    if (sameOwner()) openPlacedOrderItems(order);
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}

/** Lets the cashier change the quantity of every line of a placed bill, and saves them together. */
export function openPlacedOrderItems(order: Order): void {
  // The editor gets a copy because the bill in hand may change while the dialog is open; its
  // comparisons need the lines as they were.
  if (placedOrderItemsEditable(order)) new ItemEditor(deepCopy(order));
  else toast(tr('This order can no longer be edited.'), 'error');
}

/**
 * Number('') is 0, so an empty text is made NaN first: a blank field isn't a removal, an entered 0
 * is.
 */
const isZero = (field: HTMLInputElement) => Number(amountIn(field) || Number.NaN) === 0;

class ItemEditor {
  private readonly form: HTMLFormElement;
  private readonly save: HTMLButtonElement;
  private readonly sameOwner = noteOwner();
  /**
   * While this is true, steps and further submits are ignored and refresh keeps the controls off.
   */
  private saving = false;

  constructor(private readonly order: Order) {
    // Has to come first: the elements looked up below exist only once the dialog is in the page.
    modal(itemEditorDialog(order));
    this.form = $<HTMLFormElement>('#placed-items-form')!;
    this.save = $<HTMLButtonElement>('#save-placed-items')!;
    this.form.addEventListener('input', () => this.refresh());
    this.form.addEventListener('change', () => this.refresh());
    this.form.addEventListener('click', event => this.step(event));
    this.form.addEventListener('submit', event => {
      event.preventDefault();
      void this.submit();
    });
    $('#keep-placed-items')!.addEventListener('click', () => closeModal());
    this.refresh();
  }

  /**
   * Index n here is line n of the order; refresh and submit rely on that.
   */
  private get fields(): HTMLInputElement[] {
    return $$<HTMLInputElement>('[name="quantity"]', this.form);
  }

  private get isCleared(): boolean {
    return this.fields.every(isZero);
  }

  private step({ target }: Event): void {
    const button = (target as Element).closest<HTMLButtonElement>('[data-step]');
    if (!button || button.disabled || this.saving) return;
    const field = $<HTMLInputElement>('[name="quantity"]', button.closest('.placed-item')!)!;
    const step = button.dataset['step']!;
    // A blank field counts as 0. The result is then kept in range: 2.5 less 1 gives 1.5, 0.4 less
    // 1 gives 0, and a step up from 999999 stays there.
    const next = step === 'remove' ? 0 : (Number(amountIn(field)) || 0) + Number(step);
    // What is sold by weight has decimals, and 1.1 - 1 isn't quite 0.1.
    writeAmount(field, Math.min(MOST_OF_A_LINE, Math.max(0, Number(next.toFixed(6)))));
    this.refresh();
  }

  /** Brings the dialog in step with what is entered. */
  private refresh(): void {
    const { fields, isCleared, saving } = this;
    const { lines } = this.order;
    const isReduced = fields.some((field, index) => Number(amountIn(field)) < lines[index]!.quantity);
    const reason = $<HTMLSelectElement>('[name="reason"]', this.form);
    // A reason belongs to a reduction: going from 3 to 2 turns the select on, from 3 to 4 leaves
    // it off. A cleared bill goes to the cancellation instead.
    if (reason) reason.disabled = saving || isCleared || !isReduced;
    $('#placed-items-cleared', this.form)!.hidden = !isCleared;
    fields.forEach((field, index) => {
      const row = field.closest('.placed-item')!;
      row.classList.toggle('removed', isZero(field));
      for (const control of $$<HTMLButtonElement>('input, button', row))
        control.disabled = saving || !!lines[index]!.timed_session;
    });
    this.save.disabled = saving;
    const label = tr(isCleared ? 'Cancel order' : 'Save changes');
    // In Safari, a press is lost when the text under it is set again.
    if (this.save.textContent !== label) this.save.textContent = label;
  }

  private async submit(): Promise<void> {
    if (this.saving || !this.sameOwner()) return;
    this.refresh();
    if (!this.form.reportValidity()) return;
    const { order } = this;
    const entered = this.fields.map(field => Number(amountIn(field) || Number.NaN));
    // Browser validation skips disabled fields, such as those of timed lines, so every amount is
    // checked here too. NaN fails both comparisons, which stops blanks.
    if (!entered.every(quantity => quantity >= 0 && quantity <= MOST_OF_A_LINE))
      return toast(tr('Each order line needs a valid quantity.'), 'error');
    if (entered.every((quantity, index) => quantity === Number(order.lines[index]!.quantity)))
      return toast(languageText(NOTHING_CHANGED));
    // With every line at 0 no quantities are sent; the cancellation takes over from here.
    if (this.isCleared) {
      closeModal();
      openOrderCancellation(order);
      return;
    }
    // Unchanged lines go along with their old quantity: with 3 and 1 on the bill and only the
    // first lowered, 2 and 1 are sent.
    await this.send(order.lines.map(({ id }, index) => ({ id, quantity: entered[index]! })));
  }

  private async send(lines: LineQuantities): Promise<void> {
    // No select gives NaN and no choice gives 0; both become null.
    const reasonId = Number($<HTMLSelectElement>('[name="reason"]', this.form)?.value) || null;
    // Taken before the first await, while the press still counts as a user's action: browsers may
    // block a window opened later. From here on, each path closes it or passes it on.
    const kitchenWindow = reserveKitchenPrintWindow();
    let committed = false;
    this.saving = true;
    this.refresh();
    try {
      const revised = await sendLineRevision(this.order, lines, reasonId);
      // From here on the change is saved. A later failure in drawing or printing is only logged,
      // since showing it as a refusal would invite the cashier to enter the change again.
      committed = true;
      if (this.sameOwner()) await this.finish(revised, kitchenWindow);
      else kitchenWindow?.close();
    } catch (failure) {
      kitchenWindow?.close();
      if (committed) console.warn('Order items were saved; refreshing the screen failed.', failure);
      else await showRefusal(failure, this.order);
    } finally {
      this.saving = false;
      // After a refusal the form may still be open and needs its controls back.
      if (this.form.isConnected) this.refresh();
    }
  }

  private async finish(revised: Order, kitchenWindow: Window | null): Promise<void> {
    // The dialog may have been closed during the request; closing without this check could shut
    // another one.
    if (this.form.isConnected) closeModal();
    takeSavedBill(revised);
    // The kitchen's printers may take their time to answer.
    paintSavedBill();
    void refreshNotificationCount(true);
    await tellKitchen(revised, kitchenWindow);
    toast(tr('Order items updated.'));
    // The route is read after the wait for the kitchen, so the screen that is open by then is the
    // one redrawn.
    if (state.route === 'orders') await orders.renderOrders(true);
    else if (state.route === 'pos') await renderPOS(true);
  }
}
