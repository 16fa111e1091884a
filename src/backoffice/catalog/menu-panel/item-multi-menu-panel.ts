/*
 * Draws, inside an item's form, how each menu sells the item at the prices now typed, with boxes
 * for the channels and sales types it may be sold on. The boxes are drawn apart from the previews,
 * so a redraw of the previews never resets a tick. Mounting starts one load of the sales types;
 * after that, events and added or removed rows in the form ask for a redraw, which reads the form
 * and the boxes afresh. The owner takes the chosen limits through collect and ends the panel with
 * destroy.
 */
import { optionRowsIn, priceIn, rowField, textIn, variantRowsIn } from '../../../shared/catalog/item-form-rows';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { isMenu } from '../../../shared/prices/multi-menu';
import type { Channel, Item, MenuAccess, SalesType } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { amountIn, fieldIn } from '../../../shared/screen/fields';
import type { Services, Translate } from '../../../shared/screen/services';
import { type DraftItem, type MenuPreview, normalChannel, preview, schedule } from './item-menu-preview';
import { menuWords } from './item-menu-texts';

const CHANNELS: readonly (readonly [Channel, string])[] = [
  ['dine_in', 'Dine in'],
  ['pickup', 'Takeaway / Pickup'],
  ['delivery', 'Delivery'],
];
/**
 * Brand names stay the same in all languages. A platform that isn't listed is shown by its raw
 * key.
 */
const PLATFORMS: Readonly<Record<string, string>> = {
  grabfood: 'GrabFood',
  gofood: 'GoFood',
  shopeefood: 'ShopeeFood',
  gokoo: 'GoKoo',
  comecome: 'ComeCome',
};

interface PanelOptions {
  form: HTMLFormElement;
  /**
   * Without an id the item counts as new, which changes the note on menus that leave it out.
   */
  record?: Partial<Item>;
  /** Where the item may be sold, as it was saved. */
  rules?: MenuAccess;
  storeId: number;
  api: Services['api'];
  language?: string;
  tr?: Translate;
}

/**
 * Both lists are present even when empty, and an empty one sets no limit.
 */
type Availability = Required<Pick<MenuAccess, 'channels' | 'sales_type_ids'>>;

export interface MenuPanel {
  /**
   * Can be called at any time, also before the types are loaded or after loading has failed.
   */
  collect(): Availability;
  /**
   * Needed after the host is shown again, since changes made while it was hidden weren't drawn.
   */
  refresh(): void;
  destroy(): void;
}

/** Shows how the item of a form is sold on each menu, and lets people say where it may be sold. */
export function mount(host: HTMLElement, options: PanelOptions): MenuPanel {
  return new Panel(host, options);
}

class Panel implements MenuPanel {
  private readonly text: (text: string) => string;
  private readonly region: HTMLElement;
  /**
   * The ids as they were saved, which later ticks don't change. They stand in for the boxes until
   * the types are loaded, and decide which boxes start ticked.
   */
  private readonly savedIds: readonly number[];
  /** None until they are loaded. */
  private types: SalesType[] | null = null;
  private isLoading = false;
  /**
   * A redraw is already waiting in the microtask queue.
   */
  private isAsked = false;
  /**
   * Stops a load or redraw that finishes or starts after destroy.
   */
  private isGone = false;
  /**
   * Catches rows added to or removed from the form, which may fire no input event. Changes inside
   * the host are left out, because the panel's own drawing would otherwise ask for the next
   * drawing without end.
   */
  private readonly watch = new MutationObserver(changes => {
    if (changes.some(({ target }) => !this.host.contains(target))) this.refresh();
  });

  constructor(
    private readonly host: HTMLElement,
    private readonly options: PanelOptions,
  ) {
    const { form, rules = {}, language = 'en', tr = String } = options;
    this.text = menuWords(language, tr);
    this.savedIds = (rules.sales_type_ids ?? []).map(Number);
    // The boxes for channels are drawn just this once, so "takeaway" must become "pickup" here to
    // tick its box. The region can be looked up only after this.
    draw(host, this.markup((rules.channels ?? []).map(normalChannel), tr('Multi-Menus')));
    this.region = host.querySelector<HTMLElement>('[role="region"]')!;
    // The button to try again comes and goes with the region's content, so the listener sits on
    // the region itself.
    this.region.addEventListener('click', ({ target }) => {
      if ((target as Element).closest('[data-load-menus]')) void this.load();
    });
    for (const change of ['input', 'change']) form.addEventListener(change, this.refresh);
    this.watch.observe(form, { childList: true, subtree: true });
    void this.load();
  }

  private markup(channels: readonly string[], title: string): Markup {
    const { text } = this;
    const boxes = CHANNELS.map(([channel, label]) =>
      tickBox('data-channel', channel, html`${text(label)}`, channels.includes(channel)),
    );
    return html`<div class="menu-panel" data-no-translate>
      <div role="region" class="menu-previews" aria-label="${title}"></div>
      <p class="quiet">${text('Prices and schedules are managed in Library → Multi-Menus. Unsaved item prices are reflected here.')}</p>
      <details class="form-more"><summary>${text('Availability settings')}</summary>
        <p class="quiet">${text('Empty selections allow all.')}</p>
        <fieldset class="choice-field"><legend>${text('Order channels')}</legend><div>${raw(boxes)}</div></fieldset>
        <fieldset class="choice-field" hidden><legend>${text('Sales types / delivery platforms')}</legend><div data-sales-types></div></fieldset>
      </details>
    </div>`;
  }

  private async load(): Promise<void> {
    if (this.isLoading || this.isGone) return;
    this.isLoading = true;
    this.region.setAttribute('aria-busy', 'true');
    draw(this.region, html`<p class="quiet">${this.text('Loading menus…')}</p>`);
    // A failed request and a reply without a list both end as null, and so lead to the same
    // message with its button.
    const types = await this.readTypes().catch(() => null);
    this.isLoading = false;
    // The panel may have been destroyed during the wait.
    if (this.isGone) return;
    this.region.removeAttribute('aria-busy');
    if (types) this.take(types);
    else
      draw(
        this.region,
        html`<p class="note">${this.text('Menus could not be loaded. Saved availability settings are preserved.')}
          <button type="button" class="link-button" data-load-menus>${this.text('Try again')}</button></p>`,
      );
  }

  private async readTypes(): Promise<SalesType[] | null> {
    const { api, storeId } = this.options;
    const { data } = await api<ReplyTo<'GET /api/sales-types'>>(`/api/sales-types?store_id=${Number(storeId)}`);
    return Array.isArray(data) ? data : null;
  }

  private take(types: SalesType[]): void {
    // Duplicates are left out unless the item was saved with them; otherwise their tick would
    // vanish and the next save would drop the id. This must be set before the boxes are made, as
    // nameOf looks for equal names in it.
    this.types = types.filter(
      ({ id, duplicate_of_sales_type_id: original }) => !original || this.savedIds.includes(Number(id)),
    );
    const host = this.host.querySelector('[data-sales-types]')!;
    const boxes = this.types.map(type =>
      tickBox('data-sales-type', type.id, this.nameOf(type), this.savedIds.includes(Number(type.id))),
    );
    // A sales type that is gone still keeps the item from all others.
    const known = new Set(types.map(({ id }) => Number(id)));
    // With 99 and 1 saved and only 1 and 2 loaded, 99 gets a ticked box of its own. So it stays in
    // what is collected until somebody unticks it.
    const lost = this.savedIds
      .filter(id => !known.has(id))
      .map(id => tickBox('data-sales-type', id, html`${this.text('Assigned sales menu #')}${id}`, true));
    draw(host, html`${raw([...boxes, ...lost])}`);
    (host.parentElement as HTMLElement).hidden = !boxes.length && !lost.length;
    // Comes after the boxes are in the page: drawing calls collect, which now reads the boxes and
    // no longer the saved ids.
    this.draw();
  }

  /** Two of the same name are told apart by their ids. */
  private nameOf({ id, name }: SalesType): Markup {
    const plain = (each: string) => each.trim().toLowerCase();
    const isShared = this.types!.filter(type => plain(type.name) === plain(name)).length > 1;
    return html`${name}${raw(isShared && html` <small>#${id}</small>`)}`;
  }

  private draw(): void {
    if (!this.types || this.isGone) return;
    const { record = {}, form } = this.options;
    const { item, options, variants } = itemIn(form, record);
    // The limits come from the boxes as ticked now, not from the saved rules, so the notes follow
    // a tick before it is saved.
    const rules = this.collect();
    const blocks = this.types
      .filter(isMenu)
      .map(menu => this.block(menu, preview(item, menu, this.types!, rules, options, variants)));
    const none = html`<p class="quiet">${this.text('No multi-menus configured for this outlet.')}</p>`;
    draw(this.region, blocks.length ? html`${raw(blocks)}` : none);
  }

  private block(menu: SalesType, shown: MenuPreview): Markup {
    const { text } = this;
    const channel = CHANNELS.find(([each]) => each === menu.channel)?.[1] ?? 'Delivery';
    const platform = menu.platform ? (PLATFORMS[menu.platform] ?? menu.platform) : text('Custom menu');
    const notes = this.notesOn(shown);
    const columns = ['Size / Variant', 'General price', 'Member price'].map(text);
    const lines = shown.rows.map(({ name, active, general, member }) => {
      const title = `${name || text('Default price')}${active ? '' : ` · ${text('Not for sale')}`}`;
      const cells = [title, String(general), String(member)].map(
        (value, index) =>
          html`<input readonly tabindex="-1" aria-label="${columns[index]}" title="${value}" value="${value}">`,
      );
      return html`<div class="menu-line${!active && ' off'}">${raw(cells)}</div>`;
    });
    return html`<section class="menu-preview">
      <header><strong>${raw(this.nameOf(menu))}</strong><span>${shown.parent?.name ?? text(channel)}</span><span class="badge">${platform}</span></header>
      <p class="quiet">${text('Time')}: (${schedule(shown.config, text)})</p>
      ${raw(notes && html`<p class="menu-notes">${notes}</p>`)}
      <div class="menu-line heads" aria-hidden="true">${raw(columns.map(column => html`<span>${column}</span>`))}</div>
      ${raw(lines)}
    </section>`;
  }

  private notesOn({ parentUnavailable, active, included, restricted }: MenuPreview): string {
    const missing = this.options.record?.id
      ? 'Not included in this menu'
      : 'Save the item before assigning it to a selected-items menu.';
    // An unavailable base makes the menu inactive as well, so just the base is named then. The
    // other two notes can stand beside it.
    const notes = [
      parentUnavailable ? 'Base sales type unavailable' : !active && 'Inactive',
      !included && missing,
      restricted && 'Restricted by availability settings',
    ];
    return notes.flatMap(note => (note ? this.text(note) : [])).join(' · ');
  }

  collect(): Availability {
    const ticked = (name: string) =>
      [...this.host.querySelectorAll<HTMLInputElement>(`[${name}]:checked`)].map(box => box.value);
    // Ticked ids come in the order of the boxes. Until the types are loaded there are no such
    // boxes, and reading them would give an empty list, which allows all; a copy of the saved ids
    // is given instead.
    return {
      channels: ticked('data-channel') as Channel[],
      sales_type_ids: this.types ? ticked('data-sales-type').map(Number) : [...this.savedIds],
    };
  }

  /** Many changes at once are drawn once, and none while nobody sees them. */
  readonly refresh = (): void => {
    if (this.isGone || this.isAsked || this.host.hidden) return;
    this.isAsked = true;
    queueMicrotask(() => {
      // Cleared before drawing, so that a drawing that throws doesn't block later ones.
      this.isAsked = false;
      this.draw();
    });
  };

  destroy(): void {
    // The listener on the region stays, but load returns at once from here on.
    this.isGone = true;
    this.watch.disconnect();
    for (const change of ['input', 'change']) this.options.form.removeEventListener(change, this.refresh);
  }
}

function tickBox(mark: string, value: string | number, label: Markup, isTicked: boolean): Markup {
  // The mark is both the attribute that collect searches for and the sign of the kind of box.
  // Sales types also show their id on hover.
  const title = mark === 'data-sales-type' && html` title="#${value}"`;
  return html`<label class="choice with-box"${raw(title)}><input type="checkbox" ${mark} value="${value}"${isTicked && ' checked'}><span>${raw(label)}</span></label>`;
}

/** The item as it stands in its form, saved or not. */
function itemIn(form: HTMLFormElement, record: Partial<Item>) {
  // The effective prices of the saved record are taken out, so they can't stand beside the prices
  // that are typed now.
  const { effective_sell_price: _general, effective_member_price: _member, ...stored } = record;
  // Some forms have no such box; the value of the record then stays.
  const box = fieldIn(form, 'is_non_discounted');
  const item: DraftItem = {
    ...stored,
    sell_price: usable(Number(amountIn(fieldIn(form, 'sell_price')))) ?? 0,
    member_price: memberPriceIn(form),
    ...(box && { is_non_discounted: box.checked }),
  };
  const priced = (row: HTMLElement, kind: 'option' | 'variant') => ({
    id: Number(row.dataset[`${kind}Id`]) || null,
    name: textIn(row, `catalog-${kind}-name`),
    general_price: usable(priceIn(row, `catalog-${kind}-general`)),
    member_price: usable(priceIn(row, `catalog-${kind}-member`)),
    is_for_sale: rowField(row, `catalog-${kind}-sale`)?.checked ?? true,
  });
  const named = ({ name }: { name: string }) => !!name;
  const options = optionRowsIn(form).map(row => priced(row, 'option'));
  // Rows without a name are left out. An option without a usable price counts as 0, while a
  // variant keeps null, which means that it sets no price of its own.
  return {
    item,
    options: options.filter(named).map(option => ({ ...option, general_price: option.general_price ?? 0 })),
    variants: variantRowsIn(form)
      .map(row => priced(row, 'variant'))
      .filter(named),
  };
}

function memberPriceIn(form: HTMLFormElement): number | null {
  const field = fieldIn(form, 'member_price');
  const typed = field ? amountIn(field) : '';
  // A missing or empty field gives null, and the general price then counts for members.
  return typed ? usable(Number(typed)) : null;
}

/** Nothing, while somebody is still typing it. */
function usable(price: number | null): number | null {
  // Both NaN and null fail this check and come out as null.
  return Number.isFinite(price) ? price : null;
}
