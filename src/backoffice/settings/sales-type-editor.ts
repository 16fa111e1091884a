/*
 * Opens the dialog in which a sales type and what it charges are made or changed. The types and
 * fees are loaded first, small functions build the body as markup, and bind then starts the
 * rounding panel and the platform fee preview. Reading the form for a save counts on check having
 * passed, because feeIn takes the fee value to be valid. The rounding panel is taken from
 * globalThis, so the script that puts it there must have run before the dialog opens. This module
 * and sales-types.ts import each other, which works because neither calls the other while loading.
 */
import { isOff } from '../../shared/flags';
import { idr } from '../../shared/money/rupiah';
import { html, type Markup, raw } from '../../shared/page/html';
import { typesWithFee } from '../../shared/prices/charges/charge-fees';
import { isMenu, menuBase } from '../../shared/prices/multi-menu';
import type { Calculation, Fee, RoundingRule, SalesCategory, SalesType } from '../../shared/records';
import type { SentTo } from '../../shared/requests/service';
import {
  amountIn,
  choiceField,
  fieldIn,
  labelled,
  moneyText,
  selectField,
  switchField,
  textField,
} from '../../shared/screen/fields';
import { type Complaint, formDialog } from '../../shared/screen/form-dialog';
import { noteOpening } from '../../shell/dialogs/dialogs';
import { $ } from '../../shell/dom';
import { route } from '../../shell/navigation/router';
import { can } from '../../shell/permissions';
import { formSaver } from '../../shell/request/save';
import { services } from '../../shell/services';
import { state } from '../../shell/state';
import { language, languageText, tr, trName } from '../../shell/texts/language';
import { framework } from '../../subsystems';
import { feeValue, readSalesTypes, salesTypeData } from './sales-types';

/**
 * 'none' exists in the form alone: feeIn turns it into null for the request.
 */
type FeeMode = 'none' | Calculation;

const CATEGORIES: readonly SalesCategory[] = ['dine_in', 'pickup', 'take_away', 'delivery'];
/**
 * Both bounds are inclusive: a percentage of 100 passes and 100.01 does not.
 */
const LARGEST: Record<Calculation, number> = { percentage: 100, fixed: 1_000_000_000_000 };
/**
 * The item total, in rupiah, for which the fee preview is worked out.
 */
const EXAMPLE = 100_000;

/**
 * What the fields start from when there is no id. It is not one of the loaded types, so leaving
 * out "this type" by identity leaves all the loaded ones in as the others.
 */
const NEW: Partial<SalesType> = { name: '', platform: '', category: 'dine_in', fee_ids: [], active: true };

/** Changes a sales type and what it charges; without an id, makes one. Of a multi-menu it changes only the charges. */
export async function openSalesTypeEditor(id?: number): Promise<void> {
  // Taken before the request, so that the check after it can tell whether this opening still
  // counts. If it does not, no dialog is built from the late reply.
  const isCurrent = noteOpening();
  const { types, fees } = await salesTypeData();
  if (!isCurrent()) return;
  const type = id === undefined ? NEW : types.find(row => Number(row.id) === id);
  if (!type) throw new Error(tr('Sales type not found.'));
  // The id is tested first because NEW is only part of a row, while isMenu takes a whole one.
  const ofMenu = id !== undefined && isMenu(type as SalesType);
  const attached = attachedFees(type, ofMenu);
  // Changing a fee that the type already has needs a different permission from giving it its first
  // one.
  const mayChangeFee = can('fees', type.platform_fee ? 'update' : 'create');
  // Assigned in bind and used when the form is read, so bind has to run before a save can collect
  // its values.
  let rounding: { rule: () => RoundingRule };

  const form = formDialog(services, {
    title: tr(ofMenu ? 'Multi-menu extra fees' : id === undefined ? 'Add Sales Type' : 'Edit Sales Type'),
    subtitle: tr(
      ofMenu
        ? 'Price adjustments stay in the multi-menu editor. These charges are added separately.'
        : 'Set up an order source and the extra fee charged when the cashier selects it.',
    ),
    wide: true,
    body: html`${raw(ownFields(type, ofMenu))}
      ${raw(platformFee(type, mayChangeFee))}
      ${raw(
        otherFees(
          fees,
          attached,
          types.filter(other => other !== type),
        ),
      )}
      ${raw(globalThis.NalvoSalesTypeRounding!.markup(type.rounding_rule, type.rounding_enabled, tr))}
      ${raw(switchField({ name: 'active', label: tr('Active sales type'), hint: activeHint(type, types), on: !!type.active }))}
      <p class="quiet">${tr('This configures fees for orders recorded in Kuvo POS. It does not connect to a platform account or deduct a platform commission from settlements.')}</p>`,
    submit: tr('Save'),
    busy: tr('Saving…'),
    bind: form => {
      rounding = globalThis.NalvoSalesTypeRounding!.mount(form, tr, language());
      followFee(form, mayChangeFee);
    },
    // The name comes first: a wrong fee is reported once the name holds more than spaces.
    check: form =>
      fieldIn(form, 'name').value.trim() ? wrongFee(form) : { field: 'name', message: tr('Fill in this field.') },
    saver: form =>
      formSaver(form, {
        stored: id === undefined ? undefined : (type as SalesType),
        known: types,
        url: '/api/sales-types',
        list: readSalesTypes,
        // A stored row may list the platform's own fee among its fee_ids, while the form never
        // sends it there. Taking it out gives both sides the same meaning, so that this id alone
        // does not look like a difference.
        wordsOf: row => ({ ...row, fee_ids: otherFeesOf(row, ofMenu) }),
        // The radios give an empty value when none of them is ticked, as with a stored category
        // outside CATEGORIES, and the type's own category is sent instead. Without the permission,
        // platform_fee is left out of the request altogether. That is not the same as null, which
        // is what choosing no platform fee sends.
        read: (form): SentTo<'POST /api/sales-types'> => ({
          store_id: state.storeId,
          name: fieldIn(form, 'name').value.trim(),
          platform: type.platform ?? '',
          category: ((form.elements.namedItem('category') as RadioNodeList).value ||
            type.category) as SalesType['category'],
          fee_ids: chosenFees(form, fees, type, attached),
          rounding_enabled: fieldIn(form, 'rounding_enabled').checked,
          rounding_rule: rounding.rule(),
          active: fieldIn(form, 'active').checked,
          ...(mayChangeFee && { platform_fee: feeIn(form) }),
        }),
        done: tr('Sales type and fee saved.'),
      }),
    saved: () => void route(true),
  });
  // The category choice stands before the name in the form, so the focus is set by hand.
  $('[name="name"]', form)!.focus();
}

/**
 * For a multi-menu the list inside data_json wins, even when it is empty; fee_ids serves where
 * that list is absent. The ids come out as numbers, which the comparisons elsewhere rely on.
 */
function attachedFees({ fee_ids, data_json }: Partial<SalesType>, ofMenu: boolean): number[] {
  const { fee_ids: ofData } = ofMenu && data_json ? (JSON.parse(data_json) as { fee_ids?: number[] }) : {};
  return (ofData ?? fee_ids ?? []).map(Number);
}

/** Without the one that the platform's own fields make. */
function otherFeesOf(type: SalesType, ofMenu: boolean): number[] {
  // Without a platform fee the comparison is with NaN, which no id equals, so the whole list
  // stays.
  return attachedFees(type, ofMenu).filter(id => id !== Number(type.data?.platform_fee_id));
}

function ownFields({ name, category, channel }: Partial<SalesType>, ofMenu: boolean): Markup {
  const categories = CATEGORIES.map(value => ({ value, label: tr(framework.salesTypeCategoryLabel(value)) }));
  // A row without a category shows its channel instead. For a multi-menu the choice is visible but
  // locked.
  return html`${raw(choiceField({ name: 'category', label: tr('Type'), value: category ?? channel ?? '', disabled: ofMenu }, categories))}
    ${raw(textField({ name: 'name', label: tr('Name'), value: name ?? '', required: true, isName: true, placeholder: tr('Example: GrabFood'), more: html`maxlength="160"` }))}`;
}

function platformFee({ platform_fee }: Partial<SalesType>, mayChange: boolean): Markup {
  const modes = [
    { value: 'none', label: tr('No platform fee') },
    { value: 'percentage', label: tr('Percentage (%)') },
    { value: 'fixed', label: tr('Fixed amount (Rp)') },
  ];
  // A missing fee and a null one both end up as mode 'none' with an empty value.
  const { calculation = 'none', value = '' } = platform_fee ?? {};
  // Disabling the fieldset locks the mode and the value together, and wrongFee notices this
  // through :disabled.
  return html`<section class="form-panel"><fieldset class="form-panel-content" data-platform-fee${!mayChange && ' disabled'}>
      <legend>${tr('Platform fee')}</legend>
      <p class="quiet">${tr('Added to the order total only for this sales type. Set the rate from your own pricing agreement.')}</p>
      ${raw(selectField({ name: 'fee_mode', label: chargeLabel(), value: calculation }, modes))}
      ${raw(labelled(tr('Value'), html`<span class="field money"><input type="text" inputmode="decimal" autocomplete="off" name="fee_value" data-number="money" data-stored="${value}" value="${moneyText(value)}"></span>`))}
      <p class="form-example" data-fee-example aria-live="polite"></p>
    </fieldset>
    ${raw(!mayChange && html`<p class="quiet">${tr('Your role can select existing extra fees. Ask an administrator to change the platform fee.')}</p>`)}
  </section>`;
}

/** The dictionaries know "Charge" as what the register does with a bill. */
function chargeLabel(): string {
  return languageText({ en: 'Charge', id: 'Jenis biaya', 'zh-CN': '收费方式', ko: '요금 방식', ja: '料金方式' });
}

function otherFees(fees: readonly Fee[], attached: readonly number[], others: readonly SalesType[]): Markup {
  const rows = fees.map(fee => {
    const about = `${feeValue(fee)} · ${tr(fee.fee_type === 'tip' ? 'Counted as tip' : 'Extra fee')}`;
    // Fee ids are turned into numbers before the lookup, as attachedFees has done with its own.
    return html`<label class="tick-line"><input type="checkbox" class="tick-box" name="fee_ids" value="${fee.id}"${attached.includes(Number(fee.id)) && ' checked'}><span><strong data-no-translate>${fee.name}</strong><small>${about}</small>${raw(chargedElsewhere(fee, others))}</span></label>`;
  });
  const none = html`<p class="quiet">${tr('No other extra fees. You can configure a platform fee directly above.')}</p>`;
  return html`<section class="form-panel"><fieldset class="form-panel-content">
    <legend>${tr('Other extra fees')}</legend>
    <p class="quiet">${tr('Optionally attach existing fees from this outlet. Each fee is applied once.')}</p>
    ${raw(rows.length ? rows : none)}
  </fieldset></section>`;
}

/** A fee that no sales type has is charged at all of them: ticked here, the others lose it, and without the tick they get it. */
function chargedElsewhere(fee: Fee, others: readonly SalesType[]): Markup | false {
  // If another type has the fee too, ticking or clearing it here does not change whether it is
  // charged everywhere, so no note is needed.
  if (typesWithFee(others, fee).length) return false;
  // Types that are switched off are not named among those that would lose the fee. With A being
  // edited, B active and C off, a fee that neither B nor C has is noted as no longer charged at B.
  const names = others.filter(type => !isOff(type.active)).map(({ name }) => trName(name));
  const lost = html`<small class="loses-fee" data-no-translate>${tr('No longer charged at')}: ${names.join(', ')}</small>`;
  return html`${raw(names.length > 0 && lost)}<small class="spreads-fee">${tr('Charged at all sales types')}</small>`;
}

/** Menus are open only while the sales type is that they hang under. */
function activeHint({ id }: Partial<SalesType>, types: SalesType[]): string {
  const hint = tr('Available to cashiers at this outlet.');
  // Menus that are already off are passed over, since switching off their base closes nothing
  // more.
  const menus = types.filter(menu => isMenu(menu) && !isOff(menu.active) && menuBase(menu, types)?.id === id);
  if (!menus.length) return hint;
  return `${hint} ${tr('When it is off, these menus are closed too')}: ${menus.map(({ name }) => name).join(', ')}`;
}

/** Fees that are switched off have no box here, and stay attached. */
function chosenFees(
  form: HTMLFormElement,
  offered: readonly Fee[],
  { data }: Partial<SalesType>,
  attached: readonly number[],
): number[] {
  const boxes = [...form.querySelectorAll<HTMLInputElement>('[name="fee_ids"]:checked')];
  // Keeps what the user could not see. With 3, 7 and 9 attached, 9 being the platform's fee, and 3
  // and 5 offered and ticked, the boxes give 3 and 5, 7 is added as hidden, and the result is 3,
  // 5, 7. Without this step, saving would silently detach 7.
  const hidden = attached.filter(id => id !== Number(data?.platform_fee_id) && !offered.some(fee => fee.id === id));
  return [...boxes.map(({ value }) => Number(value)), ...hidden];
}

const modeIn = (form: HTMLFormElement): FeeMode => fieldIn(form, 'fee_mode').value as FeeMode;

/** Undefined while it is none that can be charged. */
function valueIn(form: HTMLFormElement): number | undefined {
  const mode = modeIn(form);
  const text = amountIn(fieldIn(form, 'fee_value'));
  const value = Number(text);
  // An empty text is refused explicitly because Number('') is 0, which would pass as a fee of
  // nothing. Text that is no number becomes NaN and fails both range tests.
  const isValid = mode !== 'none' && text !== '' && value >= 0 && value <= LARGEST[mode];
  // Allows at most two decimals, with a tolerance because products of decimals are inexact. 1.1 *
  // 100 gives 110.00000000000001 and passes; 12.345 gives about 1234.5, half a unit from a whole
  // number, and is refused.
  return isValid && Math.abs(value * 100 - Math.round(value * 100)) < 1e-6 ? value : undefined;
}

function feeIn(form: HTMLFormElement): SalesType['platform_fee'] {
  const mode = modeIn(form);
  // The value is asserted, not tested: wrongFee has to have accepted the form before.
  return mode === 'none' ? null : { calculation: mode, value: valueIn(form)! };
}

function wrongFee(form: HTMLFormElement): Complaint | null {
  const mode = modeIn(form);
  // :disabled also matches a field whose fieldset is disabled. A user who may not change the fee
  // is therefore not held up by a stored value that would fail the test.
  if (fieldIn(form, 'fee_value').matches(':disabled') || mode === 'none' || valueIn(form) !== undefined) return null;
  return {
    field: 'fee_value',
    message: tr(
      mode === 'percentage'
        ? 'Enter a percentage from 0 to 100 with at most two decimals.'
        : 'Enter an amount of at least 0 with at most two decimals.',
    ),
  };
}

function followFee(form: HTMLFormElement, mayChange: boolean): void {
  const field = fieldIn(form, 'fee_value');
  const follow = () => {
    const mode = modeIn(form);
    // The whole label goes, so that its caption does not stay behind without a field.
    field.closest('label')!.hidden = mode === 'none';
    // The permission is repeated here because this runs on every change of mode and sets the
    // field's own state anew.
    field.disabled = mode === 'none' || !mayChange;
    field.placeholder = tr(mode === 'percentage' ? 'Enter percentage' : 'Enter Rupiah amount');
    form.querySelector('[data-fee-example]')!.textContent = exampleOf(mode, valueIn(form));
  };
  for (const name of ['fee_mode', 'fee_value']) fieldIn(form, name).addEventListener('input', follow);
  // Run once by hand, as no input event comes with the stored values.
  follow();
}

function exampleOf(mode: FeeMode, value: number | undefined): string {
  // Tested before the value, because valueIn is undefined for 'none' as well and would otherwise
  // ask for a number.
  if (mode === 'none') return tr('No platform fee will be added.');
  if (value === undefined) return tr('Enter a value to preview the fee.');
  // At 12.5 percent the fee is 100,000 * 12.5 / 100 = 12,500; a fixed 2,000 stays 2,000.
  const fee = mode === 'percentage' ? (EXAMPLE * value) / 100 : value;
  return tr('Example: {items} in items + {fee} fee. Other taxes and fees are calculated separately.')
    .replace('{items}', idr(EXAMPLE))
    .replace('{fee}', idr(fee));
}
