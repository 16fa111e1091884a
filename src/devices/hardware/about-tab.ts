/*
 * Supplies the settings tab with facts about the register and, where the app can be updated, a
 * card for that. The content is built first as markup; `bind` then needs that markup inside the
 * panel, since it looks up the buttons there, fills in the facts and asks for the update status.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import { $ } from '../../shell/dom';
import { openHelpCenter } from '../../shell/help/help-wiring';
import { languageText, tr } from '../../shell/texts/language';
import { bridge } from '../../subsystems';
import { panelHead } from '../settings/settings-card';
import type { SettingsTab } from '../settings/settings-tab';
import { appBridge, beginDiagnostics } from './diagnostics-state';
import {
  cashierPosInformationRowsMarkup,
  loadCashierPosInformation,
  renderCashierPosInformation,
} from './pos-information';

/** Facts about this register for support, and the updates of its app. */
export const aboutTab: SettingsTab = {
  key: 'about',
  label: 'About Kuvo POS',
  content: cashierPosAboutMarkup,
  bind(panel, { offline }) {
    // Offline it only draws what is already known and requests nothing. The load isn't awaited, so
    // the tab is usable while it runs.
    const refresh = () => (offline ? renderCashierPosInformation() : void loadCashierPosInformation());
    $('#refresh-pos-information', panel)!.addEventListener('click', refresh);
    $('.cashier-guide-button', panel)!.addEventListener('click', () => void openHelpCenter());
    // The first fill takes the same path as a press of the button.
    refresh();
    // Shows the known status at once, before the slower refresh has an answer.
    bridge.renderNativeAppUpdateStatus();
    void bridge.refreshNativeAppUpdate();
  },
};

function cashierPosAboutMarkup(): Markup {
  // Comes before the rows are built below, so building this content also has an effect on the
  // diagnostics.
  beginDiagnostics();
  // Either sign is enough. Without both, the card and its `pos-app-update-details` element are
  // left out, though `bind` still asks for the status.
  const hasUpdates = globalThis.POSBridge?.appUpdateAvailable || !!appBridge();
  const guide = languageText({ en: 'Kuvo POS Guide', id: 'Panduan Kuvo POS', 'zh-CN': 'Kuvo POS 指南' });
  return html`${raw(panelHead('System & application', 'About Kuvo POS', 'Information for support, networking, and device setup.'))}
    <section class="card cashier-settings-card about-panel">
      <header class="panel-tools"><div><h3>${tr('Basic Information')}</h3><p class="quiet">${tr('Values refresh from this POS device and its connected local service.')}</p></div>
        <button type="button" class="button" id="refresh-pos-information">${tr('Refresh')}</button></header>
      <dl id="pos-information">${raw(cashierPosInformationRowsMarkup())}</dl>
    </section>
    ${raw(
      hasUpdates &&
        html`<section class="card cashier-settings-card about-panel">
      <header class="panel-tools"><div><h3>${tr('Android app updates')}</h3><p class="quiet">${tr('Updates come from this POS server, not the Play Store.')}</p></div></header>
      <div id="pos-app-update-details"></div>
    </section>`,
    )}
    <button type="button" class="button cashier-guide-button">${guide}</button>`;
}
