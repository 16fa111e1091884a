/*
 * Shows an outlet's payment methods as one form and saves them as one document. The methods live
 * in a list shared with the editor dialog: ticks change its entries directly, while moving,
 * editing and deleting give it a new array, after which the rows are drawn and bound again. The
 * form element outlives those redraws and is replaced only when the whole page is rendered.
 * Reading strips each method to the fields that are sent back, and saving compares and sends
 * copies of the list. The list has to be filled before the rows are shown and the saver is made.
 */
import { deepCopy } from '../../shared/deep-copy';
import { draw, html, type Markup, nodesOf, raw } from '../../shared/page/html';
import type { PaymentMethod, PaymentMethods } from '../../shared/records';
import type { ReplyTo, SentTo } from '../../shared/requests/service';
import { documentSaver } from '../../shared/screen/document-saver';
import { bindFormSheet, sheetIsSaved } from '../../shared/screen/form-sheet';
import { givenName } from '../../shared/texts/given-names';
import { $, $$ } from '../../shell/dom';
import { notePage } from '../../shell/late-replies';
import { can } from '../../shell/permissions';
import { api } from '../../shell/request/request';
import { save } from '../../shell/request/save';
import { services } from '../../shell/services';
import { state } from '../../shell/state';
import { tr, trAbout, trName } from '../../shell/texts/language';
import { framework } from '../../subsystems';
import { paymentMethodEditor } from './payment-method-editor';

/** What the page shows. It may be drawn anew while somebody changes a method in a dialog, which is then about this one. */
const list: PaymentMethods = { methods: [] };
/**
 * The form of the latest rendering. The functions that draw and bind rows work on it, so it has to
 * be set before they run.
 */
let sheet: HTMLFormElement;

/** The ways in which an outlet's guests can pay. Changes stay on the page until all of them are saved together. */
export async function renderPaymentMethods(force = false): Promise<void> {
  const isHere = notePage();
  const { methods } = await readMethods(force);
  if (!isHere()) return;
  // Only the array is exchanged, never the list object, since an open dialog holds on to that
  // object.
  list.methods = methods;
  const mayChange = can('settings', 'update');
  const host = $('#main-content')!;
  draw(host, html`${raw(framework.classicHead('payment-methods'))}${raw(sheetMarkup())}`);
  sheet = $<HTMLFormElement>('form', host)!;
  showMethods(mayChange);
  // Making the saver copies the list at once as the stored state, so this has to come after the
  // list was filled and before anybody can change it.
  bindFormSheet(services, sheet, mayChange, saverOf(sheet));
}

/** The form stays: it knows what isn't saved yet, so that whoever goes elsewhere is asked first. */
function showMethods(mayChange: boolean): void {
  const redraw = () => showMethods(mayChange);
  // Only the parts with rows go; the footer with the save button stays, and so do the listeners on
  // the form. The new parts are put in front of it.
  for (const part of $$('.settings-part', sheet)) part.remove();
  sheet.prepend(nodesOf(methodParts(list.methods, mayChange)));
  // The listeners went away with the old rows, so each redraw has to bind the new ones.
  bindRows(redraw);
  $('[data-add-method]', sheet)?.addEventListener('click', () => paymentMethodEditor(list, undefined, redraw));
  // Replacing rows by code fires no event of its own. This one lets whatever listens to the form
  // notice that a method was added, moved or removed.
  sheet.dispatchEvent(new Event('input'));
}

function saverOf(form: HTMLFormElement): () => Promise<void> {
  // Kept from when the page was drawn: comparing and saving stay with this outlet even if another
  // one is chosen meanwhile.
  const { storeId } = state;
  // A deep copy, because the tick boxes change the methods in place; without it the stored state
  // would change along with the page and no difference would be found.
  const read = () => ({ methods: deepCopy(list.methods) });
  return documentSaver(form, {
    stored: read(),
    read,
    readNow: () => readMethods(true, storeId),
    async write({ methods }) {
      const saved = await save<ReplyTo<'PUT /api/payment-methods'>['data']>('/api/payment-methods', {
        method: 'PUT',
        fields: { store_id: storeId, methods } satisfies SentTo<'PUT /api/payment-methods'>,
        done: tr('Payment methods saved. Checkout is updated.'),
      });
      // The register's data takes the saved methods at once, if it is loaded.
      if (state.posData) state.posData.paymentMethods = saved;
      // Comes before the redraw, so that the page isn't replaced while its form still counts as
      // unsaved.
      sheetIsSaved(form);
      await framework.renderClassic(true);
    },
  });
}

async function readMethods(force: boolean, storeId = state.storeId): Promise<PaymentMethods> {
  // A forced read puts the current time into the address, which makes it a new one that no cached
  // reply answers.
  const query = new URLSearchParams({ store_id: String(storeId), _: force ? String(Date.now()) : '' });
  const { data } = await api<ReplyTo<'GET /api/payment-methods'>>(`/api/payment-methods?${query}`);
  return { methods: data.methods.map(asSent) };
}

/** The service may tell more of a method than it takes back. */
function asSent(method: PaymentMethod): PaymentMethod {
  // Only the fields named here reach the list, and the list is what gets saved. A new field of a
  // method has to be added here too, or it is dropped on the way back to the service.
  const { key, name, type, group, builtin, enabled } = method;
  const { exclude_receipt, requires_reference, requires_card_last6, sort_order } = method;
  const rules = { exclude_receipt, requires_reference, requires_card_last6, sort_order };
  return { key, name, type, group, builtin, enabled, ...rules };
}

/**
 * Holds the footer only; the parts with the methods are put in front of it afterwards, and again
 * on each redraw.
 */
function sheetMarkup(): Markup {
  return html`<form class="card settings-sheet wide" novalidate>
    <footer>
      <p class="quiet">${tr('Checkout changes take effect for this outlet immediately after saving.')}</p>
      <button type="submit" class="button primary">${tr('Save payment methods')}</button>
    </footer>
  </form>`;
}

function methodParts(methods: readonly PaymentMethod[], mayChange: boolean): Markup {
  const primary = methods.filter(({ group }) => group === 'primary');
  const others = methods.filter(({ group }) => group === 'other');
  const add = html`<button type="button" class="button with-sign" data-add-method>${raw(framework.signed('＋', tr('Add method')))}</button>`;
  // The first list passes the method alone, so its rows get no place and with it no buttons.
  // Handing row straight to map would pass the index as a place and make these rows movable.
  return html`<section class="settings-part">
      <div><h2>${tr('Payment Method')}</h2><p class="quiet">${tr('Choose which payment methods cashiers may use. All methods are included on customer receipts by default.')}</p></div>
      <ul class="method-rows">${raw(rowHeads())}${raw(primary.map(method => row(method)))}</ul>
    </section>
    <section class="settings-part">
      <div class="part-head">
        <div><h2>${tr('Custom and terminal methods')}</h2><p class="quiet">${tr('Add GoPay, DANA, OVO, bank EDCs, house credit, or another method, then arrange the order shown at checkout.')}</p></div>
        ${raw(mayChange && add)}
      </div>
      ${raw(others.length ? html`<ul class="method-rows">${raw(others.map((method, place) => row(method, place, others.length)))}</ul>` : framework.empty(tr('No additional methods'), tr('Add the first custom or terminal payment method.')))}
    </section>`;
}

function rowHeads(): Markup {
  return html`<li class="method-heads quiet"><span>${tr('Method')}</span><span class="method-receipt">${tr('Customer receipt')}</span></li>`;
}

/** `place` for those that can be moved among each other. */
function row(method: PaymentMethod, place?: number, count = 0): Markup {
  const { key, name, type, enabled, exclude_receipt, requires_reference } = method;
  const shown = () => trName(name);
  const reference = requires_reference ? ` · ${tr('Reference required')}` : '';
  // What the row's own fields don't say counts as a change, too.
  const rest = [key, name, type, !!requires_reference].join();
  return html`<li data-method="${key}" data-modal-dirty-value="${rest}" class="${!enabled && 'off'}">
    <input type="checkbox" class="tick-box" name="enabled" value="${key}" data-enabled aria-label="${trAbout(shown, 'Enable {x}')}"${!!enabled && ' checked'}>
    <span class="method-mark" aria-hidden="true" data-no-translate>${name.slice(0, 2).toUpperCase()}</span>
    <span class="method-name"><strong>${raw(givenName(name))}</strong><small>${tr(framework.paymentBehaviorLabel(type))}${reference}</small></span>
    <label class="method-receipt"><span data-receipt-state>${receiptText(method)}</span><input type="checkbox" role="switch" name="receipt" value="${key}" data-receipt aria-label="${tr('Include on customer receipt')}"${!exclude_receipt && ' checked'}></label>
    ${raw(place !== undefined && moveButtons(shown, place, count))}
  </li>`;
}

function moveButtons(name: () => string, place: number, count: number): Markup {
  // The step is written into the attribute and read back as a number on a click. The first row
  // can't go up and the last can't go down: of three, place 0 has "up" disabled and place 2 has
  // "down" disabled.
  const move = (by: number, sign: string, title: string, isEnd: boolean) =>
    html`<button type="button" class="button icon-only" data-move="${by}" title="${trAbout(name, title)}" aria-label="${trAbout(name, title)}"${isEnd && ' disabled'}>${sign}</button>`;
  return html`<span class="method-actions">
    ${raw(move(-1, '↑', 'Move {x} up', place === 0))}${raw(move(1, '↓', 'Move {x} down', place === count - 1))}
    <button type="button" class="button" data-edit-method>${tr('Edit')}</button>
  </span>`;
}

function receiptText({ exclude_receipt }: PaymentMethod): string {
  return tr(exclude_receipt ? 'Excluded' : 'Included');
}

function bindRows(redraw: () => void): void {
  for (const row of $$('[data-method]', sheet)) {
    // The very object in the list, not a copy, so what the listeners below set is what gets saved.
    const method = list.methods.find(({ key }) => key === row.dataset['method'])!;
    // A tick changes the method and the row's look without a redraw, so the box keeps its focus.
    $<HTMLInputElement>('[data-enabled]', row)!.addEventListener('change', ({ target }) => {
      method.enabled = (target as HTMLInputElement).checked;
      row.classList.toggle('off', !method.enabled);
    });
    $<HTMLInputElement>('[data-receipt]', row)!.addEventListener('change', ({ target }) => {
      // The switch says "included" and the field says "excluded", hence the negation.
      method.exclude_receipt = !(target as HTMLInputElement).checked;
      $('[data-receipt-state]', row)!.textContent = receiptText(method);
    });
    for (const button of $$('[data-move]', row))
      button.addEventListener('click', () => {
        const by = Number(button.dataset['move']);
        // The result consists of new objects, so the method held by these listeners is no longer
        // in the list. The redraw that follows binds the rows to the new ones.
        list.methods = moved(list.methods, method, by);
        redraw();
        // The pressed button is gone after the redraw, so focus goes to an enabled move button of
        // the same method, found by its key. When the method has no enabled one, focus is left
        // alone.
        const place = `[data-method="${CSS.escape(method.key)}"]`;
        $(`${place} [data-move="${by}"]:enabled, ${place} [data-move]:enabled`)?.focus();
      });
    // Rows of the first list have no edit button.
    $('[data-edit-method]', row)?.addEventListener('click', () => paymentMethodEditor(list, method, redraw));
  }
}

/** Built-in methods come first at checkout; the others change places among themselves. */
export function moved(methods: readonly PaymentMethod[], method: PaymentMethod, by: number): PaymentMethod[] {
  const others = methods.filter(({ group }) => group === 'other');
  // Found by identity, so the method has to be an object out of this same array; an equal copy
  // wouldn't be found.
  const from = others.indexOf(method);
  const neighbour = others[from + by];
  // With A, B, C, moving B by 1 swaps it with C and gives A, C, B. Moving C further finds no
  // neighbour and leaves the order as it is.
  if (neighbour) {
    others[from + by] = method;
    others[from] = neighbour;
  }
  const primary = methods.filter(({ group }) => group === 'primary');
  // Numbered anew across both groups: after two primary methods at 0 and 1 the others go on from
  // 2. The rows are copied, so the given ones keep their old numbers.
  return [...primary, ...others].map((row, sort_order) => ({ ...row, sort_order }));
}
