/*
 * Common frame for the order lists: it draws or patches the list, binds its controls once, and
 * supplies the search field and pager. Controls write to the shared state first and then call the
 * list's render, which draws again through drawOrderList. As the list element survives a redraw,
 * so do its listeners and the first render and choices given to them.
 */
import { draw, html, type Markup, nodesOf, raw } from '../../shared/page/html';
import { patchElement } from '../../shared/page/patch';
import { toast } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { noteOwner } from '../../shell/late-replies';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { dropListReads, type PageMeta } from './list-reads';

interface OrderListPage {
  /** Tells the two lists apart: what one was told isn't meant for the other. */
  name: string;
  content: Markup;
  render: () => Promise<unknown>;
  /** How long the search waits for the next key. */
  searchAfterMs: number;
  /** Fields that narrow the list, by their name: each keeps what was chosen. */
  choices?: Record<string, (value: string) => void>;
}

/** Draws a list of orders. One that is there already keeps its place, and the field that somebody types in. */
export function drawOrderList(page: OrderListPage): void {
  const host = $('#main-content')!;
  const shown = host.querySelector(`#${page.name}`);
  const markup = html`<div class="order-list" id="${page.name}">${raw(page.content)}</div>`;
  // Patching keeps the element and its listeners. Binding again here would make one click load the
  // list several times.
  if (shown) patchElement(shown, nodesOf(markup).firstElementChild!);
  else {
    draw(host, markup);
    bindList(host.querySelector<HTMLElement>(`#${page.name}`)!, page);
  }
}

function bindList(list: HTMLElement, { render, searchAfterMs, choices = {} }: OrderListPage): void {
  // render takes no page number, so it has to be in the state before the call.
  const redraw = (number: number) => {
    state.backofficeOrderPage = number;
    render().catch(failure => toast((failure as Error).message, 'error'));
  };
  list.addEventListener('click', ({ target }) => {
    const button = (target as Element).closest<HTMLElement>('[data-order-page], [data-order-filter]');
    if (button?.dataset['orderFilter']) state.backofficeOrderFilter = button.dataset['orderFilter'];
    // A filter button without a page number starts at page 1.
    if (button) redraw(Number(button.dataset['orderPage'] ?? 1));
  });
  list.addEventListener('change', ({ target }) => {
    const { name, value } = target as HTMLInputElement;
    // The search field has no name, so its change event stops here and is left to the input
    // listener.
    if (!choices[name]) return;
    choices[name](value);
    redraw(1);
  });
  let waiting: ReturnType<typeof setTimeout> | undefined;
  list.addEventListener('input', ({ target }) => {
    const field = target as HTMLInputElement;
    if (field.type !== 'search') return;
    // Kept at once, not after the wait, so a redraw in between still shows what was typed.
    state.backofficeOrderSearch = field.value;
    dropListReads();
    clearTimeout(waiting);
    const sameOwner = noteOwner();
    // Each key restarts the wait: with 250 ms, keys at 0, 100 and 200 ms cause one redraw at 450
    // ms. By then the list, route and owner may have changed, so all three are checked.
    waiting = setTimeout(() => {
      if (list.isConnected && state.route === 'orders' && sameOwner()) redraw(1);
    }, searchAfterMs);
  });
}

export function searchField(placeholder: string): Markup {
  return html`<label class="field search"><input type="search" aria-label="${tr(placeholder)}" placeholder="${tr(placeholder)}" value="${state.backofficeOrderSearch}" autocomplete="off" data-no-translate></label>`;
}

export function listPager({ page, page_count }: PageMeta): Markup {
  // A button is off when its target lies outside the pages: on page 1 of 3, the previous one
  // points to 0 and is disabled, the next one to 2.
  const button = (label: string, to: number) =>
    html`<button type="button" class="button" data-order-page="${to}"${(to < 1 || to > page_count) && ' disabled'}>${tr(label)}</button>`;
  return html`<nav class="pager" aria-label="${tr('Pages')}"><span></span>${raw(button('Previous page', page - 1))}<span>${page} / ${page_count}</span>${raw(button('Next page', page + 1))}</nav>`;
}
