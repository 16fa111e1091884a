/*
 * Searches the guides in one of three languages by plain substring matching. Query and guide text
 * pass through the same folding, so accents, width and capitals make no difference. Guides are
 * narrowed by topic, scored, dropped below zero and sorted by score.
 */
import type { HomeLanguage } from '../home-texts';
import type { Guide, TopicId } from './faq-guide';

export interface Topic {
  id: TopicId;
  en: string;
  idLabel: string;
  zh: string;
}

/** The guides' language for any language code. */
export function lang(code?: unknown): HomeLanguage {
  // Only the start counts, in lower case: 'zh-CN' gives 'zh', 'id-ID' gives 'id', and 'fr' or
  // nothing gives 'en'.
  const text = String(code || 'en');
  if (text.startsWith('zh')) return 'zh';
  return text.startsWith('id') ? 'id' : 'en';
}

export function categoryLabel(topic: Topic | undefined, language?: string): string {
  const names = { en: topic?.en, id: topic?.idLabel, zh: topic?.zh };
  return names[lang(language)] || '';
}

const IDLE_WORDS = new Set(
  ('how do i can to a the is what my in of for does me please ' + 'cara bagaimana saya untuk di apa yang ke').split(
    ' ',
  ),
);

/** Without accents, wide letters and capitals. */
function fold(text: unknown): string {
  // NFKD splits 'é' into 'e' and an accent, which the next step removes; it also turns wide 'Ａ'
  // into 'A'.
  return String(text || '')
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .trim();
}

/** A search over these guides: what has every word of the query, the best first. */
export function searchOf(guides: readonly Guide[], topics: readonly Topic[]) {
  return (query = '', category = 'all', language = 'en'): Guide[] => {
    const chosen = lang(language);
    const needle = fold(query);
    const words = needle.split(/\s+/).filter(Boolean);
    const telling = words.filter(word => !IDLE_WORDS.has(word));
    // A query of idle words alone, such as 'how to', keeps them; with no terms it would match
    // every guide.
    const terms = telling.length ? telling : words;
    const found = guides
      .filter(guide => category === 'all' || guide.category === category)
      .map(guide => ({ guide, score: score(guide) }))
      .filter(({ score }) => score >= 0);
    // Equal scores keep the guides' own order, so an empty query lists them as given.
    return found.sort((one, other) => other.score - one.score).map(({ guide }) => guide);

    /** Below zero for a guide that lacks a word. */
    function score(guide: Guide): number {
      const { question, steps } = guide[chosen];
      const topic = topics.find(({ id }) => id === guide.category);
      // The English question is included in every language, so English words find a guide there
      // too.
      const text = fold([question, ...steps, guide.en.question, guide.tags, categoryLabel(topic, chosen)].join(' '));
      if (!terms.every(term => text.includes(term))) return -1;
      const title = fold(question);
      const aliases = fold(guide.tags);
      const ofTerms = terms.map(term => (title.includes(term) ? 10 : 0) + (aliases.includes(term) ? 6 : 0));
      // With 'print' in both title and tags, the query 'print' scores 100 + 10 + 6 = 116. A guide
      // with the word only in its steps scores 0 and is still found.
      return ofTerms.reduce<number>((sum, points) => sum + points, needle && title.includes(needle) ? 100 : 0);
    }
  };
}
