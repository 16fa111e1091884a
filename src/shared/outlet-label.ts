/** Kinds of food whose English name is that of a language too. */
const CUISINES: Readonly<Partial<Record<string, Readonly<Partial<Record<string, string>>>>>> = {
  Indonesian: { id: 'Masakan Indonesia', 'zh-CN': '印尼菜', ko: '인도네시아 요리', ja: 'インドネシア料理' },
  Japanese: { id: 'Masakan Jepang', 'zh-CN': '日本料理', ko: '일본 요리', ja: '日本料理' },
  Chinese: { id: 'Masakan Tionghoa', 'zh-CN': '中餐', ko: '중국 요리', ja: '中華料理' },
  French: { id: 'Masakan Prancis', 'zh-CN': '法国菜', ko: '프랑스 요리', ja: 'フランス料理' },
};

/** What an outlet says of itself, in the language of the page. */
export function outletLabel(label: string, tr: (text: string) => string): string {
  return CUISINES[label]?.[globalThis.VezERIR18a?.lang ?? 'en'] ?? tr(label);
}
