import { html } from '../../shared/page/html';
import { tr } from '../../shell/texts/language';
import { refreshNativeBarcodeScannerStatus } from '../scanner/scanner-status';
import type { SettingsTab } from '../settings/settings-tab';
import { followOutletPrinters, loadCashierSystemDetection } from './diagnostics-centre';
import { appBridge } from './diagnostics-state';

/** What is connected to this register, whether it works, and what to do when it doesn't. Everybody may use it. */
export const diagnosticsTab: SettingsTab = {
  key: 'diagnostics',
  label: 'Hardware diagnostics',
  read: ({ force }) => refreshNativeBarcodeScannerStatus(force),
  content: ({ offline }) =>
    offline && !appBridge()
      ? html`<section class="card cashier-settings-card empty"><p>${tr('The POS server is currently unreachable. Hardware can be tested from this browser once it is back.')}</p></section>`
      : html`<div id="hardware-centre"></div>`,
  bind: () => void loadCashierSystemDetection(),
  follow: followOutletPrinters,
};
