import { whenUsed } from '../../shared/when-used';
import { hasHan, normalizePinyin } from './chinese-text';
import type { PinyinConverter } from './pinyin-converter';

/** Chinese text that typed pinyin may stand for. */
export interface PinyinCandidate {
  text: string;
  /** How many of the letters the text stands for. */
  consume: number;
  /** The letters after those. */
  remaining: string;
  kind: 'menu' | 'character';
}

export interface CandidateSources {
  menuNames(): readonly string[];
  converter: PinyinConverter | undefined;
  /** Characters by syllable; asked for with the first letter. */
  characters(): Readonly<Record<string, string>> | undefined;
}

export interface PinyinCandidates {
  find(typed: unknown, limit?: number, offset?: number): readonly PinyinCandidate[];
  /** The menu has changed. */
  forget(): void;
}

const KEPT_RESULTS = 40;

export function createPinyinCandidates({ menuNames, converter, characters }: CandidateSources): PinyinCandidates {
  const rows = whenUsed(() => new Map(Object.entries(characters() ?? {})));
  const results = new Map<string, readonly PinyinCandidate[]>();
  const spellings = new Map<string, string>();
  /** All names that some letters find. Only these can be found by those letters and more. */
  let narrowed: { query: string; names: readonly string[] } | undefined;

  /** Many dishes share the same few words. */
  function spelling(text: string): string {
    let known = spellings.get(text);
    if (known === undefined) {
      known = normalizePinyin(converter!.syllables(text).join(''));
      spellings.set(text, known);
    }
    return known;
  }

  function collect(query: string, needed: number): PinyinCandidate[] {
    const list = new CandidateList(query, needed);
    const exact = rows().get(query);
    const later: string[] = [];
    for (const [name, words] of menuMatches(query)) {
      // For a whole syllable, the characters read just so come ahead of words that it only begins.
      if (exact && spelling(words) !== query) later.push(words, name);
      else list.add('menu', [words, name]);
      if (list.isFull) break;
    }
    list.add('character', exact);
    list.add('menu', later);
    if (!list.isFull) addBeginnings(list, query);
    return list.candidates;
  }

  function* menuMatches(query: string): Generator<[name: string, words: string]> {
    if (!converter) return;
    const names: string[] = [];
    for (const name of narrowed && query.startsWith(narrowed.query) ? narrowed.names : menuNames()) {
      const words = converter.find(name, query);
      if (!words) continue;
      names.push(name);
      yield [name, words];
    }
    narrowed = { query, names };
  }

  /** The letters begin with a whole syllable, or else they are the beginning of some. */
  function addBeginnings(list: CandidateList, query: string): void {
    const syllables = [...rows().keys()];
    const begun = syllables.filter(syllable => query.startsWith(syllable));
    if (begun.length) {
      const longest = begun.reduce((a, b) => (b.length > a.length ? b : a));
      list.add('character', rows().get(longest), longest.length);
    } else
      for (const syllable of syllables) if (syllable.startsWith(query)) list.add('character', rows().get(syllable));
  }

  return {
    find(typed, limit, offset) {
      const query = normalizePinyin(typed);
      if (!/^[a-z]+$/.test(query)) return [];
      const count = within(1, Number(limit) || 9, 40);
      const first = within(0, Number(offset) || 0, 8192);
      const key = `${query}:${count}:${first}`;
      const known = results.get(key);
      if (known) return known;
      const found = collect(query, first + count).slice(first, first + count);
      if (results.size >= KEPT_RESULTS) results.delete(results.keys().next().value!);
      results.set(key, found);
      return found;
    },
    forget() {
      results.clear();
      spellings.clear();
      narrowed = undefined;
    },
  };
}

class CandidateList {
  readonly candidates: PinyinCandidate[] = [];
  private readonly texts = new Set<string>();

  constructor(
    private readonly query: string,
    private readonly needed: number,
  ) {}

  get isFull(): boolean {
    return this.candidates.length >= this.needed;
  }

  /** Takes what is new and Chinese, as long as there is room. */
  add(kind: PinyinCandidate['kind'], texts: Iterable<string> = [], consume = this.query.length): void {
    for (const text of texts) {
      if (this.isFull) return;
      if (this.texts.has(text) || !hasHan(text)) continue;
      this.texts.add(text);
      this.candidates.push({ text, consume, remaining: this.query.slice(consume), kind });
    }
  }
}

function within(least: number, value: number, most: number): number {
  return Math.min(most, Math.max(least, Math.trunc(value)));
}
