const HAN = /[\u3400-\u9fff\uf900-\ufaff]/;
const KANA_OR_HANGUL = /[\u3040-\u30ff\u31f0-\u31ff\uac00-\ud7af]/;

export function hasHan(text: string): boolean {
  return HAN.test(text);
}

/** Japanese and Korean names may hold Chinese characters too. */
export function isChineseName(text: string): boolean {
  return HAN.test(text) && !KANA_OR_HANGUL.test(text);
}

/** Typed or converted pinyin as plain letters: no tones, blanks or apostrophes, and "v" for "ü". */
export function normalizePinyin(value: unknown): string {
  return String(value ?? '')
    .toLowerCase()
    .normalize('NFD')
    .replace(/u\u0308|u:/g, 'v')
    .replace(/[\u0300-\u036f\s'’1-5]/g, '');
}
