import type { ReplyTo } from '../../shared/requests/service';
import { api } from '../request/request';
import { state } from '../state';
import type { HelpPreferences } from '../state-fields';

const GIVE_UP_AFTER_MS = 5000;

/** Takes over which help a person wants; without a record, none. */
export function applyHelpPreferences(preferences: HelpPreferences = {}): void {
  const { help_mode: mode, dismissed_tips: dismissed } = preferences;
  state.tutorial = preferences;
  state.helpMode = mode === 'always' || mode === 'new' ? mode : 'off';
  state.dismissedTips = new Set(Array.isArray(dismissed) ? dismissed : []);
}

/** Stores the choice made on this page, or how far the tour got. The service keeps what isn't sent, and answers with all. */
export async function saveHelpPreferences(
  change: HelpPreferences = { help_mode: state.helpMode, dismissed_tips: [...state.dismissedTips] },
): Promise<HelpPreferences> {
  const { data } = await api<ReplyTo<'PUT /api/tutorial'>>('/api/tutorial', {
    method: 'PUT',
    body: JSON.stringify(change),
  });
  applyHelpPreferences(data);
  return data;
}

/** Changes the choice at once, and back again when the service doesn't take it. */
export async function changeHelpPreferences(change: HelpPreferences, redraw?: () => void): Promise<void> {
  const { tutorial, helpMode: help_mode, dismissedTips } = state;
  const before = { ...tutorial, help_mode, dismissed_tips: [...dismissedTips] };
  applyHelpPreferences({ ...before, ...change });
  redraw?.();
  try {
    await saveHelpPreferences();
  } catch (failure) {
    applyHelpPreferences(before);
    redraw?.();
    throw failure;
  }
}

/** Reads which help the signed-in person wants. Without an answer the page goes on as it is. */
export async function loadHelpPreferences(): Promise<void> {
  const userId = state.boot?.user.id;
  if (!userId) return;
  try {
    const { data } = await api<ReplyTo<'GET /api/tutorial'>>('/api/tutorial', { timeoutMs: GIVE_UP_AFTER_MS });
    if (state.boot?.user.id === userId) applyHelpPreferences(data);
  } catch {
    // Nobody waits for it.
  }
}
