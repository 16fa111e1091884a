/*
 * Turns a press anywhere on the page into the actions that the nearest button's data attributes
 * name. They run one after another, and a failure in any of them ends the press with a notice.
 * Actions on the tray change the shared cart first and then draw the tray again from it.
 */
import type { GuestCartLine } from '../../shared/records';
import { lowerLine, raiseLine, updateCart } from '../cart/guest-cart';
import { chooseCategory } from '../catalog/category-chips';
import { productRows } from '../catalog/product-grid';
import { addCombo } from '../choices/combo-choice';
import { addItem } from '../choices/item-choice';
import {
  openCustomerTableScanner,
  openQueue,
  openReservation,
  refreshAvailability,
  reviewCart,
  selectCustomerTip,
  showCustomerTab,
  tellClosed,
} from '../parts';
import { closeModal, dialogClosed, dialogTurn, isDialogOpen, rememberCheckout } from './menu-dialog';
import { state } from './menu-state';
import { tellFailure } from './notices';
import { scrollToTop } from './section-tabs';
import { visit } from './visit';

/** What a press on a button means, by its data attributes. Every one that it carries counts, in this order. */
const ACTIONS: [attribute: string, run: (value: string) => unknown][] = [
  ['add', id => addItem(id)],
  ['addCombo', id => addCombo(id)],
  ['customerTab', tab => showCustomerTab(tab)],
  ['customerAction', name => STORE_ACTIONS[name]?.()],
  ['category', category => chooseCategory(category)],
  ['tipPercent', percentage => selectCustomerTip(percentage)],
  ['inc', place => changeLine(() => raiseLine(Number(place)))],
  ['dec', place => changeLine(() => lowerLine(Number(place)))],
  ['again', place => chooseAgain(state.cart[Number(place)]!)],
];

/**
 * Apart from the queue, these do nothing until the menu's data has arrived.
 */
const STORE_ACTIONS: Record<string, () => unknown> = {
  queue: () => openQueue(),
  reserve: () => state.data && openReservation(),
  delivery: () => state.data && orderToGo(),
  order: () => {
    if (!state.data) return undefined;
    const { table, guest_qr_session } = state.data;
    // Without a table or a guest session the scanner comes first, except in a preview.
    if (!table && !guest_qr_session && !visit.previewMode) return openCustomerTableScanner();
    return showMenu();
  },
};

export async function onPress({ target }: Event): Promise<void> {
  const button = (target as Element).closest('button');
  if (!button) return;
  state.hasBegun = true;
  try {
    for (const [attribute, run] of ACTIONS) {
      const value = button.dataset[attribute];
      if (value !== undefined) await run(value);
    }
  } catch (failure) {
    tellFailure(failure);
  }
}

function showMenu(): void {
  showCustomerTab('order');
  scrollToTop(document.getElementById('guest-products')!);
}

async function orderToGo(): Promise<void> {
  // Pickup wins where the rules enable it; delivery is taken otherwise, also when there are no
  // rules.
  state.orderChannel = state.data?.ordering_rules?.pickup_enabled ? 'pickup' : 'delivery';
  productRows();
  showMenu();
  await refreshAvailability();
  // A dialog opened during the wait keeps the notice away.
  if (!isDialogOpen()) tellClosed();
}

/** What is chosen takes the line's place; whoever leaves the choice is back in the tray, too. */
async function chooseAgain(line: GuestCartLine): Promise<void> {
  // Read now, because the next dialog takes the checkout form off the page.
  rememberCheckout();
  const turn = dialogTurn();
  if (line.combo_id) addCombo(line.combo_id, line);
  else addItem(line.item_id!, line);
  // The turn differs only if a dialog opened or closed meanwhile. Without this test, a choice that
  // opens nothing would wait for a closing that may never come.
  if (turn !== dialogTurn()) await dialogClosed();
  await reviewCart();
}

/** The tray is drawn again with what is left in it. */
async function changeLine(change: () => void): Promise<void> {
  change();
  updateCart();
  if (state.cart.length) await reviewCart();
  else closeModal();
}
