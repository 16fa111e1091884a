export interface RowSearch<Row> {
  /** The rows to search. Their texts are made beforehand, while nobody waits. */
  begin(rows: readonly Row[]): void;
  /** Those whose text holds these words. */
  find(words: string): readonly Row[];
}

/** Milliseconds; a key is answered in between. */
const SLICE = 8;

/** Finds rows by their text, which is made once for each. */
export function rowSearch<Row>(searchText: (row: Row) => string): RowSearch<Row> {
  let rows: readonly Row[] = [];
  let texts: string[] = [];
  let last = { words: '', places: [] as number[] };
  const textAt = (place: number) => {
    texts[place] ??= searchText(rows[place]!).toLowerCase();
    return texts[place];
  };
  const prepare = (of: readonly Row[], place = 0) => {
    const end = performance.now() + SLICE;
    while (rows === of && place < rows.length) {
      textAt(place++);
      if (place % 50 === 0 && performance.now() > end) {
        setTimeout(prepare, 0, of, place);
        return;
      }
    }
  };

  return {
    begin(given) {
      rows = given;
      texts = [];
      last = { words: '', places: rows.map((_row, place) => place) };
      setTimeout(prepare, 0, given);
    },
    find(words) {
      if (!words) return rows;
      // One more letter only takes rows away.
      const among = words.includes(last.words) ? last.places : rows.map((_row, place) => place);
      last = { words, places: among.filter(place => textAt(place).includes(words)) };
      return last.places.map(place => rows[place]!);
    },
  };
}
