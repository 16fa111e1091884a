/*
 * Puts the register's printer settings onto a page of the office. It reads the data, builds the
 * view that the register's printers tab expects, lets that tab make the markup and bind it, and
 * adds a save button for those who may change settings. Saving is given the same redraw function
 * as the tab.
 */
import { draw, html, raw } from '../../shared/page/html';
import { toast } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { notePage } from '../../shell/late-replies';
import { can } from '../../shell/permissions';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { devices, framework, registerCatalog } from '../../subsystems';

/** The printers and print plans of the register's settings, as a page of the office. */
export async function renderClassicPrinterSettings(force = false): Promise<void> {
  const isCurrent = notePage();
  const data = await registerCatalog.printerSettingsData(force);
  if (!isCurrent()) return;
  // Without data the page is asked for again with the same force, but not while offline, where the
  // attempt ends and the page stays as it was.
  if (!data) {
    // Somebody has changed the outlet's settings meanwhile.
    if (!state.offlineMode.active) await renderClassicPrinterSettings(force);
    return;
  }
  state.posPrinterData = data;
  const editable = can('settings', 'update');
  // Failures end in a notice here, so callers needn't catch them.
  const redraw = (again = false): Promise<void> =>
    renderClassicPrinterSettings(again).catch((failure: Error) => toast(failure.message, 'error'));
  const view = {
    data,
    profile: data.cashierProfile,
    editable,
    force,
    signal: null,
    offline: state.offlineMode.active,
    isCurrent,
    redraw,
  };
  const button = html`<button type="button" class="button primary" data-save-printers>${tr('Save settings')}</button>`;
  const host = $('#main-content')!;
  draw(
    host,
    html`${raw(framework.classicHead('printer-settings', editable ? button : undefined))}
      <div class="printer-page" data-printers>${raw(devices.printersTab.content(view, undefined))}</div>`,
  );
  // Binding needs the elements just drawn and gets the same view they were made from.
  devices.printersTab.bind!($('[data-printers]', host)!, view, undefined);
  $('[data-save-printers]', host)?.addEventListener(
    'click',
    () => void devices.saveCashierSettings({ rerender: redraw }),
  );
}
