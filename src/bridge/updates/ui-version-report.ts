import { state } from '../../shell/state';
import { framework } from '../../subsystems';

/** What the service signs. */
export const SIGNED_UI_VERSION = /^ui-[0-9a-f]{20}$/;

const RETRY_MS = 300_000;
const RETRY_ACCEPTED_MS = 900_000;

/** The last report, and when the same one is due again. */
let report = { key: '', retryAt: 0 };

/** Tells the service which pages this register runs. It confirms once it has written that down. */
export async function reportInstalledUiVersion(scope: string, version = ''): Promise<void> {
  if (!SIGNED_UI_VERSION.test(version) || state.offlineMode.active) return;
  const key = `${scope}:${state.boot?.user.id}:${version}`;
  if (report.key === key && Date.now() < report.retryAt) return;
  const current = { key, retryAt: Date.now() + RETRY_MS };
  report = current;
  try {
    const usage = {
      surface: 'pos_ui_version',
      menu_key: version,
      event_type: 'view',
      store_id: Number(state.storeId),
    };
    const { status } = await framework.submitUsage(usage);
    if (status === 201) current.retryAt = Number.POSITIVE_INFINITY;
    if (status === 202) current.retryAt = Date.now() + RETRY_ACCEPTED_MS;
  } catch {
    // It comes again.
  }
}
