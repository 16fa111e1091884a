import type { Markup } from '../../../shared/page/html';
import type { Store } from '../../../shared/records';
import type { Services } from '../../../shared/screen/services';
import { currentStore } from '../../../shell/current-outlet';
import { $ } from '../../../shell/dom';
import { notePage } from '../../../shell/late-replies';
import { services } from '../../../shell/services';
import { headWithOutlet, type PageTexts } from './page-head';

/** What the pages of the online queue and of blocked customers are handed. */
export interface OnlineServicePage extends Services {
  kind: 'queue' | 'blacklist';
  host: HTMLElement;
  store: Store | undefined;
  head: Markup;
  /** Asked before it draws: whether nobody has gone on meanwhile. */
  isHere: () => boolean;
  /** After a save: draws whichever page is open. */
  redraw: () => Promise<unknown>;
}

/** Draws one of the two; undefined without their script. */
export function renderOnlineServiceSettings(
  kind: OnlineServicePage['kind'],
  texts: PageTexts,
  redraw: OnlineServicePage['redraw'],
): Promise<unknown> | undefined {
  const [host, store, head, isHere] = [$('#main-content')!, currentStore(), headWithOutlet(texts), notePage()];
  return globalThis.NalvoOnlineServiceSettings?.render({ ...services, kind, host, store, head, isHere, redraw });
}
