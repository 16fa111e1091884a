/*
 * Builds the placeholder markup that stands in for a register view while it loads. The view's name
 * picks one of three shapes, and the shape decides what the body gets below its toolbar: cards,
 * rows or both. The side panel is the same for each shape. No state is read or kept, so the result
 * depends on the name alone.
 */
import { html, type Markup, raw } from '../../../shared/page/html';

const SHAPES: Record<string, 'menu' | 'orders'> = {
  sale: 'menu',
  catalog: 'menu',
  tables: 'menu',
  orders: 'orders',
  messages: 'orders',
  reservations: 'orders',
};

/** The outline of a register view: a menu, a list of orders, or a page of figures. */
export function markup(view = 'catalog'): Markup {
  // A view that isn't listed, such as settings, becomes a page with three cards above five rows; a
  // menu has six cards alone, orders five rows alone.
  const shape = SHAPES[view] ?? 'page';
  return html`<div class="pos-loading-layout ${shape}" aria-hidden="true">
    <div class="pos-loading-panel">
      ${raw([block('line heading'), block('field'), ...times(5, row), block('field')])}
    </div>
    <div class="pos-loading-body">
      <div class="pos-loading-toolbar">${raw([block('line heading'), block('field')])}</div>
      ${raw(shape === 'menu' && html`<div class="pos-loading-grid ${view === 'tables' && 'tables'}">${raw(times(6, card))}</div>`)}
      ${raw(shape === 'page' && html`<div class="pos-loading-summary">${raw(times(3, card))}</div>`)}
      ${raw(shape !== 'menu' && html`<div class="pos-loading-list">${raw(times(5, row))}</div>`)}
    </div>
  </div>`;
}

function row(): Markup {
  return html`<div class="pos-loading-row">${raw([block('avatar'), block('line'), block('line short')])}</div>`;
}

function card(): Markup {
  return html`<div class="pos-loading-card">${raw([block('image'), block('line'), block('line short')])}</div>`;
}

function block(shape: string): Markup {
  return html`<span class="pos-loading-block pos-loading-${shape}"></span>`;
}

function times(count: number, part: () => Markup): Markup[] {
  return Array.from({ length: count }, part);
}
