import taskTexts from '../../i18n/texts/print-tasks.tsv';
import { readTextTable, textsIn } from '../../shared/text-table';

const table = readTextTable(taskTexts);
const TEXTS = new Map<string | undefined, ReadonlyMap<string, string>>([
  ['id', new Map(textsIn(table, 'id'))],
  ['zh-CN', new Map(textsIn(table, 'zh-CN'))],
]);

/** An English text in this screen's own wording; `translate` knows what its list hasn't. */
export function taskText(text: string, translate: (text: string) => string): string {
  return TEXTS.get(globalThis.VezERIR18a?.lang)?.get(text) ?? translate(text);
}
