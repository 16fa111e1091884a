/*
 * Draws an icon into the holders of the main navigation's links and group headings. The icon's
 * name comes from the holder's data or, failing that, from the words of the entry's label. A name
 * is first looked up among the pictures, then among the lucide drawings, and one found in neither
 * becomes a book, so a holder doesn't stay empty.
 */
import { BookOpen, Bug, CirclePlus, type IconNode, UserRound, UsersRound } from 'lucide';
import { draw, html, type Markup } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import { $$ } from '../dom';

/** Pictures in /assets/backoffice-menu-icons/, drawn by tools/commands/draw-icons.ts. */
export const NAVIGATION_PICTURES = {
  dashboard: '01_dasbor.png',
  report: '02_laporan.png',
  library: '03_katalog.png',
  tables: '04_meja.png',
  online: '05_toko_online.png',
  member: '06_anggota.png',
  promotion: '07_promosi.png',
  business: '08_pengaturan_bisnis.png',
  bookkeeping: '09_pembukuan.png',
  receivables: '10_piutang.png',
  ingredient: '11_bahan.png',
  tracking: '12_pelacakan.png',
  employees: '14_karyawan.png',
  settings: '15_pengaturan.png',
  kitchen: '16_layar_dapur.png',
  delivery: '17_staf_pengantaran.png',
} as const;

/**
 * Consulted only for names without a picture; an entry in NAVIGATION_PICTURES under the same name
 * would win.
 */
const DRAWINGS: Record<string, IconNode> = {
  debug: Bug,
  sale: CirclePlus,
  customers: UserRound,
  team: UsersRound,
};

/** Entries that name no icon get one by their label; the first match counts. */
const ICONS_BY_LABEL: [text: string, name: string][] = [
  ['dashboard', 'dashboard'],
  ['profit & loss', 'bookkeeping'],
  ['report', 'report'],
  ['library', 'library'],
  ['table', 'tables'],
  ['online store', 'online'],
  ['member', 'member'],
  ['promotion', 'promotion'],
  ['business settings', 'business'],
  ['bookkeeping', 'bookkeeping'],
  ['on account', 'receivables'],
  ['ingredient', 'ingredient'],
  ['tracking', 'tracking'],
  ['employees', 'employees'],
  ['settings', 'settings'],
  ['kitchen', 'kitchen'],
  ['delivery', 'delivery'],
  ['debug', 'debug'],
  ['new sale', 'sale'],
  ['customer', 'customers'],
  ['team', 'team'],
  ['order', 'report'],
  ['finance', 'bookkeeping'],
  ['overview', 'dashboard'],
];

/** Fills every icon of the navigation. */
export function decorateNavigationIcons(): void {
  for (const entry of $$('.main-nav a, .main-nav summary')) {
    // Only a direct child counts as the holder, and an entry without one is left as it is.
    const holder = [...entry.children].find(child => child.classList.contains('nav-icon')) as HTMLElement | undefined;
    // With || an empty data attribute falls back to the label, too, as a missing one does.
    if (holder) draw(holder, navigationIcon(holder.dataset['navigationIcon'] || iconOfLabel(entry.textContent ?? '')));
  }
}

function iconOfLabel(label: string): string {
  const text = label.toLowerCase();
  // The order of the table matters, since labels can contain several of its texts: "Business
  // Settings" holds both "business settings" and "settings" and gets business because that row
  // comes first. A label without a match gets library.
  return ICONS_BY_LABEL.find(([part]) => text.includes(part))?.[1] ?? 'library';
}

function navigationIcon(name: string): Markup {
  const file = (NAVIGATION_PICTURES as Record<string, string | undefined>)[name];
  if (!file) return icon(DRAWINGS[name] ?? BookOpen);
  // The label beside it already names the entry, so the empty alt and aria-hidden keep screen
  // readers from announcing the picture as well.
  return html`<img src="/assets/backoffice-menu-icons/${file}" alt="" aria-hidden="true" width="20" height="20" decoding="async">`;
}
