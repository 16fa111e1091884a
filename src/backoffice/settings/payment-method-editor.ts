/*
 * Opens the dialog for one payment method and puts the result into the list it was given. Nothing
 * is sent to the service here: applying, adding and deleting only replace the list's methods
 * array, and the callback then tells the caller to show the list again. The form is filled from
 * the given method or from a fresh one, and is read back on top of that same start, so whatever
 * the form doesn't show is carried over. Built-in methods keep their name and behaviour and can't
 * be deleted.
 */
import { html, raw } from '../../shared/page/html';
import type { PaymentMethod, PaymentMethods, PaymentType } from '../../shared/records';
import { fieldIn, selectField, switchField, textField } from '../../shared/screen/fields';
import { formDialog } from '../../shared/screen/form-dialog';
import { services } from '../../shell/services';
import { tr, trAbout, trName } from '../../shell/texts/language';
import { framework } from '../../subsystems';

/**
 * The order here is the order of the choices in the dialog.
 */
const BEHAVIOURS: readonly PaymentType[] = ['custom', 'cash', 'qris', 'card', 'transfer', 'credit', 'free', 'other'];

/** Changes a method of the list in hand, or adds one to it. */
export function paymentMethodEditor(
  list: PaymentMethods,
  method: PaymentMethod | undefined,
  changed: () => unknown,
): void {
  const start = method ?? newMethod();
  const builtin = !!start.builtin;
  const behaviours = BEHAVIOURS.map(value => ({ value, label: tr(framework.paymentBehaviorLabel(value)) }));
  formDialog(services, {
    title: method ? trAbout(trName(method.name), 'Edit {x}') : tr('Add payment method'),
    subtitle: tr('The saved behavior is enforced by cashier checkout and customer receipts.'),
    body: html`${raw([
      textField({
        name: 'name',
        label: tr('Name'),
        value: start.name,
        required: true,
        isName: true,
        more: html`maxlength="80" autofocus${builtin && ' readonly'}`,
      }),
      selectField(
        { name: 'type', label: tr('Payment behavior'), value: start.type, disabled: builtin },
        behaviours,
        tr(framework.paymentBehaviorLabel(start.type)),
      ),
      switchField({ name: 'enabled', label: tr('Available at checkout'), on: !!start.enabled }),
      switchField({ name: 'requires_reference', label: tr('Require reference'), on: !!start.requires_reference }),
      switchField({
        name: 'include',
        label: tr('Include this payment line on customer receipts'),
        on: !start.exclude_receipt,
        hint: tr('Uncheck to hide only the payment-method line. The paid amount and order total stay unchanged.'),
      }),
    ])}`,
    deletion: !!method &&
      !builtin && {
        label: tr('Delete'),
        question: {
          title: trAbout(start.name, 'Delete {x}?'),
          text: tr('It will disappear from checkout after you save.'),
        },
        // Takes the method out by its key and assigns a new array; the list object itself stays
        // the same for whoever else holds it.
        async send() {
          list.methods = list.methods.filter(({ key }) => key !== start.key);
        },
        deleted: changed,
      },
    submit: tr(method ? 'Apply' : 'Add method'),
    bind: followBehaviour,
    check: typed =>
      fieldIn(typed, 'name').value.trim() ? null : { field: 'name', message: tr('Fill in this field.') },
    // The work is done at once; async only gives the dialog the promise it waits for.
    save: async typed => put(list, methodIn(typed, start)),
    saved: changed,
  });
}

function newMethod(): PaymentMethod {
  // Each of the six random bytes becomes one character of 0-9 or a-z: 71 leaves 35 and gives "z".
  // Together with the time in the key this keeps two methods added in the same millisecond apart.
  const random = Array.from(crypto.getRandomValues(new Uint8Array(6)), byte => (byte % 36).toString(36)).join('');
  return {
    key: `custom_${Date.now().toString(36)}_${random}`,
    name: '',
    type: 'custom',
    group: 'other',
    builtin: false,
    enabled: true,
    exclude_receipt: false,
    requires_reference: false,
    requires_card_last6: false,
  };
}

/** The register asks for no reference of a transfer. */
function followBehaviour(form: HTMLFormElement): void {
  const reference = fieldIn(form, 'requires_reference');
  const follow = () => {
    // The tick is removed as well as hidden, because the form is later read through checked, which
    // a disabled box still reports. Switching back to another behaviour leaves it unticked.
    const isTransfer = fieldIn(form, 'type').value === 'transfer';
    reference.closest('label')!.hidden = isTransfer;
    reference.disabled = isTransfer;
    if (isTransfer) reference.checked = false;
  };
  fieldIn(form, 'type').addEventListener('change', follow);
  // Run once at the start, since a method that already is a transfer fires no change event.
  follow();
}

/**
 * Key, group, built-in mark and place come from the start. The receipt switch is worded the other
 * way round from the stored field, so it is negated here as it was when the form was filled.
 */
function methodIn(form: HTMLFormElement, start: PaymentMethod): PaymentMethod {
  return {
    ...start,
    name: fieldIn(form, 'name').value.trim(),
    type: start.builtin ? start.type : (fieldIn(form, 'type').value as PaymentType),
    enabled: fieldIn(form, 'enabled').checked,
    exclude_receipt: !fieldIn(form, 'include').checked,
    requires_reference: fieldIn(form, 'requires_reference').checked,
    requires_card_last6: false,
  };
}

function put(list: PaymentMethods, method: PaymentMethod): void {
  // A known key is replaced in place, so its position stays. A new method goes to the end and
  // takes the old length as its order: after five methods it gets 5.
  const isKnown = list.methods.some(({ key }) => key === method.key);
  list.methods = isKnown
    ? list.methods.map(other => (other.key === method.key ? method : other))
    : [...list.methods, { ...method, sort_order: list.methods.length }];
}
