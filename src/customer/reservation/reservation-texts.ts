import texts from '../../i18n/texts/customer-reservation.tsv';
import { ownWording } from '../../shared/texts/own-wording';
import type { FlowLanguage } from './reservation-state';

const wording = ownWording(texts);

export type Words = (text: string) => string;

/** The flow's own words where it has them, and the page's for all others. */
export function translator(i18n: FlowLanguage = {}): Words {
  return text => wording(text, english => i18n.t?.(String(english)) || String(english), i18n.lang ?? 'en');
}
