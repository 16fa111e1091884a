import { androidPosHost } from '../android-host';
import { api } from '../request/request';

const APP_KINDS = ['pos', 'pos-legacy'];

/** Leads somebody who came for the Android app, and is signed in, to its download; true when it did. */
export async function openDownload(): Promise<boolean> {
  if (androidPosHost() || location.pathname !== '/login') return false;
  const kind = new URLSearchParams(location.search).get('download') ?? '';
  if (!APP_KINDS.includes(kind)) return false;
  await api('/mobile-apk/download-session', { timeoutMs: 12_000 });
  location.replace(`/?download=${kind}`);
  return true;
}
