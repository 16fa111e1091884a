/*
 * Shows the stored gateway settings of one environment and writes changes back. A load puts the
 * normalized reply into state.doku, from which the panel is drawn and, unless something unsaved
 * stands there, the form is filled. A save needs such a load first: it compares the form with what
 * filled it, reads the stored settings again, sends the merged result and reloads. Counters
 * discard answers that a later request has overtaken. The panel is bound before use, and leaving
 * it drops whatever was typed.
 */
import { carryChange } from '../../shared/carry-change';
import { copyValue } from '../../shared/page/copy-value';
import { draw, html, raw } from '../../shared/page/html';
import type { RequestError } from '../../shared/requests/module-request';
import type { SentTo } from '../../shared/requests/service';
import type { GatewayCapabilities, GatewayCredential } from '../../shared/requests/service/consoles/payment-provider';
import { readDecimal } from '../../shared/screen/fields';
import { $, $$ } from '../shell/markup';
import { api } from '../shell/request';
import { state } from '../shell/state';
import { toast, toastFailure } from '../shell/toast';
import {
  bindDokuLists,
  DOKU_URL,
  dokuStatusClass,
  forgetTypedRows,
  lockDokuRows,
  readDoku,
  renderDokuCompanies,
  renderDokuStores,
} from './payment-gateway-lists';
import type { DokuConfiguration } from './payment-gateway-reply';

/** Credentials go in and never come out: what the service calls each, and its field. */
const CREDENTIALS: Record<GatewayCredential, string> = {
  client_id: 'client-id',
  secret_key: 'client-secret',
  snap_client_secret: 'snap-client-secret',
  snap_private_key: 'snap-private-key',
};

/**
 * Each entry ties a checkbox to its name in the console and its name in the service. Filling,
 * comparing and sending all go through this list, so a new capability needs an entry here.
 */
const CAPABILITIES: [field: string, held: keyof DokuConfiguration['capabilities'], sent: keyof GatewayCapabilities][] =
  [
    ['business-account', 'businessAccount', 'business_account'],
    ['qris-checkout', 'qrisCheckout', 'qris_checkout'],
    ['subaccount-service', 'subAccountService', 'sub_account_service'],
    ['webhook', 'webhookRegistered', 'webhook_registered'],
  ];

/**
 * Expects the element to be on the page. It serves the environment's select and the buttons too,
 * although it types them as inputs.
 */
const field = (name: string) => $<HTMLInputElement>(`#doku-${name}`)!;
const held = () => state.doku as DokuConfiguration | null;

/**
 * Numbers the full loads. A load whose number is no longer the latest must not touch the page when
 * its answer comes.
 */
let latestLoad = 0;
/**
 * The same for the reads after the save of a row, counted apart so that they do not cancel a full
 * load.
 */
let latestRows = 0;
/** Whose settings were shown last. */
let shownEnvironment: string | undefined;
/**
 * Settings that were never read, or another environment's, must not be written over what is stored; nor is anything
 * typed that the next answer would take the place of.
 */
let mayBeSaved = false;
/** What the form was filled from; nothing once it has been saved. */
let filled: DokuConfiguration | null = null;

/**
 * The environment stays enabled, as choosing another is the way out when the current one can not
 * be read.
 */
function allowSaving(allowed: boolean): void {
  mayBeSaved = allowed;
  const { elements } = $<HTMLFormElement>('#doku-global-form')!;
  for (const control of elements as HTMLCollectionOf<HTMLInputElement>)
    if (control !== field('environment')) control.disabled = !allowed;
}

/**
 * Locks the form, reads, then draws and unlocks. Two quick choices start loads 1 and 2; if 1
 * answers last, its number no longer matches and it is ignored, whether it succeeded or failed.
 */
export async function loadDoku(showToast = false, environment?: string): Promise<void> {
  const load = ++latestLoad;
  const tiles = $('#doku-status-grid')!;
  tiles.classList.add('dimmed');
  allowSaving(false);
  // Until the chosen environment is there, a row would go to the one before.
  if (environment !== held()?.environment) forgetSettings();
  try {
    const next = await readDoku(environment);
    if (load !== latestLoad) return;
    // Text typed in the rows belongs to the environment shown before, and must not turn up in the
    // outlets of the next one.
    if (shownEnvironment !== next.environment) forgetTypedRows();
    shownEnvironment = next.environment;
    state.doku = next;
    // Draws from state.doku, so that is set first. Saving is allowed after this, once the form has
    // been filled.
    renderDoku();
    allowSaving(true);
    if (showToast) toast('DOKU configuration refreshed.');
  } catch (error) {
    // An overtaken failure is of no interest, and a 401 gets no message here. The form stays
    // locked after a 401.
    if (load !== latestLoad || (error as RequestError).status === 401) return;
    // A failed reload of the same environment also drops the settings, so that no row is saved on
    // the strength of an old answer.
    forgetSettings();
    // With the sandbox shown, a failed load of production empties the form, while a failed reload
    // of the sandbox keeps what was typed.
    emptyPanel(environment !== shownEnvironment);
    draw(
      tiles,
      html`<div class="empty"><strong>DOKU configuration is unavailable.</strong><p>${(error as Error).message}</p></div>`,
    );
    draw(
      $('#doku-companies')!,
      html`<div class="empty">Company controls will appear when the provider endpoint is available.</div>`,
    );
    draw(
      $('#doku-stores')!,
      html`<div class="empty">Outlet mappings will appear when the provider endpoint is available.</div>`,
    );
    toastFailure(error);
  } finally {
    // An overtaken load leaves the tiles dimmed, since the later one is still running.
    if (load === latestLoad) tiles.classList.remove('dimmed');
  }
}

/**
 * Without held settings, a read that was started after the save of a row is dropped as well when
 * it arrives.
 */
function forgetSettings(): void {
  state.doku = null;
  lockDokuRows();
}

/** Nothing is known now. What was typed stays for the environment that it is meant for. */
function emptyPanel(isOther: boolean): void {
  for (const name of ['environment-badge', 'readiness-badge']) badge(name, '', false);
  for (const name of ['fallback-notice', 'foundation-readiness']) draw($(`#doku-${name}`)!, html``);
  $('#doku-readiness-reasons')!.hidden = true;
  $('#doku-global-updated')!.textContent = '';
  if (!isOther) return;
  // Blocks a save and makes the next successful load fill the form.
  filled = null;
  // The select is not matched, so the environment that was chosen remains visible after the
  // failure.
  for (const control of $$<HTMLInputElement>('#doku-global-form input, #doku-global-form textarea'))
    if (control.type === 'checkbox') control.checked = false;
    else control.value = '';
  for (const name of Object.values(CREDENTIALS)) $(`#doku-${name}-status`)!.textContent = '';
}

/**
 * Number drops trailing zeros: 20 basis points give 0.20 and read '0.2%', and 100 read '1%'.
 */
const percentText = (basisPoints: number) => `${Number((basisPoints / 100).toFixed(2))}%`;

/**
 * Also runs after the save of a row, so it must leave unsaved text in the form alone.
 */
function renderDoku(): void {
  const doku = held();
  if (!doku) return;
  // Four conditions have to hold together; 'Prepared' on the tile says no more than this.
  const isPrepared = doku.enabled && doku.checkoutEnabled && doku.integrationAvailable && doku.ready;
  // A reply that does not mention configuration_only counts as configuration only, so the managed
  // notice needs an explicit false.
  const isManaged = isPrepared && doku.posCheckoutAvailable && !doku.configurationOnly;
  badge(
    'environment-badge',
    `${doku.environment.toUpperCase()} · ${doku.enabled ? 'ENABLED' : 'INACTIVE'}`,
    doku.enabled,
  );
  badge('readiness-badge', doku.ready ? 'READY' : 'NOT READY', doku.ready);
  // Goes from the strongest state to the weakest, as managed settings are prepared too.
  const [title, more] = isManaged ? NOTICES.managed : isPrepared ? NOTICES.prepared : NOTICES.manual;
  const notice = $('#doku-fallback-notice')!;
  notice.classList.toggle('managed', isManaged);
  draw(notice, html`<strong>${title}</strong><p>${more}</p>`);
  drawTiles(doku, isPrepared);
  // What was typed stays until it is saved, or other settings are chosen.
  if (filled?.environment !== doku.environment || !isFormChanged()) fillForm(doku);
  draw(
    $('#doku-foundation-readiness')!,
    html`<strong>Safe activation gates</strong><p>Runtime network gate: ${doku.integrationAvailable ? 'available' : 'off'} · server credential encryption key: ${doku.credentialKeyAvailable ? 'loaded' : 'missing'}. Managed payment calls remain unavailable unless both are ready.</p>`,
  );
  const reasons = $('#doku-readiness-reasons')!;
  reasons.hidden = !doku.reasons.length;
  draw(
    reasons,
    html`<strong>Activation requirements</strong><ul>${raw(doku.reasons.map(reason => html`<li>${reason}</li>`))}</ul>`,
  );
  renderDokuCompanies();
  renderDokuStores();
}

/**
 * Each entry is a title and its text, in the order in which renderDoku takes them apart.
 */
const NOTICES = {
  managed: [
    'Kuvo POS-managed QRIS is available for configured outlets.',
    'Unconfigured or disabled companies and outlets continue to use the existing external QR/manual confirmation flow.',
  ],
  prepared: [
    'DOKU configuration is prepared; cashier QRIS stays manual.',
    'Live order initiation and finalization are intentionally unavailable in this preparation phase. The existing external QR/manual confirmation flow continues.',
  ],
  manual: [
    'Manual QRIS remains available.',
    'DOKU is inactive or incomplete, so cashier QRIS continues as the existing external QR/manual confirmation flow.',
  ],
};

function badge(name: string, text: string, isGood: boolean): void {
  const place = $(`#doku-${name}`)!;
  place.textContent = text;
  // Replaces the whole class, so a 'good' from the settings before does not linger.
  place.className = `badge ${isGood ? 'good' : ''}`.trim();
}

function drawTiles(doku: DokuConfiguration, isPrepared: boolean): void {
  // An unknown fee is not shown as 0%, which would read as free of charge.
  const provider = doku.providerMdrConfigured ? `${percentText(doku.providerMdrBps)} provider` : 'Provider fee unknown';
  const fees = `${provider} · ${percentText(doku.platformMarkupBps)} Kuvo POS settlement deduction`;
  // Either secret alone is not enough.
  const snap = doku.snapClientSecretConfigured && doku.snapPrivateKeyConfigured ? 'SNAP ready' : 'SNAP not configured';
  // The middle text is also what dokuStatusClass takes the tile's tone from, so a new wording can
  // change the colour.
  const tiles = [
    ['Provider', doku.enabled ? 'Enabled' : 'Inactive', `${doku.environment} environment`],
    ['Credentials', doku.credentialsConfigured ? 'Checkout ready' : 'Checkout missing', `${snap} · write-only`],
    ['Cashier QRIS', isPrepared ? 'Prepared' : 'Manual', `${fees} · live checkout unavailable`],
  ] as const;
  draw(
    $('#doku-status-grid')!,
    html`${raw(
      tiles.map(
        ([label, value, note]) =>
          html`<div class="gateway-tile ${dokuStatusClass(value)}"><small>${label}</small><strong>${value}</strong><small>${note}</small></div>`,
      ),
    )}`,
  );
}

/**
 * Remembers the settings it fills from; isFormChanged and the merge in saveDokuGlobal both measure
 * against them.
 */
function fillForm(doku: DokuConfiguration): void {
  filled = doku;
  field('enabled').checked = doku.enabled;
  field('checkout-enabled').checked = doku.checkoutEnabled;
  field('environment').value = doku.environment;
  field('callback-url').value = doku.callbackUrl;
  for (const [name, key] of CAPABILITIES) field(`capability-${name}`).checked = doku.capabilities[key];
  // 20 basis points become '0.20', which typedSettings turns back into 20, so an untouched form
  // does not look changed.
  field('platform-fee').value = (doku.platformMarkupBps / 100).toFixed(2);
  clearDokuCredentialInputs();
  // Tells whether a secret is stored without showing it, since the field itself is always blank
  // after filling.
  const tell = (name: string, isStored: boolean, missing: string) => {
    $(`#doku-${name}-status`)!.textContent = isStored ? 'Configured · leave blank to preserve' : missing;
  };
  const later = 'Not configured · needed later for subaccount provisioning and payouts';
  // The service reports the client ID and the secret key with one flag, so both fields say the
  // same.
  tell('client-id', doku.credentialsConfigured, 'Not configured');
  tell('client-secret', doku.credentialsConfigured, 'Not configured');
  tell('snap-client-secret', doku.snapClientSecretConfigured, later);
  tell('snap-private-key', doku.snapPrivateKeyConfigured, later);
  $('#doku-global-updated')!.textContent = 'Loaded safely · saved credentials are never returned to this page.';
}

/**
 * Passes over a field that is not there, where field would hand on a null.
 */
function clearDokuCredentialInputs(): void {
  for (const name of Object.values(CREDENTIALS)) {
    const input = $<HTMLInputElement>(`#doku-${name}`);
    if (input) input.value = '';
  }
}

/** Whoever comes back must see what is stored, not what was typed and never saved. */
export function leaveDoku(): void {
  clearDokuCredentialInputs();
  forgetTypedRows();
  // Otherwise the next load of the same environment could take unsaved text for work in progress
  // and keep it.
  filled = null;
}

type Change = SentTo<'PUT /api/zorim/payment-providers/doku'>;
type Settings = Omit<Change, 'environment' | 'credentials'>;

/** What the form changes, in the service's words. */
function settingsOf({ enabled, checkoutEnabled, platformMarkupBps, capabilities }: DokuConfiguration): Settings {
  // Keep the keys and their order as in typedSettings: isFormChanged compares the two as JSON
  // text, where another order would look like a change.
  return {
    enabled,
    checkout_enabled: checkoutEnabled,
    platform_fee_bps: platformMarkupBps,
    config: {
      capabilities: Object.fromEntries(
        CAPABILITIES.map(([, key, sent]) => [sent, capabilities[key]]),
      ) as GatewayCapabilities,
    },
  };
}

/**
 * Pairs of the service's name and the trimmed text. Blank fields are left out, which is how a
 * stored credential is preserved.
 */
const typedCredentials = () =>
  Object.entries(CREDENTIALS)
    .map(([key, name]) => [key, field(name).value.trim()])
    .filter(([, value]) => value);

/**
 * A field from which nothing is read counts as 0. Other unusable text is left for saveDokuGlobal
 * to refuse.
 */
const typedPercent = () => readDecimal(field('platform-fee').value, 'fraction') ?? 0;

/**
 * Reads the form in the service's words: '0,25' gives 0.25 percent and so 25 basis points. The
 * credentials are kept apart, since there is no stored value to compare them with.
 */
function typedSettings(): Settings {
  const capabilities = CAPABILITIES.map(([name, , sent]) => [sent, field(`capability-${name}`).checked]);
  return {
    enabled: field('enabled').checked,
    checkout_enabled: field('checkout-enabled').checked,
    // Half a basis point may arrive as 12.4999…
    platform_fee_bps: Math.round(Number((typedPercent() * 100).toFixed(6))),
    config: { capabilities: Object.fromEntries(capabilities) },
  };
}

/**
 * Any typed credential is a change, because those fields start blank. With nothing filled there is
 * nothing to protect, and the answer is false.
 */
function isFormChanged(): boolean {
  return (
    !!filled &&
    (typedCredentials().length > 0 || JSON.stringify(typedSettings()) !== JSON.stringify(settingsOf(filled)))
  );
}

/**
 * Takes what it needs from the page before the first await, since fields can be cleared or another
 * environment chosen while it waits.
 */
async function saveDokuGlobal(event: Event): Promise<void> {
  event.preventDefault();
  // A submit event can arrive although the button is disabled, so the lock is checked here as
  // well.
  if (!mayBeSaved || !filled) return;
  // Has to come before the fields are cleared below.
  const typed = typedCredentials();
  const fee = field('platform-fee');
  const percent = typedPercent();
  // Refused before anything is cleared, so the typed credentials are still there once the fee is
  // corrected.
  if (!Number.isFinite(percent) || percent < 0) {
    toast('Enter a valid non-negative platform fee.', 'error');
    fee.focus();
    return;
  }
  // Fixed for the whole save: the select can be changed while the request runs, but the write
  // belongs to the environment the form was filled for.
  const environment = field('environment').value;
  // The pair shows what was changed here. If the fee went from 20 to 30 and checkout stayed off,
  // while somebody else switched checkout on, 30 and on are sent.
  const [before, after] = [settingsOf(filled), typedSettings()];
  const button = field('save-global');
  button.disabled = true;
  button.textContent = 'Saving…';
  // The secrets leave the page at once and are not put back if the request fails.
  clearDokuCredentialInputs();
  try {
    // Nobody undoes what somebody else has changed since the form was filled.
    const settings = carryChange(before, after, settingsOf(await readDoku(environment)));
    // Without typed credentials this is 0, and spreading 0 adds no key to the body.
    const credentials = typed.length && { credentials: Object.fromEntries(typed) };
    await api(DOKU_URL, {
      method: 'PUT',
      body: JSON.stringify({ environment, ...settings, ...credentials } satisfies Change),
    });
    toast('DOKU provider configuration saved.');
    // The form no longer counts as changed, so the reload fills it with what the service has
    // stored.
    filled = null;
    reloadDoku(environment);
  } catch (error) {
    toastFailure(error);
  } finally {
    // A reload started above has already locked the form, so the button waits for it. After a
    // failure without a new load, it is enabled again.
    button.disabled = !mayBeSaved;
    button.textContent = 'Save provider configuration';
  }
}

/** After a save; an environment that was chosen meanwhile has been read already. */
function reloadDoku(saved: string): void {
  // Loading the saved environment after another was chosen would pull the page back from that
  // choice.
  if (field('environment').value === saved) loadDoku(false, saved);
}

/** After the save of a row, whatever else is being typed goes on. A failure says nothing of what was saved. */
async function readRowsAgain(): Promise<void> {
  // Notes the number of the latest full load without raising it: a load started meanwhile wins
  // over this read, never the other way round.
  const load = latestLoad;
  const read = ++latestRows;
  const environment = held()?.environment;
  // A failed read becomes null and is dropped silently, since the row itself may well have been
  // saved.
  const next = await readDoku(environment).catch(() => null);
  // Dropped when a full load or a later read has begun, or when the settings were forgotten while
  // this was waiting.
  if (!next || load !== latestLoad || read !== latestRows || !held()) return;
  state.doku = next;
  renderDoku();
}

/**
 * If copying fails, the address is focused and selected, so that it can be copied by hand.
 */
async function copyCallback(): Promise<void> {
  const address = field('callback-url');
  if (!address.value) return;
  try {
    await copyValue(address.value);
    toast('DOKU callback URL copied.');
  } catch {
    address.focus();
    address.select();
    toast('Select and copy the callback URL manually.', 'error');
  }
}

/**
 * Does nothing on a page without the form. It attaches listeners and reads nothing; the first load
 * is the caller's to start.
 */
export function bindDoku(): void {
  const form = $('#doku-global-form');
  if (!form) return;
  // A browser's own number field makes 25 of the "0,25" that somebody types.
  Object.assign(field('platform-fee'), { type: 'text', inputMode: 'decimal', autocomplete: 'off' });
  form.addEventListener('submit', saveDokuGlobal);
  // The value is read when the change happens, and the load locks the form and the rows before it
  // asks the service.
  field('environment').addEventListener('change', () => loadDoku(false, field('environment').value));
  field('copy-callback').addEventListener('click', copyCallback);
  // The lists get the lighter read to run after a row is saved, as a full load would lock the form
  // while somebody types in it.
  bindDokuLists(readRowsAgain);
  // A browser may keep a page in memory and show it again on going back; typed secrets should not
  // be in it then.
  addEventListener('pagehide', clearDokuCredentialInputs);
}
