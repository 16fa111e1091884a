/*
 * Draws the menu of operations for the unsent ticket and carries them out. The menu lives inside
 * the painted ticket, just before its action bar, and an ordinary repaint removes it;
 * `paintUnderMenu` puts the same element back for repaints the cashier didn't cause. A press on a
 * tile first closes the menu and then goes through `runTicketOperation`, which checks again
 * whether the operation can run. The button's `aria-expanded` has to follow the menu on each of
 * these ways.
 */
import { html, type Markup, nodesOf, raw } from '../../../shared/page/html';
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { withOperationReason } from '../../approvals/operation-reasons';
import { controlIcon } from '../../frame/control-icons';
import { dropTicket } from '../clear-ticket';
import { submitOrder } from '../placing/order-placement';
import { requestCartPreview } from '../prices/cart-preview';
import { refuseWhileSending } from '../ticket-state';
import { openTicketDetails } from './ticket-details-dialog';
import { openTicketLineOperation } from './ticket-line-operation';
import { paintCartPanel } from './ticket-panel';

type TicketOperation = 'fire' | 'remove' | 'release' | 'edit' | 'split' | 'cancel';

/**
 * `isOffered` is a function because the answer depends on the cart when the menu is drawn, not
 * when this module loads.
 */
interface OperationTile {
  name: TicketOperation;
  label: string;
  icon: string;
  isOffered(): boolean;
}

const hasLines = () => state.cart.length > 0;

/** What the ticket's menu offers, by its headings. */
const OPERATIONS: Record<string, OperationTile[]> = {
  'Item operations': [
    { name: 'fire', label: 'Fire All', icon: 'orders', isOffered: hasLines },
    { name: 'remove', label: 'Batch return', icon: 'delete', isOffered: hasLines },
    { name: 'release', label: 'Cancel hold', icon: 'hold', isOffered: () => !!state.cartMeta.hold_all_items },
  ],
  'Order operations': [
    { name: 'edit', label: 'Edit', icon: 'edit', isOffered: () => true },
    { name: 'split', label: 'Split bill/table', icon: 'split', isOffered: () => state.cart.length > 1 },
    { name: 'cancel', label: 'Cancel ticket', icon: 'delete', isOffered: hasLines },
  ],
};

/** Opens the menu above the ticket's action bar, or closes it. The ticket's next change closes it too. */
export function toggleTicketOperations(button: HTMLElement): void {
  const ticket = button.closest<HTMLElement>('.cashier-ticket');
  if (!ticket) return;
  // The page itself tells whether the menu is open; no flag is kept that a repaint could leave
  // behind.
  const open = $('.ticket-operations', ticket);
  if (open) {
    open.remove();
    button.setAttribute('aria-expanded', 'false');
    return;
  }
  showMenu(ticket, nodesOf(operationsMenu()));
  for (const tile of $$<HTMLButtonElement>('[data-ticket-operation]', ticket))
    tile.addEventListener('click', () => {
      // Closed first, so that a repaint or dialog that follows finds no open menu.
      toggleTicketOperations(button);
      void runTicketOperation(tile.dataset['ticketOperation'] as TicketOperation);
    });
  // Looked up in the ticket, as `nodesOf` hands over a container and not the menu itself.
  closeOnPressElsewhere(button, $('.ticket-operations', ticket)!);
}

/**
 * Listens in the capture phase, so a handler further down that stops the event can't keep the menu
 * open. Presses on the button are left to its own click: closing here as well would make that
 * click open the menu again.
 */
function closeOnPressElsewhere(button: HTMLElement, menu: HTMLElement): void {
  const press = ({ target }: Event) => {
    if (menu.contains(target as Node) || button.contains(target as Node)) return;
    document.removeEventListener('pointerdown', press, true);
    // A repaint may have removed the menu already. Toggling then would open a new one, so this
    // only ends the listening.
    if (menu.isConnected) toggleTicketOperations(button);
  };
  document.addEventListener('pointerdown', press, true);
}

/** Repaints the ticket under an open menu: what the cashier didn't do must not take it from under their finger. */
export function paintUnderMenu(): void {
  // Taken hold of before the repaint, which removes it from the ticket.
  const menu = $('#cart-panel .ticket-operations');
  paintCartPanel();
  const ticket = $('#cart-panel .cashier-ticket');
  if (!menu || !ticket) return;
  // It is there already and doesn't appear anew.
  menu.style.animation = 'none';
  // Moving the same element keeps the listeners on its tiles and the one for presses elsewhere.
  showMenu(ticket, menu);
}

function showMenu(ticket: HTMLElement, menu: Node): void {
  const actions = $('.cashier-ticket-actions', ticket)!;
  // The bar's height is measured on each showing and handed to the styles as a property.
  ticket.style.setProperty('--ticket-actions-height', `${actions.offsetHeight}px`);
  actions.before(menu);
  $('[data-action="ticket-note"]', actions)?.setAttribute('aria-expanded', 'true');
}

function operationsMenu(): Markup {
  const groups = Object.entries(OPERATIONS).map(
    ([heading, tiles]) => html`<h3>${tr(heading)}</h3><div>${raw(tiles.map(operationTile))}</div>`,
  );
  return html`<section class="ticket-operations" aria-label="${tr('Edit ticket operations')}">
    ${raw(groups)}
    <p class="quiet">${tr('Current unsent ticket · batch return removes selected items, not paid refunds.')}</p>
  </section>`;
}

/**
 * A tile that isn't offered keeps its place and is disabled, so the others don't move.
 */
function operationTile({ name, label, icon, isOffered }: OperationTile): Markup {
  return html`<button type="button" class="button" data-ticket-operation="${name}"${raw(!isOffered() && html` disabled`)}>${raw(controlIcon(icon))}<span>${tr(label)}</span></button>`;
}

/**
 * The order of the branches matters: `edit` and `release` come before the check for lines and so
 * work on an empty ticket, while the others end there with a message. Nothing runs while the
 * ticket is being sent.
 */
export async function runTicketOperation(operation: TicketOperation): Promise<void> {
  if (refuseWhileSending()) return;
  if (operation === 'edit') openTicketDetails();
  else if (operation === 'release') {
    releaseHold();
    toast('Hold released. Items remain on the ticket until Fire All or Place.');
  } else if (!hasLines()) toast('Add items to the current ticket first.', 'error');
  else if (operation === 'fire') await fireAll();
  else if (operation === 'cancel') askToCancel();
  else openTicketLineOperation(operation === 'split');
}

function releaseHold(): void {
  state.cartMeta.hold_all_items = false;
  paintCartPanel();
  // Not awaited: the ticket shows the lifted hold at once and the price follows.
  void requestCartPreview();
}

async function fireAll(): Promise<void> {
  // The pause has to go before the order is submitted, and it stays off when the order is refused.
  releaseHold();
  await submitOrder({ hold: true });
}

function askToCancel(): void {
  modal({
    title: tr('Cancel order'),
    subtitle: tr('Discard all items on the current unsent ticket?'),
    body: html`<p>${tr('Existing placed and paid bills will not be changed.')}</p>`,
    footer: html`<button type="button" class="button" id="keep-ticket">${tr('Keep ticket')}</button>
      <button type="button" class="button danger" id="discard-ticket">${tr('Discard ticket')}</button>`,
  });
  $('#keep-ticket')!.addEventListener('click', () => closeModal());
  $('#discard-ticket')!.addEventListener('click', () => {
    closeModal();
    // Counted before the ticket is dropped, and by lines: one line of 3 portions counts as 1.
    const details = { item_count: state.cart.length };
    void withOperationReason('cancel_checkout', 'Cancel current ticket', 'Choose a reason.', details, () => {
      // The message depends on `dropTicket` reporting success, so a ticket that stays isn't called
      // cancelled.
      if (dropTicket()) toast('Current ticket cancelled.');
    });
  });
}
