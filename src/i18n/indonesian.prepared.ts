import { preparedTexts } from './prepared-texts';
import indonesian from './texts/indonesian.tsv';

export const { id } = preparedTexts(indonesian);
