/*
 * Sets up a routing test in which one physical printer plays cashier, food kitchen and drinks
 * kitchen. It picks a printer, asks for consent, reads the menu, parts it by words in names, and
 * then replaces the outlet's cashier and kitchen plans in one save. Loading takes time, so the
 * view and the records it started from are compared again before anything is written.
 */
import type { Category, Item, PrinterDevice, PrintPlan } from '../../shared/records';
import { toast } from '../../shell/dialogs/notices';
import { noteView } from '../../shell/late-replies';
import { can } from '../../shell/permissions';
import { resource } from '../../shell/request/request-cache';
import { state } from '../../shell/state';
import { tr, trAbout } from '../../shell/texts/language';
import { cashierPrinterBindings } from '../printer-bindings';
import { physicalPrinterDevices } from '../printer-records';
import { saveCashierSettings } from '../settings-autosave';
import type { Rerender } from './printer-destination';

/**
 * Latin words must stand alone: "Iced Tea" matches and "Steak" does not. The Chinese,
 * Japanese-style and Korean words match anywhere, since \b finds no borders between such
 * characters.
 */
const DRINK_WORDS =
  /\b(drinks?|beverages?|minuman|coffee|kopi|tea|teh|juice|jus|soda|water|milk|bar)\b|饮料|飲料|咖啡|茶|음료|커피|차/i;
/** Of a category and those above it. */
const LEVELS = 12;

/** Makes one printer a cashier's, a food kitchen's and a bar's, to see who gets what. */
export async function createThreePrinterTestSetup(rerender: Rerender): Promise<void> {
  const profile = state.cashierProfile!;
  const printers = physicalPrinterDevices(profile);
  const bindings = cashierPrinterBindings(state.storeId);
  // A LAN printer or one bound on this device is preferred, as it can be reached from here;
  // failing that, the first in the list is taken.
  const printer = printers.find(({ id, type }) => type === 'lan' || bindings[id]) ?? printers[0];
  if (!printer) {
    toast('Pair or register one physical printer first.', 'error');
    return;
  }
  if (!confirm(question(printer, !!(profile.printers.lobby?.length || profile.printers.kitchen?.length)))) return;

  const { storeId, posPrinterData } = state;
  const sameView = noteView();
  // The records are compared by identity, so a reload that replaces either one counts as a change,
  // even with equal contents.
  const stillHere = () => sameView() && state.posPrinterData === posPrinterData && state.cashierProfile === profile;
  const menu = await readMenu().catch((failure: Error) => {
    if (stillHere()) toast(failure.message, 'error');
  });
  // A failed read ends here too, because the catch above answers undefined. Without the second
  // check, plans for one outlet's menu could be saved after a switch to another.
  if (!menu || !stillHere()) return;

  const { food, drinks } = sortMenu(menu.items, menu.categories);
  const saved = await saveCashierSettings({
    notify: false,
    change({ print_rules }) {
      // Both automatic prints are turned on, so that one order brings out the kitchen tickets and
      // the bill.
      print_rules.auto_kitchen_ticket_after_approval = true;
      print_rules.auto_customer_bill_after_checkout = true;
    },
    updatePrinters(newest) {
      // Whole lists are assigned, not added to, which is why the question above warns about
      // existing plans. Label plans are left alone.
      newest.lobby = [planFor(printer, 'test-cashier', 'TEST · Cashier receipt')];
      newest.kitchen = [
        planFor(printer, 'test-kitchen-food', 'TEST · Kitchen food', food),
        planFor(printer, 'test-kitchen-drinks', 'TEST · Kitchen drinks', drinks),
      ];
    },
  });
  // After a switch of outlet during the save, neither the message nor the redraw would fit what is
  // on screen.
  if (!saved || state.storeId !== storeId) return;
  const [foods, drunk] = [food.item_ids.length, drinks.item_ids.length];
  toast(`3-printer test ready: ${foods} food items and ${drunk} drink items routed without overlap.`);
  await rerender(false);
}

function question({ name }: PrinterDevice, replacesPlans: boolean): string {
  const use = trAbout(
    name,
    'Use {x} as cashier, food kitchen, and drinks kitchen? Three tickets will print sequentially on this one device.',
  );
  return replacesPlans ? `${use} ${tr("This replaces all of this outlet's cashier and kitchen print plans.")}` : use;
}

interface Menu {
  items: Item[];
  categories: Category[];
}

async function readMenu(): Promise<Menu> {
  // The menu already loaded for the printer tab is used only when both halves are there; otherwise
  // both are requested. A list the user may not read counts as empty.
  const { items: shown, categories: known } = state.posPrinterData ?? {};
  if (shown && known) return { items: shown, categories: known };
  const [categories, items] = await Promise.all([
    can('categories') ? resource('categories') : [],
    can('items') ? resource('items') : [],
  ]);
  return { items, categories };
}

interface Selection {
  item_ids: number[];
  category_ids: number[];
}

/** Parts the menu into what is eaten and what is drunk. */
export function sortMenu(
  items: readonly Item[],
  categories: readonly Category[],
): { food: Selection; drinks: Selection } {
  // Ids are turned into numbers on both sides, so '7' and 7 meet in the map.
  const byId = new Map(categories.map(category => [Number(category.id), category]));
  const isForDrinks = (id: number | string | null | undefined) => {
    let category = byId.get(Number(id));
    // Climbs from the category to its parents, at most 12 categories in all, so parents that point
    // at each other can't loop forever. "Lattes" under "Coffee" is found on the second round.
    for (let level = 0; category && level < LEVELS; level++) {
      if (DRINK_WORDS.test(category.name)) return true;
      category = byId.get(Number(category.parent_category_id));
    }
    return false;
  };
  // Both calls apply the same test with opposite answers, so an item lands in exactly one
  // selection. "Iced tea" in "Lunch" goes to drinks by its own name.
  const select = (drinks: boolean): Selection => ({
    item_ids: items
      .filter(item => (isForDrinks(item.category_id) || DRINK_WORDS.test(item.name)) === drinks)
      .map(({ id }) => Number(id)),
    category_ids: categories.map(({ id }) => Number(id)).filter(id => isForDrinks(id) === drinks),
  });
  return { food: select(false), drinks: select(true) };
}

function planFor(
  printer: PrinterDevice,
  id: string,
  plan_name: string,
  selection: Selection = { item_ids: [], category_ids: [] },
): PrintPlan {
  const job = { copies: 1, print_separately: false, print_total_order: false, variant_ids: [] };
  // The plan's id must come after the printer's fields, or it would be overwritten by the
  // printer's own. The three plans thus differ in id but share one printer_id.
  return { ...printer, id, printer_id: printer.id, plan_name, ...job, ...selection };
}
