/*
 * Gives each outlet the look and greeting of its customer menu. The texts and colours sit in a
 * table keyed by outlet id, and the exported function joins that table to the outlets it is
 * handed, one row for each.
 */
import type { CustomerMenuProfile } from '../../../src/shared/records';
import type { MoreRows } from './more-rows';

/**
 * Spread first into each face, so a face changes a value by naming it again: outlet 2 ends with
 * 'square' and show_address true, outlet 1 keeps 'rounded' and false.
 */
const common = {
  card_style: 'rounded',
  show_company_name: true,
  show_store_name: true,
  show_address: false,
  logo_scope: 'company',
  cover_photo_id: null,
} as const;

/** By outlet: each greets its guests in its own colours and words. */
const faces: Record<number, CustomerMenuProfile> = {
  1: {
    ...common,
    primary_color: '#1d4a3c',
    secondary_color: '#2f6b4f',
    accent_color: '#b3431f',
    background_color: '#faf4e8',
    cover_image_url: '/brand-media/3',
    hero_kicker_en: 'From Gayo to Toraja',
    hero_kicker_id: 'Dari Gayo sampai Toraja',
    hero_kicker_zh: '从加幼到托拉查',
    hero_title_en: 'Good coffee, home cooking',
    hero_title_id: 'Kopi enak, masakan rumah',
    hero_title_zh: '好咖啡，家常菜',
    hero_text_en: 'Roasted on Mondays, cooked when you order.',
    hero_text_id: 'Disangrai tiap Senin, dimasak saat dipesan.',
    hero_text_zh: '周一烘焙，现点现做。',
  },
  2: {
    ...common,
    card_style: 'square',
    show_address: true,
    primary_color: '#f2c14e',
    secondary_color: '#f7dfa0',
    accent_color: '#23395b',
    background_color: '#fffdf6',
    hero_kicker_en: '{company} on the roof',
    hero_kicker_id: '{company} di atap',
    hero_kicker_zh: '{company} 屋顶店',
    hero_title_en: 'Evenings in {store}',
    hero_title_id: 'Sore di {store}',
    hero_title_zh: '{store}的傍晚',
    hero_text_en: 'Satay, iced coffee and a view over the city.',
    hero_text_id: 'Sate, es kopi dan pemandangan kota.',
    hero_text_zh: '沙爹、冰咖啡与城市景色。',
  },
};

/**
 * The outlet's id serves as the row's id too, so there is room for one profile per outlet. An id
 * that faces doesn't hold gives a row whose profile is undefined, so a new outlet needs a face as
 * well.
 */
export const outletFaces: MoreRows = ({ outlets }) => ({
  'customer-menu-profiles': outlets.map(({ outlet: { id, company_id } }) => ({
    id,
    store_id: id,
    company_id,
    profile: faces[id],
  })),
});
