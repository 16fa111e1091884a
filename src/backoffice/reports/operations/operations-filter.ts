/*
 * Holds what a person asks of an operations report and turns it into form controls and back. A
 * saved filter fills the fields when the form is drawn, takeForm writes the edited values into the
 * same object, and renewChoices replaces the options of some selects once a reply brings them.
 * Which fields there are is decided by FIELDS, while the defaults cover the names used by every
 * kind.
 */
import { drawIfChanged } from '../../../shared/page/draw-if-changed';
import type { Markup } from '../../../shared/page/html';
import { keptFilters } from '../../../shared/reports/kept-filters';
import {
  choiceOptions,
  type FilterChoice,
  filterChoice,
  filterText,
  knownChoices,
  type Label,
} from '../../../shared/reports/report-frame';
import type { ReportChoice, ReportRange, ReportTable } from '../../../shared/reports/report-reply';
import type { PageChoice } from '../../../shared/reports/report-screen';
import { FIELDS, type FilterField } from './operations-kinds';

/** All fields go to the service with every kind, in this order. */
const DEFAULTS = {
  status: 'paid',
  sales_type: '',
  multi_menu: '',
  cancellation_type: 'all',
  method_name: '',
  receipt_type: 'all',
  event_type: 'all',
  phone: '',
  email: '',
  order_number: '',
  name: '',
  card_type: 'all',
  card_number: '',
  entry_type: 'all',
  expense_id: '',
  category_name: '',
  search: '',
};

/**
 * The filters of DEFAULTS are kept as strings, with 'all' or '' for no narrowing; which of the two
 * depends on the field.
 */
export type OperationsFilter = PageChoice & { from: string; to: string } & typeof DEFAULTS;

const keptFilter = keptFilters<OperationsFilter>();

/** What a person last asked of a report, for the life of the page. */
export function savedFilter(owner: readonly unknown[], kind: string, opening: ReportRange): OperationsFilter {
  // An owner of [5, 7, 'order', undefined] and the kind history make the key '5:7:order::history':
  // join leaves an undefined part empty.
  return keptFilter([...owner, kind].join(':'), opening, { ...DEFAULTS, page: 1, page_size: 20 });
}

/** Only the payment summary goes by whole days. */
export function hasTimes(kind: string): boolean {
  return kind !== 'summary';
}

export function takeForm(form: HTMLFormElement, filter: OperationsFilter): void {
  // Names that the filter doesn't have are dropped. Fields that aren't in the form, such as those
  // a person has no right to, keep the value they had.
  const typed = [...new FormData(form)].filter(([name]) => Object.hasOwn(filter, name));
  Object.assign(filter, Object.fromEntries(typed), { page: 1 });
}

export function fieldMarkup(field: FilterField, filter: OperationsFilter, label: Label): Markup {
  const { name, placeholder = field.label, choices } = field;
  const value = savedValue(filter, name);
  const text = label(field.label);
  // A missing list makes a text field; an empty one still makes a select.
  if (!choices) return filterText(name, text, value, label(placeholder));
  const given = choices.map(([key, title]) => ({ value: key, text: label(title) }));
  const all = allChoice(field, label);
  // The real choices aren't there yet. The saved value is passed along so that the select can hold
  // it until the reply comes.
  if (field.from) return filterChoice(name, text, knownChoices(all, value), value);
  // Orders are listed by what is paid first; everywhere else all come first.
  return filterChoice(name, text, name === 'status' ? [...given, all] : [all, ...given], value);
}

/** Choices that the service knows better than the page. */
export function renewChoices(
  form: HTMLFormElement,
  kind: string,
  { filters = {} }: ReportTable,
  filter: OperationsFilter,
  label: Label,
): void {
  for (const field of FIELDS[kind]!) {
    // An empty list from the service still counts and leaves only the choice for all. A list that
    // is absent leaves the select as it was.
    const rows = field.from && filters[field.from];
    const select = form.querySelector(`select[name="${field.name}"]`);
    if (!rows || !select) continue;
    const choices = [allChoice(field, label), ...rows.map(row => choiceOf(row, field.from === 'sales_types', label))];
    // It may be open.
    drawIfChanged(select, choiceOptions(choices, savedValue(filter, field.name)));
  }
}

function choiceOf({ id, name, sales_type_name }: ReportChoice, isKnown: boolean, label: Label): FilterChoice {
  // Sales types and the entry 'none' are wordings to translate; other names are shown as they were
  // entered. A multi-menu Lunch of the sales type Delivery reads "Lunch · Delivery", with only the
  // second part translated.
  const isLabel = isKnown || id === 'none';
  const of = sales_type_name ? ` · ${label(sales_type_name)}` : '';
  return { value: id, text: (isLabel ? label(name) : name) + of, isName: !isLabel };
}

function allChoice({ label: title, all }: FilterField, label: Label): FilterChoice {
  // Every field with choices has to define all, or this fails. Without a label of its own, Type
  // becomes "Type (View All)".
  return { value: all!.value, text: label(all!.label ?? `${title} (View All)`) };
}

function savedValue(filter: OperationsFilter, name: string): string {
  return String(filter[name as keyof OperationsFilter] ?? '');
}
