export interface RowSearch<Row> {
  /** Makes the rows' texts beforehand, while nobody waits. */
  prepare(rows: readonly Row[]): void;
  /** The rows whose text holds these words. */
  find(rows: readonly Row[], words: string): readonly Row[];
}

/** Milliseconds; a key is answered in between. */
const SLICE = 8;

/** Finds rows by their text, which is made once for each. */
export function rowSearch<Row extends object>(searchText: (row: Row) => string): RowSearch<Row> {
  const texts = new WeakMap<Row, string>();
  let last: { rows: readonly Row[]; words: string; found: readonly Row[] } | undefined;
  let preparing = 0;

  const textOf = (row: Row) => {
    const known = texts.get(row);
    if (known !== undefined) return known;
    const text = searchText(row).toLowerCase();
    texts.set(row, text);
    return text;
  };

  return {
    prepare(rows) {
      const turn = ++preparing;
      let next = 0;
      const work = () => {
        const end = performance.now() + SLICE;
        while (next < rows.length && performance.now() < end) for (let of = 0; of < 50; of++) makeNext();
        if (next < rows.length && turn === preparing) setTimeout(work);
      };
      const makeNext = () => {
        const row = rows[next++];
        if (row) textOf(row);
      };
      setTimeout(work);
    },
    find(rows, words) {
      if (!words) return rows;
      // One more letter only takes rows away.
      const among = last?.rows === rows && words.includes(last.words) ? last.found : rows;
      const found = among.filter(row => textOf(row).includes(words));
      last = { rows, words, found };
      return found;
    },
  };
}
