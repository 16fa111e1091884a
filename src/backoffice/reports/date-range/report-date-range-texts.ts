/*
 * Holds the words of the date range panel in five languages and picks the column for a language.
 * `copy` first has `spoken` reduce a language tag to the code of a column, then looks the words
 * up.
 */
import { type OwnWords, wordsIn } from '../../../shared/texts/own-words';

/**
 * Each key is the English text itself, and each row keeps the same order of languages. `satisfies`
 * checks the rows but leaves the keys as literal types, so `RangeText` accepts only texts that
 * exist here and a mistyped one doesn't compile.
 */
const WORDS = {
  'Date range': ['Date range', 'Rentang tanggal', '日期范围', '날짜 범위', '日付範囲'],
  'This Week': ['This Week', 'Minggu ini', '本周', '이번 주', '今週'],
  '7 Days': ['7 Days', '7 hari', '7天', '7일', '7日間'],
  'This Month': ['This Month', 'Bulan ini', '本月', '이번 달', '今月'],
  '30 Days': ['30 Days', '30 hari', '30天', '30일', '30日間'],
  '60 Days': ['60 Days', '60 hari', '60天', '60일', '60日間'],
  From: ['From', 'Dari', '开始', '시작', '開始'],
  To: ['To', 'Sampai', '结束', '종료', '終了'],
  Apply: ['Apply', 'Terapkan', '应用', '적용', '適用'],
  Cancel: ['Cancel', 'Batal', '取消', '취소', 'キャンセル'],
  'Select a start date, then an end date.': [
    'Select a start date, then an end date.',
    'Pilih tanggal awal, lalu tanggal akhir.',
    '先选择开始日期，再选择结束日期。',
    '시작일과 종료일을 선택하세요.',
    '開始日と終了日を選択してください。',
  ],
  'Select an end date.': [
    'Select an end date.',
    'Pilih tanggal akhir.',
    '请选择结束日期。',
    '종료일을 선택하세요.',
    '終了日を選択してください。',
  ],
  'From time': ['From time', 'Jam mulai', '开始时间', '시작 시간', '開始時刻'],
  'To time': ['To time', 'Jam akhir', '结束时间', '종료 시간', '終了時刻'],
  'Use a valid 24-hour time (HH:mm).': [
    'Use a valid 24-hour time (HH:mm).',
    'Gunakan waktu 24 jam yang valid (HH:mm).',
    '请输入有效的24小时时间（HH:mm）。',
    '24시간 형식(HH:mm)을 입력하세요.',
    '24時間形式（HH:mm）で入力してください。',
  ],
  'End must not be before start.': [
    'End must not be before start.',
    'Waktu akhir tidak boleh sebelum waktu mulai.',
    '结束时间不能早于开始时间。',
    '종료 시간은 시작 시간보다 빠를 수 없습니다.',
    '終了時刻は開始時刻より後にしてください。',
  ],
  'Previous year': ['Previous year', 'Tahun sebelumnya', '上一年', '이전 연도', '前年'],
  'Previous month': ['Previous month', 'Bulan sebelumnya', '上个月', '이전 달', '前月'],
  'Next month': ['Next month', 'Bulan berikutnya', '下个月', '다음 달', '翌月'],
  'Next year': ['Next year', 'Tahun berikutnya', '下一年', '다음 연도', '翌年'],
} satisfies OwnWords<string>;

export type RangeText = keyof typeof WORDS;

export function copy(language = 'en'): Readonly<Record<RangeText, string>> {
  // The model passes `spoken` to the message about the longest range too, so both speak the same
  // language.
  return wordsIn(WORDS, spoken(language));
}

/** The language's column: every Chinese reads the same. */
export function spoken(language: string): string {
  // Only the part before the first hyphen counts: `en-US` gives `en`, and `zh-TW` gives `zh`,
  // which becomes `zh-CN`.
  const [code] = language.split('-');
  return code === 'zh' ? 'zh-CN' : code!;
}
