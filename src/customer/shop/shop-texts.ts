import type { CustomerMenuProfile, PublicMenuReply } from '../../shared/records';
import { pageLanguage } from '../frame/language';

const SUFFIXES = { 'zh-CN': 'zh', id: 'id', ko: 'ko', ja: 'ja', en: 'en' } as const;

export type HeroText = 'hero_kicker' | 'hero_title' | 'hero_text';

/** The outlet's own text in the page's language, or else in English. */
function customerText(profile: Partial<CustomerMenuProfile>, key: HeroText): string {
  const suffix = SUFFIXES[pageLanguage() as 'en'] ?? 'en';
  return profile[`${key}_${suffix}`] || profile[`${key}_en`] || '';
}

export function companyName({ company }: Pick<PublicMenuReply, 'company'>): string {
  return company?.brand_name || company?.name || '';
}

/** Puts the names of the outlet and its brand into a text. */
function brandedText(text: string, reply: PublicMenuReply): string {
  return text.split('{store}').join(reply.store.name).split('{company}').join(companyName(reply));
}

export function heroText(reply: PublicMenuReply, key: HeroText): string {
  return brandedText(customerText(reply.customer_menu ?? {}, key), reply);
}
