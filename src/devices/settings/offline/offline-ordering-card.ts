/*
 * Builds the offline card of the settings as markup: the risks, the outlet's permission, the state
 * of this device, the buttons and the totals the server changed. Nothing here is bound or
 * requested. The caller passes status, pictures and profile, while the signed-in user, the store
 * and the running synchronization are read from the shared state at each drawing. The smaller
 * functions each give one piece, and a piece that doesn't apply comes out as false or an empty
 * list.
 */
import { idr } from '../../../shared/money/rupiah';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { CashierProfile, OfflineModeStatus, OrderAdjustment } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { switchField } from '../../../shared/screen/fields';
import { state } from '../../../shell/state';
import { languageText, type Texts, tr } from '../../../shell/texts/language';
import { dateTime } from '../../../shell/texts/store-time';
import { offline } from '../../../subsystems';
import { panelHead } from '../settings-card';

/** What the app keeps of the catalog's pictures. */
export interface ImageStatus {
  /**
   * Pictures already held on the device.
   */
  entries?: number;
  /**
   * Downloads not finished yet; the enabling dialog polls this figure until it reaches zero or
   * time runs out.
   */
  pending?: number;
}

const SHOWN_ADJUSTMENTS = 5;

const RISKS: Texts = { en: 'Offline mode risks', id: 'Risiko mode offline', 'zh-CN': '离线模式风险' };
const PAID_HERE =
  'New orders can be paid locally after the outlet download is complete. Bills held by another POS need that POS to reconnect. Attendance evidence, refunds, invoice email, and exports need their supporting service.';
/** Without a register database. */
const PAID_LATER =
  'New orders can be paid or changed once they are synchronized; until then, take the money and print the bill. Bills held by another POS need that POS to reconnect. Attendance evidence, refunds, invoice email, and exports need their supporting service.';
/**
 * A function rather than a list, because the line on payments depends on what this device supports
 * and is chosen anew for each drawing.
 */
const riskList = () => [
  'Catalog, prices, promotions, members, stock, and tables are a saved copy and may be stale.',
  'Another device can occupy the same table or change stock while this register is offline; the server makes the final decision during sync.',
  'Safe POS changes, payments on existing orders, reservations, member actions, shifts, settings, and local receipt/kitchen printing are queued on this device.',
  offline.localFirstSupported() ? PAID_HERE : PAID_LATER,
  'A rejected order remains visibly stored on this device for correction; it is never silently discarded.',
  'While this register remains disconnected or the POS server is unreachable, Android sends a reminder every two hours to reconnect and synchronize sales, reports, stock, and shifts.',
];
/**
 * Holds its own translations and is read through languageText, unlike the risks, which go through
 * tr.
 */
const PERMISSION: Texts = {
  en: 'Enabled by default in the APK. Outlet data downloads automatically after login. An explicit admin or device disable is retained.',
  id: 'Aktif secara bawaan di APK. Data outlet diunduh otomatis setelah login. Penonaktifan oleh admin atau perangkat tetap berlaku.',
  'zh-CN': 'APK 默认启用。登录后自动下载门店数据。管理员或设备明确禁用的设置会保留。',
};

/** Whether this register may go on without the service, what that risks, and what waits here. */
export function cashierOfflineSettingsMarkup(
  status: OfflineModeStatus,
  images: ImageStatus | null,
  profile: CashierProfile,
  editable: boolean,
  outletEditable = editable,
): Markup {
  // A count that is absent adds nothing: one failed order with no figure for mutations gives 1.
  // The sum feeds both the device box and the warning below it.
  const failed = Number(status.failedOrders ?? 0) + Number(status.failedMutations ?? 0);
  // Only an explicit true allows it, so a profile without the setting counts as not allowed.
  const isAllowed = profile.behavior.offline_mode_allowed === true;
  // Follows the right to edit the outlet, which may differ from the right to edit this device;
  // when the caller names just one, it stands for both.
  const permission = switchField({
    name: 'offline_mode_allowed',
    label: tr('Allow offline mode for this outlet'),
    hint: languageText(PERMISSION),
    on: isAllowed,
    disabled: !outletEditable,
  });
  // Enabling needs the outlet's permission and the right to edit the outlet, while disabling needs
  // only the right to edit the device. A device can therefore still be switched off after the
  // outlet's permission has been withdrawn.
  return html`${raw(
    panelHead(
      'Android APK only',
      'Offline ordering',
      'Keep this register able to create orders if its Wi-Fi or POS server connection stops.',
    ),
  )}
    <section class="card cashier-settings-card offline-risks">
      <h3>${languageText(RISKS)}</h3>
      <ul>${raw(riskList().map(risk => html`<li>${tr(risk)}</li>`))}</ul>
    </section>
    <section class="card cashier-settings-card setting-rows">
      ${raw(permission)}
      ${raw(deviceBox(status, images, failed))}
      <div class="device-actions">${raw(enableButton(status, editable, isAllowed && outletEditable))}${raw(syncButton(status))}</div>
      ${raw(failed > 0 && failures(failed))}
      ${raw(adjustments(state.offlineMode.adjustments))}
    </section>`;
}

export function counted(count: number, one: string): string {
  // The number is part of the text given to tr, so 1 asks for '1 catalog image' and 3 for '3
  // catalog images'. It only suits words whose plural just adds an s.
  return tr(`${count} ${one}${count === 1 ? '' : 's'}`);
}

/** Whether the device has a copy of the outlet for whoever works here. */
export function copyText({ snapshotSavedAt, storeId, userId }: OfflineModeStatus): Markup {
  // Both must match: a copy saved by another cashier of this store, or by this cashier in another
  // store, does not count as theirs.
  const isOurs = sameId(userId, state.boot?.user.id) && sameId(storeId, state.storeId);
  if (snapshotSavedAt && isOurs)
    return html`${tr('Outlet data saved')} <span data-no-translate>${dateTime(snapshotSavedAt)}</span>.`;
  // Two cases are left: a copy exists but belongs to someone else or another store, or there is no
  // copy at all. The texts differ so that a cashier isn't told the device is empty when it isn't.
  return html`${tr(
    snapshotSavedAt
      ? 'This cashier can’t work offline here yet. Keep the register online until their outlet data is downloaded.'
      : 'No offline outlet data has been downloaded. Keep the register online until the first download finishes.',
  )}`;
}

function deviceBox(status: OfflineModeStatus, images: ImageStatus | null, failed: number): Markup {
  const { enabled, deviceId } = status;
  const waiting = counted(offline.offlinePendingCount(status), 'pending operation');
  // Left out at zero, so the line then shows only the waiting operations.
  const refused = failed ? ` · ${tr(`${failed} failed`)}` : '';
  // With no image status at hand both figures are zero, and the sentence on pictures disappears
  // instead of claiming an empty cache.
  const { entries = 0, pending = 0 } = images ?? {};
  // Each part brings its own leading space because they follow the copy text directly. With 12
  // entries and 3 pending both appear; with 12 and 0 only the first does.
  const pictures = [
    entries > 0 && html` ${counted(entries, 'catalog image')} ${tr('cached.')}`,
    pending > 0 && html` ${counted(pending, 'image download')} ${tr('still running.')}`,
  ];
  return html`<div class="device-box" data-on="${String(enabled === true)}">
    <strong>${tr(enabled ? 'Enabled on this device' : 'Disabled on this device')}</strong>
    <span>${waiting}${refused}</span>
    <p class="quiet"><span data-part="copy">${raw(copyText(status))}</span>${raw(pictures)}</p>
    <p class="quiet">${tr('Offline device ID')}: <code data-no-translate>${deviceId || tr('Device ID unavailable')}</code></p>
  </div>`;
}

function enableButton({ enabled }: OfflineModeStatus, editable: boolean, mayDownload: boolean): Markup {
  // The buttons exclude each other, and their data attributes differ, so a handler can tell which
  // of the two was drawn. A button the user may not use stays visible but disabled.
  if (enabled)
    return html`<button type="button" class="button" data-offline-disable data-needs-approval${!editable && ' disabled'}>${tr('Disable on this device')}</button>`;
  return html`<button type="button" class="button primary" data-offline-enable data-needs-approval${!mayDownload && ' disabled'}>${tr('Download data & enable')}</button>`;
}

function syncButton(status: OfflineModeStatus): Markup {
  const { syncing, active } = state.offlineMode;
  // A run in progress turns the button off, whatever is waiting. Otherwise being in offline mode
  // is enough even with nothing queued, and so is a single pending operation while online.
  const isUseful = !syncing && (active || offline.offlinePendingCount(status) > 0);
  return html`<button type="button" class="button" data-offline-sync-now${!isUseful && ' disabled'}>${tr(syncing ? 'Synchronizing…' : 'Synchronize now')}</button>`;
}

/**
 * The caller asks for this only when something failed, so a count of zero never gets here.
 */
function failures(failed: number): Markup {
  return html`<div class="note warn"><strong>${tr(`${failed} operation${failed === 1 ? '' : 's'} need attention`)}</strong>
    <p>${tr('They are still stored locally. Reconnect, sign in to the same outlet, and retry. A server conflict will stay visible here.')}</p></div>`;
}

function adjustments(all: readonly OrderAdjustment[]): Markup | false {
  // Takes the end of the list and keeps its order: of 8 adjustments the fourth to the eighth are
  // shown, and of 3 all of them. An order without a number is named by its client id, and an empty
  // list gives false, so no heading stands alone.
  const rows = all
    .slice(-SHOWN_ADJUSTMENTS)
    .map(
      ({ orderNumber, clientId, localTotal, serverTotal }) =>
        html`<li><span data-no-translate>${orderNumber || clientId}</span> · ${tr('offline')} ${idr(localTotal)} → ${tr('server')} ${idr(serverTotal)}</li>`,
    );
  return (
    rows.length > 0 &&
    html`<div class="adjusted-totals"><strong>${tr('Totals adjusted by the server')}</strong><ul>${raw(rows)}</ul></div>`
  );
}
