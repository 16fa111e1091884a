import taskTexts from '../../i18n/texts/print-tasks.tsv';
import { ownWording } from '../../shared/texts/own-wording';

/** An English text in this screen's own wording. */
export const taskText = ownWording(taskTexts);
