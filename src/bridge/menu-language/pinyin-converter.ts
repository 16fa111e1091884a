/** What Chinese characters sound like, without tones. */
export interface PinyinConverter {
  /** One syllable for each character; other characters stand for themselves. */
  syllables(text: string): string[];
  /**
   * The part of the text that the letters spell, if any. Its characters follow each other, and each is spelled from the
   * start of its syllable: "niurou", "niur" and "nr" all find 牛肉 in 红烧牛肉. "ü" is written "v".
   */
  find(text: string, letters: string): string | undefined;
  /** Gets ready for these texts in a quiet moment, so that the first letter doesn't wait. */
  prepare(texts: readonly string[]): void;
}

interface PinyinLibrary {
  pinyin(text: string, options: { type: 'array'; toneType: 'none'; v: true; multiple?: true }): string[];
}

/** The library is large and slow to start, so it's only asked for when there is something to convert. */
export function createPinyinConverter(library: () => PinyinLibrary): PinyinConverter {
  const readings = new Map<string, string[]>();

  function readingsOf(character: string): string[] {
    let known = readings.get(character);
    if (!known) {
      known = library().pinyin(character.toLowerCase(), { type: 'array', toneType: 'none', v: true, multiple: true });
      readings.set(character, known);
    }
    return known;
  }

  /** How many of the letters from this place on the character can stand for. */
  function share(character: string, letters: string, from: number): number {
    let longest = 0;
    for (const reading of readingsOf(character)) {
      let length = 0;
      while (length < reading.length && reading[length] === letters[from + length]) length++;
      if (length > longest) longest = length;
    }
    return longest;
  }

  /** Where the text ends that spells the letters from this character on, or -1. */
  function end(text: string, at: number, letters: string, from: number): number {
    if (from === letters.length) return at;
    if (at === text.length) return -1;
    if (text[at] === ' ' && from) return end(text, at + 1, letters, from);
    for (let length = share(text[at]!, letters, from); length > 0; length--) {
      const found = end(text, at + 1, letters, from + length);
      if (found >= 0) return found;
    }
    return -1;
  }

  function syllables(text: string): string[] {
    return library().pinyin(text, { type: 'array', toneType: 'none', v: true });
  }

  function find(text: string, letters: string): string | undefined {
    for (let start = 0; start < text.length; start++) {
      const found = end(text, start, letters, 0);
      if (found >= 0) return text.slice(start, found);
    }
    return undefined;
  }

  return {
    syllables,
    find,
    prepare(texts) {
      const whenIdle = globalThis.requestIdleCallback ?? setTimeout;
      whenIdle(() => {
        syllables('热');
        for (const text of texts) find(text, 'a');
      });
    },
  };
}
