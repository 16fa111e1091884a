import { html, type Markup } from '../../shared/html';
import { androidPosHost } from '../../shell/android-host';
import { tr } from '../../shell/texts/language';
import { printersTab } from '../printers/printers-tab';
import { nearbyRegistersTab } from './network/nearby-registers-tab';
import { registerNetworkTab } from './network/register-network-tab';
import { offlineOrderingTab } from './offline/offline-ordering-tab';
import { templatesTab } from './print-templates';
import { behaviorTab } from './settings-behavior-card';
import { notificationsTab } from './settings-notifications-card';
import { printRulesTab } from './settings-print-rules-card';
import { promotionsTab } from './settings-promotions-card';
import type { SettingsTab } from './settings-tab';

/** All tabs of the register's settings, in their order. */
const SETTINGS_TABS: readonly SettingsTab[] = [
  behaviorTab,
  notificationsTab,
  registerNetworkTab,
  printersTab,
  printRulesTab,
  templatesTab,
  {
    key: 'scanner',
    label: 'Barcode scanner',
    ofDevice: true,
    note: 'Scanner choices are device-local. Product barcodes remain controlled in Backoffice.',
    offered: androidPosHost,
    content: notYet,
  },
  offlineOrderingTab,
  nearbyRegistersTab,
  { key: 'diagnostics', label: 'Hardware diagnostics', content: notYet },
  { key: 'about', label: 'About Kuvo POS', content: notYet },
  promotionsTab,
];

export function offeredTabs(): SettingsTab[] {
  return SETTINGS_TABS.filter(({ offered }) => offered?.() ?? true);
}

/** For a tab whose contents aren't built yet. */
function notYet(): Markup {
  return html`<section class="card cashier-settings-card empty"><p>${tr('This screen is not available yet.')}</p></section>`;
}
