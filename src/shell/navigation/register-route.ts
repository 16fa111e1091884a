import { offline, registerCatalog } from '../../subsystems';
import { state } from '../state';

/** Milliseconds before each new try. */
const PAUSES = [700, 2000];

/** Draws the register's view. A service that is just coming back, or still preparing, gets another chance. */
export async function renderPosRouteWithRetry(force: boolean, showLoaded: boolean): Promise<unknown> {
  const { signal } = state.posNavigationController!;
  for (let attempt = 0; ; attempt++) {
    try {
      return await registerCatalog.renderPOS(force, showLoaded, false, signal);
    } catch (failure) {
      if (signal.aborted) return false;
      if (attempt === PAUSES.length || !passesSoon(failure)) throw failure;
    }
    await new Promise(done => setTimeout(done, PAUSES[attempt]));
    if (signal.aborted) return false;
  }
}

function passesSoon(failure: unknown): boolean {
  return (failure as { code?: string }).code === 'POS_DATA_PREPARING' || offline.posGatewayUnavailable(failure);
}
