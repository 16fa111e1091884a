import { readdirSync, readFileSync } from 'node:fs';
import { TRANSLATED, type Translated, textsIn } from '../shared/texts/text-table';
import { fillingGaps, general, latest } from './dictionary-layers.prepared';
import { id } from './indonesian.prepared';
import { ja, ko } from './korean-japanese.prepared';
import { tableOf } from './prepared-texts';
import { readTable } from './table-texts';

/** What the guests' scripts say, and what outlets tell about themselves. */
const SOURCES = ['src/customer', 'src/shared', 'src/backoffice/settings/online/online-outlet-labels.ts'];
/** These lists are there whole: the service says some of it, such as why it takes no code. */
const OWN_LISTS = /^(pages\/(customer|guest|outlet|suspended)-.*|screens\/offers)\.tsv$/;

/** Types alone: what stands there in quotes or comments is said to nobody. */
const SAYS_NOTHING = 'src/shared/requests/service/';

const LISTS = 'src/i18n/texts';
const sources = SOURCES.flatMap(filesIn).map(readText).join('\n').replaceAll("\\'", "'");
const ownLists = (readdirSync(LISTS, { recursive: true }) as string[])
  .filter(name => OWN_LISTS.test(name))
  .map(name => readText(`${LISTS}/${name}`));
const ownTexts = new Set(
  TRANSLATED.flatMap(language => ownLists.flatMap(list => textsIn(list, language))).map(([english]) => english),
);

function filesIn(place: string): string[] {
  if (place.endsWith('.ts')) return [place];
  const names = readdirSync(place, { recursive: true }) as string[];
  const files = names.filter(name => /(?<!\.test|\.fixture)\.(ts|html)$/.test(name)).map(name => `${place}/${name}`);
  return files.filter(file => !file.startsWith(SAYS_NOTHING));
}

function readText(file: string): string {
  return readFileSync(file, 'utf8');
}

function isSaid(english: string): boolean {
  if (ownTexts.has(english)) return true;
  for (let at = sources.indexOf(english); at >= 0; at = sources.indexOf(english, at + 1))
    if (!/\p{L}/u.test(`${sources[at - 1]}${sources[at + english.length]}`)) return true;
  return false;
}

/** As the pages with all texts have them. */
function textsOf(language: Translated): [english: string, text: string][] {
  const published = { id, ko, ja, 'zh-CN': '{}' }[language];
  return Object.entries<string>({
    ...Object.fromEntries(ownLists.flatMap(list => textsIn(list, language))),
    ...readTable(fillingGaps, language),
    ...JSON.parse(published),
    ...readTable(general, language),
    ...readTable(latest, language),
  });
}

export const guestTexts = tableOf(
  TRANSLATED.map(language => [language, new Map(textsOf(language).filter(([english]) => isSaid(english)))]),
);
