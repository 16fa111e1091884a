import type { SettingsTab } from '../settings/settings-tab';
import { shownDestination } from './printer-destination';
import { bindPrinterSettingsActions } from './printer-settings-actions';
import { cashierPrinterSettingsPanel } from './printers-panel';

/** The outlet's printers and what each of them prints. */
export const printersTab: SettingsTab = {
  key: 'printers',
  label: 'Printer',
  // Kitchen plans name dishes and parts of the menu.
  needsCatalog: () => shownDestination() === 'kitchen',
  content: ({ profile, editable }) => cashierPrinterSettingsPanel(profile, shownDestination(), editable),
  bind(panel, view) {
    bindPrinterSettingsActions(panel, shownDestination(), view.redraw);
    globalThis.NalvoPosOperations?.printerSettings(view.profile);
    globalThis.NalvoPrintTasks?.mountSettings();
  },
};
