/*
 * Holds the texts of the label editor and its dialog, each in English, Indonesian and Chinese in
 * that order, and gives them out in one language through `labelWords`. Callers ask again when they
 * draw, and what they hold stays in the language it was asked in.
 */
import { type OwnWords, wordsIn } from '../../../shared/texts/own-words';

/**
 * Some texts repeat limits that are enforced elsewhere: the 20 labels of the editor and the 3 MB
 * and file types of the dialog. They have to change together.
 */
const WORDS = {
  title: ['Label', 'Label', '标签'],
  more: ['+ Add', '+ Tambah', '+ 添加'],
  add: ['Add labels', 'Tambah label', '添加标签'],
  remove: ['Remove label', 'Hapus label dari item', '移除标签'],
  limit: ['Choose no more than 20 labels.', 'Pilih maksimal 20 label.', '最多可选择 20 个标签。'],
  custom: ['Create custom label', 'Buat label sendiri', '创建自定义标签'],
  reusable: [
    'Custom labels are saved in this outlet’s label list. Select them for any item.',
    'Label baru disimpan dalam daftar label outlet ini dan bisa dipilih untuk item lain.',
    '自定义标签会保存在本门店的标签列表中，可用于任何商品。',
  ],
  picture: ['Picture (optional)', 'Gambar (opsional)', '图片（可选）'],
  choose: ['Choose', 'Pilih', '选择'],
  imageHelp: ['PNG, JPG or WebP · up to 3 MB', 'PNG, JPG, atau WebP · maksimal 3 MB', 'PNG、JPG 或 WebP · 最大 3 MB'],
  name: ['Label name', 'Nama label', '标签名称'],
  cancel: ['Cancel', 'Batal', '取消'],
  save: ['Save and add', 'Simpan dan tambahkan', '保存并添加'],
  saving: ['Saving…', 'Menyimpan…', '正在保存…'],
  close: ['Close label editor', 'Tutup editor label', '关闭标签编辑器'],
  invalid: [
    'Choose a PNG, JPG or WebP image up to 3 MB.',
    'Pilih gambar PNG, JPG, atau WebP maksimal 3 MB.',
    '请选择不超过 3 MB 的 PNG、JPG 或 WebP 图片。',
  ],
  error: ['Could not save the label. Try again.', 'Label belum tersimpan. Coba lagi.', '标签未能保存，请重试。'],
  required: ['Fill in this field.', 'Isi kolom ini.', '请填写此项。'],
} satisfies OwnWords<string>;

/** In the page's language of the moment: it can change while the form is open. */
export const labelWords = () => wordsIn(WORDS);
/**
 * Derived from the table, so a new entry is known to callers at once.
 */
export type LabelWords = ReturnType<typeof labelWords>;
