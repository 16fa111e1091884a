import { newMigrationState } from '../../migration/center/migration-state';
import { every } from '../../shared/page/every';
import type { OperatorSession } from '../../shared/requests/service/consoles/operator';

/** What the console's own views share; it lives as long as the page. Fields of type `unknown` belong to their view. */
export const state = {
  view: 'overview',
  session: null as OperatorSession | null,
  health: null as unknown,
  logs: null as unknown,
  logPage: 1,
  live: null as unknown,
  analytics: null as unknown,
  schema: null as unknown,
  doku: null as unknown,
  table: null as string | null,
  tablePage: 1,
  tablePages: 1,
  tableSort: null as string | null,
  tableDirection: 'asc' as 'asc' | 'desc',
  tableSearch: '',
  /** How each is stopped. */
  timers: new Map<string, () => void>(),
  sqlPreview: null as unknown,
  sqlResult: null as unknown,
  dokuCompanyQuery: '',
  dokuStoreQuery: '',
  migration: newMigrationState(),
  loadingHealth: false,
};

/** Runs again and again until it is stopped; a second start under the same name replaces the first. */
export function startTimer(name: string, ms: number, run: () => void): void {
  stopTimer(name);
  state.timers.set(name, every(ms, null, run));
}

export function stopTimer(name: string): void {
  state.timers.get(name)?.();
  state.timers.delete(name);
}

export function stopAllTimers(): void {
  for (const name of [...state.timers.keys()]) stopTimer(name);
}
