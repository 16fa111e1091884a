import { existsSync, mkdirSync, rmSync } from 'node:fs';
import { readOptions } from '../options';
import type { FoundText } from '../texts/found-text';
import { missingTexts } from '../texts/missing-texts';
import { MARKED_NAMES, MERCHANT_MARK, SEEN_TEXTS, takeSeenTexts } from '../texts/seen-texts';
import test from './test';

const SEEN_FILE = 'build/seen-texts.jsonl';

/**
 * Lists the English texts that lack a translation: those in the sources, and those that the browser flows see.
 * `npm run texts -- orders` runs only the flows whose path holds "orders". With `--names`, it lists the merchants' own
 * texts instead that the page would translate.
 */
export default async function collectTexts(words: string[]): Promise<void> {
  const options = words.filter(word => word.startsWith('--'));
  const { sources, names } = readOptions(options, {
    sources: { takes: 'nothing', fallback: false },
    names: { takes: 'nothing', fallback: false },
  });
  const [flows = ''] = words.filter(word => !options.includes(word));
  if (names) process.env[MARKED_NAMES] = 'yes';
  const seen = sources ? [] : await textsInFlows(flows);
  if (names) {
    const marked = seen.filter(({ text }) => text.includes(MERCHANT_MARK));
    print('Texts of merchants that the page would translate, as data-no-translate is missing', [
      ...new Set(marked.map(({ text, place }) => `${text}\t${place}`)),
    ]);
    return;
  }
  print(
    'Texts without a translation',
    missingTexts(seen).map(({ text, languages, place }) => `${text}\t${languages.join(', ')}\t${place}`),
  );
}

/** A flow that fails, as marked names make some do, counts with what it has seen until then. */
async function textsInFlows(filter: string): Promise<FoundText[]> {
  mkdirSync('build', { recursive: true });
  // A run that was stopped leaves its file behind.
  rmSync(SEEN_FILE, { force: true });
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
