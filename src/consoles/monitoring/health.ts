/*
 * Reads the server's health, keeps it in the shared state and draws it into the top bar and the
 * cards. A failure shows a toast and leaves the last drawn health standing.
 */
import type { DataOf } from '../../shared/requests/module-request';
import type { HealthReply } from '../../shared/requests/service/consoles/health';
import { time } from '../shell/format';
import { $ } from '../shell/markup';
import { api } from '../shell/request';
import { state } from '../shell/state';
import { toastFailure } from '../shell/toast';
import { drawHealthCards } from './health-cards';

/** One read at a time: a slow server never gets more than one from a page. */
export async function loadHealth(): Promise<void> {
  // A call during a read returns at once and isn't made up for later.
  if (state.loadingHealth) return;
  // Set before the first wait, so no second call can slip in; `finally` frees it after a failure
  // too.
  state.loadingHealth = true;
  try {
    const health = await api<DataOf<'GET /api/zorim/health'>>('/api/zorim/health');
    state.health = health;
    renderHealth(health);
  } catch (error) {
    toastFailure(error);
  } finally {
    state.loadingHealth = false;
  }
}

function renderHealth(health: HealthReply): void {
  // Replaces the whole class list, so the former state doesn't linger beside the new one.
  $('#top-health-dot')!.className = `dot ${health.state}`;
  $('#top-health-label')!.textContent = `${health.app_name} · ${health.state}`;
  $('#top-clock')!.textContent = time(health.generated_time);
  drawHealthCards(health);
}
