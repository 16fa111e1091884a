/*
 * Turns a field definition and a record into the markup of one form field. fieldHtml gathers name,
 * translated label, present value and record into a DrawnField, then looks for a way to draw it:
 * first the KINDS table, then a fixed list after `select:`, then a list of other records, and last
 * a plain input. KINDS and the outlet fields import each other, which works in either load order
 * because what they share are function declarations, ready before either module runs.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { Fee } from '../../../shared/records';
import {
  amountField,
  type Choice,
  colourField,
  decimalField,
  type FieldOptions,
  moneyField,
  selectField,
  switchField,
  textArea,
  textField,
} from '../../../shared/screen/fields';
import { language, tr } from '../../../shell/texts/language';
import { titleCase } from '../../../shell/texts/name-text';
import { storeDateTimeInput } from '../../../shell/texts/store-time';
import type { FieldDefinition } from './form-definitions';
import { parentCategoryField, pictureField, taxFields, toppingCategoryField } from './form-field-cards';
import { outletLocationField, outletLogoField, timeZoneField } from './outlet/outlet-fields';
import { referenceField } from './record-choice-field';
import { type RecordRow, type RowsOf, readRows } from './record-row';

/** What a field is drawn from. */
export interface DrawnField extends FieldOptions {
  value: string | number;
  /**
   * The whole record, for fields that show more than their own value: the outlet's location reads
   * two coordinates from it, and isOn tells a missing value from an empty one.
   */
  record: RecordRow;
  rows: RowsOf;
}

type Draw = (field: DrawnField) => Markup;

/**
 * Switches that start on when the record holds no value for them, as on a new record. A stored 0
 * still shows them off.
 */
const ON_AT_FIRST = [
  'active',
  'enabled',
  'is_for_sale',
  'points_earning_enabled',
  'points_redemption_enabled',
  'auto_apply',
];

/** How each kind of field is drawn; lists to choose from and plain inputs follow below. */
const KINDS: Readonly<Record<string, Draw>> = {
  textarea: textArea,
  money: moneyField,
  amount: amountField,
  color: colourField,
  number: decimalField,
  // The browser would offer the password of whoever is signed in.
  password: field => textField({ ...field, value: '', more: html`autocomplete="new-password"` }, 'password'),
  'datetime-local': field =>
    textField({ ...field, value: storeDateTimeInput(field.value), more: html`step="60"` }, 'datetime-local'),
  // The pattern takes single digits from 0 to 6 with bare commas: `1,2,3` passes, while `7` and
  // `1, 2` don't. Browsers skip the pattern for an empty box.
  weekdays: field => {
    const title = tr('Write the days as numbers with commas, such as 1,2,3.');
    return textField({ ...field, more: html`pattern="[0-6](,[0-6])*" title="${title}"` });
  },
  'alternate-name': field => textField({ ...field, more: html`maxlength="200"` }),
  checkbox: field => switchField({ ...field, on: isOn(field) }),
  province: field =>
    html`${raw(
      textField({ ...field, more: html`list="province-options" autocomplete="address-level1"` }, 'search'),
    )}<datalist id="province-options">${raw(suggestions(Object.keys(globalThis.ZavPOSRegions ?? {})))}</datalist>`,
  city: field =>
    html`${raw(
      textField({ ...field, more: html`list="city-options" autocomplete="address-level2"` }, 'search'),
    )}<datalist id="city-options"></datalist>`,
  'member-phone': ({ label, value, required = false }) =>
    globalThis.NalvoMemberPhone?.markup({ value: String(value), id: 'resource-member-phone', label, required }) ??
    textField({ name: 'phone', label, value, required }, 'tel'),
  'parent-category': parentCategoryField,
  'topping-category': toppingCategoryField,
  'topping-parent': toppingCategoryField,
  'tax-settings': taxFields,
  'extra-fee-settings': ({ record }) => globalThis.NalvoFeeEditor?.render(record as Partial<Fee>, language()) ?? html``,
  file: pictureField,
  'outlet-logo': outletLogoField,
  timezone: timeZoneField,
  'outlet-location': outletLocationField,
};

/** Draws one field of a record's form. */
export function fieldHtml(
  [name, label, kind, required]: FieldDefinition,
  record: RecordRow = {},
  rows: RowsOf = readRows,
): Markup {
  // Null and a missing value both become an empty text, so the drawing functions needn't handle
  // them; zero stays zero.
  const field: DrawnField = {
    name,
    label: tr(label),
    value: (record[name] as string | number | null | undefined) ?? '',
    required: !!required,
    record,
    rows,
  };
  const draw = KINDS[kind];
  if (draw) return draw(field);
  // The seven characters of `select:` are cut off and the rest is split at commas:
  // `select:open,closed` offers `open` and `closed`.
  if (kind.startsWith('select:'))
    return selectField(field, kind.slice(7).split(',').map(fixedChoice), titleCase(field.value));
  // A kind that names a type of records, such as `units`, becomes a choice among them. For others
  // referenceField gives null, and the kind itself serves as the input's type.
  return referenceField(kind, field) ?? textField(field, kind);
}

function isOn({ name, value, record }: DrawnField): boolean {
  // The record is asked, not `value`, because there a missing value has already become an empty
  // text, which would count as off. Stored values go through Number, so `'0'` is off and `'1'` is
  // on.
  return record[name] == null ? ON_AT_FIRST.includes(name) : !!Number(value);
}

function fixedChoice(value: string): Choice {
  return { value, label: titleCase(value) };
}

export function suggestions(names: readonly string[]): Markup[] {
  return names.map(name => html`<option value="${name}"></option>`);
}
