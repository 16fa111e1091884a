import { html, type Markup, raw } from '../page/html';

/** Only the end of a number differs from the others of the day. What a register has split by itself says so after it. */
export function orderNumber(text: string | number): Markup {
  const number = String(text);
  const split = /(?:-OFF-SPLIT)*$/.exec(number)![0];
  const own = number.slice(0, number.length - split.length);
  const end = own.lastIndexOf('-') + 1;
  return html`<small>${own.slice(0, end)}</small>${own.slice(end)}${raw(split && html`<small>${split}</small>`)}`;
}
