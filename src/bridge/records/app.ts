/** What the app says about itself and the tablet; it may leave out any of it. */
export interface BridgeCapabilities {
  /** The app reads the register's data from the service itself when asked. */
  posCloudRead?: boolean;
  posCloudFinanceRead?: boolean;
  /** Present when the app updates itself. */
  appUpdate?: AppUpdateStatus;
  uiPackage?: UiPackageStatus;
  bridgeVersion?: number | string;
  androidApi?: number;
  androidVersion?: string;
  manufacturer?: string;
  brand?: string;
  model?: string;
  device?: string;
  localIp?: string;
  screenWidthPx?: number;
  screenHeightPx?: number;
  densityDpi?: number;
  proxyServer?: string;
}

/** How the app's own update stands. */
export interface AppUpdateStatus {
  installedVersion?: string;
  installedVersionCode?: number;
  availableVersion?: string;
  availableVersionCode?: number;
  /** "release" or "legacy": where the app's packages come from. */
  channel?: string;
  /** "checking", "downloading", "ready", "confirmation-required", "installing", "up-to-date", "error" … */
  state?: string;
  checking?: boolean;
  /** A verified update is downloaded. */
  ready?: boolean;
  automaticUpdates?: boolean;
  /** False when Android doesn't let the app install packages. */
  canRequestInstall?: boolean;
  /** Android's installer stopped the update. */
  installerNeedsAttention?: boolean;
  lastError?: string;
  lastCheckTime?: number;
  bytes?: number;
  downloadedBytes?: number;
  /** The app can hand the download to the browser. */
  browserInstallAvailable?: boolean;
  supportsDeferral?: boolean;
  handlesAutomaticInstallPrompts?: boolean;
  deferredUntilNextStart?: boolean;
  deferredUntil?: number;
}

/** The package of pages that the app runs, and the one that waits. */
export interface UiPackageStatus {
  activeVersion?: string;
  downloadedVersion?: string;
  updateEnabled?: boolean;
  /** The page can be restarted into a downloaded package at once. */
  reloadSupported?: boolean;
  checking?: boolean;
  lastError?: string;
}

export interface UiPackageCheck extends UiPackageStatus {
  /** "failed" and "already-checking" are failures. */
  result?: string;
  message?: string;
}

export interface FullscreenStatus {
  enabled?: boolean;
  mode?: string;
  persistent?: boolean;
}

/** An order alert that Android shows. */
export interface OrderNotification {
  eventId?: string | number;
  eventType?: string;
  storeId?: number;
  orderId?: number | null;
  orderNumber?: string;
  openQrInbox?: boolean;
  title: string;
  body: string;
  sound?: boolean;
  qrRequestId?: number | null;
  qrRequestPublicId?: string;
  qrAutoApproved?: boolean;
  qrSubmittedTime?: number;
}

export type PermissionName =
  | 'bluetooth'
  | 'bluetoothConnect'
  | 'location'
  | 'localNetwork'
  | 'nearbyWifi'
  | 'photos'
  | 'notifications'
  | 'camera'
  | 'usb';

export interface Permission {
  granted: boolean;
  /** Why it is as it is. */
  reason?: string;
  /** Android's own names of what it refuses. */
  denied?: string[];
  /** Android asks no more: only its settings can grant it. */
  settingsRequired?: boolean;
  /** Enough for a printer already chosen; asked for as "bluetoothConnect". */
  connect?: { granted: boolean };
}

export type PermissionMap = Partial<Record<PermissionName, Permission>>;

export interface PermissionResult {
  allGranted?: boolean;
  granted?: boolean;
  permissions?: PermissionMap;
}
