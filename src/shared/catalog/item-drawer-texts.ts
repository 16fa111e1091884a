/*
 * Translates the words of the item's drawer from a table of its own and leaves the rest to the
 * page's translator. The English text is the key and has to match exactly: "Delete item" and
 * "Delete item?" are separate entries, and a key with a typo falls through to the page without an
 * error. drawerWords wraps a Translate and returns another one, so callers can use it in place of
 * the page's.
 */
import type { Translate } from '../screen/services';
import { ownText, pageLanguage } from '../texts/own-words';

/** What the item's drawer says, in Indonesian and Chinese. Its category picker and its menus speak these words too. */
const WORDS: Readonly<Partial<Record<string, readonly [id: string, zh: string]>>> = {
  Item: ['Item', '商品'],
  Info: ['Info', '信息'],
  'Special Item': ['Item khusus', '特殊商品'],
  'Item name': ['Nama item', '商品名称'],
  'Bilingual name': ['Nama dalam bahasa lain', '双语名称'],
  Category: ['Kategori', '分类'],
  'Default price': ['Harga standar', '默认价格'],
  'General price': ['Harga umum', '普通价'],
  'Member price': ['Harga member', '会员价'],
  'Cost price': ['Harga modal', '成本价'],
  'Add price': ['Tambah harga', '添加价格'],
  Variant: ['Varian', '规格'],
  Topping: ['Topping', '加料'],
  'Extra Fee': ['Biaya tambahan', '附加费'],
  Yes: ['Ya', '确定'],
  Cancel: ['Batal', '取消'],
  Save: ['Simpan', '保存'],
  Add: ['Tambah', '添加'],
  All: ['Semua', '全部'],
  'Item Details': ['Detail item', '商品详情'],
  'Advanced settings': ['Pengaturan lanjutan', '高级设置'],
  Remove: ['Hapus', '移除'],
  'Reorder price': ['Atur urutan harga', '调整价格顺序'],
  Cashier: ['Kasir', '收银台'],
  Online: ['Online', '线上'],
  On: ['Aktif', '开启'],
  Off: ['Nonaktif', '关闭'],
  'Sales unit': ['Satuan penjualan', '销售单位'],
  'Order unit': ['Satuan pesanan', '下单单位'],
  'Delete item?': ['Hapus item ini?', '删除此商品？'],
  'Delete item': ['Hapus item', '删除商品'],
  'Variant name': ['Nama varian', '规格名称'],
  'Weighing item': ['Item timbang', '称重商品'],
  'Time item': ['Item berbasis waktu', '计时商品'],
  Seasonal: ['Item musiman', '季节性'],
  'Non-discounted': ['Tanpa diskon', '不打折'],
  Recommended: ['Rekomendasi', '推荐'],
  'Multi-Menus': ['Multi-menu', '多菜单'],
  'Item pictures': ['Foto item', '商品图片'],
  'Add pictures': ['Tambah foto', '添加图片'],
  Custom: ['Kustom', '自定义'],
  'Select all': ['Pilih semua', '全选'],
  Ungrouped: ['Tanpa grup', '未分组'],
  Uncategorised: ['Tanpa kategori', '未分类'],
  Picture: ['Gambar', '图片'],
  Name: ['Nama', '名称'],
  Price: ['Harga', '价格'],
  'Add toppings in the Toppings catalog first.': [
    'Tambahkan topping di katalog Topping dahulu.',
    '请先在加料目录中添加加料。',
  ],
  'No toppings in this category.': ['Tidak ada topping dalam kategori ini.', '此分类中没有加料。'],
  'Variant name is required.': ['Nama varian wajib diisi.', '请填写规格名称。'],
  'Complete the required fields.': ['Lengkapi kolom yang wajib diisi.', '请填写必填项。'],
  Apply: ['Terapkan', '应用'],
  'Add fee': ['Tambah biaya', '添加费用'],
  'Choose additional fees for this item.': ['Pilih biaya tambahan untuk item ini.', '选择此商品的附加费。'],
  'No fees available.': ['Belum ada biaya tambahan.', '暂无附加费。'],
  'Create a fee to get started.': ['Tambahkan biaya untuk mulai memilih.', '请先创建费用。'],
  'Category / sub-category': ['Kategori / subkategori', '分类 / 子分类'],
  'Sub-category': ['Subkategori', '子分类'],
  'Choose category and sub-category': ['Pilih kategori dan subkategori', '选择分类和子分类'],
  'Show subcategories': ['Lihat subkategori', '查看子分类'],
  'No categories yet.': ['Belum ada kategori.', '暂无分类。'],
  'No subcategories yet.': ['Belum ada subkategori.', '暂无子分类。'],
  'Select a category to view its subcategories.': [
    'Pilih kategori untuk melihat subkategorinya.',
    '选择一个分类以查看其子分类。',
  ],
  'Add category': ['Tambah kategori', '添加分类'],
  'Add sub-category': ['Tambah subkategori', '添加子分类'],
  'Category name': ['Nama kategori', '分类名称'],
  'Enter a category name.': ['Masukkan nama kategori.', '请输入分类名称。'],
  Inactive: ['Nonaktif', '已停用'],
  Back: ['Kembali', '返回'],
};

/**
 * The place of each language in a pair of WORDS. The codes have to match in full: "zh" alone finds
 * no column. A further language needs an entry here and a third text in the pairs.
 */
const COLUMNS: Readonly<Partial<Record<string, 0 | 1>>> = { id: 0, 'zh-CN': 1 };

/** Says a text in the drawer's words, and all others as the page does. */
export function drawerWords(tr: Translate): Translate {
  return text => {
    // Only the lookup needs a plain string; the page's translator still gets `text` as it came.
    const english = String(text);
    const texts = WORDS[english];
    // English needs no column, since the key is the text itself. For a code without a column the
    // index is undefined, and so is the result.
    const inLanguage = (code: string) => (code === 'en' ? english : texts?.[COLUMNS[code]!]);
    // The language is read at each call, not when drawerWords is called, so a translator that was
    // made earlier follows a change of language. "Save" gives "Simpan" under id and "保存" under
    // zh-CN.
    const own = texts && inLanguage(pageLanguage());
    // Undefined means that the table lacks the text or its language, and the page's translator
    // answers instead. Otherwise ownText gets the chosen words along with the lookup, through
    // which the other languages can be had too.
    return own === undefined ? tr(text) : ownText(own, inLanguage);
  };
}
