/*
 * Creates the two long-lived records that modules of the main page share, `state` and `page`, with
 * their values from before anything has loaded. Both are built once, when this module is first
 * imported, and are changed field by field afterwards; the bindings themselves are constant, so
 * every importer sees the same record. Optional fields of `AppState`, such as `posData`, are left
 * out here and read as undefined until somebody writes them. The ticket header comes from a
 * function because it is needed afresh, not only at the start.
 */
import type { CartMeta } from '../shared/records';
import type { PageValues } from './page-fields';
import type { AppState } from './state-fields';

/** A ticket's header before anything was chosen; a new record each time. */
export function emptyCartMeta(): CartMeta {
  // The nested `delivery` is new each time as well; if it were shared, an address typed for one
  // ticket would show up in the next. Nothing chosen is written in two ways: `table_id` and
  // `member_id` are empty strings, while `sales_type_id`, `reservation_id` and
  // `discount_reason_id` are null, so a check against null alone misses the first two.
  return {
    channel: 'dine_in',
    sales_type_id: null,
    table_id: '',
    reservation_id: null,
    member_id: '',
    guest_count: 1,
    pickup_code: '',
    promotion_disabled: false,
    manual_discount_percent: 0,
    discount_reason_id: null,
    discount_reason_name: '',
    hold_all_items: false,
    delivery: { customer_name: '', customer_phone: '', address: '', province: '', city: '', notes: '' },
  };
}

/** The main page's one state. It lasts as long as the page; modules get it by reference. */
export const state: AppState = {
  boot: null,
  storeId: null,
  outletSelectionRequired: false,
  resetEmail: null,

  route: 'dashboard',
  posView: 'sale',

  cache: {},
  posPendingWrites: 0,
  posWriteRevision: 0,

  tutorial: null,
  tutorialStep: 0,
  helpMode: 'off',
  dismissedTips: new Set(),
  helpTarget: null,
  helpTimer: null,
  helpInspect: false,

  cashierProfile: null,

  cart: [],
  cartMeta: emptyCartMeta(),
  cartPreview: null,
  cartPreviewRequest: 0,
  order: null,
  editingOrderId: null,

  cashierTableGroup: 'all',
  cashierTableOrder: null,
  cashierTableEdit: null,
  cashierTableOperations: null,

  cashierOrderFilter: 'all',
  cashierOrderDate: 'latest',
  cashierOrderCashier: 'all',
  cashierOrderStatus: 'all',
  cashierOrderPayment: 'all',
  cashierOrderPage: 1,
  cashierSelectedOrderId: null,

  cashierReservationFilter: 'pending',
  cashierReservationGroup: 'all',
  cashierSelectedMemberId: null,
  cashierShiftView: 'current',
  cashierSeasonalItemId: null,
  cashierSeasonalPriceId: null,
  cashierReportPeriod: 'daily',
  cashierReportAnchor: null,
  cashierReportAnchorPeriod: null,
  cashierReportSearch: '',

  offlineMode: {
    status: null,
    snapshot: null,
    active: false,
    syncing: false,
    syncPromise: null,
    lastError: '',
    adjustments: [],
  },

  cashierSettingsTab: 'behavior',
  cashierPrinterDestination: 'lobby',
  cashierScreenDetails: null,
  cashierScreenDetection: null,
  cashierDisplayDraft: null,
  barcodeScannerStatus: null,
  posPeers: null,

  backofficeOrderFilter: 'all',

  activeTab: {},
  settingsTarget: null,
  catalogSelectedItemIds: new Set(),
  catalogFilters: {},

  dashboardView: 'overview',
  bookkeepingTab: 'expenses',
  pnlBookkeepingFilter: 'all',
  pnlBookkeepingSearch: '',
};

/**
 * Working values beside `state`, typed by `PageValues`. `offlineSnapshotWrites` starts as a
 * settled promise, so the first piece of work chained to it needn't wait or test for null.
 * `registerLastActivity` starts at the moment this module loads, so idle time counts from there
 * and not from 1970. Entries of `posRequestCache` last only as long as their key objects are in
 * use elsewhere.
 */
export const page: PageValues = {
  routeRequest: 0,
  routeCompleted: 0,
  posFullscreenEnabled: false,
  lastUserId: null,
  posRequestCache: new WeakMap(),

  posRenderRequest: 0,
  posOrderSelectionRequest: 0,
  posViewDataContext: null,
  nativeImagePrefetchKey: '',
  nativeImageManifestRevision: '',

  posSettingsApproval: null,
  posSettingsApprovalTimer: null,
  registerLastActivity: Date.now(),
  unprintedDishes: new Set(),

  zazavevoPresence: {
    status: null,
    pending: null,
    checkedAt: 0,
    binding: '',
    peerCredential: null,
    serverReached: false,
    logs: [],
    detailsOpen: false,
  },
  offlineSnapshotWrites: Promise.resolve(),
  pendingOfflineSnapshot: null,
  offlinePreparation: null,

  orderPushController: null,
  orderPushConnection: { status: 'stopped', transport: 'self-hosted-sse', store_id: null },
  nativeOrderStreamStoreId: null,
  outletSyncTimer: null,
  posLiveRefreshTimer: null,
  orderPushBannerState: null,
  orderPushAudio: null,
  orderPushSoundEnds: 0,
  qrOrderAlarmTones: new Map(),
  paymentSettingsSyncRevision: 0,
  qrPrintPending: new Set(),
  qrPrintCatchUpPending: false,
  qrCatchUpPending: false,

  dashboardRenderRequest: 0,
};
