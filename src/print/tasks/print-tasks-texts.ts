import taskTexts from '../../i18n/texts/print-tasks.tsv';
import { textsIn } from '../../shared/text-table';
import { whenUsed } from '../../shared/when-used';

const TEXTS = new Map<string | undefined, () => ReadonlyMap<string, string>>([
  ['id', whenUsed(() => new Map(textsIn(taskTexts, 'id')))],
  ['zh-CN', whenUsed(() => new Map(textsIn(taskTexts, 'zh-CN')))],
]);

/** An English text in this screen's own wording; `translate` knows what its list hasn't. */
export function taskText(text: string, translate: (text: string) => string): string {
  return TEXTS.get(globalThis.VezERIR18a?.lang)?.().get(text) ?? translate(text);
}
