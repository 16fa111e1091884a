import { html, type Markup, raw } from '../../../shared/page/html';
import type { Member } from '../../../shared/records';
import { initials } from '../../../shared/texts/initials';

/** Pictures that the service keeps; an outside address would tell others who is looked at. */
const OWN_PICTURE = /^\/api\/members\/[1-9]\d*\/images\/[1-9]\d*(\?v=[0-9a-f]{64})?$/;

/** With `defer`, the picture waits until it comes into view. */
export function memberPortrait({ avatar_url, name }: Member, defer = false): Markup {
  const address = String(avatar_url ?? '');
  const source = defer
    ? html`data-pos-member-image="${address}" decoding="async" fetchpriority="low"`
    : html`src="${address}"`;
  const picture = OWN_PICTURE.test(address) && html`<img ${raw(source)} alt="" loading="lazy">`;
  return html`<span class="thumb round" data-no-translate>${raw(picture || html`${initials(name)}`)}</span>`;
}

let portraits: IntersectionObserver | null = null;

/** Loads the waiting portraits of a view as they scroll into sight, until the view is drawn again. */
export function mountCashierMemberPortraits(host: ParentNode): void {
  const waiting = host.querySelectorAll<HTMLImageElement>('[data-pos-member-image]');
  if (!waiting.length) return;
  const observer = new IntersectionObserver(entries => {
    if (observer !== portraits) return;
    for (const { isIntersecting, target } of entries) {
      const image = target as HTMLImageElement;
      const address = image.dataset['posMemberImage'];
      if (!isIntersecting || !image.isConnected || !address) continue;
      observer.unobserve(image);
      image.src = address;
      delete image.dataset['posMemberImage'];
    }
  });
  portraits = observer;
  for (const image of waiting) observer.observe(image);
}

/** More tiles have come into the same view. */
export function followMorePortraits(tiles: ParentNode): void {
  for (const image of tiles.querySelectorAll('[data-pos-member-image]')) portraits?.observe(image);
}

export function stopCashierMemberPortraits(): void {
  portraits?.disconnect();
  portraits = null;
}
