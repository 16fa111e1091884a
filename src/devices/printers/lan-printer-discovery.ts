/*
 * Draws a panel that looks for network printers and wires it to the host, port and name fields of
 * the form around it. The panel must already be in the container when bindLanPrinterDiscovery
 * runs. Binding first reads the networks on offer; then a scan lists printers to choose from, and
 * a check tries the address already typed. Both go through the printer bridge or the service,
 * whose replies spell some fields differently, so modelOf and latencyOf even them out. Choosing a
 * printer only fills in the fields; saving is left to the form.
 */
import type { DeviceCheck, FoundDevice } from '../../bridge/bridge-records';
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { ReplyTo, SentTo } from '../../shared/requests/service';
import { $, $$ } from '../../shell/dom';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { registerPrinterAppRequired } from '../printer-bindings';
import { printerBridge } from '../printer-targets';
import { type StatusTone, setPrinterDialogStatus, statusLine } from './printer-dialog';
import { notPrivateAddress, privateLanPrinterAddress } from './printer-ip-editor';

const RAW_PORT = 9100;

/** Finds the printers of a network. The app looks from the tablet; without it, the service looks from where it stands. */
export function lanPrinterDiscoveryPanel(registerOnly = false): Markup {
  // Find starts disabled until a network is offered, while the check needs nothing but the typed
  // address and is ready at once.
  return html`<section class="lan-discovery" data-lan-discovery>
    <div><h3>${tr('Find printers on this LAN')}</h3>
    <p class="quiet">${tr('Scans port 9100 on one local /24 network. Discovery only checks connectivity and does not print.')}</p></div>
    <label class="labelled-field"><span>${tr(registerOnly ? 'Register network' : 'POS server network')}</span><span class="field"><select data-lan-network><option value="">${tr('Detecting networks…')}</option></select></span></label>
    <div class="lan-buttons"><button type="button" class="button" data-lan-find disabled>${tr('Find LAN printers')}</button><button type="button" class="button" data-lan-check>${tr('Check entered address')}</button></div>
    ${raw(statusLine('Checking network availability…'))}
    <ul class="found-devices"></ul>
  </section>`;
}

/** Where the address is typed, and what a found printer fills in. */
export interface DiscoveryFields {
  /**
   * A field left out or null is looked up by name in the container; if it is not there either, it
   * is simply not filled in.
   */
  host?: HTMLInputElement | null;
  port?: HTMLInputElement | null;
  name?: HTMLInputElement | null;
}

/** As the app or the service reports it. */
type FoundPrinter = Partial<FoundDevice> & {
  /**
   * The same facts come in camel case or with underscores depending on who answers, and any of
   * them may be missing, so readers need a fallback.
   */
  latency_ms?: number;
  factoryName?: string;
  factory_name?: string;
  serviceName?: string;
  service_name?: string;
};
type CheckReply = DeviceCheck & { latency_ms?: number };

interface Network {
  /**
   * Empty when the entry is a message rather than a network, which keeps the Find button disabled.
   */
  address: string;
  label: string;
}

/**
 * Binds a panel once and does nothing if the container has none. With registerOnly the service is
 * never asked: either the bridge does the work or the panel stays disabled.
 */
export function bindLanPrinterDiscovery(
  container: HTMLElement,
  given: DiscoveryFields = {},
  registerOnly = false,
): void {
  const panel = $('[data-lan-discovery]', container);
  // A second call must stop here, or each click would start two scans or checks.
  if (!panel || panel.dataset['bound']) return;
  panel.dataset['bound'] = 'yes';
  // Forms name their fields in two ways; for the host this looks for [name="host"],
  // [name="printer_host"].
  const named = (...names: string[]) =>
    $<HTMLInputElement>(names.map(name => `[name="${name}"]`).join(', '), container);
  const host = given.host ?? named('host', 'printer_host');
  const port = given.port ?? named('port', 'printer_port');
  const nameField = given.name ?? named('name');
  const networks = $<HTMLSelectElement>('[data-lan-network]', panel)!;
  const findButton = $<HTMLButtonElement>('[data-lan-find]', panel)!;
  const checkButton = $<HTMLButtonElement>('[data-lan-check]', panel)!;
  const results = $('.found-devices', panel)!;
  const tell = (message: string, tone: StatusTone = '') =>
    setPrinterDialogStatus($('.printer-status', panel), message, tone);
  // Asked anew for each action, so a bridge that appears after binding is used from then on.
  const usesApp = () => registerOnly || !!printerBridge();

  const offer = (choices: readonly Network[]) => {
    const options = choices.map(({ address, label }) => html`<option value="${address}">${tr(label)}</option>`);
    draw(networks, html`${raw(options)}`);
    // Read after drawing, because the value is that of the option the browser has just selected.
    // An empty address disables the button.
    findButton.disabled = !networks.value;
  };

  // No listeners are attached on this path and the panel stays marked as bound, so binding it
  // again will not wake it.
  if (registerOnly && !printerBridge()) {
    offer([{ address: '', label: 'Android app required' }]);
    checkButton.disabled = true;
    tell(registerPrinterAppRequired(), 'error');
    return;
  }
  // The handlers catch their own failures and show them in the status line, so their promises can
  // be dropped.
  findButton.addEventListener('click', () => void find());
  checkButton.addEventListener('click', () => void check());
  void readNetworks();

  async function readNetworks(): Promise<void> {
    if (printerBridge()) {
      // A tablet scan takes no network, so the address here matters only in being non-empty, which
      // enables the Find button.
      offer([{ address: 'android-local', label: 'This Android device’s local network' }]);
      tell('Android will request Local Network permission before scanning this outlet network.');
      return;
    }
    try {
      const url = `/api/lan-printers/interfaces?store_id=${state.storeId}`;
      const { interfaces } = (await api<ReplyTo<'GET /api/lan-printers/interfaces'>>(url)).data;
      offer(interfaces.length ? interfaces : [{ address: '', label: 'No private LAN detected' }]);
      const found = `${interfaces.length} private POS server ${interfaces.length === 1 ? 'network was' : 'networks were'} detected. Choose Find LAN printers to scan safely.`;
      if (interfaces.length) tell(found);
      else tell('No private IPv4 LAN was detected on the POS server.', 'error');
    } catch (failure) {
      // Find stays disabled after a failed reading, but an address can still be checked by hand.
      offer([{ address: '', label: 'Network detection failed' }]);
      tell((failure as Error).message, 'error');
    }
  }

  async function check(): Promise<void> {
    // A value made only of dots, such as '...', counts as no address; a filled one passes
    // unchanged.
    const address = host?.value.trim().replace(/^\.+$/, '') ?? '';
    if (!address) {
      tell('Enter or select a printer IPv4 address first.', 'error');
      return;
    }
    if (registerOnly && !privateLanPrinterAddress(address)) {
      tell(notPrivateAddress(), 'error');
      return;
    }
    // A missing field gives NaN and a blank one 0, and both fall back to 9100.
    const target = { host: address, port: Number(port?.value) || RAW_PORT };
    checkButton.disabled = true;
    tell(`Checking ${target.host}:${target.port}…`, 'busy');
    try {
      const reply = usesApp()
        ? ((await printerBridge()!.checkDevice({ transport: 'tcp', ...target })) as CheckReply)
        : await askService('check', target);
      const place = `${reply.host ?? target.host}:${reply.port ?? target.port}`;
      // A printer that does not answer is an ordinary reply with its own message; the catch below
      // is for a question that failed itself.
      if (reply.reachable) tell(`Connected to ${place} in ${latencyOf(reply)} ms.`, 'success');
      else tell(`Could not connect to ${place}. ${tr(reply.message || 'Check the printer and network.')}`, 'error');
    } catch (failure) {
      tell((failure as Error).message, 'error');
    } finally {
      checkButton.disabled = false;
    }
  }

  async function find(): Promise<void> {
    // Taken before the scan starts, so a different choice made meanwhile does not alter the one
    // under way.
    const network = networks.selectedOptions[0];
    if (!network?.value) return;
    findButton.disabled = true;
    // Earlier results go first, so an old printer cannot be picked while the new scan runs.
    draw(results, html``);
    tell(
      `Scanning ${network.textContent || tr('the selected LAN')} on port 9100… This can take several seconds.`,
      'busy',
    );
    try {
      const { printers, where } = usesApp() ? await scanFromTablet() : await scanFromService(network.value);
      showResults(printers, where);
    } catch (failure) {
      tell((failure as Error).message, 'error');
    } finally {
      // Follows the same rule as offer instead of simply enabling the button.
      findButton.disabled = !networks.value;
    }
  }

  function showResults(printers: readonly FoundPrinter[], where: string): void {
    if (!printers.length) {
      tell('No raw ESC/POS printer answered on port 9100.', 'empty');
      const advice = tr(
        'Check that the printer is on, connected to the same router, and has raw TCP/ESC-POS printing enabled.',
      );
      draw(results, html`<li class="advice">${advice}</li>`);
      return;
    }
    tell(
      `Found ${printers.length} reachable printer ${printers.length === 1 ? 'address' : 'addresses'} on ${where}.`,
      'success',
    );
    draw(results, html`${raw(printers.map(foundPrinter))}`);
    // Buttons are paired with printers by position, which holds because foundPrinter draws exactly
    // one button for each printer in list order.
    $$('button', results).forEach((button, index) => {
      button.addEventListener('click', () => use(printers[index]!));
    });
  }

  function use(printer: FoundPrinter): void {
    const model = modelOf(printer);
    const address = printer.host ?? '';
    fill(host, address);
    fill(port, String(printer.port ?? RAW_PORT));
    // A name somebody typed is kept. Only a blank or the standard name, in English or in the
    // current language, gives way to the model or to a name built from the address.
    const typed = nameField?.value.trim();
    if (!typed || typed === 'Network receipt printer' || typed === tr('Network receipt printer'))
      fill(nameField, model || `${tr('LAN printer')} ${address}`);
    // Past a long list of others, the address is out of sight.
    panel!.closest('.modal-body')?.scrollTo({ top: 0 });
    const place = `${address}:${printer.port ?? RAW_PORT}`;
    tell(`${[model, place].filter(Boolean).join(' · ')} selected. Save the printer to keep it.`, 'success');
  }
}

/** What listens to the field hears of it, as if somebody had typed it. */
function fill(field: HTMLInputElement | null, value: string): void {
  if (!field) return;
  // Setting a value from code raises no input event, so it is sent by hand, after the value is in
  // place for listeners to read.
  field.value = value;
  field.dispatchEvent(new Event('input', { bubbles: true }));
}

interface Scan {
  printers: readonly FoundPrinter[];
  where: string;
}

async function scanFromTablet(): Promise<Scan> {
  // The bridge is taken for granted: find comes here when usesApp says yes, and a register-only
  // panel without a bridge was never given its listeners.
  const { devices = [] } = await printerBridge()!.scanDevices({ transports: ['lan'], lan: { port: RAW_PORT } });
  return { printers: devices, where: tr("this Android device's local network") };
}

async function scanFromService(interface_address: string): Promise<Scan> {
  const reply = await askService('discover', {
    interface_address,
    port: RAW_PORT,
  });
  return { printers: reply.printers, where: reply.interface.subnet };
}

type Question = 'check' | 'discover';

/** The service looks through a whole network. */
const ANSWER_MS = 30_000;

/** Asks the service to look from its own network. */
export async function askService<Asked extends Question>(
  question: Asked,
  about: Omit<SentTo<`POST /api/lan-printers/${Asked}`>, 'store_id'>,
): Promise<ReplyTo<`POST /api/lan-printers/${Asked}`>['data']> {
  type Reply = ReplyTo<`POST /api/lan-printers/${Asked}`>;
  // The store is added here for both questions, and the type of about keeps callers from passing
  // their own.
  const body = JSON.stringify({ store_id: state.storeId, ...about });
  return (await api<Reply>(`/api/lan-printers/${question}`, { method: 'POST', body, timeoutMs: ANSWER_MS })).data;
}

function foundPrinter(printer: FoundPrinter): Markup {
  const model = modelOf(printer);
  const service = printer.serviceName || printer.service_name || 'Raw ESC/POS';
  // Without a model the host is already the heading, so it is left out here. Such a printer may
  // read 'Raw ESC/POS · port 9100 · 12 ms'; with a model, the host comes first.
  const line = [
    model && printer.host,
    `${service}`,
    `${tr('port')} ${printer.port ?? RAW_PORT}`,
    `${latencyOf(printer)} ms`,
  ];
  return html`<li><span><strong data-no-translate>${model || printer.host}</strong><small data-no-translate>${line.filter(Boolean).join(' · ')}</small></span><button type="button" class="button">${tr('Use this printer')}</button></li>`;
}

/**
 * A factory name wins over the plain name, and empty strings are passed over.
 */
function modelOf({ factoryName, factory_name, name }: FoundPrinter): string {
  return factoryName || factory_name || name || '';
}

function latencyOf({ latencyMs, latency_ms }: { latencyMs?: number; latency_ms?: number }): number {
  // A measured 0 is kept by ??; a reply without a time also shows as 0.
  return latencyMs ?? latency_ms ?? 0;
}
