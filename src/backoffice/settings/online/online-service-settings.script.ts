import type { Services } from '../../../shared/screen/services';
import { type Lent, ownDialog, standIns } from '../../../shared/screen/stand-ins';
import { formatTime } from '../../../shared/time/wall-clock';
import type { OnlineServicePage } from '../../framework/pages/online-service';
import { renderBlacklist } from './customer-blacklist';
import { renderQueueSettings } from './online-queue-settings';

type Spare = Exclude<keyof Services, 'api' | 'tr' | 'can' | 'toast'> | 'isHere' | 'redraw';

function render(lent: Lent<OnlineServicePage, Spare>): Promise<void> {
  const { host, store, api, tr } = lent;
  const page = {
    ...standIns({ state: {}, api }),
    ...ownDialog(tr),
    number: String,
    dateTime: time => formatTime(time, store?.timezone),
    isHere: () => host.isConnected,
    redraw: () => render(lent),
    ...lent,
  } as OnlineServicePage;
  // Only "queue" gives the queue screen; other kinds get the blacklist.
  return page.kind === 'queue' ? renderQueueSettings(page) : renderBlacklist(page);
}

const onlineServiceSettings = Object.freeze({ render });
globalThis.NalvoOnlineServiceSettings = onlineServiceSettings;

declare global {
  var NalvoOnlineServiceSettings: typeof onlineServiceSettings | undefined;
}
