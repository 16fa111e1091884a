/*
 * Provides the settings tab that lists other registers on the local network, counts them by outlet
 * and lets a person search again or label one. `read` fetches the peer status, `content` turns it
 * into markup and `bind` attaches the presses. Later reports go through `showNearbyRegisters`,
 * which redraws only the elements marked with `data-part`, using the same markup functions as the
 * first drawing. Searching and labelling both end in a redraw of the whole view.
 */
import type { PosPeer, PosPeerStatus } from '../../../bridge/bridge-records';
import { drawIfChanged } from '../../../shared/page/draw-if-changed';
import { html, type Markup, raw } from '../../../shared/page/html';
import { fieldIn, textField } from '../../../shared/screen/fields';
import { formDialog } from '../../../shared/screen/form-dialog';
import { androidPosHost } from '../../../shell/android-host';
import { currentStore } from '../../../shell/current-outlet';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { services } from '../../../shell/services';
import { tr } from '../../../shell/texts/language';
import { offline, ticket } from '../../../subsystems';
import { panelHead } from '../settings-card';
import type { SettingsTab, SettingsView } from '../settings-tab';
import { bindDeviceMode, cashierDeviceModeMarkup, modeMarkup } from './device-mode-card';

/** The app needs a moment to hear who answers. */
const HEARING_MS = 1800;

/** The outlet's other registers on the local network, and which of them this one is. */
export const nearbyRegistersTab: SettingsTab<PosPeerStatus> = {
  key: 'peers',
  label: 'Nearby POS',
  ofDevice: true,
  note: 'Nearby POS labels are local; outlet verification uses a protected server-issued credential.',
  offered: androidPosHost,
  // The status from this call is handed on to both `content` and `bind`, so the two work from the
  // same report.
  read: () => offline.refreshPosPeerStatus(true),
  content: (_view, status) => cashierPosPeerSettingsMarkup(status),
  bind(panel, view, status) {
    showNearbyRegisters(status);
    bindDeviceMode(panel, view);
    // One listener on the panel serves buttons that come and go: the list of neighbours is
    // replaced with new reports, and its rows need no binding of their own.
    panel.addEventListener('click', event => {
      const button = (event.target as Element).closest<HTMLButtonElement>('[data-peer-discover], [data-peer-label]');
      if (!button) return;
      // Tested with `in` because the attribute is written without a value: `dataset.peerDiscover`
      // is an empty string, which a plain truth test would take for absent.
      if ('peerDiscover' in button.dataset) void discover(button, view);
      else openPosPeerAliasDialog(button.dataset['peerLabel']!, button.dataset['peerName']!, view);
    });
  },
};

/**
 * The `data-part` names are the link to `showNearbyRegisters`: a renamed part would be drawn once
 * and then never follow the reports. The explanation has no such name, as it doesn't depend on the
 * status.
 */
export function cashierPosPeerSettingsMarkup(status: PosPeerStatus): Markup {
  return html`${raw(cashierDeviceModeMarkup(status))}
    ${raw(
      panelHead(
        'Android APK · local network',
        'Nearby Kuvo POS',
        'Discover other Kuvo POS tablets on the same LAN and identify which ones are signed into this outlet.',
      ),
    )}
    <section class="card cashier-settings-card nearby-registers">
      <div class="register-summary" data-part="summary">${raw(summaryMarkup(status))}</div>
      ${raw(explanation())}
      <div data-part="neighbours">${raw(neighboursMarkup(status))}</div>
    </section>`;
}

/** The app reports every few seconds; a field in use, or a press on its way, must not notice. */
export function showNearbyRegisters(status: PosPeerStatus): void {
  // The keys must match the `data-part` names on the page. `mode` belongs to the device card, the
  // other two to this tab.
  const parts = { mode: modeMarkup, summary: summaryMarkup, neighbours: neighboursMarkup };
  for (const [name, markup] of Object.entries(parts)) {
    // The tab may be closed when a report comes, and the mode part is missing where the app lacks
    // LAN support, so a part that isn't found is skipped.
    const part = $(`#settings-panel [data-part="${name}"]`);
    if (part) drawIfChanged(part, markup(status));
  }
}

function summaryMarkup({ deviceName, outletName, peers = [] }: PosPeerStatus): Markup {
  // Counts only registers that can be reached now. With three peers, two of them of this outlet
  // and one of those two unavailable, the box says 1, while the list below still shows all three.
  const near = (belongs: (peer: PosPeer) => unknown) => peers.filter(peer => peer.available && belongs(peer)).length;
  // An empty name in the report falls through to the outlet chosen in the app; only if that is
  // missing too does the box say that none is configured.
  const outlet = outletName || currentStore()?.name;
  return html`${raw(summaryBox('This device', deviceName || 'Android POS', outlet ? html`<span data-no-translate>${outlet}</span>` : html`${tr('Outlet not configured')}`))}
    ${raw(
      summaryBox(
        'Same outlet',
        near(({ sameOutlet }) => sameOutlet),
        html`${tr('Authenticated with the outlet credential')}`,
      ),
    )}
    ${raw(
      summaryBox(
        'Other outlets',
        near(({ relation }) => relation === 'other_outlet'),
        html`${tr('Visible only; no business data is exchanged')}`,
      ),
    )}`;
}

function neighboursMarkup({ error, running, peers = [] }: PosPeerStatus): Markup {
  // Shown beside the listening state and not instead of it, since the two fields are reported
  // separately: an error can stand above a list that still has entries.
  return html`${raw(!!error && html`<div class="note warn"><strong>${tr('Nearby POS is not ready')}</strong><p>${tr(error)}</p></div>`)}
    <div class="discovery">
      <span class="push-state" data-status="${running ? 'live' : 'stopped'}"></span>
      <div><strong>${tr(running ? 'Listening on this LAN' : 'Discovery is stopped')}</strong>
        <small>${tr(running ? 'Nearby tablets refresh automatically every 15 seconds.' : 'Allow Local Network and Nearby Wi-Fi access to begin.')}</small></div>
      <button type="button" class="button" data-peer-discover>${tr(running ? 'Discover again' : 'Enable & discover')}</button>
    </div>
    ${raw(peers.length ? html`<ul class="register-list">${raw(peers.map(neighbour))}</ul>` : nobody())}`;
}

function summaryBox(label: string, value: string | number, text: Markup): Markup {
  return html`<div><span class="quiet">${tr(label)}</span><strong data-no-translate>${value}</strong><small>${raw(text)}</small></div>`;
}

function nobody(): Markup {
  return html`<div class="empty"><strong>${tr('No other Kuvo POS found yet')}</strong>
    <p>${tr('Keep both tablets on the same Wi-Fi or Ethernet LAN, then choose Discover.')}</p></div>`;
}

/**
 * Wording for the relations that need their own. Any other value, or none, falls back in
 * `neighbour` to the text for a register still being verified.
 */
const RELATIONS: Partial<Record<string, string>> = {
  other_outlet: 'Kuvo POS on another outlet',
  verification_failed: 'Outlet verification failed',
};

function neighbour(peer: PosPeer): Markup {
  const { deviceId, displayName, deviceName, model, host, sameOutlet, relation = '', available } = peer;
  // The display name goes before the device's own name; with neither, the row shows a translated
  // general term.
  const name = displayName || deviceName;
  // `sameOutlet` decides first, whatever the relation says. Otherwise `verification_failed` gives
  // "Outlet verification failed", and a peer without a relation gives "Verifying nearby POS".
  const shown = sameOutlet ? 'Another POS on this outlet' : (RELATIONS[relation] ?? 'Verifying nearby POS');
  return html`<li class="${sameOutlet ? 'own' : 'other'}${!available && ' stale'}">
    <div><span class="eyebrow">${tr(shown)}</span>
      <strong${!!name && ' data-no-translate'}>${name || tr('Nearby Kuvo POS')}</strong>
      <small>${model || tr('Android tablet')} · ${host || tr('LAN address pending')}</small></div>
    ${raw(sameOutlet && savedWork(peer))}
    <button type="button" class="button" data-peer-label="${deviceId}" data-peer-name="${name || tr('Nearby POS')}" ${!ticket.posSettingsEditable() && ' disabled'}>${tr('Label')}</button>
  </li>`;
}

function savedWork({ state: shown = {} }: PosPeer): Markup {
  // A missing count reads as 0. The plural is formed before translation, so `tr` gets whole
  // phrases such as "1 offline order" or "0 offline orders", with the number inside.
  const counted = (count = 0, one: string) => tr(`${count} ${one}${count === 1 ? '' : 's'}`);
  return html`<span class="saved-there">${counted(shown.pendingOrders, 'offline order')} · ${counted(shown.pendingMutations, 'queued change')}</span>`;
}

const EXPLANATION = [
  'Only POS tablets authenticated with the same server-issued outlet credential exchange offline queue counts and table claims.',
  'Order contents, members, payments, PINs, and server sessions are never advertised through discovery.',
  'Every same-outlet message is encrypted and authenticated. Another outlet can be detected but cannot read or send operational state.',
  'Saved work stays on its accepting POS until the server acknowledges it. POS Lite hands new LAN orders to the main POS; its own disconnected work stays in its local queue.',
];

function explanation(): Markup {
  return html`<div class="explained-list">
    <h3>${tr('How offline POS-to-POS communication works')}</h3>
    <ul>${raw(EXPLANATION.map(point => html`<li>${tr(point)}</li>`))}</ul>
  </div>`;
}

async function discover(button: HTMLButtonElement, view: SettingsView): Promise<void> {
  // Stops a second press while the search runs. Nothing here enables the button again; that is
  // left to the redraw at the end.
  button.disabled = true;
  button.textContent = tr('Discovering…');
  // Asks for the permission and starts the search in one call, which is why the same button serves
  // for both "Enable & discover" and "Discover again".
  const { error, sameOutletCount = 0 } = await offline.configurePosPeerNetwork({
    requestPermission: true,
    discover: true,
  });
  // An error doesn't end the function: the wait and the redraw follow either way, so the view
  // shows the state that the attempt left behind.
  if (error) toast(error, 'error');
  else toast(`${sameOutletCount} other POS on this outlet found.`);
  // The toast gives the count known when the call returned; registers that answer during the wait
  // can appear only with the redraw.
  await new Promise(done => setTimeout(done, HEARING_MS));
  // Asked after the wait, because the person may have moved to another tab by then, and that one
  // must not be drawn over.
  if (view.isCurrent()) await view.redraw();
}

/** What another register is called on this tablet. */
function openPosPeerAliasDialog(deviceId: string, currentName: string, view: Pick<SettingsView, 'redraw'>): void {
  // Starts from the name shown in the row, so an unnamed register offers the general term as its
  // label.
  formDialog(services, {
    title: tr('Label nearby POS'),
    subtitle: tr('This label is saved only on this tablet.'),
    body: textField({
      name: 'label',
      label: tr('POS label'),
      value: currentName,
      placeholder: tr('Example: Front cashier'),
      isName: true,
      more: html`maxlength="60"`,
    }),
    submit: tr('Save label'),
    // The bridge is taken for granted because the tab is offered only where `androidPosHost`
    // allows it. Spaces around the label are cut off before it is stored.
    save: form => globalThis.POSBridge!.setPosPeerAlias(deviceId, fieldIn(form, 'label').value.trim()),
    saved(status) {
      // The bridge answers with a peer status, which is handed over before the redraw so that the
      // new label is known when the list is drawn.
      offline.takePeerStatus(status);
      toast('Nearby POS label saved.');
      void view.redraw();
    },
  });
}
