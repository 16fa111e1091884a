import { draw } from '../../shared/page/html';
import { isPhoneScreen } from '../../shared/page/phone-screen';
import type { CashierProfile } from '../../shared/records';
import { restoreOrderPushBanner } from '../../shell/alerts/order-alert-preferences';
import { toast } from '../../shell/dialogs/notices';
import { $, $$ } from '../../shell/dom';
import { noteView } from '../../shell/late-replies';
import { posDirectEdit } from '../../shell/permissions';
import { page, state } from '../../shell/state';
import { updateStoreClock } from '../../shell/texts/store-clock';
import { bindPosFullscreenControls } from '../../shell/window/pos-fullscreen';
import { registerCatalog, ticket } from '../../subsystems';
import { settingsFrame } from './settings-frame';
import type { SettingsTab, SettingsView } from './settings-tab';
import { offeredTabs } from './settings-tabs';

/** Overtaken drawings stop. */
let drawings = 0;
/** What they were asked for, until one comes to its end: the newest does the work of those that it overtakes. */
let owed: { force: boolean } | undefined;
/** What the panel on the screen shows; its controls keep the profile up to date. */
let shown: { panel: HTMLElement; around: string; profile: CashierProfile } | undefined;

/**
 * Draws the register's settings with their open tab. One drawn in the `background`, because something changed
 * elsewhere, leaves a tab alone that would only look the same: somebody may be in the middle of it.
 */
export async function renderCashierSettings(
  force = false,
  signal: AbortSignal | null = state.posNavigationController?.signal ?? null,
  background = false,
): Promise<void> {
  const tabs = offeredTabs();
  const tab = tabs.find(({ key }) => key === state.cashierSettingsTab) ?? tabs[0]!;
  const mayKeep = background && !owed;
  owed = { force: force || !!owed?.force };
  const isCurrent = noteDrawing(signal);
  const view = await readView(tab, { force: owed.force, signal, isCurrent });
  if (!view || !isCurrent()) return;
  const around = drawnAround(tab, view);
  if (mayKeep && shown?.panel.isConnected && shown.around === around) {
    const hasNews = !isSame(shown.profile, view.profile);
    if (!hasNews || tab.follow) {
      tab.follow?.(view);
      shown.profile = view.profile;
      owed = undefined;
      return;
    }
  }

  const loaded = await readWhileCurrent(() => tab.read?.(view), isCurrent);
  if (!isCurrent()) return;
  state.posPrinterData = view.data;
  const panel = paint(tabs, tab, view, loaded);
  shown = { panel, around, profile: view.profile };
  owed = undefined;
}

function noteDrawing(signal: AbortSignal | null): () => boolean {
  const drawing = ++drawings;
  const { cashierSettingsTab: tab, cashierPrinterDestination: destination } = state;
  const sameView = noteView(signal);
  return () =>
    drawing === drawings &&
    sameView() &&
    state.cashierSettingsTab === tab &&
    (tab !== 'printers' || state.cashierPrinterDestination === destination);
}

type Reading = Pick<SettingsView, 'force' | 'signal' | 'isCurrent'>;

async function readView(tab: SettingsTab, reading: Reading): Promise<SettingsView | undefined> {
  const { force, signal, isCurrent } = reading;
  const read = () => registerCatalog.cashierSettingsData(force, tab.needsCatalog?.() ?? false, signal);
  const data = await readWhileCurrent(read, isCurrent);
  if (!data) return undefined;
  return {
    ...reading,
    data,
    profile: data.cashierProfile,
    editable: ticket.posSettingsEditable(),
    offline: state.offlineMode.active,
    redraw,
  };
}

/** A failure that nobody waits for any more is none. */
async function readWhileCurrent<Read>(
  read: () => Promise<Read> | undefined,
  isCurrent: () => boolean,
): Promise<Read | undefined> {
  try {
    return await read();
  } catch (failure) {
    if (isCurrent()) throw failure;
    return undefined;
  }
}

function drawnAround({ key }: SettingsTab, { editable, offline }: SettingsView): string {
  const approval = page.posSettingsApproval?.token;
  return JSON.stringify([scopeOf(key), state.cashierPrinterDestination, editable, approval, offline]);
}

function isSame(one: CashierProfile, other: CashierProfile): boolean {
  const text = ({ behavior, printers, print_rules }: CashierProfile) =>
    JSON.stringify([behavior, printers, print_rules], inOrder);
  return text(one) === text(other);
}

/** The service may name the fields of a record in an order of its own. */
function inOrder(_key: string, value: unknown): unknown {
  const isRecord = value !== null && typeof value === 'object' && !Array.isArray(value);
  return isRecord ? Object.fromEntries(Object.entries(value).sort()) : value;
}

function paint(tabs: SettingsTab[], tab: SettingsTab, view: SettingsView, loaded: unknown): HTMLElement {
  const host = $('#main-content')!;
  const scrolled = captureCashierSettingsScroll();
  const focused = focusedControl();
  globalThis.NalvoHtmlKeyboard?.dismissForBack();
  draw(host, settingsFrame(tabs, tab, view, tab.content(view, loaded)));
  restoreOrderPushBanner();
  const panel = $('#settings-panel', host)!;
  if (!view.editable) closeFields(panel);
  bindFrame(host);
  tab.bind?.(panel, view, loaded);
  globalThis.VezERIR18a?.syncSwitchers(host);
  updateStoreClock();
  bindPosFullscreenControls();
  restoreCashierSettingsScroll(scrolled, scopeOf(tab.key));
  if (focused) $(focused, host)?.focus({ preventScroll: true });
  return panel;
}

/** Whoever may not change settings can look at them. */
function closeFields(panel: HTMLElement): void {
  if (posDirectEdit('settings')) return;
  const fields = $$<HTMLInputElement>('input, select, textarea, [data-needs-approval]', panel);
  for (const field of fields) if (!('alwaysOpen' in field.dataset)) field.disabled = true;
}

function bindFrame(host: HTMLElement): void {
  for (const button of $$('[data-cashier-settings-tab]', host))
    button.addEventListener('click', () => {
      state.cashierSettingsTab = button.dataset['cashierSettingsTab']!;
      void redraw();
    });
  $('[data-settings-gate="unlock"]', host)?.addEventListener('click', () => void ticket.unlockPosSettings());
  $('[data-settings-gate="lock"]', host)?.addEventListener('click', () => void ticket.lockPosSettings());
}

function redraw(force = false): Promise<void> {
  return renderCashierSettings(force).catch((failure: Error) => toast(failure.message, 'error'));
}

/** The control in use, by what it has to itself. */
function focusedControl(): string | undefined {
  const control = document.activeElement?.closest<HTMLElement>('.settings-view [id], .settings-view [data-setting]');
  if (!control) return undefined;
  return control.id ? `#${CSS.escape(control.id)}` : `[data-setting="${control.dataset['setting']}"]`;
}

interface SettingsScroll {
  scope: string;
  top: number;
  /** Of the tabs: on a phone, a bar that is longer than the screen. */
  tabsLeft: number;
}

/** On a phone the whole screen scrolls. */
const scrolling = (panel: HTMLElement) => (isPhoneScreen() ? panel.closest('.settings-view')! : panel);

const tabBar = () => $('.settings-tabs [role="tablist"]');

/** Another tab, person or outlet starts at the top. */
function scopeOf(tab: string): string {
  return [state.boot?.user.id, state.storeId, tab].join(':');
}

function captureCashierSettingsScroll(): SettingsScroll | undefined {
  const panel = $('#settings-panel');
  if (!panel) return undefined;
  const { scrollTop: top } = scrolling(panel);
  return { scope: panel.dataset['scope'] ?? '', top, tabsLeft: tabBar()?.scrollLeft ?? 0 };
}

function restoreCashierSettingsScroll(saved: SettingsScroll | undefined, scope: string): void {
  const panel = $('#settings-panel');
  if (!panel) return;
  panel.dataset['scope'] = scope;
  if (saved?.scope === scope) scrolling(panel).scrollTop = saved.top;
  if (saved?.tabsLeft) tabBar()!.scrollLeft = saved.tabsLeft;
}
