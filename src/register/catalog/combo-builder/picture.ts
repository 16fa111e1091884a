import { itemInitials } from '../../../shared/catalog/item-names';
import { html, type Markup, raw } from '../../../shared/page/html';

/** Initials behind a picture: they stay when it can't be loaded. */
export function picture(name: string, address: string | undefined): Markup {
  return html`<span class="combo-picture" aria-hidden="true" data-no-translate>
    ${itemInitials(name)}${raw(address ? html`<img src="${address}" alt="">` : null)}
  </span>`;
}
