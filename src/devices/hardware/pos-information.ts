/*
 * Builds the list of facts about this register and draws it into the page. The values come from
 * the shared diagnostics, which a refresh fills through `loadCashierDiagnostics`; whatever is
 * missing there is replaced by what the browser itself can tell. Rows are made with plain English
 * labels, translated when they become markup and then drawn, so a redraw without a reload shows
 * the last known state.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { $ } from '../../shell/dom';
import { tr } from '../../shell/texts/language';
import { cashierPosSystemTime } from '../../shell/texts/store-clock';
import { appBridge, cashierHardwareDiagnostics as diagnostics } from './diagnostics-state';
import { loadCashierDiagnostics } from './runtime-status';

type Row = readonly [label: string, value: string];

/** What support asks about this register. */
export function cashierPosInformationRows(): Row[] {
  // After a load one of the two is null: the app fills the capabilities, the service fills the
  // server part. Empty objects let the rows below fall back one by one.
  const server = diagnostics.server ?? {};
  const capabilities = diagnostics.capabilities ?? {};
  const { androidVersion, androidApi, manufacturer, brand, model, device, localIp, proxyServer } = capabilities;
  const isApp = !!appBridge();
  // With no version but API level 33, the row reads "Android API 33".
  const android = androidVersion || (androidApi ? `API ${androidApi}` : 'version unavailable');
  // Missing parts drop out together with their slash: a brand and a device without a model give
  // "brand/device".
  const tablet = [manufacturer || brand, model, device].filter(Boolean).join('/') || 'Android POS device';
  // The address the app knows comes before the first one the service lists; the host name of the
  // page is a last resort.
  const address = localIp || server.interfaces?.[0]?.address || location.hostname || 'Unavailable';
  const noProxy = tr(isApp ? 'None' : 'None reported by browser');
  return [
    ['Software Version', server.version || '2.0.0'],
    ['System Information', isApp ? `Android ${android}` : `${platformName()} · ${browserName()}`],
    ['Device Information', isApp ? tablet : `${platformName()} / ${browserName()}`],
    ['Local IP', address],
    ['System Time', cashierPosSystemTime()],
    ['Resolving Power', screenText()],
    ['Proxy Server', proxyServer || server.proxy_server || noProxy],
  ];
}

function screenText(): string {
  const { screenWidthPx, screenHeightPx, densityDpi } = diagnostics.capabilities ?? {};
  // A missing size becomes NaN, which `||` replaces just as it does 0.
  const [width, height] = [Number(screenWidthPx) || screen.width, Number(screenHeightPx) || screen.height];
  // Browsers count 96 CSS pixels to the inch, so a pixel ratio of 1.5 gives 144 dpi.
  const density = Number(densityDpi) || Math.round(96 * (devicePixelRatio || 1));
  return `${width} × ${height} · ${density} dpi`;
}

interface ClientHints {
  platform?: string;
  brands?: { brand: string; version: string }[];
}

function clientHints(): ClientHints {
  // Some browsers lack this property, and the cast supplies its type; without it the callers get
  // an empty object and use older sources.
  return (navigator as { userAgentData?: ClientHints }).userAgentData ?? {};
}

function platformName(): string {
  return clientHints().platform || navigator.platform || 'Browser';
}

/** Each browser also names those that it resembles, so their order counts. */
const BROWSERS = [
  ['Edg/', 'Microsoft Edge'],
  ['Chrome/', 'Google Chrome'],
  ['Firefox/', 'Mozilla Firefox'],
  ['Safari/', 'Safari'],
] as const;

function browserName(): string {
  const brands = clientHints().brands ?? [];
  // Chromium browsers add a made-up brand such as "Not A;Brand", and list "Chromium" beside their
  // own name. If nothing else is left, the user agent string decides.
  const real = brands.filter(({ brand }) => !/^not/i.test(brand) && brand !== 'Chromium');
  if (real.length) return real.map(({ brand, version }) => `${brand} ${version}`).join(', ');
  return BROWSERS.find(([mark]) => navigator.userAgent.includes(mark))?.[1] ?? 'Web browser';
}

export function cashierPosInformationRowsMarkup(): Markup {
  // The id goes by the untranslated label, so the comparison must not be made on the result of
  // `tr`.
  const rows = cashierPosInformationRows().map(
    ([label, value]) =>
      html`<dt>${tr(label)}</dt><dd data-no-translate${raw(label === 'System Time' && html` id="pos-basic-system-time"`)}>${value}</dd>`,
  );
  return html`${raw(rows)}`;
}

export function renderCashierPosInformation(): void {
  const list = $('#pos-information');
  if (list) draw(list, cashierPosInformationRowsMarkup());
}

/** Asks anew. What can't be read stays as it was last known. */
export async function loadCashierPosInformation(): Promise<void> {
  const button = $<HTMLButtonElement>('#refresh-pos-information');
  const show = (isBusy: boolean) => {
    if (!button) return;
    button.disabled = isBusy;
    button.textContent = tr(isBusy ? 'Refreshing…' : 'Refresh');
  };
  show(true);
  // `false` makes a failure come back as null instead of being thrown, so the lines below still
  // run and the button is switched on again.
  await loadCashierDiagnostics(false);
  renderCashierPosInformation();
  show(false);
}
