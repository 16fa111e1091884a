import { html, type Markup, raw } from '../../../shared/page/html';
import type { Calculation, Employee } from '../../../shared/records';
import type { Column } from '../../../shared/screen/data-table';
import { keptRead } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { idr, number } from '../../../shell/texts/money-text';

type Text = string | number | null | undefined;

/** A column of words. Those of merchants and customers stay as they were typed. */
export function words<Row>(title: string, cell: (row: Row) => Markup, more?: Partial<Column<Row>>): Column<Row> {
  return { title: tr(title), cell, isName: true, ...more };
}

export function figures<Row>(title: string, cell: (row: Row) => Text, className?: string): Column<Row> {
  return { title: tr(title), cell: row => html`${cell(row)}`, figure: true, ...(className && { className }) };
}

export function plain(text: Text): Markup {
  return html`${text || '—'}`;
}

/** What a row is called, and a quieter line below. */
export function named(name: Text, below?: Text): Markup {
  return html`<strong>${name}</strong>${raw(!!below && html`<small>${below}</small>`)}`;
}

export function contact<Row extends Pick<Employee, 'email' | 'phone'>>(): Column<Row> {
  const cell = ({ email, phone }: Row) => html`${raw(address(email))}<small>${phone}</small>`;
  return words('Contact', cell, { className: 'contact' });
}

/** Where there is little room, an address breaks before its host. */
export function address(email: string | null | undefined): Markup {
  return html`${raw(!!email && email.split(/(?=@)/).map(part => html`<wbr>${part}`))}`;
}

/** Nearly all rows are on, so only the others are marked. */
export function onOff(isOn: unknown, on: string, off: string): Markup {
  return isOn ? html`${tr(on)}` : html`<span class="badge">${tr(off)}</span>`;
}

export function activity<Row extends { active?: unknown }>(): Column<Row> {
  return words('Status', ({ active }) => onOff(active, 'Active', 'Inactive'));
}

export function discount(type: Calculation | string, value: number): string {
  return type === 'percentage' ? `${number(value)}%` : idr(value);
}

/** Those that there are, with a sign between them. */
export function joined(parts: readonly Text[], sign: string): string {
  return parts.filter(Boolean).join(sign);
}

/** A list of the current outlet as far as it is loaded. */
export function loaded<Row>(type: string): Row[] {
  return keptRead<Row[]>(type === 'users' ? type : `${type}:${state.storeId}:`) ?? [];
}

export function nameIn(rows: readonly { id: number | null; name: string }[], id: unknown): string | undefined {
  return rows.find(row => row.id === Number(id))?.name;
}
