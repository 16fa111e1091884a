import { preparedTexts } from './prepared-texts';
import koreanAndJapanese from './texts/korean-japanese.tsv';

export const { ko, ja } = preparedTexts(koreanAndJapanese);
