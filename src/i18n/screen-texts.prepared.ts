/*
 * Tables the screen texts, without those the prepared Indonesian, Korean and Japanese have.
 */
import { id } from './indonesian.prepared';
import { ja, ko } from './korean-japanese.prepared';
import { textTable } from './prepared-texts';
import screens from './texts/screens/all.tsv';

export const screenTexts = textTable(screens.split('\f'), { id, ko, ja });
