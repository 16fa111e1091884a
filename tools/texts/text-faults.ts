import { readFileSync } from 'node:fs';
import { TRANSLATED, textsIn } from '../../src/shared/texts/text-table';
import { filesBelow } from '../build/source-files';

const LISTS = 'src/i18n/texts';

/** Lists that only add what the others lack: a text that says something else there is never seen. */
const ADDING = /(^|\/)(pages|screens)\//;
/** Lists that have their own place on the screen. */
const APART =
  /(report-\w+-labels|backoffice-labels|patterns|print-tasks|multi-menus|coupons|online-order|store-info|delivery-location|customer-membership|customer-reservation|guest-words|public-screens)\.tsv$/;

/** Scripts that have no place in a column, unless the English text has the same characters. */
const FOREIGN: Readonly<Record<string, RegExp>> = {
  Indonesian: /[\p{Script=Han}\p{Script=Hangul}\p{Script=Hiragana}\p{Script=Katakana}]/gu,
  Chinese: /[\p{Script=Hangul}\p{Script=Hiragana}\p{Script=Katakana}]/gu,
  Korean: /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]/gu,
  Japanese: /\p{Script=Hangul}/gu,
};

/** A half-width sign after or before Chinese, and a Latin letter close to it. Patterns get theirs when they are filled in. */
const NOT_CHINESE_STYLE = /\p{Script=Han}[,:;!?]|[,:;!?] ?\p{Script=Han}|\p{Script=Han}[a-z]|[a-z]\p{Script=Han}/giu;

/** These stand in the lists as others know them, letter by letter; the page adds the blank. */
const AGREED = new Set([
  'Choose a copy to preview it here in POS. Cashier and finance copies use the receipt printer. Kitchen reprints use the kitchen printer settings. Nothing prints automatically.',
  'Download Excel',
  'Paid transaction copy for reconciliation, labelled THIS IS FINANCE COPY.',
  'QR Model 2 · error correction H · 4-module quiet zone',
  'Restrict table menu (QR and POS)',
  'TCP port',
]);

/** What is wrong in the lists of texts, one line a fault. */
export function faultsInTexts(): string[] {
  const files = filesBelow(LISTS).filter(file => file.endsWith('.tsv'));
  const lists = new Map(files.map(file => [file, readFileSync(file, 'utf8')]));
  const faults = [...lists].flatMap(([file, list]) =>
    faultsInList(list, file.endsWith('patterns.tsv')).map(fault => `${file}:${fault}`),
  );
  return [...faults, ...unseenTexts(lists)];
}

/** Texts that another list already says in other words, by the name of their list. */
export function unseenTexts(lists: ReadonlyMap<string, string>): string[] {
  const general = [...lists].filter(([file]) => !APART.test(file));
  return TRANSLATED.flatMap(language => {
    const said = new Map<string, { file: string; text: string }>();
    const inOrder = general.toSorted(([a], [b]) => Number(ADDING.test(a)) - Number(ADDING.test(b)));
    return inOrder.flatMap(([file, list]) =>
      textsIn(list, language).flatMap(([english, text]) => {
        const other = said.get(english);
        if (!other || !ADDING.test(file)) said.set(english, { file, text });
        const isUnseen = other && ADDING.test(file) && other.text !== text;
        return isUnseen ? [`${file}: "${english}" is "${other.text}" in ${other.file}; say it in one place`] : [];
      }),
    );
  });
}

/** In a list of patterns a place may stay empty: then the language has no such pattern. */
export function faultsInList(list: string, hasPatterns = false): string[] {
  const lines = list.split('\n');
  const [english, ...languages] = lines[0]!.split('\t');
  if (english !== 'English' || !languages.length || languages.some(name => !FOREIGN[name]))
    return [`1: the first row must name the columns: English and ${Object.keys(FOREIGN).join(', ')}`];

  const seen = new Set<string>();
  return lines.flatMap((line, index) => {
    if (!index || !line || line.startsWith('# ')) return [];
    const [key = '', ...texts] = line.split('\t');
    const faults = languages.flatMap((language, column) => {
      const text = texts[column] ?? '';
      if (!text) return hasPatterns ? [] : [`${language} is missing`];
      const faults = faultsInText(key, text, FOREIGN[language]!);
      if (language === 'Chinese' && !hasPatterns && !AGREED.has(key)) faults.push(...faultsInChinese(text));
      return faults.map(fault => `${language}: ${fault}`);
    });
    if (seen.has(key)) faults.push('this English text stands twice');
    if (texts.length > languages.length) faults.push('there are more places than columns');
    seen.add(key);
    return faults.map(fault => `${index + 1}: "${key}": ${fault}`);
  });
}

function faultsInChinese(text: string): string[] {
  return (text.match(NOT_CHINESE_STYLE) ?? []).map(found =>
    /[a-z]/i.test(found) ? `a blank belongs into "${found}"` : `"${found}" needs a full-width sign`,
  );
}

function faultsInText(english: string, text: string, foreign: RegExp): string[] {
  const faults: string[] = [];
  if (text !== text.trim()) faults.push('a blank stands at the end');
  const strange = (text.match(foreign) ?? []).filter(character => !english.includes(character));
  if (strange.length) faults.push(`"${strange.join('')}" belongs to another language`);
  faults.push(...lostMarks(english, text).map(mark => `"${mark}" got lost`));
  const [wanted, found] = [partsOf(english), partsOf(text)];
  for (const part of wanted) if (!part.includes(':') && !found.includes(part)) faults.push(`{${part}} got lost`);
  const known = wanted.map(part => part.replace(/:.*/, ''));
  for (const part of found) if (!known.includes(part)) faults.push(`{${part}} is not in the English text`);
  return faults;
}

/** Chinese may write a small number as a word. */
const NUMERALS: Readonly<Record<string, RegExp>> = { 1: /一/, 2: /[二两双]/, 3: /三/, 4: /四/, 5: /五/, 6: /六/ };
const ENDS: Readonly<Record<string, RegExp>> = { '.': /[.。]$/, '?': /[?？]$/, '!': /[!！]$/, ':': /[:：]$/ };
const ABBREVIATION = /\b(no|min|mon|tue|wed|thu|fri|sat|sun)\.$/i;

/** What every language keeps: numbers, arrows, "…", the product's name and the mark at the end. */
function lostMarks(english: string, text: string): string[] {
  const [wanted, given] = [english, text].map(words => words.replace(/\{[^}]*\}/g, ' ')) as [string, string];
  const numbers: string[] = given.match(/\d+/g) ?? [];
  const lost = [
    ...(wanted.match(/\d+/g) ?? []).filter(number => !numbers.includes(number) && !NUMERALS[number]?.test(given)),
    ...(wanted.match(/[←→↑↓↗…]|Kuvo( POS)?/g) ?? []).filter(mark => !given.includes(mark)),
  ];
  const end = english.at(-1)!;
  if (ENDS[end] && !ENDS[end].test(text) && !ABBREVIATION.test(english)) lost.push(end);
  return lost;
}

/** "{n}" as "n"; a choice of words, "{state:free|taken}", may go unused. */
function partsOf(text: string): string[] {
  return [...text.matchAll(/\{([^}]+)\}/g)].map(match => match[1]!);
}
