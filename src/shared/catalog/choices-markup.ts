import { html, type Markup, raw } from '../page/html';

/** What was chosen for a dish, joined by dots: each choice stays on one line, and a dot only stands between two of them. */
export function choicesMarkup(text: string): Markup {
  if (!text) return html``;
  const [first = '', ...others] = text.split(' · ');
  return html`<span class="line-choices"><span>${first}</span>${raw(others.map(choice => html`<span><i> · </i>${choice}</span>`))}</span>`;
}
