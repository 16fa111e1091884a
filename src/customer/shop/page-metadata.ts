/*
 * Writes the shop's name, description and address into the page's head, and passes shop and
 * operator on to the legal links. Tags that the page does not have are skipped.
 */
import type { PublicMenuReply } from '../../shared/records';
import { catalogTerms } from '../catalog/catalog-texts';
import { visit } from '../frame/visit';
import { companyName, heroText } from './shop-texts';

const LONGEST_DESCRIPTION = 200;

/** What others see of the page when its address is passed on. */
export function updatePublicMetadata(reply: PublicMenuReply): void {
  const { name } = reply.store;
  const title = `${name} — ${catalogTerms().label}`;
  const description = heroText(reply, 'hero_text') || `View ${name} and place an order.`;
  const id = encodeURIComponent(visit.storePublicId);
  document.title = title;
  setMeta('og:title', title);
  setMeta('og:description', description.slice(0, LONGEST_DESCRIPTION));
  document.querySelector('link[rel="canonical"]')?.setAttribute('href', `${location.origin}/menu/${id}`);
  const operator = encodeURIComponent(companyName(reply) || 'Kuvo POS');
  // Built from the path alone, so a second call replaces the earlier query instead of adding to
  // it.
  for (const link of document.querySelectorAll<HTMLAnchorElement>('#guest-legal a'))
    link.href = `${link.pathname}?store=${id}&operator=${operator}`;
}

function setMeta(property: string, content: string): void {
  document.querySelector(`meta[property="${property}"]`)?.setAttribute('content', content);
}
