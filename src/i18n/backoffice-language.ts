import { patternTranslator } from '../shared/texts/text-patterns';
import { whenUsed } from '../shared/when-used';
import { id, zh } from './backoffice-labels.prepared';
import patternList from './texts/backoffice-patterns.tsv';

/** The back office's own wording, reviewed by people who keep books; it comes before the general dictionaries. */

type Language = 'id' | 'zh-CN';
type Labels = Readonly<Record<string, string>>;

const indonesian = whenUsed((): Labels => JSON.parse(id));
const chinese = whenUsed((): Labels => JSON.parse(zh));

/** Rows of English, Indonesian and Chinese. */
export const entries = whenUsed((): readonly (readonly string[])[] =>
  Object.entries(indonesian()).map(([english, text]) => [english, text, chinese()[english]!]),
);

export const labels: Readonly<Record<Language, Labels>> = {
  get id() {
    return indonesian();
  },
  get 'zh-CN'() {
    return chinese();
  },
};

const patterns = { id: patternTranslator(patternList, 'id'), 'zh-CN': patternTranslator(patternList, 'zh-CN') };
const COMMA: Record<Language, string> = { id: ', ', 'zh-CN': '，' };

/** The reviewed text of a label, or null: then the general dictionaries have their turn. */
export function translate(value: unknown, language: string): string | null {
  return language === 'id' || language === 'zh-CN' ? reviewed(String(value ?? ''), language) : null;
}

function reviewed(text: string, language: Language): string | null {
  if (Object.hasOwn(labels[language], text)) return labels[language][text]!;

  const [, plus = '', added] = /^([＋+]\s*)(.+)$/s.exec(text) ?? [];
  const addedText = added && reviewed(added, language);
  if (addedText) return plus + addedText;

  const [, sorted, arrow = ''] = /^(.+?)(\s*[↑↓⌄])$/s.exec(text) ?? [];
  const sortedText = sorted && reviewed(sorted, language);
  if (sortedText) return sortedText + arrow;

  return (
    patterns[language](text, { translate: part => reviewed(part, language) ?? part }) ??
    figureList(text, /^(?:Active|Inactive|Staff|Admin Store): \d+$/, /, /, language) ??
    figureList(
      text,
      /^(?:Net item sales|Service & other fees|COGS|Operating contribution): -?Rp[\d.,]+$/,
      /, (?=[A-Z])/,
      language,
    )
  );
}

/** Labels with a figure each, such as "Active: 3, Staff: 2"; one part that is something else refuses the whole. */
function figureList(text: string, part: RegExp, comma: RegExp, language: Language): string | null {
  const parts = text.split(comma);
  if (!parts.every(label => part.test(label))) return null;
  return parts.map(label => label.replace(/^[^:]+/, name => labels[language][name] ?? name)).join(COMMA[language]);
}

/** Report columns whose cells hold what merchants typed. */
const MERCHANT_COLUMNS = new Set(
  `name item_name bilingual_name category subcategory variant unit code sku member member_name customer customer_name
  outlet outlet_name store store_name staff staff_name cashier cashier_name employee supplier supplier_name account
  account_name memo notes reference phone email address payment_method_name method_name`.split(/\s+/),
);

export function isMerchantColumn(column: { key?: unknown } | null | undefined): boolean {
  return typeof column?.key === 'string' && MERCHANT_COLUMNS.has(column.key);
}
