import type { Translate } from '../../../shared/screen/services';

/** Where bookkeepers say it in other words than the rest of the back office. */
const INDONESIAN: Readonly<Record<string, string>> = {
  Expense: 'Jenis biaya',
  'Expense (View All)': 'Jenis biaya (Lihat semua)',
  Expenditure: 'Pengeluaran',
  Income: 'Pemasukan',
  'Back office': 'Back office',
  'Items per page': 'Baris per halaman',
};

/** The words of the books in a language. */
export function copy(language: string, tr: Translate): Translate {
  return text => (language === 'id' && INDONESIAN[String(text)]) || tr(text);
}
