/** Fields that hold what merchants, their staff or their customers typed. */
const TYPED = /^(?:description|notes|address|city|province|(?:\w+_)?names?(?:_(?:en|id|zh|ko|ja))?)$/;

/** The same records, with the mark before every such text: on a screen it tells them from the program's own. */
export function markMerchantTexts<Value>(value: Value, mark: string): Value {
  const marked = (part: unknown, field: string): unknown => {
    if (typeof part === 'string') return part && TYPED.test(field) ? mark + part : part;
    if (Array.isArray(part)) return part.map(entry => marked(entry, field));
    if (!part || typeof part !== 'object') return part;
    return Object.fromEntries(Object.entries(part).map(([name, entry]) => [name, marked(entry, name)]));
  };
  return marked(value, '') as Value;
}
