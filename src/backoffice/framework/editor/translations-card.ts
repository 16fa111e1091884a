/*
 * Builds the card for names, and where the type has them descriptions, in three further languages.
 * It returns null for a type that isn't listed, and otherwise makes one fieldset a language from
 * the record's stored values.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import { switchPanel, textArea, textField } from '../../../shared/screen/fields';
import { tr } from '../../../shell/texts/language';
import type { RecordEdit } from './record-edit';

const TRANSLATED_TYPES = [
  'stores',
  'topping-categories',
  'toppings',
  'units',
  'ingredients',
  'fees',
  'table-groups',
  'member-levels',
  'promotions',
];

const LANGUAGES = [
  { suffix: 'zh', title: '中文 · Mandarin', language: 'Mandarin', code: 'zh-CN' },
  { suffix: 'ko', title: '한국어 · Korean', language: 'Korean', code: 'ko' },
  { suffix: 'ja', title: '日本語 · Japanese', language: 'Japanese', code: 'ja' },
];

/** Names in other languages. The switch only hides them: they are sent all the same. */
export function translationsCard({ type, fields, record }: RecordEdit): Markup | null {
  if (!TRANSLATED_TYPES.includes(type)) return null;
  // Asks the type's own fields, so a type without a description gets just names: three controls
  // and not six.
  const texts = fields.some(([name]) => name === 'description') ? ['name', 'description'] : ['name'];
  // Null becomes an empty text, which can be trimmed below.
  const storedValue = (key: string) => String(record[key] ?? '');
  const groups = LANGUAGES.map(({ suffix, title, language, code }) => {
    const controls = texts.map(text => {
      // Serves as field name and record key alike: name with zh gives name_zh.
      const name = `${text}_${suffix}`;
      const field = { name, label: tr(`${language} ${text}`), value: storedValue(name), more: html`lang="${code}"` };
      return text === 'name' ? textField(field) : textArea(field);
    });
    return html`<fieldset><legend data-no-translate>${title}</legend>${raw(controls)}</fieldset>`;
  });
  // Starts switched on if a stored text isn't blank; spaces alone don't count.
  return switchPanel(
    {
      id: 'toggle-resource-translations',
      label: tr('Additional languages'),
      hint: tr('Mandarin, Korean and Japanese names and descriptions'),
      on: LANGUAGES.some(({ suffix }) => texts.some(text => storedValue(`${text}_${suffix}`).trim())),
      tr,
      more: html`data-modal-dirty-ignore`,
    },
    html`${raw(groups)}`,
  );
}
