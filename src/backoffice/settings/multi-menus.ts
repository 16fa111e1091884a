/*
 * Lists the menus that have prices and hours of their own and opens the editor for them. Sales
 * types and products are read together and handed to a globally registered editor, which draws the
 * page and calls back to open, save or delete a menu. Types are trimmed on reading to the fields
 * that are sent back, both for the page and for the saver's own list. After a save or a deletion
 * the current page is routed again, so the list is built from fresh data.
 */
import { draw, html, raw } from '../../shared/page/html';
import { menuConfig } from '../../shared/prices/multi-menu';
import type { Combo, Item, MultiMenu, MultiMenuItem, Option, SalesType, Variant } from '../../shared/records';
import type { ReplyTo, SentTo } from '../../shared/requests/service';
import { rowById, rowsByItem } from '../../shared/row-by-id';
import { ask } from '../../shared/screen/layer';
import { currentTimeZone } from '../../shell/current-outlet';
import { noteDialog } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { notePage } from '../../shell/late-replies';
import { route } from '../../shell/navigation/router';
import { can } from '../../shell/permissions';
import { api } from '../../shell/request/request';
import { resource } from '../../shell/request/request-cache';
import { formSaver, save } from '../../shell/request/save';
import { services } from '../../shell/services';
import { state } from '../../shell/state';
import { language, tr } from '../../shell/texts/language';
import type { MenuBody } from '../catalog/multi-menus/menu-editor';
import type { MenuProduct } from '../catalog/multi-menus/menu-products';
import { openSalesTypeEditor } from './sales-type-editor';
import { feesLeftBy } from './sales-types';

/** The menus with prices and hours of their own. */
export async function renderMultiMenus(): Promise<void> {
  const host = $('#main-content')!;
  // Both rights are needed; without either, no request is sent and the page says whom to ask.
  if (!can('features') || !can('orders')) {
    const text = html`<strong>${tr('Multi-menu access required')}</strong><p>${tr('Ask an administrator for access.')}</p>`;
    draw(host, html`<section class="card empty">${raw(text)}</section>`);
    return;
  }
  const isHere = notePage();
  // One failed read fails them all, so the page is never drawn from a partial catalogue. Fees are
  // read only by those who may see them; others get an empty list.
  const [types, fees, items, combos, categories, options, variants] = await Promise.all([
    readTypes(),
    can('fees') ? resource('fees', true) : [],
    resource('items', true),
    resource('combos', true),
    resource('categories', true),
    resource('options', true),
    resource('variants', true),
  ]);
  const menus = globalThis.NalvoMultiMenuEditor;
  if (!menus || !isHere()) return;
  const products = menuProducts(items, combos, options, variants);
  const page = { ...services, language: language(), products };
  menus.mount({
    ...page,
    host,
    rows: types,
    open(id) {
      // A null id stands for a new menu and gives an empty row. An id that isn't in the list opens
      // nothing.
      const row: Partial<SalesType> | undefined = id === null ? {} : rowById(types, id);
      if (!row) return;
      menus.editor({
        ...page,
        row,
        types,
        categories,
        timezone: currentTimeZone(),
        // A new row has no id, so the saver gets no stored menu to start from.
        saver: (form, read) => menuSaver(form, read, row.id ? (row as SalesType) : undefined, types),
        remove: menu => removeMenu(menu, feesLeftBy(menu, types, fees)),
        openFees: menu => tellFailure(openSalesTypeEditor(menu)),
      });
    },
  });
}

/** The outlet's items with what they are sold in, then its combos. */
function menuProducts(
  items: readonly Item[],
  combos: readonly Combo[],
  options: readonly Option[],
  variants: readonly Variant[],
): MenuProduct[] {
  // Rows are grouped by item once, instead of being searched again for each item. The ids are
  // turned into numbers for the lookup, and an item without options or variants gets empty lists.
  const [optionsOf, variantsOf] = [rowsByItem(options), rowsByItem(variants)];
  return [
    ...items.map(
      (item): MenuProduct => ({
        ...item,
        kind: 'item',
        options: optionsOf.get(Number(item.id)) ?? [],
        variants: variantsOf.get(Number(item.id)) ?? [],
      }),
    ),
    ...combos.map((combo): MenuProduct => ({ ...combo, kind: 'combo' })),
  ];
}

function menuSaver(
  form: HTMLFormElement,
  read: () => MenuBody,
  stored: SalesType | undefined,
  known: readonly SalesType[],
): () => Promise<void> {
  // Within this function save means the form's saver, not the imported request helper of the same
  // name.
  const save = formSaver<SalesType, SentTo<'POST /api/sales-types'>>(form, {
    stored,
    known,
    url: '/api/sales-types',
    list: readTypes,
    // The outlet is added last and looked up whenever the form is read, so it overrides one that
    // the editor's body might contain.
    read: () => ({ ...read(), store_id: state.storeId }),
    wordsOf: row => ({ ...row, multi_menu: menuConfig(row) }),
    groups: ['multi_menu'],
    // Of a menu's products, and of what each is sold in.
    nameOf: row => productName(row as MultiMenuItem),
    together: [
      ['start_time', 'end_time'],
      ['category', 'parent_sales_type_id'],
    ],
    done: tr('Multi-menu saved.'),
  });
  return async () => {
    // If saving fails, this throws and the page isn't routed again.
    await save();
    // The dialog closes itself; another one may have been opened meanwhile.
    void route(true);
  };
}

/**
 * Items and combos are numbered separately, so the kind belongs to the key: 'item:3' and 'combo:3'
 * are two products. Number makes the id '3' and the id 3 the same key.
 */
const productName = ({ kind, id }: Pick<MultiMenuItem, 'kind' | 'id'>) => `${kind}:${Number(id)}`;

async function readTypes(): Promise<SalesType[]> {
  const { data } = await api<ReplyTo<'GET /api/sales-types'>>(`/api/sales-types?store_id=${state.storeId}`);
  return data.map(row => {
    const menu = menuConfig(row);
    // Plain sales types pass unchanged; they are needed as possible parents of a menu.
    return menu ? { ...row, multi_menu: asSent(menu) } : row;
  });
}

/** The service may tell more of a menu than it takes back. */
function asSent(menu: MultiMenu): MultiMenu {
  // Fields are picked by name, here and for the products and choices below. A new field of a menu
  // must be added to these lists, or it is lost before the editor sees it.
  const { parent_sales_type_id, general_adjustment_percent, member_adjustment_percent } = menu;
  const { weekdays, start_time, end_time, all_items } = menu;
  // A menu without a product list keeps it undefined, which stays distinct from an empty one. The
  // same goes for a product's choices.
  const items = menu.items?.map(({ kind, id, general_price, member_price, all_choices, choices }) => {
    const sold = choices?.map(({ kind, id, general_price, member_price }) => ({
      kind,
      id,
      general_price,
      member_price,
    }));
    return { kind, id, general_price, member_price, all_choices, choices: sold };
  });
  const prices = { parent_sales_type_id, general_adjustment_percent, member_adjustment_percent };
  return { ...prices, weekdays, start_time, end_time, all_items, items };
}

async function removeMenu(id: number, text: string): Promise<void> {
  const title = tr('Delete this unused multi-menu? Menus with order history can only be turned off.');
  const question = { title, text, yes: tr('Delete'), danger: true, overForm: true };
  // Anything but a yes ends here, with nothing sent.
  if (!(await ask({ host: $('#modal-root')!, tr, ...question }))) return;
  // Noted after the question has closed and before the request starts, so it stands for the menu's
  // own dialog. Noted after the reply, it could stand for a dialog opened meanwhile, which would
  // then be closed.
  const isOpen = noteDialog();
  await tellFailure(
    save(`/api/sales-types/${id}`, { method: 'DELETE', done: tr('Record deleted.') }).then(() => {
      // Runs only after a successful deletion; a refused one leaves the dialog open and shows the
      // reason as a toast.
      if (isOpen()) services.closeModal();
      void route(true);
    }),
  );
}

/**
 * The returned promise resolves even when the work fails, so callers can't tell success from
 * failure by it. What depends on success has to be chained to the work itself, as removeMenu does.
 */
function tellFailure(work: Promise<unknown>): Promise<unknown> {
  return work.catch(failure => toast(tr((failure as Error).message), 'error'));
}
