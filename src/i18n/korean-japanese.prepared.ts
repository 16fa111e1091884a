/*
 * Prepares the Korean and Japanese tables together, from their common list and the page lists.
 */
import { publishedTexts } from './prepared-texts';
import koreanAndJapanese from './texts/korean-japanese.tsv';
import pages from './texts/pages/all.tsv';

export const { ko, ja } = publishedTexts(['ko', 'ja'], 681, [koreanAndJapanese, ...pages.split('\f')]);
