import { deepCopy } from '../../shared/deep-copy';
import { draw, html, type Markup, raw } from '../../shared/page/html';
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

/** A list that is being changed, and what saves it. */
interface WorkingList {
  list: PaymentMethods;
  save: () => Promise<void>;
}

/** The list with what isn't saved yet, and the form that shows it. */
let inHand: { form: Element; working: WorkingList } | undefined;

/** Another language draws the page anew, and everything in it stays. */
function listOnPage(host: Element): WorkingList | undefined {
  return inHand && host.contains(inHand.form) ? inHand.working : undefined;
}

/**
 * The ways in which an outlet's guests can pay. Changes stay on the page until all of them are saved together; without
 * such a list in hand, the stored one is read.
 */
export async function renderPaymentMethods(force = false, working?: WorkingList): Promise<void> {
  const isHere = notePage();
  const host = $('#main-content')!;
  const known = working ?? (force ? undefined : listOnPage(host));
  const list = known?.list ?? (await readMethods(force));
  if (!isHere()) return;
  const mayChange = can('settings', 'update');
  draw(host, html`${raw(framework.classicHead('payment-methods'))}${raw(sheet(list.methods, mayChange))}`);
  const form = $<HTMLFormElement>('form', host)!;
  const save = known?.save ?? saverOf(form, list);
  inHand = { form, working: { list, save } };
  const redraw = () => renderPaymentMethods(false, { list, save });
  bindRows(form, list, redraw);
  $('[data-add-method]', form)?.addEventListener('click', () => paymentMethodEditor(list, undefined, redraw));
  bindFormSheet(services, form, mayChange, save);
}

function saverOf(form: HTMLFormElement, list: PaymentMethods): WorkingList['save'] {
  const { storeId } = state;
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
      if (state.posData) state.posData.paymentMethods = saved;
      sheetIsSaved(form);
      await framework.renderClassic(true);
    },
  });
}

async function readMethods(force: boolean, storeId = state.storeId): Promise<PaymentMethods> {
  const query = new URLSearchParams({ store_id: String(storeId), _: force ? String(Date.now()) : '' });
  const { data } = await api<ReplyTo<'GET /api/payment-methods'>>(`/api/payment-methods?${query}`);
  return { methods: data.methods.map(asSent) };
}

/** The service may tell more of a method than it takes back. */
function asSent(method: PaymentMethod): PaymentMethod {
  const { key, name, type, group, builtin, enabled } = method;
  const { exclude_receipt, requires_reference, requires_card_last6, sort_order } = method;
  const rules = { exclude_receipt, requires_reference, requires_card_last6, sort_order };
  return { key, name, type, group, builtin, enabled, ...rules };
}

function sheet(methods: readonly PaymentMethod[], mayChange: boolean): Markup {
  const primary = methods.filter(({ group }) => group === 'primary');
  const others = methods.filter(({ group }) => group === 'other');
  const add = html`<button type="button" class="button with-sign" data-add-method>${raw(framework.signed('＋', tr('Add method')))}</button>`;
  return html`<form class="card settings-sheet wide" novalidate>
    <section class="settings-part">
      <div><h2>${tr('Payment Method')}</h2><p class="quiet">${tr('Choose which payment methods cashiers may use. All methods are included on customer receipts by default.')}</p></div>
      <ul class="method-rows">${raw(rowHeads())}${raw(primary.map(method => row(method)))}</ul>
    </section>
    <section class="settings-part">
      <div class="part-head">
        <div><h2>${tr('Custom and terminal methods')}</h2><p class="quiet">${tr('Add GoPay, DANA, OVO, bank EDCs, house credit, or another method, then arrange the order shown at checkout.')}</p></div>
        ${raw(mayChange && add)}
      </div>
      ${raw(others.length ? html`<ul class="method-rows">${raw(others.map((method, place) => row(method, place, others.length)))}</ul>` : framework.empty(tr('No additional methods'), tr('Add the first custom or terminal payment method.')))}
    </section>
    <footer>
      <p class="quiet">${tr('Checkout changes take effect for this outlet immediately after saving.')}</p>
      <button type="submit" class="button primary">${tr('Save payment methods')}</button>
    </footer>
  </form>`;
}

function rowHeads(): Markup {
  return html`<li class="method-heads quiet"><span>${tr('Method')}</span><span class="method-receipt">${tr('Customer receipt')}</span></li>`;
}

/** `place` for those that can be moved among each other. */
function row(method: PaymentMethod, place?: number, count = 0): Markup {
  const { key, name, type, enabled, exclude_receipt, requires_reference } = method;
  const shown = () => trName(name);
  const reference = requires_reference ? ` · ${tr('Reference required')}` : '';
  return html`<li data-method="${key}" class="${!enabled && 'off'}">
    <input type="checkbox" class="tick-box" data-enabled aria-label="${trAbout(shown, 'Enable {x}')}"${!!enabled && ' checked'}>
    <span class="method-mark" aria-hidden="true" data-no-translate>${name.slice(0, 2).toUpperCase()}</span>
    <span class="method-name"><strong>${raw(givenName(name))}</strong><small>${tr(framework.paymentBehaviorLabel(type))}${reference}</small></span>
    <label class="method-receipt"><span data-receipt-state>${receiptText(method)}</span><input type="checkbox" role="switch" data-receipt aria-label="${tr('Include on customer receipt')}"${!exclude_receipt && ' checked'}></label>
    ${raw(place !== undefined && moveButtons(shown, place, count))}
  </li>`;
}

function moveButtons(name: () => string, place: number, count: number): Markup {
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

function bindRows(form: HTMLElement, list: PaymentMethods, redraw: () => Promise<void>): void {
  for (const row of $$('[data-method]', form)) {
    const method = list.methods.find(({ key }) => key === row.dataset['method'])!;
    $<HTMLInputElement>('[data-enabled]', row)!.addEventListener('change', ({ target }) => {
      method.enabled = (target as HTMLInputElement).checked;
      row.classList.toggle('off', !method.enabled);
    });
    $<HTMLInputElement>('[data-receipt]', row)!.addEventListener('change', ({ target }) => {
      method.exclude_receipt = !(target as HTMLInputElement).checked;
      $('[data-receipt-state]', row)!.textContent = receiptText(method);
    });
    for (const button of $$('[data-move]', row))
      button.addEventListener('click', async () => {
        const by = Number(button.dataset['move']);
        list.methods = moved(list.methods, method, by);
        await redraw();
        const place = `[data-method="${CSS.escape(method.key)}"]`;
        $(`${place} [data-move="${by}"]:enabled, ${place} [data-move]:enabled`)?.focus();
      });
    $('[data-edit-method]', row)?.addEventListener('click', () => paymentMethodEditor(list, method, redraw));
  }
}

/** Built-in methods come first at checkout; the others change places among themselves. */
export function moved(methods: readonly PaymentMethod[], method: PaymentMethod, by: number): PaymentMethod[] {
  const others = methods.filter(({ group }) => group === 'other');
  const from = others.indexOf(method);
  const neighbour = others[from + by];
  if (neighbour) {
    others[from + by] = method;
    others[from] = neighbour;
  }
  const primary = methods.filter(({ group }) => group === 'primary');
  return [...primary, ...others].map((row, sort_order) => ({ ...row, sort_order }));
}
