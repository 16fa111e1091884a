import type { LetterTemplate } from '../../../../../src/shared/requests/service/consoles/letters';

/** The one letter, in both languages. */
export const template: LetterTemplate = {
  copy: {
    id: {
      title: 'DodaVIV menjadi Kuvo POS',
      subtitle: 'Surat terbuka untuk semua perusahaan DodaVIV',
      recipient: 'Kepada Yth.',
      audience: 'Semua perusahaan DodaVIV dan outletnya',
      salutation: 'Dengan hormat,',
      paragraphs: [
        'Mulai 23 November 2026, DodaVIV resmi bernama Kuvo POS. Nama dan tampilannya berganti; tim, layanan, dan nomor yang Anda hubungi tetap sama.',
        'Menu, pesanan, member, dan laporan Anda tetap milik Anda. Kami memindahkannya bersama Anda, outlet demi outlet, pada waktu yang Anda pilih.',
        'Sebelum tanggal tersebut, hanya perusahaan DodaVIV yang dapat memakai Kuvo POS. Terima kasih telah bertumbuh bersama kami.',
      ],
      closing: 'Hormat kami,',
    },
    en: {
      title: 'DodaVIV becomes Kuvo POS',
      subtitle: 'An open letter to all DodaVIV companies',
      recipient: 'To',
      audience: 'All DodaVIV companies and their outlets',
      salutation: 'Dear customers,',
      paragraphs: [
        'From 23 November 2026, DodaVIV is officially called Kuvo POS. The name and the look change; the team, the service and the number that you call stay the same.',
        'Your menu, orders, members and reports remain yours. We move them together with you, outlet by outlet, at a time that you choose.',
        'Before that date, only DodaVIV companies can use Kuvo POS. Thank you for growing with us.',
      ],
      closing: 'Sincerely,',
    },
  },
};
