/** The builder's own words: Indonesian, then Chinese. Other languages come from the page's dictionary. */
const TEXTS: Record<string, readonly string[]> = {
  'Choose products': ['Pilih produk', '选择商品'],
  'Selected products': ['Produk terpilih', '已选商品'],
  Default: ['Bawaan', '默认'],
  All: ['Semua', '全部'],
  Memo: ['Memo', '备注'],
  'Combo price': ['Harga paket', '套餐价格'],
  Quantity: ['Jumlah', '数量'],
  Confirm: ['Konfirmasi', '确认'],
  Cancel: ['Batal', '取消'],
  'Clear selections': ['Hapus pilihan', '清空选择'],
  Remove: ['Hapus', '删除'],
  'Edit component': ['Ubah produk dalam paket', '编辑套餐商品'],
  'Group is full. Remove a selected product before choosing another.': [
    'Pilihan grup sudah penuh. Hapus produk terpilih sebelum memilih produk lain.',
    '此组已选满，请先删除已选商品再选择其他商品。',
  ],
  'Included in every combo': ['Termasuk dalam setiap paket', '每份套餐均包含'],
  'No products selected': ['Belum ada produk terpilih', '尚未选择商品'],
  Hold: ['Tahan', '暂缓出单'],
  Gift: ['Hadiah', '赠送'],
  Takeaway: ['Bungkus', '打包'],
  'Non-discounted combos cannot be gifted.': [
    'Paket tanpa diskon tidak dapat dijadikan hadiah.',
    '不可打折套餐不能赠送。',
  ],
  'Close combo editor': ['Tutup pilihan paket', '关闭套餐编辑器'],
  Required: ['Wajib', '必选'],
  Optional: ['Opsional', '可选'],
  SKU: ['SKU', '商品规格'],
  'Product unavailable': ['Produk tidak tersedia', '商品暂不可售'],
  'Change combo price': ['Ubah harga paket', '修改套餐价格'],
  'New price applies only to this ticket.': ['Harga baru hanya berlaku untuk pesanan ini.', '新价格仅适用于本订单。'],
  'Save price': ['Simpan harga', '保存价格'],
  'Choose the required items in each group.': [
    'Pilih produk sesuai jumlah yang diperlukan di setiap grup.',
    '请为每组选择所需数量的商品。',
  ],
  'Invalid quantity': ['Jumlah tidak valid', '数量无效'],
  'Choose required variants.': ['Pilih varian yang wajib.', '请选择必选规格。'],
  'A combo component memo must be 500 characters or fewer.': [
    'Memo produk dalam paket maksimal 500 karakter.',
    '套餐商品备注不得超过500个字符。',
  ],
  Toppings: ['Tambahan', '加料'],
  'Remove combo': ['Hapus paket', '删除套餐'],
  'Invalid topping quantity': ['Jumlah tambahan tidak valid', '加料数量无效'],
};

/**
 * Index into each pair of `TEXTS`, so it has to follow the order of the translations there. One
 * more language needs another text in each entry and a wider type than `0 | 1`.
 */
const COLUMNS: Record<string, 0 | 1> = { id: 0, 'zh-CN': 1 };

/** An English text in the current language. */
export function text(english: string): string {
  // Read anew on each call, so whatever is drawn after a language switch comes out in the new
  // language. The runtime can be absent; then the English text remains.
  const runtime = globalThis.VezERIR18a;
  // With `id`, 'Cancel' reads column 0, 'Batal'; with `zh-CN`, column 1. A language without a
  // column, or none at all, gives -1, which is no array index and yields undefined.
  const own = TEXTS[english]?.[COLUMNS[runtime?.lang ?? ''] ?? -1];
  // The page's dictionary is asked only when the table has nothing for this language or this text.
  // The English itself is the last resort.
  return own ?? runtime?.t(english) ?? english;
}
