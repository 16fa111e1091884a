/*
 * Holds the wording of the phone field in five languages and hands out the set for the language
 * that the document declares. Messages are keyed by complaint code, so a caller that has caught a
 * PhoneError can look up its text directly. The language is read at each call, so later messages
 * follow a change of language on an open page.
 */
import type { PhoneComplaint } from './phone-numbers';

/**
 * Extending the record makes the compiler demand a message for each complaint code, in each
 * language.
 */
interface PhoneTexts extends Record<PhoneComplaint, string> {
  phone: string;
  country: string;
  legacy: string;
  /** In the order of the countries. */
  names: readonly string[];
}

const TEXTS: Record<string, PhoneTexts> = {
  en: {
    phone: 'Phone number',
    country: 'Country code',
    digits: 'Enter digits only.',
    invalid: 'Enter a valid phone number for the selected country.',
    unsupported: 'Choose Indonesia, China, Singapore, Malaysia, or Australia.',
    legacy: 'This saved phone number needs correction. Enter the correct number before saving.',
    names: ['Indonesia', 'China', 'Singapore', 'Malaysia', 'Australia'],
  },
  id: {
    phone: 'Nomor telepon',
    country: 'Kode negara',
    digits: 'Masukkan angka saja.',
    invalid: 'Masukkan nomor telepon yang benar untuk negara yang dipilih.',
    unsupported: 'Pilih Indonesia, Tiongkok, Singapura, Malaysia, atau Australia.',
    legacy: 'Nomor telepon tersimpan ini perlu diperbaiki. Masukkan nomor yang benar sebelum menyimpan.',
    names: ['Indonesia', 'Tiongkok', 'Singapura', 'Malaysia', 'Australia'],
  },
  'zh-CN': {
    phone: '电话号码',
    country: '国家代码',
    digits: '只能输入数字。',
    invalid: '请输入所选国家的有效电话号码。',
    unsupported: '请选择印度尼西亚、中国、新加坡、马来西亚或澳大利亚。',
    legacy: '已保存的电话号码需要更正。请先输入正确的号码再保存。',
    names: ['印度尼西亚', '中国', '新加坡', '马来西亚', '澳大利亚'],
  },
  ko: {
    phone: '전화번호',
    country: '국가 번호',
    digits: '숫자만 입력하세요.',
    invalid: '선택한 국가의 올바른 전화번호를 입력하세요.',
    unsupported: '인도네시아, 중국, 싱가포르, 말레이시아, 호주 중에서 선택하세요.',
    legacy: '저장된 전화번호를 수정해야 합니다. 저장하기 전에 올바른 번호를 입력하세요.',
    names: ['인도네시아', '중국', '싱가포르', '말레이시아', '호주'],
  },
  ja: {
    phone: '電話番号',
    country: '国番号',
    digits: '数字のみを入力してください。',
    invalid: '選択した国の正しい電話番号を入力してください。',
    unsupported: 'インドネシア、中国、シンガポール、マレーシア、オーストラリアから選択してください。',
    legacy: '保存されている電話番号の修正が必要です。保存する前に正しい番号を入力してください。',
    names: ['インドネシア', '中国', 'シンガポール', 'マレーシア', 'オーストラリア'],
  },
};

/** In the language of the page, which its translation keeps in the document. */
export function phoneTexts(): PhoneTexts {
  const language = globalThis.document?.documentElement.lang ?? '';
  // The match is exact: "zh-CN" is found, while "zh" or "en-GB" falls back to English. The
  // own-property check keeps a lang such as "constructor" from finding something inherited.
  return (Object.hasOwn(TEXTS, language) && TEXTS[language]) || TEXTS['en']!;
}
