/*
 * Supplies the words of the range calendar when the page's own translator lacks them. A text goes
 * through that translator first, then through the built-in table for the language of the locale,
 * and at last stays as it was written. The message about the longest range is chosen by the same
 * language code.
 */
import { message } from '../../../shared/time/date-range-limit';

/**
 * Returns the text unchanged when it has no translation; `rangeTranslator` recognises a missing
 * word by that.
 */
export type Translate = (text: string) => string;

/** Not every page that picks a range knows these words. */
const RANGE_WORDS: Record<string, Record<string, string | undefined> | undefined> = {
  id: {
    'Choose date range': 'Pilih rentang tanggal',
    'Start date': 'Tanggal awal',
    'End date': 'Tanggal akhir',
    'Select a start date, then an end date.': 'Pilih tanggal awal, lalu tanggal akhir.',
    'Select an end date.': 'Pilih tanggal akhir.',
    'Choose valid start and end dates.': 'Pilih tanggal awal dan akhir yang valid.',
    Apply: 'Terapkan',
    Cancel: 'Batal',
    Today: 'Hari ini',
  },
  zh: {
    'Choose date range': '选择日期范围',
    'Start date': '开始日期',
    'End date': '结束日期',
    'Select a start date, then an end date.': '先选择开始日期，再选择结束日期。',
    'Select an end date.': '请选择结束日期。',
    'Choose valid start and end dates.': '请选择有效的开始和结束日期。',
    Apply: '应用',
    Cancel: '取消',
    Today: '今天',
  },
  ko: {
    'Choose date range': '날짜 범위 선택',
    'Start date': '시작 날짜',
    'End date': '종료 날짜',
    'Select a start date, then an end date.': '시작 날짜를 선택한 다음 종료 날짜를 선택하세요.',
    'Select an end date.': '종료 날짜를 선택하세요.',
    'Choose valid start and end dates.': '올바른 시작 및 종료 날짜를 선택하세요.',
    Apply: '적용',
    Cancel: '취소',
    Today: '오늘',
  },
  ja: {
    'Choose date range': '日付範囲を選択',
    'Start date': '開始日',
    'End date': '終了日',
    'Select a start date, then an end date.': '開始日を選択してから終了日を選択してください。',
    'Select an end date.': '終了日を選択してください。',
    'Choose valid start and end dates.': '有効な開始日と終了日を選択してください。',
    Apply: '適用',
    Cancel: 'キャンセル',
    Today: '今日',
  },
};

/** The page's own translation, and the built-in word where it has none. */
export function rangeTranslator(translate: Translate, locale: string): Translate {
  return text => {
    const translated = translate(text);
    // With 'ko-KR' an untranslated "Apply" becomes '적용'. A language without a table, such as
    // English, keeps the text itself.
    return translated === text ? (RANGE_WORDS[language(locale)]?.[text] ?? text) : translated;
  };
}

export function rangeLimitMessage(locale: string): string {
  const spoken = language(locale);
  // The shared message is asked for Chinese as 'zh-CN', while the table above uses the bare 'zh'.
  return message(spoken === 'zh' ? 'zh-CN' : spoken);
}

/**
 * Takes what stands before the first hyphen: 'ko-KR' gives 'ko', and 'ko' stays as it is. Case is
 * not changed, so 'KO' would find no table.
 */
function language(locale: string): string {
  return locale.split('-')[0]!;
}
