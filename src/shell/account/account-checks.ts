import { offline } from '../../subsystems';
import { androidPosHost } from '../android-host';
import { reachService } from '../request/service-reach';
import { state } from '../state';
import { languageText, type Texts } from '../texts/language';
import { renewsSession } from './session-renewal';

/** Whether this page may open the register at all. */
export function posEntryAllowed(): boolean {
  return androidPosHost() || !!state.boot?.pos_entry;
}

export type AccountChange = 'login' | 'logout' | 'change';

/** The request that makes the change. */
export interface AccountRequest {
  url?: string;
  body?: unknown;
}

export const SAVED_WORK_WAITS =
  'Saved work is still synchronizing. Keep this employee and outlet open until it finishes.';

/** Fails while an account may not change: saved work waits, or the service can't be reached. */
export async function requireOnlineAccountChange(action: AccountChange, request: AccountRequest = {}): Promise<void> {
  const leadsBack = renewsSession(action, request);
  if (savedWorkWaits() && !leadsBack)
    throw new Error((state.offlineMode.sessionEnded && offline.waitsForSignIn()) || SAVED_WORK_WAITS);
  // The network may have come and gone behind the sign-in screen: whether it is there now is asked next.
  if (leadsBack) offline.makeWayForSignIn();
  refuseOfflineMode(action);
  if ((await networkAvailable(action)) && navigator.onLine !== false) return;
  try {
    await reachService('account_check');
  } catch (failure) {
    throw offlineAccountChangeError(action, failure);
  }
}

/** A register that works from its own database still has work to send, or is busy with it. */
function savedWorkWaits(): boolean {
  const { syncPromise, syncing, localPreparePromise } = state.offlineMode;
  const busy = !!syncPromise || syncing || !!localPreparePromise;
  return offline.localFirstEnabled() && (busy || offline.offlinePendingCount() > 0);
}

function refuseOfflineMode(action: AccountChange): void {
  if (state.offlineMode.active && !offline.localFirstEnabled()) throw offlineAccountChangeError(action);
}

/** What the device reports; without a device, nothing speaks against it. */
async function networkAvailable(action: AccountChange): Promise<boolean> {
  if (!offline.offlineBridgeAvailable()) return true;
  const { ready, getOfflineModeStatus } = globalThis.POSBridge!;
  try {
    await ready;
    offline.takeStatus(await getOfflineModeStatus());
  } catch (failure) {
    throw offlineAccountChangeError(action, failure);
  }
  const { lanPending, networkAvailable } = state.offlineMode.status!;
  if (lanPending) throw new Error(HANDOVER_PENDING);
  refuseOfflineMode(action);
  return networkAvailable === true;
}

const HANDOVER_PENDING =
  'Serah-terima ke POS utama belum selesai. Coba ulang tindakan yang tersimpan sebelum keluar atau mengganti akun.';

const OFFLINE_TEXTS: Record<AccountChange, Texts> = {
  logout: {
    en: 'Reconnect to Wi-Fi before signing out. You can keep working with your current account offline.',
    id: 'Hubungkan kembali ke Wi-Fi sebelum keluar. Anda tetap dapat bekerja dengan akun saat ini dalam mode offline.',
    'zh-CN': '请先重新连接 Wi-Fi 再退出登录。您仍可使用当前账户离线工作。',
    ko: '로그아웃하려면 Wi-Fi에 다시 연결하세요. 현재 계정으로 오프라인 작업을 계속할 수 있습니다.',
    ja: 'ログアウトするには Wi-Fi に再接続してください。現在のアカウントでオフライン作業を続けられます。',
  },
  login: {
    en: 'Reconnect to Wi-Fi before signing in. Signing in is unavailable offline.',
    id: 'Hubungkan kembali ke Wi-Fi sebelum masuk. Login tidak tersedia dalam mode offline.',
    'zh-CN': '请先重新连接 Wi-Fi 再登录。离线时无法登录。',
    ko: '로그인하려면 Wi-Fi에 다시 연결하세요. 오프라인에서는 로그인할 수 없습니다.',
    ja: 'ログインするには Wi-Fi に再接続してください。オフラインではログインできません。',
  },
  change: {
    en: 'Reconnect to Wi-Fi before changing accounts or account settings.',
    id: 'Hubungkan kembali ke Wi-Fi sebelum mengganti akun atau pengaturan akun.',
    'zh-CN': '请先重新连接 Wi-Fi 再切换账户或更改账户设置。',
    ko: '계정 또는 계정 설정을 변경하려면 Wi-Fi에 다시 연결하세요.',
    ja: 'アカウントやアカウント設定を変更するには Wi-Fi に再接続してください。',
  },
};

export function offlineAccountChangeError(action: AccountChange, cause?: unknown): Error {
  return Object.assign(new Error(languageText(OFFLINE_TEXTS[action]), { cause }), { code: 'POS_AUTH_OFFLINE' });
}
