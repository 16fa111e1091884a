/*
 * Draws the register view that state names, in two stages: the register's data is read and put
 * into state, then the view either paints itself or hands over markup that is set into the frame
 * here and gets its controls bound. The waits can outlast the view, so a run that finds itself
 * overtaken after one returns false and paints nothing.
 */
import { draw } from '../../shared/html';
import type { PosData } from '../../shared/records';
import { $ } from '../../shell/dom';
import { noteOwner } from '../../shell/late-replies';
import { bindPosFullscreenControls } from '../../shell/pos-fullscreen';
import { bindRegisterPlaceholder } from '../../shell/register-placeholder';
import { state } from '../../shell/state';
import { offline, ticket } from '../../subsystems';
import { posData } from './pos-data';
import { type Drawing, type FramedScreen, REGISTER_SCREENS } from './register-screens';

const WITH_DOCK = ['catalog', 'sale', 'tables'];

/** Draws the register's current view. */
export async function renderPOS(
  force = false,
  local = false,
  _background = false,
  signal: AbortSignal | null = null,
): Promise<unknown> {
  const view = state.posView;
  const sameOwner = noteOwner();
  // The view is noted before the first wait: a cashier who goes from orders to catalog during the
  // read makes the older run stop.
  const isCurrent = () => sameOwner() && state.route === 'pos' && state.posView === view && !signal?.aborted;
  const data = await posDataOrSavedCopy(force);
  if (!isCurrent()) return false;
  Object.assign(state, { posData: data, cashierProfile: data.cashierProfile });

  const drawing: Drawing = { force, local, signal, isCurrent };
  const screen = REGISTER_SCREENS[view] ?? REGISTER_SCREENS['messages']!;
  return 'draw' in screen ? screen.draw(drawing) : drawFramed(view, screen, data, drawing);
}

async function drawFramed(view: string, screen: FramedScreen, data: PosData, drawing: Drawing): Promise<unknown> {
  const content = await screen.content(data, drawing);
  if (!drawing.isCurrent()) return false;
  const host = $('#main-content')!;
  draw(host, ticket.cashierShell(view, content, screen.title(), undefined, WITH_DOCK.includes(view)));
  globalThis.VezERIR18a?.syncSwitchers(host);
  bindRegisterPlaceholder(host);
  bindPosFullscreenControls();
  screen.bind?.(host);
  return true;
}

/** Updates the register's data, as the button of its rail does. */
export async function refreshCashierData(): Promise<void> {
  state.cache = {};
  await renderPOS(true);
}

async function posDataOrSavedCopy(force: boolean): Promise<PosData> {
  // While a resume is pending, what is in state serves even a forced read.
  if (state.apkResumePending && state.posData) return state.posData;
  try {
    return await posData(force);
  } catch (failure) {
    const away = offline.offlineNetworkFailure(failure) || offline.posGatewayUnavailable(failure);
    // With offline mode already on, the saved copy answers whatever the failure was; else the
    // failure must look like a lost connection and offline mode must start.
    if (!state.offlineMode.active && !(away && (await offline.activateOfflineMode(failure)))) throw failure;
    return offline.offlinePosData();
  }
}
