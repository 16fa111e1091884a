/*
 * Sets out one café company and its two outlets as constants. The outlets share a base object that
 * takes its company_id from the company, so the company has to be defined before them. The daily
 * closing time is worked out once, when the module loads, and doesn't change while the program
 * runs.
 */
import type { Company, Store } from '../../../src/shared/records';
import { newCompany } from '../new-outlet';

/**
 * newCompany is spread first so that the values below win over its own. The Record in the
 * satisfies clause lets in fields that Company doesn't declare. Date.UTC counts months from 0, so
 * 9 is October.
 */
export const company = {
  ...newCompany('PT Kopi Nusantara Contoh', 'Kopi Nusantara'),
  id: 1,
  public_id: 'kopi-nusantara',
  legal_type: 'PT',
  phone: '+62 21 5550 0100',
  email: 'halo@kopinusantara.example',
  website_url: 'https://kopinusantara.example',
  province: 'DKI Jakarta',
  city: 'Jakarta Pusat',
  district: 'Menteng',
  postal_code: '10310',
  npwp_address: 'Jl. Contoh Melati No. 12, Menteng',
  landing_page_slug: 'kopi-nusantara',
  logo_url: '/brand-media/1',
  create_time: Date.UTC(2024, 9, 21),
} satisfies Company & Record<string, unknown>;

/**
 * At two in the night. In the hours before and after, at four: nobody's figures start anew while they look at them, and
 * the guests who wait when the program starts are guests of today.
 */
export const daily_closing_time = [18, 19].includes(new Date().getUTCHours()) ? '04:00' : '02:00';

/**
 * Jakarta is seven hours ahead of UTC, so the UTC hours 18 and 19 are 01:00 to 02:59 there: a
 * start at 01:30 local time closes the day at '04:00', a start at 03:00 at '02:00'.
 */
const both = {
  company_id: company.id,
  active: true,
  timezone: 'Asia/Jakarta',
  daily_closing_time,
  province: 'DKI Jakarta',
  logo_url: '/brand-media/1',
  cover_url: '/brand-media/2',
  attendance_enabled: true,
  attendance_radius_m: 150,
} satisfies Partial<Store>;

/**
 * The ids 1 and 2 are also the keys of openingHours, so an outlet added here needs its seven days
 * there, with Sunday at index 0. A closing time of '00:30' lies past midnight, still ahead of the
 * daily closing.
 */
export const outlets = [
  {
    ...both,
    id: 1,
    public_id: 'kopi-nusantara-menteng',
    name: 'Menteng',
    name_zh: '群岛咖啡 门腾店',
    name_ko: '코피 누산타라 멘텡점',
    name_ja: 'コピ・ヌサンタラ メンテン店',
    city: 'Jakarta Pusat',
    address: 'Jl. Contoh Melati No. 12, Menteng',
    phone: '+62 21 5550 0112',
    email: 'menteng@kopinusantara.example',
    attendance_latitude: -6.1956,
    attendance_longitude: 106.8326,
  },
  {
    ...both,
    id: 2,
    public_id: 'kopi-nusantara-kemang',
    name: 'Kemang',
    name_zh: '群岛咖啡 克芒店',
    name_ko: '코피 누산타라 크망점',
    name_ja: 'コピ・ヌサンタラ クマン店',
    city: 'Jakarta Selatan',
    address: 'Jl. Contoh Kenanga Raya No. 45, Kemang',
    phone: '+62 21 5550 0145',
    email: 'kemang@kopinusantara.example',
    attendance_latitude: -6.2607,
    attendance_longitude: 106.8137,
  },
] satisfies Store[];

/** From Sunday to Saturday. */
export const openingHours: Record<number, [open: string, close: string][]> = {
  1: [
    ['08:00', '23:00'],
    ['07:00', '22:00'],
    ['07:00', '22:00'],
    ['07:00', '22:00'],
    ['07:00', '22:00'],
    ['07:00', '23:30'],
    ['08:00', '23:30'],
  ],
  2: [
    ['08:00', '23:00'],
    ['08:00', '22:00'],
    ['08:00', '22:00'],
    ['08:00', '22:00'],
    ['08:00', '22:00'],
    ['08:00', '00:30'],
    ['08:00', '00:30'],
  ],
};
