import { publishedTexts } from './prepared-texts';
import koreanAndJapanese from './texts/korean-japanese.tsv';
import screens from './texts/screens/all.tsv';

export const { ko, ja } = publishedTexts(['ko', 'ja'], 681, [koreanAndJapanese, ...screens.split('\f')]);
