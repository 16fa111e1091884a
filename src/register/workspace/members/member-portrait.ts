import { html, type Markup, raw } from '../../../shared/html';
import type { Member } from '../../../shared/records';
import { initials } from '../../../shell/texts/name-text';

/** Pictures that the service keeps; an outside address would tell others who is looked at. */
const OWN_PICTURE = /^\/api\/members\/[1-9]\d*\/images\/[1-9]\d*(\?v=[0-9a-f]{64})?$/;

export function memberPortrait({ avatar_url, name }: Member): Markup {
  const address = String(avatar_url ?? '');
  const picture = OWN_PICTURE.test(address) && html`<img src="${address}" alt="" loading="lazy">`;
  return html`<span class="thumb round" data-no-translate>${raw(picture || html`${initials(name)}`)}</span>`;
}
