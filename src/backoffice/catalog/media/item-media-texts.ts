/*
 * Holds the words of the picture gallery, the item's names, the tax switch and the cost field, and
 * gives out each group in one language through `wordsIn`. Every list starts with English,
 * Indonesian and Chinese, and some go on with Korean and Japanese. The position in a list stands
 * for the language, so a new phrase has to keep this order.
 */
import { type OwnWords, wordsIn } from '../../../shared/texts/own-words';

/**
 * The gallery writes its own maximum over the first `5` in `limit` and `maximum`, so in each
 * language that digit must come before any other 5. The formats and the 8 MB are plain text here
 * and have to agree with the checks in the gallery.
 */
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
  upload: ['Add pictures', 'Tambah foto', '添加图片', '사진 추가', '画像を追加'],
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
  name: ['Item name', 'Nama item', '商品名称', '상품명', '商品名'],
  other: ['Bilingual name', 'Nama dalam bahasa lain', '双语名称', '다른 언어 이름', '別言語の名称'],
} satisfies OwnWords<string>;

const CONTROLS = {
  tax: ['Taxed', 'Dikenakan pajak', '计税'],
  taxHint: [
    'Apply the outlet’s configured tax to this item.',
    'Terapkan pajak yang diatur untuk outlet pada item ini.',
    '对此商品应用门店设置的税。',
  ],
} satisfies OwnWords<string>;

/**
 * `recipe` is the tooltip on the cost fields of options and variants while they are locked.
 */
const COST = {
  label: ['Cost price', 'Harga modal', '成本价', '원가', '原価'],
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
