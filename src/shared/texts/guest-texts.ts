import texts from '../../i18n/texts/guest-words.tsv';
import { ownWording } from './own-wording';

/** An English word as guests understand it: "Chinese" is a kitchen to them, and "Review" something to write. */
export const guestWord = ownWording(texts);
