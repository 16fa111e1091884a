import { labels } from '../../../../../src/bridge/menu-language/name-labels';

type Named = <Row extends { name: string }>(row: Row) => Row;

/** Gives rows the names that their outlet has for them in the guest's language. */
export function namesIn(language: string | undefined): Named {
  if (!language) return row => row;
  return row => {
    const own = (row as Record<string, unknown>)[`name_${language.slice(0, 2)}`];
    return { ...row, name: typeof own === 'string' && own ? own : labels(row, language).primary };
  };
}
