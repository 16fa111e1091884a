/*
 * Draws a notice that a screen isn't available, either as a whole page with a title and the
 * outlet's name or as a card for a page that has its own head. The full page contains the same
 * card.
 */
import { Blocks } from 'lucide';
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import { currentStore } from '../current-outlet';
import { $ } from '../dom';
import { tr } from '../texts/language';
import { storeTitle } from './store-title';

/** Stands in for a screen that isn't built yet. */
export async function drawPlaceholder(title: string): Promise<void> {
  // Without a current outlet the line with its title is left out.
  const store = currentStore();
  draw(
    $('#main-content')!,
    html`<header class="page-head">
        <div>
          <h1>${tr(title)}</h1>
          ${raw(store && html`<p class="quiet" data-no-translate>${storeTitle(store)}</p>`)}
        </div>
      </header>
      ${raw(placeholderCard())}`,
  );
}

/** The same below a head that is there already. */
export function placeholderCard(): Markup {
  return html`<section class="card empty placeholder">
    <span class="placeholder-sign">${raw(icon(Blocks))}</span>
    <p>${tr('This screen is not available yet.')}</p>
  </section>`;
}
