import { html, type Markup } from '../../shared/html';
import { androidPosHost } from '../../shell/android-host';
import { tr } from '../../shell/texts/language';
import { aboutTab } from '../hardware/about-tab';
import { diagnosticsTab } from '../hardware/diagnostics-tab';
import { printersTab } from '../printers/printers-tab';
import { scannerTab } from '../scanner/scanner-tab';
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
  { key: 'network', label: 'IP', content: notYet },
  printersTab,
  printRulesTab,
  templatesTab,
  scannerTab,
  {
    key: 'offline',
    label: 'Offline mode',
    ofDevice: true,
    note: 'Offline permission belongs to the outlet; downloaded data and queued orders stay on this Android device.',
    offered: androidPosHost,
    content: notYet,
  },
  {
    key: 'peers',
    label: 'Nearby POS',
    ofDevice: true,
    note: 'Nearby POS labels are local; outlet verification uses a protected server-issued credential.',
    offered: androidPosHost,
    content: notYet,
  },
  diagnosticsTab,
  aboutTab,
  promotionsTab,
];

export function offeredTabs(): SettingsTab[] {
  return SETTINGS_TABS.filter(({ offered }) => offered?.() ?? true);
}

/** For a tab whose contents aren't built yet. */
function notYet(): Markup {
  return html`<section class="card cashier-settings-card empty"><p>${tr('This screen is not available yet.')}</p></section>`;
}
