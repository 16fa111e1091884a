/*
 * Finds the page that the last part of the address names and has it drawn. `VIEWS` holds the texts
 * of each page and a function that draws it; `renderClassic` looks up the current one and hands it
 * `force` and its own texts. Some entries call a subsystem directly, others are made by the four
 * small makers at the end, which turn a name or a function into such a page. The subsystems are
 * reached when a page is opened, not while the table is built, so they have to be connected by
 * then.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { Company } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { currentStore } from '../../../shell/current-outlet';
import { isSheetTyped } from '../../../shell/dialogs/dialogs';
import { $ } from '../../../shell/dom';
import { notePage } from '../../../shell/late-replies';
import { api } from '../../../shell/request/request';
import { state } from '../../../shell/state';
import { titleCase } from '../../../shell/texts/name-text';
import { inventory, loyalty, settings } from '../../../subsystems';
import { ingredientWorkspace, trackingDocuments } from '../stock-workspaces';
import { renderClassicFeature } from './feature-pages';
import { renderOnlineServiceSettings } from './online-service';
import { renderClassicPrimitiveSettings } from './online-settings';
import { headWithOutlet, type PageTexts } from './page-head';
import { renderClassicResource } from './record-list';

/** One page of the groups that the navigation opens; `force` reads its data anew. */
interface ClassicView extends PageTexts {
  /**
   * Gets the entry's own texts, so a shared renderer can draw the head without knowing which page
   * it serves. Entries may ignore both arguments.
   */
  page: (force: boolean, texts: PageTexts) => Promise<unknown>;
}

/** The pages by the last part of their address. */
const VIEWS: Record<string, ClassicView> = {
  'online-outlet': {
    group: 'Online Store',
    title: 'Online outlet',
    about: 'Brand the customer page, publish QR links, and configure online ordering.',
    page: companyPage(company => settings.renderCustomerMenuSettings(company)),
  },
  'qr-code': {
    group: 'Online Store',
    title: 'QR-Code',
    about: 'Customer can scan the QR-Code to enter the shop page and start an order.',
    // The arrow matters: without it `settings.renderStoreQrCode` would be read while this table is
    // built, which may be before the subsystems are connected.
    page: force => settings.renderStoreQrCode(force),
  },
  'online-settings': {
    group: 'Online Store',
    title: 'Table QR-Code settings',
    about: 'Choose how table and pickup QR orders are accepted.',
    // This renderer takes the texts first and `force` second, the reverse of `page`, so it cannot
    // be put here without the arrow.
    page: (force, texts) => renderClassicPrimitiveSettings(texts, force),
  },
  'public-library': {
    group: 'Online Store',
    title: 'Public library',
    about: 'Manage the TV and customer-facing screen shown beside the cashier or on the queue monitor.',
    page: force => settings.renderPublicLibrary(force),
  },
  'delivery-settings': {
    group: 'Online Store',
    title: 'Delivery settings',
    about: 'Control delivery hours, radius, and store-managed delivery fees.',
    page: force => settings.renderDeliverySettings(force),
  },
  'reservation-settings': {
    group: 'Online Store',
    title: 'Reservation settings',
    about: 'Set booking windows, time slots, and capacity.',
    page: force => settings.renderReservationSettings(force),
  },
  'queue-settings': {
    group: 'Online Store',
    title: 'Online queue',
    about: 'Configure walk-in queue categories and review the live queue.',
    // The last argument draws the page anew. It goes through `renderClassic`, so a redraw asked
    // for after the user has left, or while a sheet is being typed in, does nothing. `async` gives
    // the promise that `page` has to return.
    page: async (_force, texts) => renderOnlineServiceSettings('queue', texts, () => renderClassic(true)),
  },
  blacklist: {
    group: 'Online Store',
    title: 'Blacklist',
    about: 'Block abusive contacts from placing customer QR orders.',
    // Shares its renderer with the queue and is told apart by the first argument. The redraw names
    // no page: it draws the one the state holds at that moment.
    page: async (_force, texts) => renderOnlineServiceSettings('blacklist', texts, () => renderClassic(true)),
  },
  evaluations: {
    group: 'Online Store',
    title: 'Customer evaluations',
    about: 'Review feedback submitted from the customer experience.',
    // The name has to be a key of `KINDS` in feature-records, or `featureKind` throws before
    // anything is read.
    page: (force, texts) => renderClassicFeature(texts, 'evaluations', force),
  },
  'member-management': {
    group: 'Member',
    title: 'Member management',
    about: 'Company membership records, contact details, balances, and assigned cards.',
    page: listPage('members'),
  },
  'member-cards': {
    group: 'Member',
    title: 'Card benefits',
    about: 'Configure member pricing, discounts, and stored-value benefits.',
    // `force` is not handed on, so a first opening and a redraw are the same call here. The other
    // pages of members below do likewise.
    page: () => loyalty.renderMemberCards(),
  },
  'topup-plans': {
    group: 'Member',
    title: 'Top-up plans',
    about: 'Offer configurable bonuses when members add stored value.',
    page: () => loyalty.renderMemberTopupPlans(),
  },
  'point-settings': {
    group: 'Member',
    title: 'Point settings',
    about: 'Configure how points are earned and redeemed.',
    page: () => loyalty.renderMemberPointSettings(),
  },
  'member-levels': {
    group: 'Member',
    title: 'Card levels',
    about: 'Award a named card level after a qualifying top-up plan and apply its points multiplier.',
    page: () => loyalty.renderMemberCardLevels(),
  },
  promotions: {
    group: 'Promotion',
    title: 'Promotions',
    about: 'Schedule item or order discounts for selected stores.',
    page: force => loyalty.renderPromotions(force),
  },
  coupons: {
    group: 'Promotion',
    title: 'Coupons',
    about: 'Issue order or item coupons with usage and validity limits.',
    // The first argument repeats the last part of the address and tells the shared renderer which
    // of the two coupon pages is wanted.
    page: force => loyalty.renderCoupons('coupons', force),
  },
  'item-coupons': {
    group: 'Promotion',
    title: 'Item coupons',
    about: 'Coupons restricted to selected catalog items.',
    // The same renderer as for all coupons, so a change there shows on both pages.
    page: force => loyalty.renderCoupons('item-coupons', force),
  },
  vouchers: {
    group: 'Promotion',
    title: 'Vouchers',
    about: 'Create vouchers with a name and Rupiah amount.',
    page: force => loyalty.renderVouchers(force),
  },
  'sales-types': {
    group: 'Business Settings',
    title: 'Sales types',
    about:
      'Configure base fulfillment types and their outlet-specific fees. Add price menus under Library → Multi-Menus.',
    page: () => settings.renderSalesTypes(),
  },
  'sales-settings': {
    group: 'Business Settings',
    title: 'Sales settings',
    about: 'Tax, fee, closing, settlement, and tipping behavior.',
    page: force => settings.renderSalesSettings(force),
  },
  'payment-methods': {
    group: 'Business Settings',
    title: 'Payment methods',
    about: 'Choose the offline methods available at checkout.',
    page: force => settings.renderPaymentMethods(force),
  },
  'operation-reasons': {
    group: 'Business Settings',
    title: 'Operating reasons',
    about: 'Require consistent, auditable reasons for sensitive cashier actions.',
    page: force => settings.renderOperationReasons(force),
  },
  'printer-settings': {
    group: 'Business Settings',
    title: 'Printer settings',
    about: 'Configure lobby, kitchen, and label printers for this store.',
    page: force => settings.renderClassicPrinterSettings(force),
  },
  'kitchen-print': {
    group: 'Business Settings',
    title: 'Printer settings',
    about: 'Configure lobby, kitchen, and label printers for this store.',
    // A second address for the printer settings above, with the same texts and renderer. A change
    // to one entry belongs in the other too.
    page: force => settings.renderClassicPrinterSettings(force),
  },
  receipts: {
    group: 'Business Settings',
    title: 'Receipts and printers',
    about: 'Design receipts and configure system or LAN ESC/POS printing.',
    page: companyPage(company => settings.renderReceiptDesigner(company)),
  },
  'ingredient-library': {
    group: 'Ingredient',
    title: 'Ingredient library',
    about: 'Store stock, categories, unit cost, low-stock thresholds, and inventory value.',
    page: ingredientPage('ingredient-library'),
  },
  'ingredient-categories': {
    group: 'Ingredient',
    title: 'Ingredient categories',
    about: 'Organise ingredients in flat categories. Sub-categories are intentionally not used.',
    page: listPage('ingredient-categories'),
  },
  'ingredient-ratio': {
    group: 'Ingredient',
    title: 'Ingredient ratio',
    about: 'Bind ingredients to sellable items for automatic stock deduction.',
    page: ingredientPage('ingredient-ratio'),
  },
  'ingredient-in': {
    group: 'Ingredient',
    title: 'Ingredient in',
    about: 'Review and record incoming stock.',
    page: ingredientPage('ingredient-in'),
  },
  'ingredient-out': {
    group: 'Ingredient',
    title: 'Ingredient out',
    about: 'Review sales deductions, waste, and manual stock-out records.',
    page: ingredientPage('ingredient-out'),
  },
  'ingredient-profit': {
    group: 'Ingredient',
    title: 'Ingredient profit / loss',
    about: 'Compare stock value, usage cost, and low-stock exposure.',
    page: ingredientPage('ingredient-profit'),
  },
  'ingredient-units': {
    group: 'Ingredient',
    title: 'Ingredient units',
    about: 'Company-wide weight, volume, count, and custom units.',
    page: listPage('units'),
  },
  'tracking-suppliers': {
    group: 'Tracking',
    title: 'Suppliers',
    about: 'Supplier names, addresses, and contacts used on direct item purchases.',
    page: listPage('suppliers'),
  },
  'tracking-stock': {
    group: 'Tracking',
    title: 'Item stock',
    about: 'Direct-item inventory, recipe bindings, stock value, and low-stock warnings.',
    // Goes straight to `inventory`, while the other stock pages of this group share the documents
    // made by `documentsPage`.
    page: force => inventory.renderTrackingStock(force),
  },
  'tracking-in': {
    group: 'Tracking',
    title: 'Item in',
    about: 'Record supplier purchases and other direct-item stock receipts.',
    page: documentsPage('in'),
  },
  'tracking-out': {
    group: 'Tracking',
    title: 'Item out',
    about: 'Record waste, returns, transfers, and other direct-item stock reductions.',
    page: documentsPage('out'),
  },
  'tracking-opname': {
    group: 'Tracking',
    title: 'Stock opname',
    about: 'Reconcile physical item counts with the system balance.',
    page: documentsPage('opname'),
  },
  roles: {
    group: 'Employees',
    title: 'Roles and permissions',
    about: 'Create restricted POS and back-office permission profiles.',
    page: force => settings.renderRoleWorkflow(force),
  },
  employees: {
    group: 'Employees',
    title: 'Employee management',
    about: 'Assign staff roles, stores, and the correct work interface.',
    page: force => settings.renderEmployeeWorkflow(force),
  },
  drivers: {
    group: 'Employees',
    title: 'Delivery personnel',
    about: 'Manage employees assigned to the delivery work view.',
    page: force => settings.renderDriverWorkflow(force),
  },
  shifts: {
    group: 'Employees',
    title: 'Shifts',
    about: 'Schedule store shifts and review GPS check-in and check-out.',
    page: force => settings.renderShiftWorkflow(force),
  },
  merchant: {
    group: 'Settings',
    title: 'Merchant profile',
    about: 'Company address, website, NPWP, KTP, and public profile information.',
    // Not made by `companyPage`: no company is read beforehand and no head or panel is drawn here,
    // so the renderer sees to all of that.
    page: () => settings.renderMerchant(),
  },
  outlets: {
    group: 'Settings',
    title: 'Outlets',
    about: 'Company stores, local time zones, contact details, and attendance radius.',
    page: listPage('stores'),
  },
  integrations: {
    group: 'Settings',
    title: 'System integration',
    about: 'Open API credentials and integration documentation.',
    page: companyPage(company => settings.renderOpenApiSettings(company)),
  },
  attendance: {
    group: 'Back office',
    title: 'Attendance',
    about: '',
    // The texts are not handed on. They reach a head only when somebody calls
    // `classicHead('attendance')`, and the same holds for Multi-Menus below.
    page: () => settings.renderBackofficeAttendance(),
  },
  'multi-menus': {
    group: 'Back office',
    title: 'Multi-Menus',
    about: '',
    page: () => settings.renderMultiMenus(),
  },
};

/** Draws the page that the address names. Whoever has left these pages meanwhile sees nothing of it. */
export async function renderClassic(force = false): Promise<unknown> {
  // A redraw may be asked for after the user has gone to another route, and then must not touch
  // the screen. A forced one also stops while a sheet has been typed in, because drawing would
  // lose the words; opening a page without `force` is not held back by that.
  if (state.route !== 'classic' || (force && isSheetTyped())) return;
  // No name at all means the online outlet, while an unknown one such as 'planets' means the
  // members. The fallback is an entry of the table above, which is what the `!` relies on.
  const view = viewOf(state.classicView || 'online-outlet') ?? VIEWS['member-management']!;
  return view.page(force, view);
}

/** The head of such a page, with its buttons. */
export function classicHead(view: string, actions?: Markup): Markup {
  // An unknown name still gets a head made from the name itself, where `renderClassic` would turn
  // to the members.
  return headWithOutlet(viewOf(view) ?? { group: 'Back office', title: titleCase(view), about: '' }, actions);
}

/**
 * Looks at own keys only. The name comes from the address, and "constructor" would otherwise find
 * something that has no `page` to call.
 */
function viewOf(name: string): ClassicView | undefined {
  return Object.hasOwn(VIEWS, name) ? VIEWS[name] : undefined;
}

/** A list of all records of a kind. */
function listPage(type: string): ClassicView['page'] {
  // The type is the service's name for the records, not the address: 'ingredient-units' lists
  // 'units' and 'outlets' lists 'stores'.
  return (force, texts) => renderClassicResource(texts, type, force);
}

/** The settings of the company, which fill the panel below the head. */
function companyPage(fill: (company: Company) => Promise<unknown>): ClassicView['page'] {
  // Runs at each opening, so the company is that of the outlet chosen then. It is read every time,
  // which is why `force` makes no difference.
  return async (_force, texts) => {
    const id = currentStore()?.company_id ?? '';
    // Before the request, as it has to remember the page that asked and not one opened during the
    // wait.
    const isHere = notePage();
    const { data } = await api<ReplyTo<'GET /api/company'>>(`/api/company?company_id=${id}`);
    if (!isHere()) return;
    // The panel has to be on the page before `fill` runs: `fill` is given the company and nothing
    // else, so it must find its place by itself.
    draw($('#main-content')!, html`${raw(headWithOutlet(texts))}<section id="settings-panel"></section>`);
    // Awaited, so that the promise of `renderClassic` ends only when the panel is filled, and a
    // failure in it reaches the caller.
    await fill(data);
  };
}

function ingredientPage(view: string): ClassicView['page'] {
  // The workspace is asked for at each opening. If there is none, nothing is drawn and the promise
  // still resolves.
  return async force => ingredientWorkspace()?.render(view, force);
}

/**
 * One set of documents serves three pages: 'tracking-in' passes 'in', 'tracking-out' passes 'out'
 * and 'tracking-opname' passes 'opname'. As with the ingredients, nothing is drawn while there is
 * no such set.
 */
function documentsPage(movement: 'in' | 'out' | 'opname'): ClassicView['page'] {
  return async force => trackingDocuments()?.render(movement, force);
}
