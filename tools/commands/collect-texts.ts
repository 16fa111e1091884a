import { existsSync, mkdirSync } from 'node:fs';
import { readOptions } from '../options';
import type { FoundText } from '../texts/found-text';
import { MERCHANT_MARK, SEEN_TEXTS, takeSeenTexts } from '../texts/seen-texts';
import { textsInSources, VALUE } from '../texts/source-texts';
import { missingTranslations } from '../texts/untranslated';
import test from './test';

const SEEN_FILE = 'build/seen-texts.jsonl';

/** Where texts need neither Korean nor Japanese: the register doesn't offer them. */
const ON_REGISTER = new RegExp(
  [
    '#pos\\b',
    '^src/(register|offline|devices|bridge|print/(?!receipt))',
    '^src/shared/local-',
    '^src/shell/(account-checks|birthday|bridge-events|catalog-cache|pos-|register-|request-device)',
  ].join('|'),
);

/** Lists the English texts that lack a translation: those in the sources, and those that the browser flows see. */
export default async function collectTexts(words: string[]): Promise<void> {
  const { sources } = readOptions(words, { sources: { takes: 'nothing', fallback: false } });
  const seen = sources ? [] : await textsInFlows();
  const merchantTexts = seen.filter(({ text }) => text.includes(MERCHANT_MARK));
  const ownTexts = [...textsInSources(), ...seen].filter(({ text }) => !text.includes(MERCHANT_MARK));

  const places = new Map<string, string>();
  for (const { text, place } of ownTexts)
    for (const missing of missingTranslations(text)) {
      const languages = missing.languages.filter(
        language => !ON_REGISTER.test(place) || language === 'id' || language === 'zh-CN',
      );
      const row = `${missing.text.replaceAll(VALUE, '{…}')}\t${languages.join(', ')}`;
      if (languages.length && !places.has(row)) places.set(row, place);
    }
  print(
    'Texts without a translation',
    [...places].map(([row, place]) => `${row}\t${place}`),
  );
  if (sources) return;
  print(
    'Texts of merchants that the page would translate, as data-no-translate is missing',
    merchantTexts.map(({ text, place }) => `${text}\t${place}`),
  );
}

/** Marked names make some flows stop early; what they have seen until then counts. */
async function textsInFlows(): Promise<FoundText[]> {
  mkdirSync('build', { recursive: true });
  process.env[SEEN_TEXTS] = SEEN_FILE;
  try {
    await test(['flows']);
  } catch (error) {
    console.log(`${(error as Error).message} The texts that they saw until then are in the list.`);
  }
  return existsSync(SEEN_FILE) ? takeSeenTexts(SEEN_FILE) : [];
}

function print(title: string, rows: string[]): void {
  console.log(`\n${title}: ${rows.length || 'none'}`);
  for (const row of rows) console.log(`  ${row}`);
}
