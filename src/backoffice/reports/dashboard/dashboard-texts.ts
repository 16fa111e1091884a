/*
 * Holds the fixed wording of the dashboard's date range form and sales rankings in five languages.
 * The English table sets which keys exist, and the other tables are checked against it when the
 * code compiles. A view asks for one table by language code and reads plain strings from it;
 * nothing is filled in or formatted here.
 */
import { ownTable } from '../../../shared/texts/own-words';

/**
 * The ten rows in the titles and the 60 days in the range message are plain text. A change to the
 * row limit in the rankings or to the range check has to be repeated here in each language.
 */
const en = {
  choose: 'Choose date',
  start: 'Start date',
  end: 'End date',
  time: 'Time',
  close: 'Close',
  monthToDate: 'Month to date',
  categories: 'Sales by Category (Top 10)',
  items: 'Sales by Item (Top 10)',
  name: 'Name',
  quantity: 'Qty',
  amount: 'Sales Amount',
  empty: 'No paid item sales in this period.',
  basis: 'Item and category amounts are after discounts, before tax and fees.',
  invalid: 'End must not be before start. Maximum range: 60 days.',
  share: 'Share',
  uncategorised: 'Uncategorised',
};

/**
 * Takes the keys of the English table but widens the values to string, so a translation with a
 * missing or misspelt key doesn't compile.
 */
export type DashboardWords = Readonly<Record<keyof typeof en, string>>;

const id: DashboardWords = {
  choose: 'Pilih tanggal',
  start: 'Tanggal awal',
  end: 'Tanggal akhir',
  time: 'Waktu',
  close: 'Tutup',
  monthToDate: 'Bulan berjalan',
  categories: 'Penjualan per Kategori (10 Teratas)',
  items: 'Penjualan per Item (10 Teratas)',
  name: 'Nama',
  quantity: 'Jumlah',
  amount: 'Nilai Penjualan',
  empty: 'Belum ada penjualan item lunas pada periode ini.',
  basis: 'Nilai item dan kategori setelah diskon, sebelum pajak dan biaya.',
  invalid: 'Tanggal akhir tidak boleh sebelum awal. Maksimal 60 hari.',
  share: 'Porsi',
  uncategorised: 'Tanpa kategori',
};

const zh: DashboardWords = {
  choose: '选择日期',
  start: '开始日期',
  end: '结束日期',
  time: '时间',
  close: '关闭',
  monthToDate: '本月至今',
  categories: '分类销售（前10名）',
  items: '商品销售（前10名）',
  name: '名称',
  quantity: '数量',
  amount: '销售金额',
  empty: '此期间暂无已付款商品销售。',
  basis: '商品与分类金额已扣除折扣，不含税费和服务费。',
  invalid: '结束不能早于开始，最多选择60天。',
  share: '占比',
  uncategorised: '未分类',
};

const ko: DashboardWords = {
  choose: '날짜 선택',
  start: '시작 날짜',
  end: '종료 날짜',
  time: '시간',
  close: '닫기',
  monthToDate: '이번 달',
  categories: '카테고리별 매출 (상위 10)',
  items: '상품별 매출 (상위 10)',
  name: '이름',
  quantity: '수량',
  amount: '매출액',
  empty: '이 기간에 결제된 상품 매출이 없습니다.',
  basis: '상품 및 카테고리 금액은 할인 적용 후이며 세금과 수수료는 제외됩니다.',
  invalid: '종료는 시작 이후여야 합니다. 최대 60일입니다.',
  share: '비중',
  uncategorised: '미분류',
};

const ja: DashboardWords = {
  choose: '日付を選択',
  start: '開始日',
  end: '終了日',
  time: '時刻',
  close: '閉じる',
  monthToDate: '今月',
  categories: 'カテゴリ別売上（上位10件）',
  items: '商品別売上（上位10件）',
  name: '名称',
  quantity: '数量',
  amount: '売上金額',
  empty: 'この期間に支払済みの商品売上はありません。',
  basis: '商品とカテゴリの金額は割引後、税金と手数料を除きます。',
  invalid: '終了は開始以降、最大60日を選択してください。',
  share: '割合',
  uncategorised: '未分類',
};

/**
 * The property names double as the language codes that callers pass in.
 */
export const words: Readonly<Record<string, DashboardWords>> = { en, id, zh, ko, ja };

/**
 * The default serves views that are drawn without a language in their options.
 */
export function wordsFor(lang = 'en'): DashboardWords {
  return ownTable(words, lang);
}
