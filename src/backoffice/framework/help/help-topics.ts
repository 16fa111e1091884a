/*
 * Tells what each screen is for, which screen is open, and which ones can be reached from it. The
 * table holds English texts by menu key, and they are translated each time they are read. The
 * current screen and the reachable ones are worked out from the links and headings in the page, so
 * the menu has to be drawn before these functions are called. At the register the links come from
 * the cashier rail, elsewhere from the main menu.
 */
import { $, $$ } from '../../../shell/dom';
import { compactText } from '../../../shell/help/help-targets';
import { state } from '../../../shell/state';
import { tr, trAbout } from '../../../shell/texts/language';
import { titleCase } from '../../../shell/texts/name-text';

/**
 * Both texts are the English sources; whoever reads them passes them through tr.
 */
interface TopicDetails {
  title: string;
  copy: string;
}

/**
 * Leaves the texts untranslated, because the table is filled once on loading while the language
 * may change later.
 */
const topic = (title: string, copy: string): TopicDetails => ({ title, copy });

/** What each screen is for, by the key of its entry in the menu. */
export const helpTopicDetails: Readonly<Partial<Record<string, TopicDetails>>> = {
  dashboard: topic(
    'Dashboard',
    'See today’s sales, orders, payments, costs and low stock in short. Open the reports when you need every single payment.',
  ),
  report_sales: topic(
    'Sales reports',
    'Choose a period and see what was sold and how it was paid. An export holds exactly what the screen shows.',
  ),
  report_orders: topic(
    'Order history',
    'Find any order, open, paid or cancelled, and look at its items, payments, discounts, fees and taxes.',
  ),
  report_finance: topic(
    'Finance statements',
    'See what came in, what it cost and what is left, with all cash that moved. Check the outlet and the dates first.',
  ),
  library_items: topic(
    'Items',
    'Everything that you sell, with its price, picture, options and stock. Add an item here before you sell it.',
  ),
  library_combos: topic(
    'Combos',
    'Several items sold together at one price. Set what is inside, what it costs, its fees and its SKU.',
  ),
  library_categories: topic(
    'Categories',
    'Sort your items into categories and subcategories. When you move a category, its items move with it.',
  ),
  library_variants: topic(
    'Variants',
    'Choices that many items share, such as size or sugar. Make a group once, and use it for a whole category if you like.',
  ),
  library_toppings: topic(
    'Toppings',
    'Extras with a price of their own. Link each one to its items, and say how many a guest must or may take.',
  ),
  library_fees: topic(
    'Fees and tax',
    'Set the tax, the service charge and tips, and whether each applies to everything or only to some items.',
  ),
  tables: topic(
    'Tables',
    'Put your tables into groups, say how many seats each has, and print the QR code that its guests order with.',
  ),
  online_store: topic(
    'Online store',
    'Choose what guests see when they order online or by QR code: your outlet’s page, its pictures and its menu.',
  ),
  delivery_management: topic(
    'Delivery settings',
    'Set when and how far you deliver, the smallest order, and what delivery costs.',
  ),
  reservations: topic(
    'Reservations and queue',
    'Set how guests book a table or wait in the queue, and see who is coming.',
  ),
  members: topic(
    'Members and cards',
    'Your regular guests with their cards, balances, points and prices. Design the card, and set what it gives them and how they join.',
  ),
  member_levels: topic(
    'Member card levels',
    'Name each level, and set what a member must spend or top up to reach it and how fast points grow there.',
  ),
  promotions: topic(
    'Promotions and coupons',
    'Plan discounts and coupons: when they run, who gets them, how often, and whether two can be used together.',
  ),
  vouchers: topic('Vouchers', 'Make vouchers, and set how much each one is worth.'),
  business_settings: topic(
    'Business settings',
    'Set how you sell and get paid: sales types, taxes, fees, payment methods, reasons, printers and receipts.',
  ),
  bookkeeping: topic(
    'Bookkeeping',
    'Write down what you spend and earn outside the register, each in its own category.',
  ),
  receivables: topic(
    'On-account customers',
    'Customers who pay later. See what each one owes, set a limit, record what they pay back, and print a statement.',
  ),
  ingredients: topic(
    'Ingredients',
    'What your items are made of, with units and costs. You are warned when one runs low, and see where it went.',
  ),
  ingredient_units: topic(
    'Ingredient units',
    'The units you measure in, such as gram or litre. Changing one changes it for every ingredient that uses it.',
  ),
  item_tracking: topic(
    'Inventory tracking',
    'See what is in stock, take in what suppliers bring, move it between outlets, write off waste, and count.',
  ),
  attendance: topic(
    'Attendance and shifts',
    'See who works when, who has come, and each register’s shift with the cash it opened and closed with.',
  ),
  usage_heatmap: topic('Usage heatmap', 'For the provider only: which menus people use most.'),
  employees: topic(
    'Employees',
    'Add your team, and set each person’s role, outlets and PIN for the register. Drivers and schedules are here as well.',
  ),
  settings: topic(
    'Merchant and outlet settings',
    'Your company’s name, your outlets’ addresses, and the other programs you connect.',
  ),
  kitchen: topic(
    'Kitchen display',
    'What the kitchen has to prepare now. Each order moves on as its dishes get ready.',
  ),
  delivery: topic('Delivery staff', 'What drivers have to bring, and how far each delivery is.'),
};

/** Where help can lead to. */
export interface HelpTopic {
  href: string;
  /**
   * The link's own text, as the menu shows it.
   */
  label: string;
  /**
   * The table's title, or the label when the table has no entry for the link.
   */
  title: string;
  copy: string;
  group: string;
  /**
   * The element in the page itself, not a copy, so that a chosen topic can be opened by pressing
   * its link.
   */
  link: HTMLElement;
}

/**
 * Searches again on each call, so a redrawn menu is noticed. Hidden links are included; menuTopics
 * leaves them out itself.
 */
const menuLinks = () => $$('.main-nav [data-menu-key]');

/** What the current screen is for. */
export function currentScreenHelp(): { title: string; copy: string } {
  // An h1 wins over an h2, and a heading of nothing but spaces is passed over.
  const heading = ['h1', 'h2'].map(level => $(`#main-content ${level}`)?.textContent).find(text => text?.trim());
  // The register is one route with several views, so its view names the screen better than the
  // route does.
  const view = state.route === 'pos' ? state.posView : state.route;
  // The heading on the page comes first. Only without one is a name made from the view, or from
  // classicView on the classic route.
  const screen = compactText(
    heading ?? titleCase(state.route === 'classic' ? state.classicView : view),
    tr('Current screen'),
  );
  const links = menuLinks();
  // A link marked as active wins. Only when none is marked does the address decide, and then it
  // has to equal the whole hash.
  const active =
    links.find(link => link.classList.contains('active')) ??
    links.find(link => link.getAttribute('href') === location.hash);
  // The link's key is tried before the route. With no active link, the route "kitchen" still finds
  // its topic, because the table has a key of that name.
  const details = helpTopicDetails[active?.dataset['menuKey'] ?? ''] ?? helpTopicDetails[state.route];
  // On the classic and register routes the screen keeps its own name even when details are found,
  // since one route covers several views there. The description still comes from the details.
  const isNamed = !details || state.route === 'classic' || state.route === 'pos';
  return {
    title: isNamed ? screen : tr(details.title),
    copy: details
      ? tr(details.copy)
      : trAbout(
          screen.toLowerCase(),
          'Use this screen to review and manage {x}. Hover or focus any control for field-level instructions.',
        ),
  };
}

/**
 * Leads from a register view to the menu key whose description suits it. Views that aren't listed
 * show just their label.
 */
const REGISTER_TOPICS: Readonly<Partial<Record<string, string>>> = {
  orders: 'report_orders',
  reports: 'report_sales',
  shift: 'attendance',
};

/** The screens that the person can open from here. */
export function availableHelpTopics(): HelpTopic[] {
  return state.route === 'pos' ? registerTopics() : menuTopics();
}

function registerTopics(): HelpTopic[] {
  // The selector asks for an href that begins with "#pos/", which is why the href can be taken as
  // present below.
  return $$('.cashier-rail a[href^="#pos/"]').map(link => {
    const href = link.getAttribute('href')!;
    const label = compactText(link.textContent);
    // Cuts off the five characters of "#pos/": "#pos/orders" gives "orders", then "report_orders",
    // and so the topic "Order history".
    const details = helpTopicDetails[REGISTER_TOPICS[href.slice(5)] ?? ''];
    const [title, copy] = details ? [tr(details.title), tr(details.copy)] : [label, ''];
    // The rail's links all go under one heading, while menu links take theirs from the group
    // around them.
    return { href, label, title, copy, group: tr('Cashier tools'), link };
  });
}

function menuTopics(): HelpTopic[] {
  // A map keeps the order in which entries were added, so the topics follow the menu.
  const topics = new Map<string, HelpTopic>();
  for (const link of menuLinks()) {
    const href = link.getAttribute('href') ?? '';
    const label = compactText(link.textContent);
    // The address alone isn't enough, because several entries can lead to the same one and open
    // different tabs. Together with the label they stay apart.
    const key = `${href}:${label}`;
    // Entries hidden from this person are no topics. Of two links with the same address and label,
    // the first one stays.
    if (link.hidden || topics.has(key)) continue;
    // The links were selected by this attribute, so it is present; the table may still have no
    // entry for it.
    const details = helpTopicDetails[link.dataset['menuKey']!];
    topics.set(key, {
      href,
      label,
      link,
      title: details ? tr(details.title) : label,
      copy: details
        ? tr(details.copy)
        : trAbout(label, 'Open {x} to review and manage its records for the active store.'),
      group: compactText(link.closest('.nav-group')?.querySelector('summary')?.textContent, tr('Main menu')),
    });
  }
  return [...topics.values()];
}
