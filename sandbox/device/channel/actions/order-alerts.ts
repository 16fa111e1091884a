import type { OrderNotification } from '../../../../src/bridge/bridge-records';
import { deviceRecord } from '../../device-record';
import { deniedPermissions } from './permissions';

type Alert = Omit<OrderNotification, 'storeId'> & { storeId?: number };

/** The alerts that Android shows now. */
export const shownAlerts = deviceRecord<Alert[]>('order-alerts', []);

const KEPT = 5;

export const orderAlerts = {
  getOrderNotificationStatus: async () => ({ granted: !(await deniedPermissions.read()).includes('notifications') }),
  async showOrderNotification(alert: Alert) {
    await shownAlerts.change(alerts => [alert, ...alerts].slice(0, KEPT));
    return {};
  },
  async dismissQrOrderNotification({ qrRequestId }: Alert) {
    await shownAlerts.change(alerts => alerts.filter(alert => alert.qrRequestId !== qrRequestId));
    return {};
  },
  /** This app leaves it to the page to listen for orders. */
  startOrderNotificationStream: () => ({ started: false }),
  stopOrderNotificationStream: () => ({}),
};
