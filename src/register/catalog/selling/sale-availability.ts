import { isFixed, missingChoice } from '../../../shared/catalog/combo-groups';
import { enabledSchedules } from '../../../shared/catalog/sale-schedule';
import { menuAllows } from '../../../shared/prices/multi-menu';
import type { Combo, ComboItem, Epoch, Item, Option, SaleQuantityLimit, Variant } from '../../../shared/records';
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

type SaleStatus =
  'available' | 'sold_out' | 'off' | 'restricted' | 'scheduled' | 'ended' | 'schedule_closed' | 'unavailable';

export function itemSaleAvailability(
  item: Item,
  at: Epoch = offline.trustedClockNow(),
  index: CatalogIndex | null = null,
  { allowComboOnly = false }: AccessOptions = {},
  access: TicketAccess = ticketAccess(),
): SaleAvailability {
  const closed = (status: SaleStatus, label: string) => ({ available: false, status, label });
  const open = (label: string) => ({ available: true, status: 'available' as const, label });
  const { sale_start_time: start, sale_end_time: end } = item;

  // With options of its own stock, an item counts none itself.
  const lacksStock = !item.option_selection_required && isDepleted(item, 'items') && !hasStockedOption(item, index);
  if (isSoldOut(item.sale_quantity_limit) || lacksStock) return closed('sold_out', tr('Sold out'));
  if (item.option_selection_required && !hasOption(item, index, allowComboOnly ? null : access))
    return closed('off', tr('No available option'));
  if (!menuAccessAllowedForCurrentTicket(item, false, { allowComboOnly }, access))
    return closed('restricted', tr('Not available for this channel or membership'));
  if (isOff(item.is_for_sale)) return closed('off', tr('Off'));
  if (start && start > at) return closed('scheduled', `${tr('Starts')} ${storeDateTime(start)}`);
  if (end && end < at) return closed('ended', tr('Sale ended'));

  const schedules = enabledSchedules(item.sale_schedules);
  if (schedules.length && !schedules.some(schedule => isScheduleOpen(schedule, at)))
    return closed('schedule_closed', tr('Outside automatic sale schedule'));
  if (end) return open(`${tr('Ends')} ${storeDateTime(end)}`);
  if (start) return open(tr('Available now'));
  return open(schedules.length ? tr('Automatic sale active') : '');
}

/** A missing limit is none. */
export function isSoldOut(limit: SaleQuantityLimit | null | undefined): boolean {
  return limit?.remaining != null && Number(limit.remaining) <= 0;
}

/** Whether an option is left for an item that isn't sold without one. Without `access`, any menu will do. */
function hasOption(item: Item, index: CatalogIndex | null, access: TicketAccess | null): boolean {
  return optionsOf(item, index)?.some(option => isOptionOffered(option, access)) ?? true;
}

function hasStockedOption(item: Item, index: CatalogIndex | null): boolean {
  const isStocked = (option: Option) => !!option.stock_tracking_enabled && isOptionOffered(option, null);
  return !!optionsOf(item, index)?.some(isStocked);
}

/** Nothing while the register has loaded none at all. */
function optionsOf({ id }: Item, index: CatalogIndex | null): Option[] | undefined {
  const all = offline.offlineData()?.options;
  return all && index ? (index.options.get(id) ?? []) : all?.filter(({ item_id }) => item_id === id);
}

/** On sale, not sold out, and on the ticket's menu. */
export function isOptionOffered(option: Option, access: TicketAccess | null): boolean {
  if (isOff(option.is_for_sale) || isOptionSoldOut(option)) return false;
  return menuAllows(access?.menu, 'item', option.item_id, { option });
}

export function isOptionSoldOut(option: Option): boolean {
  return isSoldOut(option.sale_quantity_limit) || isDepleted(option, 'options');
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

function isDepleted(row: Pick<Item, 'stock_tracking_enabled' | 'stock_quantity'>, type: 'items' | 'options'): boolean {
  return cashierAvailabilityStockDepleted(row, type, state.cashierProfile?.behavior?.allow_negative_inventory);
}

/** Where the outlet doesn't sell below zero, products and options without stock can't be sold. */
export function cashierAvailabilityStockDepleted(
  row: Pick<Item, 'stock_tracking_enabled' | 'stock_quantity'>,
  type: string,
  allowNegativeInventory: boolean | undefined,
): boolean {
  const counts = type === 'items' || type === 'options';
  return (
    allowNegativeInventory === false && counts && !!row.stock_tracking_enabled && Number(row.stock_quantity ?? 0) <= 0
  );
}
