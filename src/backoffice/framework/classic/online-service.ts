import type { Markup } from '../../../shared/html';
import type { Store } from '../../../shared/records';
import type { Services } from '../../../shared/screen/services';
import { currentStore } from '../../../shell/current-outlet';
import { $ } from '../../../shell/dom';
import { services } from '../../../shell/services';
import { headWithOutlet, type PageTexts } from './classic-head';

/** What the pages of the online queue and of blocked customers are handed. */
export interface OnlineServicePage extends Services {
  kind: 'queue' | 'blacklist';
  host: HTMLElement;
  store: Store | undefined;
  head: Markup;
}

/** Draws one of the two; undefined without their script. */
export function renderOnlineServiceSettings(
  kind: OnlineServicePage['kind'],
  texts: PageTexts,
): Promise<unknown> | undefined {
  const page = { ...services, kind, host: $('#main-content')!, store: currentStore(), head: headWithOutlet(texts) };
  return globalThis.NalvoOnlineServiceSettings?.render(page);
}
