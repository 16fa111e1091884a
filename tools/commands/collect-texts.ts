import { existsSync, mkdirSync } from 'node:fs';
import { readOptions } from '../options';
import type { FoundText } from '../texts/found-text';
import { missingTexts } from '../texts/missing-texts';
import { MERCHANT_MARK, SEEN_TEXTS, takeSeenTexts } from '../texts/seen-texts';
import test from './test';

const SEEN_FILE = 'build/seen-texts.jsonl';

/**
 * Lists the English texts that lack a translation: those in the sources, and those that the browser flows see.
 * `npm run texts -- orders` runs only the flows whose path holds "orders".
 */
export default async function collectTexts(words: string[]): Promise<void> {
  const options = words.filter(word => word.startsWith('--'));
  const { sources } = readOptions(options, { sources: { takes: 'nothing', fallback: false } });
  const [flows = ''] = words.filter(word => !options.includes(word));
  const seen = sources ? [] : await textsInFlows(flows);
  const merchantTexts = seen.filter(({ text }) => text.includes(MERCHANT_MARK));
  const ownTexts = seen.filter(({ text }) => !text.includes(MERCHANT_MARK));
  print(
    'Texts without a translation',
    missingTexts(ownTexts).map(({ text, languages, place }) => `${text}\t${languages.join(', ')}\t${place}`),
  );
  if (sources) return;
  print('Texts of merchants that the page would translate, as data-no-translate is missing', [
    ...new Set(merchantTexts.map(({ text, place }) => `${text}\t${place}`)),
  ]);
}

/** Marked names make some flows stop early; what they have seen until then counts. */
async function textsInFlows(filter: string): Promise<FoundText[]> {
  mkdirSync('build', { recursive: true });
  process.env[SEEN_TEXTS] = SEEN_FILE;
  try {
    await test(['flows', filter]);
  } catch (error) {
    console.log(`${(error as Error).message} The texts that they saw until then are in the list.`);
  }
  return existsSync(SEEN_FILE) ? takeSeenTexts(SEEN_FILE) : [];
}

function print(title: string, rows: string[]): void {
  console.log(`\n${title}: ${rows.length || 'none'}`);
  for (const row of rows) console.log(`  ${row}`);
}
