/*
 * Shows the outlet's sales types as a list and prepares the fee data that the list, the editor and
 * other fee screens share. A fee that no sales type has is charged at all of them, and much of the
 * code serves to make that visible before someone changes or deletes a type. Data is loaded first,
 * platform fees are separated from the ordinary ones, and the page is then drawn with its buttons
 * leading to the editor or to a deletion.
 */
import { idr } from '../../shared/money/rupiah';
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { typesWithFee } from '../../shared/prices/charges/charge-fees';
import { isMenu } from '../../shared/prices/multi-menu';
import type { Fee, SalesType } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { ask } from '../../shared/screen/layer';
import { listScreen } from '../../shared/screen/list-screen';
import { givenName } from '../../shared/texts/given-names';
import { toast } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { notePage } from '../../shell/late-replies';
import { can } from '../../shell/permissions';
import { api } from '../../shell/request/request';
import { resource } from '../../shell/request/request-cache';
import { save } from '../../shell/request/save';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { number } from '../../shell/texts/money-text';
import { framework } from '../../subsystems';
import { openSalesTypeEditor } from './sales-type-editor';

/** Never from a cache. */
export async function readSalesTypes(): Promise<SalesType[]> {
  return (await api<ReplyTo<'GET /api/sales-types'>>(`/api/sales-types?store_id=${state.storeId}`)).data;
}

/** The outlet's sales types, and the fees that can be attached to them. */
export async function salesTypeData(): Promise<{ types: SalesType[]; fees: Fee[] }> {
  // The second argument, true, is the same one that outletFees passes on as its force.
  const [data, fees] = await Promise.all([readSalesTypes(), resource('fees', true)]);
  // Deleted types go before anything is derived, so a fee that only they had counts as having no
  // type.
  const types = data.filter(({ delete_time }) => !delete_time);
  return { types, fees: extraFees(fees, types) };
}

/** Those that can be attached to sales types. */
function extraFees(fees: readonly Fee[], types: readonly SalesType[]): Fee[] {
  // Disabled fees are left out here, which is why the editor has to carry over those that are
  // still attached.
  return withoutPlatformFees(fees, types).filter(({ fee_type, enabled }) => enabled && fee_type !== 'tax');
}

/** The outlet's fees as its lists show them; `ofTypes` are charged with no bill but those of the sales types that name them. */
export async function outletFees(force: boolean): Promise<(Fee & { id: number; ofTypes: boolean })[]> {
  // Without the orders permission no types are requested. The list is then empty, so no fee is
  // marked ofTypes and none is taken out as a platform's.
  const [fees, data] = await Promise.all([resource('fees', force), can('orders') ? readSalesTypes() : []]);
  const types = data.filter(({ delete_time }) => !delete_time);
  // A tax is never marked, even if a sales type should name it.
  const isOfTypes = (fee: Fee) => fee.fee_type !== 'tax' && typesWithFee(types, fee).length > 0;
  return withoutPlatformFees(fees, types).map(fee => ({ ...fee, ofTypes: isOfTypes(fee) }));
}

/** What a sales type's platform costs is set up with that type, and is no fee of its own. */
function withoutPlatformFees<Row extends Fee>(fees: readonly Row[], types: readonly SalesType[]): Row[] {
  // A type without a platform fee adds NaN to the set, which no numeric id matches.
  const ofPlatforms = new Set(types.map(({ data }) => Number(data?.platform_fee_id)));
  return fees.filter(({ id }) => !ofPlatforms.has(Number(id)));
}

/** Names the fees that no sales type has: those are charged at all of them. */
function chargedAtAll(words: string, fees: readonly Fee[], types: readonly SalesType[]): string {
  const names = fees.filter(fee => !typesWithFee(types, fee).length).map(({ name }) => name);
  return names.length ? `${tr(words)}: ${names.join(', ')}` : '';
}

/** What every bill costs more once this sales type is deleted: the fees that only that one has. */
export function feesLeftBy(id: number, types: readonly SalesType[], fees: readonly Fee[]): string {
  const others = types.filter(type => Number(type.id) !== id);
  // Fees that no type has are removed first, as they are charged everywhere already and the
  // deletion changes nothing for them. Say fee A is on type 1, B on types 1 and 2, and C on none.
  // Deleting type 1 leaves A and B to look at, and of these only A is missing from type 2, so only
  // A is named.
  const limited = extraFees(fees, types).filter(fee => typesWithFee(types, fee).length);
  return chargedAtAll('Then charged at all sales types', limited, others);
}

/** A percentage or an amount, as its fee has it. */
export function feeValue({ calculation, value }: Pick<Fee, 'calculation' | 'value'>): string {
  return calculation === 'percentage' ? `${number(value)}%` : idr(value);
}

/** How guests are served here, and what that costs them. */
export async function renderSalesTypes(): Promise<void> {
  // Taken before the request, so that a reply arriving after the user has left the page draws
  // nothing.
  const isHere = notePage();
  const { types, fees } = await salesTypeData();
  if (!isHere()) return;
  const add = html`<button type="button" class="button primary with-sign" data-add-sales-type>${raw(framework.signed('＋', tr('Add sales type')))}</button>`;
  // Worked out from all types, multi-menus included, although the table below leaves those out: a
  // fee that only a menu has is not charged everywhere.
  const spread = chargedAtAll('Charged at all sales types', fees, types);
  const host = $('#main-content')!;
  draw(
    host,
    html`${raw(framework.classicHead('sales-types', can('features', 'create') ? add : undefined))}
      <aside class="note with-link"><span><strong>${tr('Multi-Menus')}</strong> ${tr('Keep Dine In, Takeaway and Delivery as base sales types. Configure GrabFood, GoFood, ShopeeFood and custom price menus under Library → Multi-Menus.')}</span><a class="button" href="#classic/multi-menus">${tr('Open Multi-Menus')}</a></aside>
      <section data-records></section>
      ${raw(spread && html`<p class="quiet" data-no-translate>${spread}</p>`)}`,
  );
  $('[data-add-sales-type]', host)?.addEventListener('click', () => void open());
  listScreen<SalesType>({
    tr,
    host: $('[data-records]', host)!,
    inCard: true,
    title: tr('Sales type menu'),
    searchLabel: tr('Search name, platform or type'),
    searchText: ({ name, platform, category }) =>
      [name, framework.salesPlatformLabel(platform), framework.salesTypeCategoryLabel(category)].join(' '),
    count: (_shown, all) => `${number(all)} ${tr('record(s)')}`,
    table: {
      tr,
      id: ({ id }) => id,
      empty: framework.empty(
        tr('No sales types yet'),
        tr('Add GrabFood, another platform, or a direct-sale type to get started.'),
      ),
      columns: [
        {
          title: tr('Name'),
          cell: ({ name, platform }) =>
            html`<strong>${raw(givenName(name))}</strong><small>${tr(framework.salesPlatformLabel(platform))}</small>`,
        },
        {
          title: tr('Type'),
          // A row without a category shows its channel.
          cell: ({ category, channel }) => html`${tr(framework.salesTypeCategoryLabel(category ?? channel))}`,
        },
        { title: tr('Extra fee'), cell: feeChips },
        { title: tr('Wipe off / rounding'), cell: roundingText },
        { title: tr('Status'), cell: ({ active }) => framework.statusBadge(active ? 'active' : 'inactive') },
      ],
      actions: ({
        id,
      }) => html`${raw(can('features', 'update') && html`<button type="button" data-edit-type="${id}">${tr('Edit')}</button>`)}
        ${raw(can('features', 'delete') && html`<button type="button" class="danger" data-delete-type="${id}">${tr('Delete')}</button>`)}`,
    },
  }).show(types.filter(type => !isMenu(type)));
  // One listener on the section covers the buttons of all rows, so rows that are drawn anew need
  // none of their own.
  $('[data-records]', host)!.addEventListener('click', ({ target }) => {
    // A click beside the buttons finds no element, and the empty object then leaves both ids
    // undefined.
    const { editType, deleteType } = (target as Element).closest<HTMLElement>('.row-actions button')?.dataset ?? {};
    if (editType) void open(Number(editType));
    // The warning is built from the types and fees loaded with this page, not from a new request.
    if (deleteType) void deleteSalesType(Number(deleteType), feesLeftBy(Number(deleteType), types, fees));
  });
}

function feeChips({ fees = [] }: SalesType): Markup {
  if (!fees.length) return html`<span class="quiet">${tr('No extra fee')}</span>`;
  // Disabled fees keep their chip and are marked, since they are still attached.
  const chips = fees.map(
    fee =>
      html`<span class="chip"><span><span data-no-translate>${fee.name}</span> · ${feeValue(fee)}${!fee.enabled && ` · ${tr('Disabled')}`}</span></span>`,
  );
  return html`<span class="chips">${raw(chips)}</span>`;
}

function roundingText({ rounding_enabled, rounding_rule }: SalesType): Markup {
  if (!rounding_enabled) return html`<span class="quiet">${tr('Off')}</span>`;
  // A rule without a unit is shown with a step of 1.
  return html`${tr(globalThis.NalvoSalesTypeRounding!.label(rounding_rule))} · ${stepText(rounding_rule?.unit ?? 1)}`;
}

/** Amounts have no decimals here, but two of the steps are below one rupiah. */
function stepText(step: number): string {
  // A step of 0.5 reads "Rp0,5", with a decimal comma.
  return step < 1 ? `Rp${String(step).replace('.', ',')}` : idr(step);
}

async function open(id?: number): Promise<void> {
  // Failures on the way to the dialog, such as a sales type that is no longer found, end as a
  // notice, so callers can ignore the promise.
  await openSalesTypeEditor(id).catch((failure: Error) => toast(failure.message, 'error'));
}

async function deleteSalesType(id: number, feesLeft: string): Promise<void> {
  const title = tr('Delete this unused sales type and its platform fee?');
  // feesLeft is empty when no fee would spread; dropping it avoids a text that begins with a stray
  // full stop.
  const text = [feesLeft, tr('Sales types with order history can only be turned off.')].filter(Boolean).join('. ');
  if (!(await ask({ host: $('#modal-root')!, tr, title, text, yes: tr('Delete'), danger: true }))) return;
  try {
    await save(`/api/sales-types/${id}`, { method: 'DELETE', done: tr('Sales type deleted.') });
    // Reached only when the deletion went through. If save throws, the list stays as it is and the
    // message is shown.
    await framework.renderClassic();
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}
