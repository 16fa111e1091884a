import { Inbox, Store } from 'lucide';
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import { $ } from '../../shell/dom';
import { can } from '../../shell/permissions';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { titleCase } from '../../shell/texts/name-text';
import { ticket } from '../../subsystems';

/** What a page is about, with what can be done on it at the right. */
export function pageHead(eyebrow: string, title: string, subtitle: string, actions?: Markup): Markup {
  return html`<header class="page-head">
    <div>
      ${raw(!!eyebrow && html`<p class="eyebrow">${eyebrow}</p>`)}
      <h1>${title}</h1>
      ${raw(!!subtitle && html`<p class="quiet">${subtitle}</p>`)}
    </div>
    ${raw(actions && html`<div class="page-actions">${raw(actions)}</div>`)}
  </header>`;
}

/** What a button of the head says. On phones there is room for the sign only. */
export function signed(sign: string, text: string): Markup {
  return html`<span class="sign" aria-hidden="true">${sign}</span> <span>${text}</span>`;
}

/** A status as a word in its colour. */
export function statusBadge(status: string): Markup {
  return html`<span class="badge ${status}">${titleCase(status)}</span>`;
}

/** Says why there is nothing here, and what would be. */
export function empty(title: string, copy: string): Markup {
  return html`<div class="empty">
    <span class="placeholder-sign">${raw(icon(Inbox))}</span>
    <strong>${title}</strong>
    <p>${copy}</p>
  </div>`;
}

/** Chart cards side by side. */
export function insightGrid(cards: readonly Markup[]): Markup {
  return html`<section class="insight-grid" aria-label="${tr('Visual overview')}">${raw(cards)}</section>`;
}

/** For a company without an outlet, and for people whose outlet was closed. On the register the frame stays around it. */
export function renderNoStore(): void {
  const mayAdd = can('stores', 'create');
  const [title, about] = mayAdd
    ? ['Add your first store', 'Your company is ready. Add its first location.']
    : ['You have no outlet to work in', 'Yours may have been closed. Ask the owner to assign you to another one.'];
  const add = html`<button type="button" class="button primary" data-no-store-action>${tr('Add a store')}</button>`;
  const content = html`<section class="card empty no-store">
    <span class="placeholder-sign">${raw(icon(Store))}</span>
    <h1>${tr(title)}</h1>
    <p>${tr(about)}</p>
    ${raw(mayAdd && add)}
  </section>`;
  draw($('#main-content')!, state.route === 'pos' ? ticket.cashierShell('sale', content) : content);
}
