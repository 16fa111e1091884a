/*
 * Gives the labels around the legal documents in three languages, as plain objects with the same
 * keys. The English object comes first and defines which keys exist; a type derived from it binds
 * the other two, and the exported record joins all three under their language codes. A reader
 * therefore takes a language first and a label second, and finds a string for each pair without a
 * fallback.
 */
import type { LegalLanguage } from './legal-document';

/**
 * This object has no type annotation, because Labels is derived from its keys and would otherwise
 * refer to itself. A new label starts here. The {policy} in contactMessage is plain text to
 * TypeScript, so whoever uses the message has to replace it; each translation must keep the
 * placeholder spelled exactly so.
 */
const en = {
  locale: 'en-ID',
  language: 'Language',
  privacy: 'Privacy',
  terms: 'Terms',
  returnHome: 'Return home',
  returnStore: 'Return to store',
  onPage: 'On this page',
  effective: 'Effective',
  version: 'Version',
  helpEyebrow: 'Need clarification?',
  helpTitle: 'Talk to the Kuvo POS team.',
  helpBody: 'We can help identify the correct merchant or platform contact for your request.',
  print: 'Print policy',
  contact: 'Contact Kuvo POS ↗',
  footer: 'Built for businesses in Indonesia.',
  operator: 'the relevant merchant',
  skip: 'Skip to policy',
  legalNav: 'Legal documents',
  privacyToc: 'Privacy policy contents',
  termsToc: 'Terms contents',
  contactMessage: 'Hello Kuvo POS, I have a question about your {policy}.',
};

/**
 * Ties the translations to the English keys: a label added to en stops id and zh from compiling
 * until both have it, and a misspelled key in either is rejected as well. The values are just
 * strings, so a label left in English by mistake would pass.
 */
type Labels = Readonly<Record<keyof typeof en, string>>;

/**
 * The locale is a language tag, not a text to translate: id-ID is Indonesian as used in Indonesia,
 * while the English labels pair their language with the same region as en-ID.
 */
const id: Labels = {
  locale: 'id-ID',
  language: 'Bahasa',
  privacy: 'Privasi',
  terms: 'Ketentuan',
  returnHome: 'Kembali ke beranda',
  returnStore: 'Kembali ke toko',
  onPage: 'Di halaman ini',
  effective: 'Berlaku sejak',
  version: 'Versi',
  helpEyebrow: 'Perlu penjelasan?',
  helpTitle: 'Hubungi tim Kuvo POS.',
  helpBody: 'Kami dapat membantu menentukan kontak merchant atau platform yang tepat untuk permintaan Anda.',
  print: 'Cetak kebijakan',
  contact: 'Hubungi Kuvo POS ↗',
  footer: 'Dibuat untuk bisnis di Indonesia.',
  operator: 'merchant terkait',
  skip: 'Lewati ke kebijakan',
  legalNav: 'Dokumen hukum',
  privacyToc: 'Daftar isi kebijakan privasi',
  termsToc: 'Daftar isi ketentuan',
  contactMessage: 'Halo Kuvo POS, saya memiliki pertanyaan tentang {policy}.',
};

/**
 * The placeholder in contactMessage stands between Chinese characters without spaces, so the name
 * put there needs none around it.
 */
const zh: Labels = {
  locale: 'zh-CN',
  language: '语言',
  privacy: '隐私',
  terms: '条款',
  returnHome: '返回首页',
  returnStore: '返回商店',
  onPage: '本页内容',
  effective: '生效日期',
  version: '版本',
  helpEyebrow: '需要说明？',
  helpTitle: '联系 Kuvo POS 团队。',
  helpBody: '我们可以帮助您找到适合处理请求的商家或平台联系人。',
  print: '打印政策',
  contact: '联系 Kuvo POS ↗',
  footer: '为印度尼西亚商家打造。',
  operator: '相关商家',
  skip: '跳至政策',
  legalNav: '法律文件',
  privacyToc: '隐私政策目录',
  termsToc: '条款目录',
  contactMessage: '您好 Kuvo POS，我想咨询有关{policy}的问题。',
};

/** What stands around the documents, by language. */
export const shared: Readonly<Record<LegalLanguage, Labels>> = { en, id, zh };
