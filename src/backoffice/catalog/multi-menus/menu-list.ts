/*
 * Draws the table of an outlet's menus and hands clicks to the caller's open function, with null
 * for a new menu and the id for an existing one. The rows are narrowed to menus for the table, but
 * the full list stays at hand because a menu's base is looked up in it. Rights decide which
 * buttons are drawn or enabled. Nothing is kept between calls, so a change shows after drawing
 * again with new rows.
 */
import { Pencil, Plus } from 'lucide';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import { isMenu, menuAllows, menuBase, menuConfig, visibleSalesTypes } from '../../../shared/prices/multi-menu';
import type { SalesType } from '../../../shared/records';
import { type Column, tableMarkup } from '../../../shared/screen/data-table';
import type { Services } from '../../../shared/screen/services';
import { givenName } from '../../../shared/texts/given-names';
import { formatTime } from '../../../shared/time/wall-clock';
import type { MenuProduct } from './menu-products';
import { channelLabel, menuTexts } from './menu-texts';

export interface MenuList extends Pick<Services, 'can' | 'tr'> {
  host: Element;
  /** All sales types of the outlet. */
  rows: SalesType[];
  /**
   * Each menu's count is measured against this list, and its length is the total shown after the
   * slash.
   */
  products: readonly MenuProduct[];
  /** Null for a new menu. */
  open: (id: number | null) => unknown;
  language?: string;
  dateTime?: (time: number) => string;
}

/**
 * Missing values count as active, so a new, empty row is on. One sign of being off is enough:
 * active 1 with status "inactive" is still off.
 */
export function isActive({ active, status }: Partial<Pick<SalesType, 'active' | 'status'>>): boolean {
  return active !== 0 && active !== false && status !== 'inactive';
}

/** The outlet's menus, each with its hours and how much of the catalog it sells. */
export function drawMenuList(list: MenuList): void {
  const { host, rows, can, tr, open, language = 'en' } = list;
  const text = menuTexts(tr, language);
  const menus = visibleSalesTypes(rows).filter(isMenu);
  // Without this right the names stay visible as disabled buttons, and the column of actions gives
  // no pencil.
  const mayEdit = can('features', 'update');
  draw(
    host,
    html`<header class="page-head">
      <div><p class="eyebrow">${tr('Library')}</p><h1>${tr('Multi-Menus')}</h1></div>
      <div class="page-actions" role="toolbar" aria-label="${tr('Multi-Menus')}">
        ${raw(can('features', 'create') && html`<button type="button" class="button primary" data-menu-new>${raw(icon(Plus))}${text('Add')}</button>`)}
      </div>
    </header>
    <section class="card list-card">
      ${raw(
        tableMarkup(menus, {
          tr,
          columns: columnsOf(list, text, mayEdit),
          id: ({ id }) => id,
          empty: html`<p class="empty">${text('No multi-menus yet.')}</p>`,
          actionsTitle: text('Edit'),
          actions: ({ id, name }) =>
            mayEdit
              ? html`<button type="button" data-menu="${id}" aria-label="${text('Edit')} ${name}">${raw(icon(Pencil))}</button>`
              : null,
        }),
      )}
    </section>`,
  );
  // Listeners come after drawing because the buttons do not exist before it. The button for a new
  // menu is missing without the right to create, hence the optional call.
  host.querySelector('[data-menu-new]')?.addEventListener('click', () => open(null));
  // The name and the pencil both carry data-menu, so one loop serves both. The attribute is text,
  // while open takes a number.
  for (const button of host.querySelectorAll<HTMLElement>('[data-menu]'))
    button.addEventListener('click', () => open(Number(button.dataset['menu'])));
}

function columnsOf(
  { rows, products, tr, dateTime = formatTime }: MenuList,
  text: (english: string) => string,
  mayEdit: boolean,
): Column<SalesType>[] {
  // Shortens the columns whose cell is plain text; those with markup or extra settings are written
  // out below.
  const words = (title: string, cell: (menu: SalesType) => string): Column<SalesType> => ({
    title: text(title),
    cell: menu => html`${cell(menu)}`,
  });
  return [
    {
      title: text('Name'),
      cell: ({ id, name }) =>
        html`<button type="button" class="link-button" data-menu="${id}"${!mayEdit && ' disabled'}><strong>${name}</strong></button>`,
      isName: true,
    },
    words('Sales Type', menu => tr(channelLabel(menuBase(menu, rows) ?? { channel: menu.channel }))),
    {
      title: text('Sales Type Name'),
      cell(menu) {
        // A menu goes off with the sales type that it hangs under.
        const base = menuBase(menu, rows);
        // A menu whose base is not found gets no badge, and its own name stands in for the base's.
        const isOff = !!base && !isActive(base);
        return html`${raw(givenName(base?.name ?? menu.name))}${raw(isOff && html` <span class="badge inactive">${text('Inactive')}</span>`)}`;
      },
    },
    words('Time', menu => {
      // Missing and empty times both read as the whole day, with the same defaults as the form's
      // fields.
      const { start_time, end_time } = menuConfig(menu) ?? {};
      return `${start_time || '00:00'}–${end_time || '23:59'}`;
    }),
    words('Modification Time', ({ update_time }) => (update_time ? dateTime(update_time) : '—')),
    { title: text('Status'), cell: menu => statusBadge(isActive(menu), text) },
    {
      title: text('Item'),
      cell: menu => html`${countIn(menu, products)} / ${products.length}`,
      figure: true,
    },
  ];
}

function statusBadge(active: boolean, text: (english: string) => string): Markup {
  return html`<span class="badge ${active ? 'active' : 'inactive'}">${text(active ? 'Active' : 'Inactive')}</span>`;
}

/**
 * Kind and id go together, since an item and a combo may share a number.
 */
function countIn(menu: SalesType, products: readonly MenuProduct[]): number {
  return products.filter(({ kind, id }) => menuAllows(menu, kind, id)).length;
}
