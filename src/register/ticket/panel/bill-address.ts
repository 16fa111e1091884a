import type { CartMeta, DeliveryContact, Order } from '../../../shared/records';
import { isRefusal } from '../../../shared/requests/refusal';
import { toast } from '../../../shell/dialogs/notices';
import { can } from '../../../shell/permissions';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { showRefusal } from '../../workspace/bill/current-bill';
import { changeBillHead, HEAD_SAVED_MS, sendBillFields } from '../bill-head';
import { newestCopy } from '../open-bill';
import { contactOf } from '../placing/order-payload';
import { extendedOrder } from '../ticket-state';
import { fillHeaderFields, typedContact } from './ticket-header-fields';

const FIELDS = '.ticket-delivery';
/** "Order" and "Pay" wait for the address. */
const WAITING = '#review-order, [data-pos-pay]';

interface TypedAddress {
  header: CartMeta;
  contact: Partial<DeliveryContact>;
  /** The cashier has heard what it lacks. */
  isTold?: boolean;
  /** What the bill had, and what it may have since, as no answer came: any other address is somebody's correction. */
  known?: Partial<DeliveryContact>[];
  /** How often somebody has waited for it in vain. */
  waits?: number;
}

/** So often somebody waits for it. */
const TRIES = 3;

/** What was typed of a placed bill's address and isn't sent yet. Others may have changed the rest of it. */
let typed: TypedAddress | undefined;

/** The address on a ticket that adds to a bill is the bill's, as soon as its fields are left. */
export function keepBillAddress(): void {
  document.addEventListener('input', ({ target }) => {
    const { cartMeta: header, editingOrderId } = state;
    const contact = editingOrderId && typedContact(target as HTMLInputElement);
    if (contact) typed = { header, contact: { ...(typed?.header === header && typed.contact), ...contact } };
  });
  const isIn = (place: string, target: EventTarget | null) => target instanceof Element && !!target.closest(place);
  document.addEventListener('focusout', ({ relatedTarget }) => {
    if (!isIn(FIELDS, relatedTarget)) saveTypedAddress(isIn(WAITING, relatedTarget));
  });
  // Some browsers leave the focus in its field when a button is pressed, and "Pay" mustn't come first.
  const leave = ({ target }: Event) => {
    if (isIn('#main-content', target) && !isIn(FIELDS, target)) saveTypedAddress(isIn(WAITING, target));
  };
  document.addEventListener('click', leave, true);
}

function saveTypedAddress(isAwaited: boolean): void {
  const bill = extendedOrder();
  const { cartMeta: header } = state;
  if (!bill || typed?.header !== header) return;
  const { contact, isTold, known = [contactOf(bill.delivery)] } = typed;
  const waits = (typed.waits ?? 0) + Number(isAwaited);
  const addressOf = ({ delivery }: Order) => {
    const { notes: _notes, ...known } = contactOf(delivery);
    return { ...known, ...contact };
  };
  const { customer_name, address } = addressOf(bill);
  if (!customer_name.trim() || !address.trim()) {
    if (!isTold) toast(tr('Recipient name and delivery address are required.'), 'notice');
    typed.isTold = true;
    return;
  }
  typed = undefined;
  if (!can('orders', 'update')) {
    toast(tr('You do not have permission to adjust this bill.'), 'error');
    return;
  }
  const isRetry = known.length > 1;
  const names = Object.keys(contact) as (keyof DeliveryContact)[];
  const isCorrected = ({ delivery }: Order) =>
    isRetry && names.some(name => !known.some(one => one[name] === contactOf(delivery)[name]));
  const showAsOnBill = () => {
    header.delivery = contactOf(newestCopy(bill).delivery);
    if (state.cartMeta === header) fillHeaderFields();
  };
  // Once somebody waits for it, it may take as long as an order.
  const limit = isRetry ? {} : { timeoutMs: HEAD_SAVED_MS };
  changeBillHead(bill, async newest =>
    isCorrected(newest) ? undefined : sendBillFields(newest, { delivery: addressOf(newest) }, limit),
  ).then(
    changed => {
      if (changed) return toast(`${changed.order_number} updated.`);
      showAsOnBill();
      toast(tr(NOT_CHANGED), 'notice');
    },
    failure => {
      if (isRefusal(failure)) showAsOnBill();
      else if (waits >= TRIES && typed?.header !== header) {
        showAsOnBill();
        failure.message = tr(NOT_CHANGED);
      } else if (state.cartMeta === header) {
        // The next press sends these fields again, as they are now: what was typed since may be on the bill already.
        const fields = Object.fromEntries(names.map(name => [name, header.delivery[name]]));
        const since = typed?.header === header ? typed : undefined;
        const all = [...(since?.known ?? known), contact];
        typed = { header, contact: { ...fields, ...since?.contact }, known: all, waits: since ? 0 : waits };
      }
      return showRefusal(failure, bill);
    },
  );
}

const NOT_CHANGED = 'The address was not changed: the ticket shows the one that the bill has.';
