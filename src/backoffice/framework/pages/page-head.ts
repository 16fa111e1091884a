import { html, type Markup, raw } from '../../../shared/page/html';
import { currentStore, currentTimeZone } from '../../../shell/current-outlet';
import { pageHead } from '../page-helpers';

/** What a page's head says. */
export interface PageTexts {
  group: string;
  title: string;
  about: string;
}

/** The head of a page, and for which outlet, hours and money it speaks. */
export function headWithOutlet({ group, title, about }: PageTexts, actions?: Markup): Markup {
  return html`${raw(pageHead(group, title, about, actions))}
    <p class="outlet-strip">
      <span data-no-translate>${currentStore()?.name || 'Store'}</span>
      <span data-no-translate>${currentTimeZone()}</span>
      <span data-no-translate>Rp · IDR</span>
    </p>`;
}
