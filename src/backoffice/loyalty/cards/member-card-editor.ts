/*
 * Builds the form that makes or changes a kind of card, and turns it into the payload to be saved.
 * The form's fields hold what is being edited, except for the chosen items and combos: these live
 * in one selection object that binding, checking and reading share with the item chooser. After a
 * change, the preview and the dependent fields are worked out anew from the form and that
 * selection.
 */
import { Check, Plus } from 'lucide';
import { CARD_DESIGNS, memberCardLook } from '../../../shared/member-card-look';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { MemberCardType } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { pageText as tr } from '../../../shared/screen/company-request';
import {
  amountIn,
  choiceField,
  colourField,
  fieldIn,
  percentField,
  switchField,
  textField,
} from '../../../shared/screen/fields';
import { type Complaint, formDialog } from '../../../shared/screen/form-dialog';
import { recordSaver } from '../../../shared/screen/record-saver';
import { face, presets, tickLine } from './card-faces';
import type { CardPage } from './card-page';
import { chooseItems, type Selection } from './item-chooser';
import { perform } from './member-card-types-page';

/**
 * What a new card starts with. A stored card is spread over it, so these values also stand in for
 * fields that the card lacks; a field that is there but null still wins. The empty store_ids means
 * all outlets, not none.
 */
const NEW_CARD: Omit<MemberCardType, 'id' | 'update_time'> = {
  name: '',
  active: true,
  store_ids: [],
  prepaid_enabled: false,
  online_signup_enabled: false,
  discount_type: 'none',
  discount_percent: 0,
  discount_scope: 'all',
  discount_item_ids: [],
  discount_combo_ids: [],
  design: 'gradient',
  primary_color: '#145787',
  secondary_color: '#0969b5',
  text_color: '#ffffff',
};

/** Changes a kind of card, or makes a new one. */
export function editCard(page: CardPage, card?: MemberCardType): void {
  const { context } = page;
  const shown = { ...NEW_CARD, ...card };
  // Sets made from the lists, so choosing items leaves the card's own lists as they were, even
  // when the form is closed without a save.
  const selection: Selection = { items: new Set(shown.discount_item_ids), combos: new Set(shown.discount_combo_ids) };
  formDialog(
    { ...context, tr },
    {
      id: 'member-card-form',
      title: tr('Member Card'),
      wide: true,
      body: fields(page, shown),
      submit: tr('Save'),
      busy: tr('Saving…'),
      deletion: !!card &&
        context.can('member_levels', 'delete') && {
          label: tr('Delete'),
          question: {
            title: tr('Delete member card'),
            text: tr('Delete this unused member card and its top-up plans?'),
          },
          send: () => page.request(`/api/member-cards/${card.id}`, 'DELETE'),
          deleted() {
            context.toast(tr('Member card deleted.'));
            perform(page, () => page.render());
          },
        },
      bind: form => bind(page, form, selection),
      check: form => check(form, selection),
      saver: form =>
        recordSaver(form, {
          stored: card,
          known: page.cards,
          versioned: true,
          url: '/api/member-cards',
          // Takes the record out of the reply's envelope, as the saver works with bare records.
          send: async (url, method, payload) =>
            (await page.request<ReplyTo<'POST /api/member-cards'>>(url, method, payload)).data,
          list: async () => (await page.request<ReplyTo<'GET /api/member-cards'>>('/api/member-cards')).data,
          read: form => payloadOf(page, form, selection, card),
        }),
      showAnew: page.render,
      // The saved record goes along to the detail, because a list read before the save can lack a
      // new card or hold the old values of a changed one.
      saved: saved => {
        context.toast(tr('Member card saved.'));
        perform(page, async () => {
          await page.detail(saved.id, saved);
          await page.render();
        });
      },
    },
  );
}

/**
 * Draws the fields for each discount type, whatever the card's type is, and leaves hiding to bind.
 * That way check and payloadOf find each field they read, such as the percentage of a card with
 * member prices.
 */
function fields({ stores }: CardPage, card: typeof NEW_CARD): Markup {
  const look = memberCardLook(card);
  // The index in data-card-preset is the only link from a button back to its preset, so bind has
  // to look it up in the same array.
  const looks = presets.map(
    ([design, primary_color, secondary_color], index) =>
      html`<button type="button" class="card-preset" data-card-preset="${index}" aria-label="${tr('Card design')} ${index + 1}">${raw(face({ design, primary_color, secondary_color }))}${raw(icon(Check))}</button>`,
  );
  const designs = CARD_DESIGNS.map(value => ({ value, label: tr(value) }));
  const colour = (name: string, label: string, value: string) => colourField({ name, label: tr(label), value });
  // A card for all outlets has no ids, so none of these boxes is ticked and all_stores is ticked
  // instead.
  const outlets = stores.map(({ id, name }) =>
    tickLine(
      'store_ids',
      id,
      html`<span data-no-translate>${name}</span>`,
      html`${card.store_ids.includes(id) && 'checked'}`,
    ),
  );
  const on = (name: keyof typeof NEW_CARD, label: string, hint = '') =>
    switchField({ name, label: tr(label), hint: tr(hint), on: !!card[name] });
  return html`<div class="card-designer">
      <div data-card-preview></div>
      <div>
        <div class="card-presets">
          <button type="button" class="button" data-card-customize aria-expanded="false">${raw(icon(Plus))}${tr('Customize')}</button>
          ${raw(looks)}
        </div>
        <div class="card-custom" hidden>
          ${raw(choiceField({ name: 'design', label: tr('Virtual card design'), value: look.design }, designs))}
          ${raw(colour('primary_color', 'Primary colour', look.first))}
          ${raw(colour('secondary_color', 'Secondary colour', look.second))}
          ${raw(colour('text_color', 'Text colour', look.text))}
        </div>
      </div>
    </div>
    ${raw(textField({ name: 'name', label: tr('Name'), value: card.name, required: true, isName: true, more: html`maxlength="80" autocomplete="off"` }))}
    ${raw(
      choiceField({ name: 'discount_type', label: tr('Discount Type'), value: card.discount_type }, [
        { value: 'none', label: tr('No card discount') },
        { value: 'percentage', label: tr('Discount') },
        { value: 'member_price', label: tr('Member Price') },
      ]),
    )}
    <div data-when="percentage">${raw(percentField({ name: 'discount_percent', label: tr('Discount percentage'), value: card.discount_percent }))}</div>
    <div data-when="discount">${raw(
      choiceField({ name: 'discount_scope', label: tr('Applies to'), value: card.discount_scope }, [
        { value: 'all', label: tr('All eligible items') },
        { value: 'selected', label: tr('Selected items') },
      ]),
    )}</div>
    <p class="card-items" data-when="selected"><span data-card-item-count></span> <button type="button" class="button" data-card-items>${tr('Choose items')}</button></p>
    <fieldset class="labelled-field card-stores"><legend>${tr('Outlet')}</legend>
      ${raw(tickLine('all_stores', 1, html`${tr('All current and future company outlets')}`, html`${!card.store_ids.length && 'checked'}`))}
      ${raw(outlets)}
    </fieldset>
    ${raw(on('prepaid_enabled', 'Support stored value', 'Off: members can’t use their balance.'))}
    ${raw(on('online_signup_enabled', 'Allow customers to choose this card during online membership'))}
    ${raw(on('active', 'Card is active', 'Off: members lose its discount, and can’t use their balance.'))}`;
}

/**
 * Keeps the form's parts in step with each other. It needs the markup of fields in place, and
 * synchronises once at the end so that the first view is right before anything is touched.
 */
function bind(page: CardPage, form: HTMLFormElement, selection: Selection): void {
  const show = (part: string, isShown: boolean) => {
    form.querySelector<HTMLElement>(`[data-when="${part}"]`)!.hidden = !isShown;
  };
  // Reads the whole state from the form each time and never sets a field's value, so it may run as
  // often as events come.
  const synchronise = () => {
    const look = lookIn(form);
    draw(form.querySelector('[data-card-preview]')!, face(look, true));
    for (const button of form.querySelectorAll<HTMLElement>('[data-card-preset]')) {
      const [design, primary, secondary] = presets[Number(button.dataset['cardPreset'])]!;
      // The text colour doesn't count, as presets have none: a card keeps its preset marked
      // whatever colour its text has. Colours are compared as text, so they must be written as the
      // presets write them, in lower case.
      const chosen = design === look.design && primary === look.primary_color && secondary === look.secondary_color;
      button.classList.toggle('active', chosen);
      button.setAttribute('aria-pressed', String(chosen));
    }
    const [type, scope] = [valueIn(form, 'discount_type'), valueIn(form, 'discount_scope')];
    // With member_price and selected, the scope and the items show but the percentage doesn't.
    // With none, all three are hidden, even if the scope still says selected.
    show('percentage', type === 'percentage');
    show('discount', type !== 'none');
    show('selected', type !== 'none' && scope === 'selected');
    const count = selection.items.size + selection.combos.size;
    form.querySelector('[data-card-item-count]')!.textContent = `${page.number(count)} ${tr('items selected')}`;
    const isEverywhere = fieldIn(form, 'all_stores').checked;
    // Boxes are switched off but keep their ticks, so unticking all_stores brings the earlier
    // choice back.
    for (const box of outletBoxes(form)) box.disabled = isEverywhere;
  };
  // Values set by script and a new selection of items fire no event of their own, so one is sent
  // for them. It bubbles, so listeners above the form hear of the change too.
  const changed = () => {
    synchronise();
    form.dispatchEvent(new Event('input', { bubbles: true }));
  };
  for (const event of ['input', 'change']) form.addEventListener(event, synchronise);
  form.addEventListener('click', ({ target }) => {
    // A click may land on the icon or swatch inside a button, hence the search upwards.
    const button = (target as Element).closest('button');
    if (!button) return;
    // This attribute has no value, so its dataset entry is an empty text and only its presence can
    // be tested. A preset's entry is never empty: even the first one is the text "0", which counts
    // as true.
    if ('cardCustomize' in button.dataset) {
      const panel = form.querySelector<HTMLElement>('.card-custom')!;
      panel.hidden = !panel.hidden;
      button.setAttribute('aria-expanded', String(!panel.hidden));
    } else if (button.dataset['cardPreset']) {
      const [design, primary, secondary] = presets[Number(button.dataset['cardPreset'])]!;
      // The designs share one name, so the one to choose is found by its value. Each preset's
      // design must therefore be among CARD_DESIGNS, or nothing is found and the click throws.
      form.querySelector<HTMLInputElement>(`[name="design"][value="${design}"]`)!.checked = true;
      fieldIn(form, 'primary_color').value = primary;
      fieldIn(form, 'secondary_color').value = secondary;
      changed();
    } else if ('cardItems' in button.dataset) perform(page, () => chooseItems(page, selection, changed));
  });
  synchronise();
}

/**
 * Uses the field names of the stored card, so the result serves both as the preview's colours and
 * as part of the payload. The names on both sides must stay in the same order, as they are matched
 * by position.
 */
function lookIn(form: HTMLFormElement) {
  const [design, primary_color, secondary_color, text_color] = [
    'design',
    'primary_color',
    'secondary_color',
    'text_color',
  ].map(name => valueIn(form, name)) as [string, string, string, string];
  return { design, primary_color, secondary_color, text_color };
}

/** Also of the chosen one of several buttons. */
function valueIn(form: HTMLFormElement, name: string): string {
  return fieldIn(form, name).value;
}

function outletBoxes(form: HTMLFormElement): HTMLInputElement[] {
  return [...form.querySelectorAll<HTMLInputElement>('[name="store_ids"]')];
}

/**
 * Counts ticked boxes even while they are disabled, so callers must look at all_stores first.
 */
function chosenOutlets(form: HTMLFormElement): number[] {
  return outletBoxes(form)
    .filter(({ checked }) => checked)
    .map(({ value }) => Number(value));
}

/**
 * Gives the first complaint, or null when the form may be saved. The percentage is checked for
 * each discount type, as payloadOf sends it for each.
 */
function check(form: HTMLFormElement, { items, combos }: Selection): Complaint | null {
  const percent = Number(amountIn(fieldIn(form, 'discount_percent')));
  // Written as a negated range so that NaN is refused too: both NaN < 0 and NaN > 100 are false,
  // and the opposite test would let it through. An empty text becomes 0 and passes.
  if (!(percent >= 0 && percent <= 100))
    return { field: 'discount_percent', message: tr('Enter a percentage from 0 to 100.') };
  // The same condition under which bind shows the items: a card without a discount passes with
  // none chosen.
  const isOfItems = valueIn(form, 'discount_type') !== 'none' && valueIn(form, 'discount_scope') === 'selected';
  if (isOfItems && !items.size && !combos.size) return tr('Choose at least one item.');
  // Without this, a form with no outlet ticked could be sent with empty store_ids, which means all
  // outlets.
  if (!fieldIn(form, 'all_stores').checked && !chosenOutlets(form).length)
    return tr('Choose at least one outlet or select all outlets.');
  return null;
}

function payloadOf(
  { stores }: CardPage,
  form: HTMLFormElement,
  { items, combos }: Selection,
  card?: MemberCardType,
): object {
  const discount_scope = valueIn(form, 'discount_scope');
  // Goes by the scope alone: a card whose discount type is set to none keeps its chosen items,
  // while the scope all empties both lists.
  const isSelected = discount_scope === 'selected';
  // Outlets that this page can't show stay assigned.
  const unseen = (card?.store_ids ?? []).filter(id => !stores.some(store => store.id === id));
  // With stored outlets 1 and 77, of which the page knows 1, a ticked box gives [1, 77] and
  // all_stores gives []. The set keeps an id from being sent twice.
  return {
    ...lookIn(form),
    name: valueIn(form, 'name').trim(),
    discount_type: valueIn(form, 'discount_type'),
    discount_percent: Number(amountIn(fieldIn(form, 'discount_percent'))),
    discount_scope,
    discount_item_ids: isSelected ? [...items] : [],
    discount_combo_ids: isSelected ? [...combos] : [],
    store_ids: fieldIn(form, 'all_stores').checked ? [] : [...new Set([...chosenOutlets(form), ...unseen])],
    prepaid_enabled: fieldIn(form, 'prepaid_enabled').checked,
    online_signup_enabled: fieldIn(form, 'online_signup_enabled').checked,
    active: fieldIn(form, 'active').checked,
  };
}
