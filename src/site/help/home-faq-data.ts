/*
 * Joins the guides of the register and the office into one list and bundles it with topics, texts
 * and search for the page script and for servers. The search is built once, over this list and
 * these topics. The order of both matters, because the dialog shows topics and unsearched guides
 * as they stand here.
 */
import type { HomeLanguage } from '../home-texts';
import { officeGuides } from './faq-guides-office';
import { registerGuides } from './faq-guides-register';
import { categoryLabel, lang, searchOf, type Topic } from './faq-search';
import { faqTexts } from './faq-texts';

const languages: readonly HomeLanguage[] = ['en', 'id', 'zh'];

/**
 * "id" is the topic's key and also the code for Indonesian, so the Indonesian name sits in
 * idLabel. The ids have to match the category of the guides.
 */
const categories: readonly Topic[] = [
  { id: 'start', en: 'Getting started', idLabel: 'Mulai menggunakan', zh: '入门' },
  { id: 'pos', en: 'Orders & checkout', idLabel: 'Pesanan & pembayaran', zh: '点单与结账' },
  { id: 'discounts', en: 'Discounts & promotions', idLabel: 'Diskon & promosi', zh: '折扣与促销' },
  { id: 'members', en: 'Members & top-ups', idLabel: 'Member & isi saldo', zh: '会员与充值' },
  { id: 'online', en: 'Online store & QR', idLabel: 'Toko online & QR', zh: '网店与扫码' },
  { id: 'stock', en: 'Items & inventory', idLabel: 'Item & inventori', zh: '商品与库存' },
  { id: 'reports', en: 'Reports & bookkeeping', idLabel: 'Laporan & pembukuan', zh: '报表与记账' },
  { id: 'team', en: 'Staff & settings', idLabel: 'Staf & pengaturan', zh: '员工与设置' },
  { id: 'printing', en: 'Printers & connection', idLabel: 'Printer & koneksi', zh: '打印与连接' },
];

/**
 * Related questions are the first four others of a topic in this order, so moving a guide can
 * change what is suggested.
 */
const entries = [...registerGuides, ...officeGuides];

/** The public guides, grouped by topic, and their search. */
export const faqData = {
  languages,
  categories,
  copy: faqTexts,
  entries,
  popular: ['new-order', 'discount-all', 'sales-report', 'qr-approval', 'topup', 'tax-fee'],
  lang,
  categoryLabel,
  search: searchOf(entries, categories),
};
