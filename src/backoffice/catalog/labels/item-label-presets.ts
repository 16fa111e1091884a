/** A label that every outlet has. */
export interface LabelPreset {
  /**
   * What an item stores when the label is chosen; a changed key would leave such items without its
   * chip.
   */
  key: string;
  icon: string;
  en: string;
  /**
   * The Indonesian text, not an identifier: the text fields are named after language codes.
   */
  id: string;
  'zh-CN': string;
}

/**
 * The texts go in as English, Indonesian, Chinese; all are strings, so the compiler misses a swap.
 */
const preset = (key: string, icon: string, en: string, id: string, zh: string): LabelPreset => ({
  key,
  icon,
  en,
  id,
  'zh-CN': zh,
});

export const labelPresets: readonly LabelPreset[] = [
  preset('wheat-free', '🌾', 'Wheat-free', 'Tanpa gandum', '无小麦'),
  preset('slightly-spicy', '🌶️', 'Slightly Spicy', 'Sedikit pedas', '微辣'),
  preset('spicy', '🌶️🌶️', 'Spicy', 'Pedas', '辣'),
  preset('extra-spicy', '🌶️🌶️🌶️', 'Extra Spicy', 'Sangat pedas', '特辣'),
  preset('hot-products', '🔥', 'Hot Products', 'Produk populer', '热销商品'),
  preset('nut', '🥜', 'Nut', 'Kacang', '坚果'),
  preset('low-carb', '🥗', 'Low Carb', 'Rendah karbohidrat', '低碳水'),
  preset('chef-recommended', '👨‍🍳', 'Chef recommended', 'Rekomendasi koki', '主厨推荐'),
  preset('dairy-products', '🥛', 'Dairy Products', 'Produk susu', '乳制品'),
  preset('vegetarian', '🌿', 'Vegetarian', 'Vegetarian', '素食'),
];
