/*
 * Draws the store info panel into its host and keeps the picture strip, its counter and the step
 * buttons in agreement. Swipes and buttons both set one index that starts at 0, while the counter
 * shows it from 1.
 */
import { draw } from '../../shared/page/html';
import type { PublicMenuReply } from '../../shared/records';
import { markup, type PanelOptions } from './store-panel';

interface MountOptions extends PanelOptions {
  host: HTMLElement;
  data: PublicMenuReply;
  onOffer(type: 'card' | 'coupon', id: string, button: HTMLButtonElement): void;
}

/** Draws the panel and makes it work, in place of what its host held. */
export function mount({ host, data, onOffer, ...options }: MountOptions): void {
  draw(host, markup(data, options));
  const strip = host.querySelector<HTMLElement>('[data-gallery]');
  const place = host.querySelector('[data-gallery-place]');
  const photos = strip?.children.length ?? 0;
  let current = 0;
  /** On the way to the current picture, the strip passes others. */
  let isTravelling = false;
  const show = (photo: number) => {
    current = photo;
    if (place) place.textContent = String(photo + 1);
  };
  strip?.addEventListener('scroll', () => {
    // A strip without layout has width 0, and the division would give no usable index.
    if (!strip.clientWidth) return;
    const photo = Math.round(strip.scrollLeft / strip.clientWidth);
    if (isTravelling && photo !== current) return;
    isTravelling = false;
    show(photo);
  });
  for (const byHand of ['pointerdown', 'wheel'])
    strip?.addEventListener(byHand, () => (isTravelling = false), { passive: true });
  // Assigned, not added, so mounting again on the same host replaces the old handler.
  host.onclick = ({ target }) => {
    const button = (target as Element).closest<HTMLButtonElement>('button');
    if (!button || button.disabled) return;
    const { storeOffer, id = '', galleryStep } = button.dataset;
    if (storeOffer) {
      onOffer(storeOffer as 'card' | 'coupon', id, button);
    } else if (galleryStep && strip && photos) {
      // Adding the count keeps a step back from the first picture in range: (0 - 1 + 3) % 3 is 2.
      show((current + Number(galleryStep) + photos) % photos);
      isTravelling = true;
      strip.scrollTo({ left: current * strip.clientWidth, behavior: 'smooth' });
    }
  };
}
