import type { Row } from '../../demo/demo-business';
import type { Fields } from '../../store/records';

const NAMES = ['name_en', 'name_id', 'name_zh', 'name_ko', 'name_ja'];

/** Empties the names in other languages that stood for a former name, and that nobody saw when they typed the new one. */
export function withoutFormerNames(before: Row, changed: Fields, shown: readonly string[] = []): Fields {
  const isNew = (name: string) => (changed[name] ?? before[name] ?? '') !== (before[name] ?? '');
  const isFormer = (name: string) =>
    isNew('name')
      ? !shown.includes(name) || before[name] === before['name']
      : name === 'name_zh' && isNew('bilingual_name');
  const former = NAMES.filter(name => before[name] && !isNew(name) && isFormer(name));
  return Object.fromEntries(former.map(name => [name, '']));
}
