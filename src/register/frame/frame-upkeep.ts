import { isPhoneScreen } from '../../shared/page/phone-screen';
import { $ } from '../../shell/dom';
import { updateStoreClock } from '../../shell/texts/store-clock';
import { PRODUCT_LOGO, showRailCounts } from './register-rail';

/** What floats over the register lies elsewhere in these: they have a dock at the side, or no title bar. */
const BOARDS = ['cashier-catalog', 'cashier-table-layout', 'orders-view'];

/** Every view draws the frame anew: its clock must show the time at once, and its tools stay where they were scrolled to. */
export function keepFrameSteady(): void {
  let place = { left: 0, top: 0 };
  let tool: string | null = null;
  const remember = ({ target }: Event) => {
    if (target instanceof Element && target.matches('.rail-tools'))
      place = { left: target.scrollLeft, top: target.scrollTop };
  };
  document.addEventListener('scroll', remember, { capture: true, passive: true });
  document.addEventListener('error', replaceMissingLogo, true);
  addEventListener('nalvo-print-jobs-changed', showRailCounts);
  new MutationObserver(() => {
    updateStoreClock();
    document.body.dataset['registerBoard'] = BOARDS.find(name => $(`.${name}`)) ?? '';
    // Scrolling makes the browser lay the page out before its time.
    if (place.left || place.top) $('.rail-tools')?.scrollTo(place);
    if (isPhoneScreen()) tool = showNewTool(tool);
  }).observe($('#main-content')!, { childList: true });
}

/** A phone's bar of tools is longer than the screen. A view that is only drawn anew leaves it where somebody scrolled it. */
function showNewTool(before: string | null): string | null {
  const [bar, tool] = [$('.rail-tools'), $('.rail-tool.active')];
  const name = tool?.getAttribute('href') ?? null;
  if (bar && tool && name !== before) bar.scrollLeft = tool.offsetLeft - (bar.clientWidth - tool.offsetWidth) / 2;
  return name;
}

/** Without the network an outlet's logo may not load. */
function replaceMissingLogo({ target }: Event): void {
  if (!(target instanceof HTMLImageElement) || !target.matches('.rail-logo')) return;
  if (target.getAttribute('src') !== PRODUCT_LOGO) target.src = PRODUCT_LOGO;
}
