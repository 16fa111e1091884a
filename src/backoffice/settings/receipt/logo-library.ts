/*
 * Reads the logos, uploads and removes them, and draws the card for one of them. Uploads share one
 * chain kept in this module, so they go out in the order in which they were chosen, while reads
 * and removals are sent at once beside it. The card puts its scope and the logo's id into data
 * attributes, where the page that draws it finds what to send.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { ReplyTo } from '../../../shared/requests/service';
import type { BrandLogo } from '../../../shared/requests/service/settings';
import { can } from '../../../shell/permissions';
import { api } from '../../../shell/request/request';
import { sendChange } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';

export type Branding = ReplyTo<'GET /api/branding'>['data'];
export type LogoScope = keyof Branding;

/** The logos of the company and of the current outlet. */
export async function readBranding(): Promise<Branding> {
  return (await api<ReplyTo<'GET /api/branding'>>(`/api/branding?store_id=${state.storeId}`)).data;
}

let latest: Promise<unknown> = Promise.resolve();

/** One after the other: what was chosen last is the logo, also while a larger one is still on its way. */
export function uploadLogo(scope: LogoScope, image: File): Promise<unknown> {
  // The form is filled at the call and not when its turn comes: an image chosen for outlet 8 still
  // goes to outlet 8 if outlet 7 is selected while it waits.
  const body = new FormData();
  body.set('scope', scope);
  body.set('store_id', String(state.storeId));
  body.set('image', image);
  const send = () => sendChange('/api/branding/logo', { method: 'POST', body });
  // The same function follows success and failure, so a refused upload does not hold up the next.
  // Its caller still gets the refusal, through the promise returned to it.
  latest = latest.then(send, send);
  return latest;
}

export function removeLogo(id: number): Promise<unknown> {
  return sendChange(`/api/branding/logo/${id}`, { method: 'DELETE' });
}

/** One of the two logos. Its page uploads and removes it. */
export function receiptLogoCard(scope: LogoScope, label: string, logo: BrandLogo | null | undefined): Markup {
  const mayChange = can('stores', 'update');
  const about =
    scope === 'company' ? 'Used by every store unless a store logo is selected.' : 'Used only by the selected store.';
  const shown = logo
    ? html`<img src="${logo.url}" alt="${label}" data-no-translate>`
    : html`<span class="quiet">${tr('No logo')}</span>`;
  // Without a logo this button has no id to carry. It is put on the card only if there is a logo
  // and the user may change it.
  const remove = html`<button type="button" class="button" data-remove-brand-logo="${logo?.id}">${tr('Remove')}</button>`;
  return html`<form class="logo-card" data-logo-scope="${scope}">
    <span class="logo-preview">${raw(shown)}</span>
    <span><strong>${tr(label)}</strong><small>${tr(about)}</small></span>
    <input type="file" name="image" accept="image/png,image/jpeg,image/webp,image/gif" aria-label="${tr(label)}"${!mayChange && ' disabled'}>
    <span class="role-tools"><button type="submit" class="button"${!mayChange && ' disabled'}>${tr('Upload')}</button>${raw(!!logo && mayChange && remove)}</span>
  </form>`;
}
