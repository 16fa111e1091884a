import texts from '../../../i18n/texts/multi-menus.tsv';
import type { SalesType } from '../../../shared/records';
import type { Translate } from '../../../shared/screen/services';
import { ownWording } from '../../../shared/texts/own-wording';

const wording = ownWording(texts);

/** The words of these screens in a language. */
export function menuTexts(tr: Translate, language?: string): (text: string) => string {
  return text => wording(text, tr, language);
}

const CHANNELS: Readonly<Partial<Record<string, string>>> = {
  dine_in: 'Dine in',
  pickup: 'Takeaway',
  take_away: 'Takeaway',
  delivery: 'Delivery',
};

/** How a sales type is served, in English. */
export function channelLabel({ category, channel }: Partial<Pick<SalesType, 'category' | 'channel'>>): string {
  const value = category || channel || '';
  return CHANNELS[value] ?? value;
}
