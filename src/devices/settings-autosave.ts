import { deepCopy } from '../shared/deep-copy';
import type { CashierProfile, OutletPrinters } from '../shared/records';
import { isRefusal } from '../shared/requests/refusal';
import type { ReplyTo, SentTo } from '../shared/requests/service';
import { toast } from '../shell/dialogs/notices';
import { $ } from '../shell/dom';
import type { ApiError } from '../shell/request/api-error';
import { api } from '../shell/request/request';
import { sendChange } from '../shell/request/send-change';
import { state } from '../shell/state';
import { tr } from '../shell/texts/language';
import { posSettingsText } from '../shell/texts/register-texts';
import { devices, ticket } from '../subsystems';
import {
  beforeChanges,
  changeProfile,
  forgetChanges,
  keepCashierProfile,
  type ProfileChange,
  partsOf,
  unsavedChanges,
} from './cashier-profile';

export interface SettingsSave {
  /** For a control: its value holds at once, and goes out with the next save should this one not get through. */
  change?: ProfileChange;
  /** For a dialog: changes the newest printers when its turn comes. If that fails, the dialog still has it all. */
  updatePrinters?: (printers: OutletPrinters) => void;
  /** Draws what shows the profile; awaited once it is stored. */
  rerender?: ((force: boolean) => unknown) | null;
  /** Says "Settings saved.". */
  notify?: boolean;
  onError?: (message: string) => void;
}

/** For each of a save's requests. */
export const GIVE_UP_AFTER_MS = 7500;

let cashierSettingsSaveQueue: Promise<unknown> = Promise.resolve();
/** How many saves were ever begun: the status tells of the last one only. */
let cashierSettingsSaveRequest = 0;

/**
 * Stores a change of the outlet's register settings: the one way to do so. Saves go out one after the other, each laid
 * over the profile as it is by then, so that none takes back what another register or dialog has stored.
 */
export function saveCashierSettings(save: SettingsSave): Promise<boolean> {
  const { change, updatePrinters, rerender, notify = true, onError = tellFailure } = save;
  if (!ticket.posSettingsEditable()) {
    onError(posSettingsText());
    // The control still shows what it was set to.
    if (change) redrawSettings();
    return Promise.resolve(false);
  }
  if (change) changeProfile(change);
  const due = unsavedChanges();
  const request = ++cashierSettingsSaveRequest;
  tellSaveStatus(tr('Saving…'), 'saving');
  const { storeId, boot } = state;
  const userId = boot?.user.id;

  const run = async (): Promise<boolean> => {
    const isShown = () => state.storeId === storeId && request === cashierSettingsSaveRequest;
    try {
      if (state.boot?.user.id !== userId) throw new Error(tr('The signed-in user or outlet changed.'));
      await store(storeId, due, updatePrinters).catch(failure => {
        if (!change || isRefusal(failure)) throw failure;
        // It only sets values, and nobody keeps it in a dialog: without an answer it goes out once more.
        return store(storeId, due, updatePrinters);
      });
    } catch (failure) {
      if (isShown()) tellSaveStatus(tr('Save failed · try again'), 'error');
      giveUp(due, failure as ApiError);
      onError((failure as Error).message);
      return false;
    }
    if (isShown()) tellSaveStatus(tr('✓ Saved automatically'), 'saved');
    if (state.storeId === storeId) await rerender?.(false);
    if (notify) toast('Settings saved.');
    return true;
  };
  const saved = cashierSettingsSaveQueue.then(run);
  cashierSettingsSaveQueue = saved.catch(() => undefined);
  return saved;
}

/** The same with a word of its own for the success, and the screen drawn after it. */
export async function commitCashierSettings({
  message = 'Settings saved automatically.',
  rerender,
  ...save
}: Omit<SettingsSave, 'notify'> & { message?: string }): Promise<boolean> {
  const saved = await saveCashierSettings({ ...save, notify: false });
  if (saved && message) toast(message);
  if (saved) await rerender?.(false);
  return saved;
}

/** Those of the changes that an earlier save has already stored are done. */
async function store(
  storeId: number | null,
  due: readonly ProfileChange[],
  updatePrinters: SettingsSave['updatePrinters'],
): Promise<void> {
  const newest = await readProfile(storeId);
  const missing = unsavedChanges(storeId).filter(change => due.includes(change));
  const before = deepCopy(beforeChanges(newest, missing));
  const profile = deepCopy(newest);
  for (const change of missing) change(profile);
  updatePrinters?.(profile.printers);
  const body = JSON.stringify({ store_id: storeId, ...partsOf(profile) } satisfies SentTo<'PUT /api/cashier-profile'>);
  const options = { method: 'PUT', body, before, timeoutMs: GIVE_UP_AFTER_MS };
  const { data } = await sendChange<ReplyTo<'PUT /api/cashier-profile'>>('/api/cashier-profile', options);
  forgetChanges(missing);
  keepCashierProfile(data, storeId);
}

async function readProfile(storeId: number | null): Promise<CashierProfile> {
  const options = { timeoutMs: GIVE_UP_AFTER_MS };
  return (await api<ReplyTo<'GET /api/cashier-profile'>>(`/api/cashier-profile?store_id=${storeId}`, options)).data;
}

/** What the service refuses, it would refuse again, and everything after it. What never arrived goes with the next save. */
function giveUp(due: readonly ProfileChange[], { status = 0, code = '' }: Partial<ApiError>): void {
  const lostApproval = code.startsWith('ADMIN_APPROVAL');
  if (lostApproval || isRefusal({ status })) forgetChanges(due);
  if (lostApproval) redrawSettings(true);
}

function redrawSettings(force = false): void {
  if (state.route === 'pos' && state.posView === 'settings') void devices.renderCashierSettings(force);
}

function tellFailure(message: string): void {
  toast(message, 'error');
}

type SaveTone = '' | 'saving' | 'saved' | 'error';

/** How the last save stands, for a screen that is drawn meanwhile. */
let lastStatus: { message: string; tone: SaveTone; storeId: number | null } | undefined;

/** Nothing once it is stored. */
export function unsettledSave(): typeof lastStatus {
  const isNews = lastStatus?.storeId === state.storeId && (lastStatus.tone === 'saving' || lastStatus.tone === 'error');
  return isNews ? lastStatus : undefined;
}

/** Tells on the settings screen how the last save stands. */
export function tellSaveStatus(message: string, tone: SaveTone = ''): void {
  lastStatus = { message, tone, storeId: state.storeId };
  const status = $('[data-cashier-save-status]');
  if (!status) return;
  status.textContent = message;
  status.dataset['tone'] = tone;
}
