/*
 * Draws the alert settings of this device and wires their controls. The switches show the
 * preferences as they are at the moment of drawing; a change is stored first and then passed to
 * the orders subsystem, which connects or syncs its stream. The connection line and the permission
 * text are snapshots too, so reconnecting and enabling alerts are followed by a redraw that reads
 * them again.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import {
  type OrderAlertPreference,
  orderPushPreference,
  setOrderPushPreference,
} from '../../shell/alerts/order-alert-preferences';
import { withButtonOff } from '../../shell/dialogs/busy-button';
import { toast } from '../../shell/dialogs/notices';
import { $, $$ } from '../../shell/dom';
import { languageText, tr } from '../../shell/texts/language';
import { orders } from '../../subsystems';
import { cashierSwitch } from './profile-controls';
import { panelHead, settingRows } from './settings-card';
import type { SettingsTab, SettingsView } from './settings-tab';

/** How this device tells of new orders. Its switches stay on the device. */
export const notificationsTab: SettingsTab = {
  key: 'notifications',
  label: 'Notifications',
  content: ({ editable }) => cashierOrderNotificationSettingsMarkup(editable),
  bind: bindNotifications,
};

function cashierOrderNotificationSettingsMarkup(editable = true): Markup {
  // `bindNotifications` finds these switches by the `order-push.` prefix and takes the
  // preference's key from the box's name, so the group and the keys used here must stay in step
  // with it.
  const row = (key: OrderAlertPreference, title: string, description: string) =>
    cashierSwitch('order-push', key, title, description, orderPushPreference(key), !editable);
  const sound = languageText({
    en: 'Play a browser alert. QR alerts on Android use Alarm volume.',
    id: 'Bunyikan notifikasi di browser. Notifikasi QR di Android menggunakan volume Alarm.',
    'zh-CN': '播放浏览器提示音。Android 上的扫码订单提示音使用闹钟音量。',
  });
  return html`${raw(
    panelHead(
      'Self-hosted real-time alerts',
      'Incoming order notifications',
      'Orders arrive through this Kuvo POS server using an authenticated live stream. Firebase and Google push services are not used.',
    ),
  )}
    ${raw(
      settingRows([
        streamHealth(),
        row(
          'enabled',
          'Receive incoming order alerts',
          'Show an in-app banner for customer QR, pickup, delivery, and integration orders on this POS device.',
        ),
        row(
          'system',
          'Native system notification',
          'Use the Android notification channel or the browser notification center when permission is granted.',
        ),
        row('sound', 'Notification sound', sound),
        capabilityTest(),
      ]),
    )}`;
}

function streamHealth(): Markup {
  // Without the global status object the stream counts as stopped, and the line reads "Connection
  // stopped" before translation; 'live' alone gives "Connected". The `data-status` attribute keeps
  // the untranslated word.
  const status = globalThis.NalvoOrderPushStatus?.status ?? 'stopped';
  const text = status === 'live' ? tr('Connected') : `${tr('Connection')} ${tr(status)}`;
  return html`<div class="push-health">
    <span class="push-state" data-status="${status}"></span>
    <div><strong>${text}</strong>
      <small>${tr('Transport: self-hosted SSE · Store-isolated · automatic reconnect and missed-event replay')}</small></div>
    <small>${permissionSource()}</small>
  </div>`;
}

/**
 * The bridge is asked first, because inside the Android app its permission counts, not the
 * browser's. The `typeof` test must come before `Notification.permission`: where the browser lacks
 * that API, naming it directly would throw.
 */
function permissionSource(): string {
  if (globalThis.POSBridge?.isAvailable) return tr('Android notification permission');
  if (typeof Notification === 'undefined') return tr('System notifications unsupported');
  return `${tr('Browser permission:')} ${tr(Notification.permission)}`;
}

/**
 * The `data-push` names are what `bindNotifications` looks up. Reconnecting carries no
 * `data-needs-approval`, as it changes no setting.
 */
function capabilityTest(): Markup {
  return html`<div class="capability-test">
    <div><strong>${tr('Capability test')}</strong>
      <small>${tr('The test uses the same visual, sound, and native notification path as a real order without creating a sale.')}</small></div>
    <div class="capability-actions">
      <button type="button" class="button" data-push="reconnect">${tr('Reconnect')}</button>
      <button type="button" class="button" data-push="enable" data-needs-approval>${tr('Enable system alerts')}</button>
      <button type="button" class="button" data-push="test" data-needs-approval>${tr('Send test notification')}</button>
    </div>
  </div>`;
}

function bindNotifications(panel: HTMLElement, view: SettingsView): void {
  for (const box of $$<HTMLInputElement>('[data-setting^="order-push."]', panel))
    box.addEventListener('change', () => {
      const name = box.name as OrderAlertPreference;
      // Stored before either call below, so that whatever they read of this preference is already
      // the new value.
      setOrderPushPreference(name, box.checked);
      if (name === 'enabled') orders.connectOrderPush();
      else orders.syncNativeOrderStream();
    });
  // The `!` holds only while `capabilityTest` draws a button for each name asked for here; a
  // missing one would stop the binding with an error.
  const button = (name: string) => $<HTMLButtonElement>(`[data-push="${name}"]`, panel)!;
  button('reconnect').addEventListener('click', () => {
    orders.reconnectOrderPush();
    void view.redraw();
  });
  // `enableSystemAlerts` handles its own failures, so the redraw follows a refusal or an error as
  // well. A permission prompt can stay open for long, hence the check that this panel is still in
  // the page.
  button('enable').addEventListener('click', async () => {
    await withButtonOff(button('enable'), enableSystemAlerts);
    if (panel.isConnected) await view.redraw();
  });
  button('test').addEventListener('click', () => orders.testOrderPush().catch(tellFailure));
}

function tellFailure(failure: Error): void {
  toast(failure.message, 'error');
}

/**
 * Ends in one of three messages: granted, not granted though in-app alerts work, or the text of
 * the failure. It doesn't reject when the request fails.
 */
async function enableSystemAlerts(): Promise<void> {
  try {
    if (await orders.enableOrderSystemNotifications()) toast('System order notifications enabled.');
    else toast('In-app alerts are enabled. Android/browser system notification permission is still off.', 'error');
  } catch (failure) {
    tellFailure(failure as Error);
  }
}
