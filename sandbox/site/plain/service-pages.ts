/*
 * Holds the wording of two public pages, refunds and contact, as plain data in English, Indonesian
 * and Chinese. The record is keyed by page address and then by language, and a page is a title, a
 * lead and an ordered list of parts, where a part is a pair of heading and text. Nothing is
 * rendered here and the texts hold no markup. The support address comes from one shared constant,
 * put in while the module loads, so both pages name the same one in each language.
 */
import { SUPPORT_ADDRESS } from '../../../src/shared/support-address';
import type { PlainPage } from './plain-text';

/**
 * A key is the full path with its leading slash, so a lookup of 'refund-policy' finds nothing. Any
 * string is a valid key to the compiler, which therefore does not catch a misspelt path. The
 * languages of a page carry the same parts in the same order, four for refunds and three for
 * contact. A promise such as the 14 days or the two working days stands in each language
 * separately and has to be changed in all of them.
 */
export const SERVICE_PAGES: Record<string, PlainPage> = {
  '/refund-policy': {
    en: {
      title: 'Refunds',
      lead: 'If something isn’t right, tell us. Most refunds take one e-mail.',
      parts: [
        [
          'Devices',
          'Send an unused device back within 14 days and you get its price back. If it arrived broken, we exchange it and pay the postage.',
        ],
        ['Subscriptions', 'Stop whenever you like. Months that you have paid for and not begun are refunded.'],
        [
          'How to ask',
          `Write to ${SUPPORT_ADDRESS} with your order number. You get an answer within two working days, and the money goes back the way it came.`,
        ],
        [
          'You bought from one of our customers?',
          'Cafés and shops that use Kuvo POS refund their own sales. Please ask them.',
        ],
      ],
    },
    id: {
      title: 'Pengembalian dana',
      lead: 'Kalau ada yang tidak beres, beri tahu kami. Biasanya cukup satu email.',
      parts: [
        [
          'Perangkat',
          'Kirim kembali perangkat yang belum dipakai dalam 14 hari, dan harganya kami kembalikan. Kalau datang dalam keadaan rusak, kami tukar dan ongkos kirimnya kami tanggung.',
        ],
        ['Langganan', 'Berhenti kapan saja. Bulan yang sudah dibayar tetapi belum berjalan kami kembalikan.'],
        [
          'Cara meminta',
          `Tulis ke ${SUPPORT_ADDRESS} dengan nomor pesanan Anda. Jawabannya datang dalam dua hari kerja, dan uangnya kembali lewat jalan yang sama.`,
        ],
        [
          'Membeli dari pelanggan kami?',
          'Kafe dan toko yang memakai Kuvo POS mengurus sendiri pengembalian dana penjualannya. Silakan tanya ke mereka.',
        ],
      ],
    },
    zh: {
      title: '退款',
      lead: '有不对的地方就告诉我们。多数退款，一封邮件就够。',
      parts: [
        ['设备', '未使用的设备，14 天内寄回即可退款。收到时已损坏的，我们更换并承担运费。'],
        ['订阅', '随时可以停用。已付款但还没开始的月份，全部退还。'],
        ['怎么申请', `写信到 ${SUPPORT_ADDRESS}，附上订单号。两个工作日内答复，款项按原路退回。`],
        ['您是在我们客户的店里买的？', '使用 Kuvo POS 的咖啡馆和商店自行处理各自的退款，请直接询问店家。'],
      ],
    },
  },
  '/kontak': {
    en: {
      title: 'Contact',
      lead: 'A person answers, in Indonesian, English or Chinese.',
      parts: [
        ['E-mail', SUPPORT_ADDRESS],
        ['Hours', 'Every day, 08:00 to 22:00 WIB'],
        ['It is busy and something is stuck?', 'Write your outlet’s name and what the screen says. A photo helps.'],
      ],
    },
    id: {
      title: 'Kontak',
      lead: 'Yang menjawab orang sungguhan, dalam bahasa Indonesia, Inggris, atau Mandarin.',
      parts: [
        ['Email', SUPPORT_ADDRESS],
        ['Jam layanan', 'Setiap hari, 08.00 sampai 22.00 WIB'],
        [
          'Sedang ramai dan ada yang macet?',
          'Tulis nama outlet Anda dan apa yang tampil di layar. Foto sangat membantu.',
        ],
      ],
    },
    zh: {
      title: '联系方式',
      lead: '真人回复，印尼语、英语、中文都可以。',
      parts: [
        ['邮箱', SUPPORT_ADDRESS],
        ['服务时间', '每天 08:00 至 22:00（印尼西部时间）'],
        ['正忙着，却卡住了？', '写上门店名称和屏幕上的提示。附一张照片更好。'],
      ],
    },
  },
};
