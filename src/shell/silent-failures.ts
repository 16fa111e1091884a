import { state } from './state';

/** What went wrong where no screen would tell. The device hears of the last one when the register goes offline for it. */
export function noteSilentFailure(failure: unknown, otherwise = ''): void {
  state.offlineMode.lastError = (failure as Error | undefined)?.message || otherwise;
}

export function forgetSilentFailure(): void {
  state.offlineMode.lastError = '';
}
