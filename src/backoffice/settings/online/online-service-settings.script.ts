import type { OnlineServicePage } from '../../framework/pages/online-service';
import { renderBlacklist } from './customer-blacklist';
import { renderQueueSettings } from './online-queue-settings';

const onlineServiceSettings = Object.freeze({
  render: (page: OnlineServicePage): Promise<void> =>
    page.kind === 'queue' ? renderQueueSettings(page) : renderBlacklist(page),
});
globalThis.NalvoOnlineServiceSettings = onlineServiceSettings;

declare global {
  var NalvoOnlineServiceSettings: typeof onlineServiceSettings | undefined;
}
