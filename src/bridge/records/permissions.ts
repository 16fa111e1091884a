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
  /** Enough for a printer already chosen; asked for as "bluetoothConnect". */
  connect?: { granted: boolean };
}

export type PermissionMap = Partial<Record<PermissionName, Permission>>;

export interface PermissionResult {
  allGranted?: boolean;
  granted?: boolean;
  permissions?: PermissionMap;
}
