import type { OrderNotification } from '../../../../src/bridge/bridge-records';
import { deviceRecord } from '../../device-record';
import { deniedPermissions } from './permissions';

type Alert = Omit<OrderNotification, 'storeId'> & { storeId?: number };

/** The alerts that Android shows now. */
export const shownAlerts = deviceRecord<Alert[]>('order-alerts', []);

const KEPT = 5;
/** Android takes an alert back from the screen by itself. */
const SHOWN_MS = 6000;

export const orderAlerts = {
  getOrderNotificationStatus: async () => ({ granted: !(await deniedPermissions.read()).includes('notifications') }),
  async showOrderNotification(alert: Alert) {
    await shownAlerts.change(alerts => [alert, ...alerts].slice(0, KEPT));
    setTimeout(() => void shownAlerts.change(alerts => alerts.slice(0, -1)), SHOWN_MS);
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
