import { state } from '../../shell/state';

/** The register's own selection of the outlet's items; the back office reads them without it. */
export const REGISTER_MENU = 'view=pos-menu';

/**
 * Where the register's reads stand in `state.cache`. Lists that `resource` reads stand there too, as their name, ":",
 * the outlet and ":", such as "combos:7:"; who changes an item changes it in both of its lists.
 */
export const cacheKeys = {
  menuItems: () => `items:${state.storeId}:${REGISTER_MENU}`,
  items: () => `items:${state.storeId}:`,
  combos: () => `combos:${state.storeId}:`,
  itemBarcodes: () => `itemBarcodes:${state.storeId}`,
  itemFees: () => `itemFees:${state.storeId}`,
  itemToppings: () => `itemToppings:${state.storeId}`,
  /** Until the combo changes. */
  comboDetails: (combo: { id: number; update_time?: number }, withFees: boolean) =>
    `comboDetails:${state.storeId}:${combo.id}:${combo.update_time ?? 0}:${withFees}`,
  /** The ids of the items that a ticket of this channel, sales type and member may have. */
  menuAccess: (channel: string, salesTypeId: number | string, memberId: number | string) =>
    `menuAccess:${state.storeId}:${channel}:${salesTypeId}:${memberId}`,

  cashierProfile: () => `cashierProfile:${state.storeId}`,
  posLayout: () => `posLayout:${state.storeId}`,
  salesTypes: () => `salesTypes:${state.storeId}`,
  operationReasons: () => `operationReasons:${state.storeId}`,
  /** All orders, and the open ones that the floor shows. */
  orders: () => `cashierOrders:${state.storeId}`,
  workingOrders: () => `cashierWorkingOrders:${state.storeId}`,
  guestQr: () => `guestQr:${state.storeId}`,
  attendance: () => `attendance:${state.storeId}:${state.boot?.user.id}`,
};
