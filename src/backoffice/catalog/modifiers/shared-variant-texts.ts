/*
 * Holds the wording of the variant dialog and its notices in English, Indonesian and Chinese.
 * `variantWords` picks from it at each call, so callers ask anew whenever they open a dialog or a
 * question.
 */
import { wordsIn } from '../../../shared/texts/own-words';

/**
 * Each list keeps the same order of languages.
 */
const WORDS = {
  title: ['Variant', 'Varian', '规格'],
  name: ['Variant Name', 'Nama varian', '规格名称'],
  bilingual: ['Bilingual Name', 'Nama dalam bahasa lain', '其他语言名称'],
  category: ['Category', 'Kategori', '分类'],
  save: ['Save', 'Simpan', '保存'],
  remove: ['Delete variant', 'Hapus varian', '删除规格'],
  question: [
    'Delete this variant? It will be removed from assigned items. Existing order history is preserved.',
    'Hapus varian ini? Varian akan dihapus dari item yang menggunakannya. Riwayat pesanan tetap disimpan.',
    '确定删除此规格吗？它将从使用它的商品中移除，已有订单记录会保留。',
  ],
  saved: ['Variant saved.', 'Varian disimpan.', '规格已保存。'],
  deleted: ['Variant deleted.', 'Varian dihapus.', '规格已删除。'],
} as const;

/** In the page's language, as it is now. */
export function variantWords() {
  return wordsIn(WORDS);
}
