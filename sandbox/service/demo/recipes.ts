/** What the bar's and the kitchen's best sellers are made of, by the names in `menu.ts` and `stock.ts`. */
export const recipes: Record<string, Record<string, number>> = {
  'Kopi Tubruk Gayo': { 'Kopi Gayo': 0.015 },
  'Kopi Tubruk Toraja': { 'Kopi Toraja': 0.015 },
  Cappuccino: { 'Kopi Gayo': 0.018, 'Susu segar': 0.15 },
  'Caffè Latte': { 'Kopi Gayo': 0.018, 'Susu segar': 0.2 },
  Espresso: { 'Kopi Gayo': 0.018 },
  Americano: { 'Kopi Gayo': 0.018 },
  'Es Kopi Susu Nusantara': { 'Kopi Gayo': 0.018, 'Susu segar': 0.12, 'Gula aren cair': 0.03, 'Gelas 12 oz': 1 },
  'Es Kopi Gula Aren': { 'Kopi Gayo': 0.018, 'Susu segar': 0.12, 'Gula aren cair': 0.045, 'Gelas 12 oz': 1 },
  'Es Latte': { 'Kopi Gayo': 0.018, 'Susu segar': 0.2, 'Gelas 12 oz': 1 },
  'Teh Tarik': { 'Teh hitam': 6, 'Susu segar': 0.1 },
  'Matcha Latte': { Matcha: 4, 'Susu segar': 0.2 },
  'Nasi Goreng Kampung': { Beras: 0.15, 'Telur ayam': 1, 'Cabai merah': 0.02 },
  'Nasi Ayam Geprek': { Beras: 0.15, 'Ayam fillet': 0.16, 'Cabai merah': 0.04 },
};
