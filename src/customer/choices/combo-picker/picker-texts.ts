/** The picker's own words: Indonesian, then Chinese. Other languages come from the page's dictionary. */
const TEXTS: Record<string, readonly [id: string, zh: string]> = {
  Combo: ['Paket', '套餐'],
  'Build your combo': ['Lengkapi pilihan paket Anda', '选择您的套餐商品'],
  'Choose the required items in each group.': [
    'Pilih item sesuai jumlah yang diminta di setiap grup.',
    '请为每组选择指定数量的商品。',
  ],
  'Included in every combo': ['Sudah termasuk', '每份套餐均包含'],
  'Combo price': ['Harga paket', '套餐价格'],
  Choose: ['Pilih', '选择'],
  selected: ['dipilih', '已选'],
  'All choices complete': ['Pilihan sudah lengkap', '已完成所有选择'],
  'Complete each group to continue': ['Lengkapi setiap grup untuk melanjutkan', '请完成每组选择后继续'],
  'Add combo': ['Tambah paket', '添加套餐'],
  Cancel: ['Batal', '取消'],
  'Sold out': ['Habis', '已售罄'],
  'Increase quantity': ['Tambah jumlah', '增加数量'],
  'Decrease quantity': ['Kurangi jumlah', '减少数量'],
  Quantity: ['Jumlah', '数量'],
  'Choose a whole-number quantity within the group limit.': [
    'Masukkan jumlah bulat sesuai batas pilihan grup.',
    '请输入不超过本组上限的整数数量。',
  ],
  'This group cannot be completed because some items are sold out.': [
    'Pilihan grup ini belum dapat dilengkapi karena ada item yang habis.',
    '部分商品已售罄，无法完成此组选择。',
  ],
};

/**
 * Places in the pairs of TEXTS. The language code has to match exactly; any other code finds no
 * column here.
 */
const COLUMNS: Record<string, 0 | 1> = { id: 0, 'zh-CN': 1 };

export interface PageTranslation {
  readonly lang: string;
  t(text: string): string;
}

export type PickerText = (english: string) => string;

export function pickerText(translation?: PageTranslation): PickerText {
  const column = COLUMNS[translation?.lang ?? ''];
  // The column is compared with undefined because Indonesian's is 0, which counts as false. The
  // picker's own words come first, then the page's dictionary, then the English text itself:
  // 'Cancel' gives 'Batal' for id, and stays 'Cancel' without a translation. Since the English
  // text is the key, rewording it at a call without changing TEXTS loses both translations.
  return english => (column !== undefined && TEXTS[english]?.[column]) || translation?.t(english) || english;
}
