/*
 * Decides whether an item or a combo can be sold on the current ticket, and words what its card
 * says about that. An item passes a row of checks, from stock over menu access to sale times, and
 * the first one that fails gives the status and the label. A combo puts its components through the
 * same item checks, then looks at their variants. Choices and ticket access can be passed in, so
 * that a whole menu is judged by one reading of them; the outlet's stock setting comes from shared
 * state.
 */
import { isFixed, missingChoice } from '../../../shared/catalog/combo-groups';
import { enabledSchedules } from '../../../shared/catalog/sale-schedule';
import { choicesOf, type DishChoices, hasRunOut, isDishGone, type SaleTerms } from '../../../shared/catalog/sizes';
import type { Combo, ComboItem, Epoch, Item, Option, SalesType, Variant } from '../../../shared/records';
import { state } from '../../../shell/state';
import { tr, trAbout } from '../../../shell/texts/language';
import { storeDateTime } from '../../../shell/texts/store-time';
import { offline } from '../../../subsystems';
import { type CatalogIndex, type GridData, posCatalogIndex } from '../catalog-index';
import { isOff, type TicketAccess, ticketAccess } from '../ticket-access';
import {
  type AccessOptions,
  comboMenuAccessAllowed,
  componentItem,
  menuAccessAllowedForCurrentTicket,
} from './menu-access';
import { isScheduleOpen } from './sale-schedule';

/** Whether the register may sell a product now, and what its card says about that. */
export interface SaleAvailability {
  available: boolean;
  status: SaleStatus;
  /** Empty when there is nothing to say. */
  label: string;
}

/** The options and variants of items, by their ids. */
type Choices = Pick<CatalogIndex, 'options' | 'variants'>;

type SaleStatus =
  'available' | 'sold_out' | 'off' | 'restricted' | 'scheduled' | 'ended' | 'schedule_closed' | 'unavailable';

export function itemSaleAvailability(
  item: Item,
  at: Epoch = offline.trustedClockNow(),
  index: Choices | null = null,
  { allowComboOnly = false }: AccessOptions = {},
  access: TicketAccess = ticketAccess(),
): SaleAvailability {
  const closed = (status: SaleStatus, label: string) => ({ available: false, status, label });
  const open = (label: string) => ({ available: true, status: 'available' as const, label });
  const { sale_start_time: start, sale_end_time: end } = item;

  // Inside a combo the ticket's menu is left out, so a dish isn't closed here for choices that
  // this menu lacks.
  const menu = allowComboOnly ? undefined : access.menu;
  const needsOption = !!item.option_selection_required;
  // The order of the checks decides which reason the cashier reads. A dish that needs an option
  // skips the second test, because the next line has a label of its own for it.
  if (hasRunOut(item.sale_quantity_limit) || (!needsOption && isGone(item, index)))
    return closed('sold_out', tr('Sold out'));
  if (needsOption && isGone(item, index, menu)) return closed('off', tr('No available option'));
  if (!menuAccessAllowedForCurrentTicket(item, false, { allowComboOnly }, access))
    return closed('restricted', tr('Not available for this channel or membership'));
  // Catches a dish that is left elsewhere but not on this menu. It comes after the access check,
  // so that a dish barred from the ticket reads as restricted, not as sold out.
  if (menu && isGone(item, index, menu)) return closed('sold_out', tr('Sold out'));
  if (isOff(item.is_for_sale)) return closed('off', tr('Off'));
  // Both bounds belong to the sale: from 1000 to 2000, it is closed at 999, open at 1000 and 2000,
  // and closed at 2001. An empty bound sets no limit.
  if (start && start > at) return closed('scheduled', `${tr('Starts')} ${storeDateTime(start)}`);
  if (end && end < at) return closed('ended', tr('Sale ended'));

  const schedules = enabledSchedules(item.sale_schedules);
  if (schedules.length && !schedules.some(schedule => isScheduleOpen(schedule, at)))
    return closed('schedule_closed', tr('Outside automatic sale schedule'));
  // A card has room for one remark: the end goes before the start, and the start before the
  // schedule.
  if (end) return open(`${tr('Ends')} ${storeDateTime(end)}`);
  if (start) return open(tr('Available now'));
  return open(schedules.length ? tr('Automatic sale active') : '');
}

/** Nothing of it is left, on this menu if one is named. */
function isGone(item: Item, index: Choices | null, menu?: SalesType): boolean {
  const choices = loadedChoices(item, index);
  // Until choices are loaded, nobody can tell whether an option is left, so a dish that needs one
  // doesn't count as gone.
  if (!choices && item.option_selection_required) return false;
  return isDishGone(item, choices ?? {}, saleTerms(menu));
}

/** Nothing while the register has loaded none at all. */
function loadedChoices({ id }: Item, index: Choices | null): DishChoices<Option, Variant> | undefined {
  // Empty lists say that the item has no choices; undefined says that none are loaded yet. The
  // caller treats the two differently.
  if (index) return { options: index.options.get(id) ?? [], variants: index.variants.get(id) ?? [] };
  const data = offline.offlineData();
  return data?.options && choicesOf(data, id);
}

/** What sells at this outlet, from this menu if one is named. */
export function saleTerms(menu?: SalesType): SaleTerms {
  // Only an explicit false forbids selling below zero; without a profile or a setting it is
  // allowed.
  return { menu, belowZero: state.cashierProfile?.behavior?.allow_negative_inventory !== false };
}

export function isOptionSoldOut(option: Option): boolean {
  return hasRunOut(option.sale_quantity_limit) || isDepleted(option);
}

export function comboSaleAvailability(
  data: GridData,
  combo: Combo,
  index: CatalogIndex = posCatalogIndex(data),
  access: TicketAccess = ticketAccess(),
): SaleAvailability {
  const closed = (text: string, name = ''): SaleAvailability => ({
    available: false,
    status: 'unavailable',
    label: trAbout(name, text),
  });
  if (isOff(combo.is_for_sale)) return closed('Not for sale');
  if (!comboMenuAccessAllowed(data, combo, index, access)) return closed('Not available in this menu');
  if (!combo.items?.length) return closed('No combo items');
  // The first component of the choice that can't be filled words the label: a fixed one by its
  // item's name, another by its group, so that " Drinks " is put in as "drinks".
  const missing = missingChoice(combo.items, component => isComponentSold(component, index, access));
  if (!missing) return { available: true, status: 'available', label: '' };
  const [component] = missing as [ComboItem];
  if (!isFixed(component)) return closed('{x} choices unavailable', component.group_name!.trim().toLowerCase());
  return closed(
    '{x} unavailable',
    componentItem(index, component.item_id)?.name || component.item_name || tr('Component'),
  );
}

/** Whether what a combo's component stands for can be sold now. */
export function isComponentSold(component: ComboItem, index: CatalogIndex, access: TicketAccess): boolean {
  const item = componentItem(index, component.item_id);
  return (
    !!item &&
    itemSaleAvailability(item, offline.trustedClockNow(), index, { allowComboOnly: true }, access).available &&
    isVariantSold(component, index.variantRecords.get(Number(component.variant_id)))
  );
}

/** The variant that a component comes with; the component knows of one that the register hasn't loaded. */
function isVariantSold(component: ComboItem, variant: Variant | undefined): boolean {
  if (!component.variant_id) return true;
  if (variant) return !isOff(variant.is_for_sale) && !variant.delete_time;
  return !isOff(component.variant_is_for_sale) && !component.variant_delete_time;
}

function isDepleted(row: Pick<Item, 'stock_tracking_enabled' | 'stock_quantity'>): boolean {
  return cashierAvailabilityStockDepleted(row, 'options', state.cashierProfile?.behavior?.allow_negative_inventory);
}

/** Where the outlet doesn't sell below zero, products and options without stock can't be sold. */
export function cashierAvailabilityStockDepleted(
  row: Pick<Item, 'stock_tracking_enabled' | 'stock_quantity'>,
  type: string,
  allowNegativeInventory: boolean | undefined,
): boolean {
  // Where the setting is false, a tracked row with a quantity of 0, -1 or null is depleted, and
  // one with 1 is not. An undefined setting depletes nothing.
  const counts = type === 'items' || type === 'options';
  return (
    allowNegativeInventory === false && counts && !!row.stock_tracking_enabled && Number(row.stock_quantity ?? 0) <= 0
  );
}
