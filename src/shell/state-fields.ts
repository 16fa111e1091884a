import type { BookkeepingFilter } from '../backoffice/reports/bookkeeping/bookkeeping-context';
import type { BarcodeScannerStatus, PosPeerStatus } from '../bridge/bridge-records';
import type { DisplayAssignment } from '../bridge/customer-display/display-assignment';
import type { DetectedScreens } from '../bridge/customer-display/display-screens';
import type {
  Boot,
  CartLine,
  CartMeta,
  CashierProfile,
  Category,
  Item,
  OfflineModeState,
  Option,
  Order,
  OrderPreview,
  PosData,
  Variant,
} from '../shared/records';

type Timer = ReturnType<typeof setTimeout>;

/** The fields of `state`, by owner: the owner writes them, everybody may read them. */
export interface AppState
  extends SessionState,
    NavigationState,
    RequestState,
    HelpState,
    RegisterState,
    TicketState,
    FloorState,
    OrderListState,
    WorkspaceState,
    OfflineState,
    DeviceState,
    OrdersState,
    BackofficeState,
    ReportState {}

/** shell */
interface SessionState {
  /** Null while signed out. */
  boot: Boot | null;
  /** The selected outlet; kept at sign-out. */
  storeId: number | null;
  /** The outlet chooser is open. */
  outletSelectionRequired: boolean;
  /** The last list of accounts that this person may act as. */
  identityContexts?: unknown;
  /** Whose password is being reset. */
  resetEmail: string | null;
  /** Who was sent a one-time code. */
  otpEmail?: string;
}

/** shell */
interface NavigationState {
  /** First part of the address's hash. */
  route: string;
  /** Second part of a "classic" route. */
  classicView?: string;
  /** The register's view: second part of a "pos" route. */
  posView: string;
  /** Ends what the register's current view still loads. */
  posNavigationController?: AbortController | null;
  backofficeLoading?: { pending: number; cancel: () => void } | null;
}

/** shell */
interface RequestState {
  /** Cached reads of this generation. A new generation is a new record: replace it, never empty it. */
  cache: Record<string, unknown>;
  /** Writes on the wire. */
  posPendingWrites: number;
  /** Writes ever sent; a read that crossed one is out of date. */
  posWriteRevision: number;
}

/** shell; the tour's step and the open tip belong to backoffice/framework */
interface HelpState {
  /** Help preferences as last read or written. */
  tutorial: HelpPreferences | null;
  tutorialStep: number;
  helpMode: 'always' | 'new' | 'off';
  dismissedTips: Set<string>;
  /** The control whose tip is open. */
  helpTarget: HTMLElement | null;
  helpTimer: Timer | null;
  /** The next press explains a control instead of using it. */
  helpInspect: boolean;
}

export interface HelpPreferences {
  help_mode?: string;
  dismissed_tips?: string[];
  user_id?: number;
  current_step?: number;
  skipped?: boolean;
  completed?: boolean;
}

/** register/catalog; bridge for the two refresh flags */
interface RegisterState {
  posData?: PosData | null;
  cashierProfile: CashierProfile | null;
  posRefreshing?: boolean;
  posRefreshRestarting?: boolean;
}

/** register/ticket */
interface TicketState {
  /** The same list as long as the ticket lives. */
  cart: CartLine[];
  cartMeta: CartMeta;
  /** The service's last price preview, or why there is none. */
  cartPreview: { key: string; data?: OrderPreview; error?: string } | null;
  cartPreviewRequest: number;

  /** The placed order that is open. */
  order: Order | null;
  /** The placed order that new lines go to. */
  editingOrderId: number | null;
  submittingOrder?: boolean;
  checkoutOpening?: boolean;

  /** The draft that the ticket came from: its id, its revision then, and the storage key it lives under. */
  cartDraftId?: string | null;
  cartDraftRevision?: number | null;
  cartDraftScope?: string | null;
  ticketDraftSelectionRequest?: number;
}

/** register/workspace */
interface FloorState {
  /** "all" or a group's id. */
  cashierTableGroup: string;
  cashierTableNameSort?: 'asc' | 'desc';
  /** The selected table's bill. */
  cashierTableOrder: Order | null;
  /** Quantities of the bill being changed, by line. */
  cashierTableEdit: { orderId: number; expectedUpdateTime?: number; quantities: Record<string, number> } | null;
  /** The order whose operations are open. */
  cashierTableOperations: number | null;
  cashierPrintSelection?: { orderId: number; tableId: number } | null;
  /** The outlet whose old orders are unfolded. */
  cashierOlderOrdersOpen?: number | null;
}

/** register/workspace */
interface OrderListState {
  cashierOrderFilter: string;
  /** "latest" or a day. */
  cashierOrderDate: string;
  cashierOrderCashier: string;
  cashierOrderStatus: string;
  cashierOrderPayment: string;
  cashierOrderPage: number;
  cashierOrderSearch?: string;
  cashierSelectedOrderId: number | null;
  /** Outlet id, ":" and order id of cancellations that aren't confirmed yet. */
  pendingPosOrderCancellations?: Set<string>;
}

/** register/workspace */
interface WorkspaceState {
  cashierReservationFilter: string;
  cashierReservationGroup: string;
  /** "all", "today" or a day. */
  reservationDay?: string;
  reservationSearch?: string;
  reservationSearchOpen?: boolean;

  cashierSelectedMemberId: number | null;
  /** The view that asked for a member and gets one. */
  memberPickerReturn?: string | null;

  cashierShiftView: 'current' | 'history';
  cashierSelectedShiftId?: number | string | null;
  /** The session for which a shift is being opened. */
  cashierShiftOpening?: unknown;
  cashierShiftPrintSnapshot?: unknown;

  cashierSeasonalItemId: number | null;
  cashierSeasonalPriceId: number | null;
  soldOutType?: 'items' | 'options' | 'toppings';
  soldOutSearch?: string;

  attendanceTab?: 'current' | 'history';
  attendanceDate?: string;
  attendanceEmployeeId?: number | null;

  cashierLedgerType?: 'expenditure' | 'income';
  cashierLedgerCategory?: string;
  cashierLedgerDate?: string;

  cashierReportPeriod: string;
  /** The day or month shown, and the period that it belongs to. */
  cashierReportAnchor: string | null;
  cashierReportAnchorPeriod: string | null;
  cashierReportSearch: string;
}

/** offline */
interface OfflineState {
  offlineMode: OfflineModeState;
  /** 1 once the app reported that registers can meet on the local network. */
  nativeLocalLanCap?: number;
  /** A session restored from the device is being shown. */
  apkResumePending?: boolean;
}

type OfDisplay<Fields> = Fields & { storeKey: string };

/** devices */
interface DeviceState {
  cashierSettingsTab: string;
  cashierPrinterDestination: string;
  posPrinterData?: {
    cashierProfile: CashierProfile;
    categories?: Category[];
    items?: Item[];
    variants?: Variant[];
    options?: Option[];
  } | null;
  cashierTemplateDestination?: string;
  cashierTemplateDocumentType?: 'receipt' | 'bill';
  cashierCheckerPreviewChannel?: string;
  /** The screens of this device, for the outlet whose display they serve. */
  cashierScreenDetails: OfDisplay<DetectedScreens> | null;
  /** How their detection stands. */
  cashierScreenDetection: OfDisplay<{
    detecting: boolean;
    message: string;
    tone: '' | 'success' | 'info' | 'error';
  }> | null;
  /** What is chosen and not saved yet. */
  cashierDisplayDraft: OfDisplay<DisplayAssignment> | null;
  /** As the app last reported them. */
  barcodeScannerStatus: BarcodeScannerStatus | null;
  posPeers: PosPeerStatus | null;
}

/** orders */
interface OrdersState {
  backofficeOrderFilter: string;
  backofficeOrderSearch?: string;
  backofficeOrderPage?: number;
  cancellationTypeFilter?: string;
  cancellationDate?: string;
  /** Outlet and user whose waiting customer orders were fetched. */
  qrBacklogBinding?: { storeId: number; userId: number } | null;
}

/** backoffice: framework, catalog, inventory, loyalty and settings */
interface BackofficeState {
  /** The open tab of each section. */
  activeTab: Record<string, string>;
  /** A settings view to open once the settings are drawn. */
  settingsTarget: string | null;
  catalogSelectedItemIds: Set<number>;
  /** By outlet and tab: "12:items". */
  catalogFilters: Record<string, CatalogFilter>;
  inventoryScope?: 'store' | 'company';
  operationsTableFilters?: TableFilters;
  trackingStockFilters?: StockFilters;
  backofficeAttendanceDate?: string;
}

/** What one list of the catalog is narrowed down to. */
export interface CatalogFilter {
  query: string;
  /** Empty for all, "uncategorised", "recommended", or a category's id. */
  category: string;
  /** Combos only. */
  code?: string;
  /** Items only. */
  pageSize?: number;
  page?: number;
  /** Variants only: empty for all, "ungrouped", or a group's id; and what the group is called. */
  variantGroup?: string;
  variantGroupName?: string;
  /** Categories only. */
  expandedCategoryIds?: number[];
}

/** Which tables the back office shows, of the outlet that these were chosen for. */
export interface TableFilters {
  storeId: number | null;
  /** Empty for all, "ungrouped", or an area's id. */
  group: string;
  query: string;
  type: string;
}

/** backoffice/reports */
interface ReportState {
  dashboardView: string;
  dashboardDateRange?: { start: string; end: string };
  dashboardPeriod?: string;
  dashboardAnchor?: string | null;
  dashboardAnchorPeriod?: string;

  reportPeriod?: string;
  reportAnchor?: string | null;
  reportAnchorPeriod?: string;
  paymentReportTab?: string;
  paymentReportMethod?: string;
  paymentReportSearch?: string;

  financePeriod?: string;
  financeAnchor?: string | null;
  financeAnchorPeriod?: string;
  financeScope?: 'store' | 'company';

  bookkeepingTab: 'expenses' | 'expenditure' | 'income';
  /** By outlet and view. */
  bookkeepingFilters?: Record<string, BookkeepingFilter>;
  pnlBookkeepingFilter: string;
  pnlBookkeepingSearch: string;
  creditSalesFilters?: Record<string, unknown>;
}

/** What the page of goods in stock shows. */
export interface StockFilters {
  storeId: AppState['storeId'];
  query: string;
  /** Empty for all, "uncategorised", or a category's id. */
  category: string;
  warning: boolean;
}
