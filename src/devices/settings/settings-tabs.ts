/*
 * Fixes the order of the settings tabs and picks those to show. The choice is made afresh with
 * each call, so a changed permission counts from the next one.
 */
import { aboutTab } from '../hardware/about-tab';
import { diagnosticsTab } from '../hardware/diagnostics-tab';
import { printersTab } from '../printers/printers-tab';
import { scannerTab } from '../scanner/scanner-tab';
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
  scannerTab,
  offlineOrderingTab,
  nearbyRegistersTab,
  diagnosticsTab,
  aboutTab,
  promotionsTab,
];

/**
 * A tab without `offered` gives undefined, which `??` turns into true; an answer of false stays
 * false. The result is a new array, so changing it leaves the list itself alone.
 */
export function offeredTabs(): SettingsTab[] {
  return SETTINGS_TABS.filter(({ offered }) => offered?.() ?? true);
}
