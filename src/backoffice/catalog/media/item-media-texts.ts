import { type OwnWords, wordsIn } from '../../../shared/texts/own-words';

const PICTURES = {
  pictures: ['Item pictures', 'Foto item', '商品图片'],
  view: ['View full screen', 'Lihat layar penuh', '全屏查看'],
  remove: ['Delete picture', 'Hapus foto', '删除图片'],
  undo: ['Undo picture deletions', 'Batalkan penghapusan foto', '撤销删除图片'],
  empty: ['No picture', 'Tanpa foto', '无图片'],
  hint: [
    'Pictures are optional. Click a picture to view it full screen. Deletions apply only when you save.',
    'Foto opsional. Klik foto untuk melihat layar penuh. Foto dihapus hanya setelah disimpan.',
    '图片可不填。点击图片可全屏查看。保存后才会真正删除图片。',
  ],
  upload: ['Add pictures', 'Tambah foto', '添加图片'],
  limit: [
    'Up to 5 pictures · PNG, JPG, WebP or GIF · under 8 MB each',
    'Maksimal 5 foto · PNG, JPG, WebP atau GIF · di bawah 8 MB per foto',
    '最多 5 张图片 · PNG、JPG、WebP 或 GIF · 每张小于 8 MB',
  ],
  close: ['Close picture', 'Tutup foto', '关闭图片'],
  maximum: [
    'An item can have up to 5 pictures.',
    'Satu item dapat memiliki maksimal 5 foto.',
    '每个商品最多可有 5 张图片。',
  ],
  invalid: [
    'Choose PNG, JPG, WebP or GIF pictures under 8 MB each.',
    'Pilih foto PNG, JPG, WebP atau GIF di bawah 8 MB per foto.',
    '请选择每张小于 8 MB 的 PNG、JPG、WebP 或 GIF 图片。',
  ],
  pending: [
    'Picture deletions pending — save to apply.',
    'Penghapusan foto belum disimpan — simpan untuk menerapkan.',
    '图片删除尚未保存——保存后生效。',
  ],
  name: ['Item name', 'Nama item', '商品名称'],
  other: ['Name in another language', 'Nama dalam bahasa lain', '其他语言名称'],
  optional: ['Optional · any language', 'Opsional · bahasa apa pun', '可选 · 任意语言'],
} satisfies OwnWords<string>;

const CONTROLS = {
  tax: ['Taxed', 'Dikenakan pajak', '计税'],
  taxHint: [
    'Apply the outlet’s configured tax to this item.',
    'Terapkan pajak yang diatur untuk outlet pada item ini.',
    '对此商品应用门店设置的税。',
  ],
  cashier: ['For sale in cashier', 'Dijual di kasir', '在收银台销售'],
  qr: ['For sale through QR code', 'Dijual melalui kode QR', '通过二维码销售'],
  automatic: ['Generated automatically when saved', 'Dibuat otomatis saat disimpan', '保存时自动生成'],
  edit: ['Edit SKU', 'Edit SKU', '编辑 SKU'],
} satisfies OwnWords<string>;

const COST = {
  label: ['Cost per item', 'Harga modal', '单件成本'],
  manual: [
    'No ingredients selected. Enter the cost for one item.',
    'Belum ada bahan dipilih. Masukkan harga modal untuk satu item.',
    '尚未选择原料。请输入单件商品的成本。',
  ],
  recipe: [
    'Calculated from ingredients: quantity × cost per unit. Remove all ingredients to enter the cost yourself.',
    'Dihitung dari bahan: jumlah × harga per satuan. Hapus semua bahan jika ingin mengisi harga modal sendiri.',
    '按原料计算：数量 × 单位成本。移除所有原料后可自行输入成本。',
  ],
} satisfies OwnWords<string>;

/** The words of the gallery and of the names. */
export const pictureWords = (language: string) => wordsIn(PICTURES, language);
export const controlWords = (language: string) => wordsIn(CONTROLS, language);
export const costWords = (language: string) => wordsIn(COST, language);

export type PictureWords = ReturnType<typeof pictureWords>;
