/*
 * Supplies the fixed frame of the customer's screen: a head, an empty body for the bill and a
 * foot. The parts that can change carry a `data-display` name to be found by, and their texts here
 * are only what shows at first.
 */
import { Maximize } from 'lucide';
import { html, type Markup, raw } from '../shared/html';
import { icon } from '../shared/icon';

export const PRODUCT_LOGO = '/assets/logo.svg';

/** What stands around the bill. */
export function displayShell(): Markup {
  // The icon is markup already, hence `raw`; the logo's path goes in as a plain value.
  return html`<header class="display-head">
      <img data-display="logo" src="${PRODUCT_LOGO}" alt="Kuvo POS">
      <div class="display-name"><strong data-display="store-name">Kuvo POS</strong><span>Customer order review</span></div>
      <span class="display-live">Live</span>
      <button type="button" class="button plain icon-only" data-display="full-screen" title="Enter full screen" aria-label="Enter full screen">${raw(icon(Maximize))}</button>
    </header>
    <div class="display-body" data-display="body"></div>
    <footer class="display-foot">
      <span>Powered by Kuvo POS</span>
      <span data-display="updated">Waiting for register</span>
    </footer>`;
}
