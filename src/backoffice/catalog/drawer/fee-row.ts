/*
 * Keeps the fees of an item in step between the form's checkboxes, the chips that show them and
 * the dialogs that change them. The checkboxes hold what is chosen, while a JSON field in the same
 * section holds the names, rates and exclusions. Both dialogs write to these first and then have
 * the chips drawn again from them. A fee made here is added to the JSON and gets its own checkbox
 * before it is ticked, because the chips look up its name by the value of the box.
 */
import { draw, html, nodesOf, raw } from '../../../shared/page/html';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { sameId } from '../../../shared/row-by-id';
import { amountIn, fieldIn } from '../../../shared/screen/fields';
import { recordSaver, sendBy } from '../../../shared/screen/record-saver';
import { pageLanguage } from '../../../shared/texts/own-words';
import type { FeeConfiguration } from '../catalog-fee-section';
import type { Fee } from '../catalog-records';
import type { Drawer } from './item-drawer';
import { setTicked } from './topping-row';

/** Shows the chosen fees as chips, and offers all of them in a dialog. */
export function bindFees(drawer: Drawer, canCreate: boolean): void {
  const { form, text, emit } = drawer;
  const host = form.querySelector<HTMLElement>('[data-fee-chips]')!;
  const section = form.querySelector<HTMLElement>('.catalog-fee-section')!;
  // Looked up at each call, since a newly made fee appends another checkbox to the section.
  const boxes = () => [...section.querySelectorAll<HTMLInputElement>('.catalog-fee-check')];
  const show = () => {
    const fees = configurationOf(section).fees;
    const chips = boxes()
      .filter(box => box.checked)
      .map(box => {
        const name = fees.find(({ id }) => sameId(id, box.value))?.name ?? '';
        return html`<span class="chip" data-no-translate>${name}<button type="button" data-fee="${box.value}" aria-label="${text('Remove')} ${name}">×</button></span>`;
      });
    draw(host, html`${raw(chips)}`);
  };
  // One listener on the host serves all chips. Their buttons are replaced with every redraw, so
  // listeners on the buttons themselves would be lost.
  host.addEventListener('click', event => {
    const id = (event.target as Element).closest<HTMLElement>('[data-fee]')?.dataset['fee'];
    const box = boxes().find(({ value }) => value === id);
    if (!box) return;
    setTicked(box, false);
    show();
    emit();
  });
  const add = form.querySelector<HTMLElement>('[data-add-fee]')!;
  // The boxes are read at the press, so a fee made since the form was opened is offered too.
  add.addEventListener('click', () => openFees(drawer, { add, section, boxes: boxes(), canCreate, show }));
  show();
}

function configurationField(section: Element): HTMLInputElement {
  return section.querySelector<HTMLInputElement>('.catalog-fee-configuration')!;
}

/**
 * Parsed afresh at each use, because takeFee rewrites the field. A copy that was kept would lack
 * the new fee.
 */
function configurationOf(section: Element): FeeConfiguration {
  return JSON.parse(configurationField(section).value);
}

interface FeePlace {
  add: HTMLElement;
  section: Element;
  boxes: HTMLInputElement[];
  canCreate: boolean;
  show: () => void;
}

function openFees(drawer: Drawer, place: FeePlace): void {
  const { text, pickers, idr } = drawer;
  const { add, section, boxes, canCreate, show } = place;
  const { fees, excludedIds } = configurationOf(section);
  const copy = globalThis.NalvoFeeEditor?.copy(pageLanguage()) ?? ({} as Readonly<Record<string, string>>);
  const choices = boxes.map(box => {
    const fee = fees.find(({ id }) => sameId(id, box.value));
    // An exclusion goes before the fee's own switch: an enabled fee whose id is in excludedIds
    // gets the 'channel' text. A fee that is not found in the configuration counts as switched
    // off.
    const scope = excludedIds.includes(Number(box.value)) ? 'channel' : fee?.enabled ? 'globalOn' : 'globalOff';
    return html`<label class="tick-line fee-choice" data-no-translate>
      <input type="checkbox" class="tick-box" value="${box.value}" aria-label="${fee?.name}"${box.checked && ' checked'}>
      <span><strong>${fee?.name}</strong><small>${copy['additional']}</small><small>${copy[scope]}</small></span>
      <b>${fee && rateOf(fee, idr)}</b>
    </label>`;
  });
  const none = html`<p>${text('No fees available.')}${raw(canCreate && html` ${text('Create a fee to get started.')}`)}</p>`;
  const root = pickers.open(
    text('Extra Fee'),
    choices.length ? html`<p class="quiet">${text('Choose additional fees for this item.')}</p>${raw(choices)}` : none,
    open => {
      // The dialog has ticks of its own, which reach the form's boxes here. Boxes that already
      // agree are left alone, and the chips are drawn once after the loop.
      for (const choice of open.querySelectorAll<HTMLInputElement>('.fee-choice input')) {
        const box = boxes.find(({ value }) => value === choice.value)!;
        if (box.checked !== choice.checked) setTicked(box, choice.checked);
      }
      show();
    },
    {
      apply: text('Apply'),
      className: 'fee-popover',
      aside: canCreate && html`<button type="button" class="button plain" data-new-fee>+ ${text('Add fee')}</button>`,
    },
  );
  root.querySelector('[data-new-fee]')?.addEventListener('click', () => openNewFee(drawer, place));
  placeBelow(root.querySelector<HTMLElement>('.modal')!, add);
}

/**
 * A percentage loses its trailing zeros through Number, so "10.00" gives "10%". Other calculations
 * are shown as money.
 */
function rateOf({ calculation, value }: Fee, idr: Drawer['idr']): string {
  return calculation === 'percentage' ? `${Number(value)}%` : idr(value);
}

/**
 * The least distance in pixels between the popover and the edges of the window.
 */
const EDGE = 16;

/** Right-aligned below the button, and inside the window, also when that changes. */
function placeBelow(popover: HTMLElement, button: HTMLElement): void {
  const { right, bottom } = button.getBoundingClientRect();
  const { width, height } = popover.getBoundingClientRect();
  // The limits stay a CSS expression, so the browser applies them again on resizing without a
  // listener. With a button ending at 900 and a popover 320 wide, left is clamp(16px, 580px,
  // calc(100vw - 336px)): 580 in a wide window, 464 in one of 800. If the popover does not fit at
  // all, the lower limit of 16 wins.
  const inside = (at: number, size: number, room: string) =>
    `clamp(${EDGE}px, ${at}px, calc(${room} - ${size + EDGE}px))`;
  popover.style.left = inside(right - width, width, '100vw');
  popover.style.top = inside(bottom + 6, height, 'var(--window)');
}

/** Makes a fee that only those items carry that choose it. */
function openNewFee(drawer: Drawer, { section, show }: FeePlace): void {
  const { text, pickers, api, storeId } = drawer;
  const editor = globalThis.NalvoFeeEditor!;
  const fee = {
    name: '',
    fee_type: 'service',
    calculation: 'percentage',
    value: 0,
    apply_scope: 'taxable_items',
  } as const;
  // The callback uses form, save and takeFee, which are declared below. That works because it runs
  // after this function has set them, so it must not be called while the dialog is being opened.
  const root = pickers.open(
    text('Extra Fee'),
    html`<form class="form" novalidate>${raw(editor.render(fee, pageLanguage()))}</form>`,
    async () => {
      // Throwing here keeps an incomplete form from being sent and leaves the item's fees as they
      // were.
      if (!form.reportValidity()) throw new Error(text('Complete the required fields.'));
      takeFee(await save());
    },
    { isForm: true },
  );
  const form = root.querySelector('form')!;
  const enabled = form.querySelector<HTMLInputElement>('[name="enabled"]')!;
  // It would be charged on every bill.
  enabled.checked = false;
  editor.mount(form, pageLanguage());
  const save = recordSaver<Fee, SentTo<'POST /api/resources/fees'>>(form, {
    known: configurationOf(section).fees,
    url: '/api/resources/fees',
    send: sendBy(api),
    list: async () => (await api<ReplyTo<'GET /api/resources/fees'>>(`/api/resources/fees?store_id=${storeId}`)).data,
    // The named fields follow the spread and so replace what the form holds under the same names:
    // value becomes a number instead of the typed text, and enabled a boolean that is sent even
    // when the box is unticked.
    read: form => ({
      ...Object.fromEntries(new FormData(form)),
      store_id: storeId,
      value: Number(amountIn(fieldIn(form, 'value'))),
      enabled: enabled.checked,
      is_global: false,
    }),
  });

  // The order matters: the configuration first, so that the chip finds its name, then the
  // checkbox, then its tick, and the chips last, as they are drawn from ticked boxes.
  const takeFee = (made: Fee) => {
    const configuration = configurationOf(section);
    configurationField(section).value = JSON.stringify({ ...configuration, fees: [...configuration.fees, made] });
    section.append(nodesOf(html`<input type="checkbox" class="catalog-fee-check" value="${made.id}">`));
    setTicked(section.querySelector<HTMLInputElement>(`.catalog-fee-check[value="${made.id}"]`)!, true);
    show();
  };
}
