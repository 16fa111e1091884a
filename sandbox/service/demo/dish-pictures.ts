import { readFileSync } from 'node:fs';

/** Dishes that a picture of their own was made of, an SVG each in dishes/. */
const PICTURES = {
  'nasi-goreng': ['Nasi Goreng Kampung', 'Nasi Goreng Seafood'],
  'nasi-rendang': ['Nasi Rendang Padang'],
  'mie-goreng': ['Mie Goreng Jawa', 'Bihun Goreng'],
  'soto-ayam': ['Soto Ayam Lamongan'],
  'sate-ayam': ['Sate Ayam Madura'],
  'pisang-goreng': ['Pisang Goreng Madu'],
  klepon: ['Klepon'],
  croissant: ['Croissant Almond', 'Croissant Mentega'],
  cappuccino: ['Cappuccino', 'Caffè Latte', 'Flat White'],
  'es-kopi-susu': ['Es Kopi Susu Nusantara', 'Es Kopi Gula Aren', 'Es Latte'],
  'es-jeruk': ['Es Jeruk Peras'],
  'paket-sarapan': ['Paket Sarapan Hemat'],
  telur: ['Extra telur'],
  kerupuk: ['Kerupuk udang'],
  'nasi-putih': ['Nasi putih'],
  'sambal-matah': ['Sambal matah'],
};

const NAMES = Object.keys(PICTURES);
const FIRST_ID = 10_000;

/** Where the picture of a dish or topping is served; nothing when there is none. */
export function dishPictureUrl(dish: string): string | undefined {
  const place = Object.values(PICTURES).findIndex(dishes => dishes.includes(dish));
  return place < 0 ? undefined : `/media/${FIRST_ID + place}`;
}

/** The name of the picture that is served under a number. */
export function dishPictureName(id: number): string | undefined {
  return NAMES[id - FIRST_ID];
}

export function dishDrawing(name: string): string {
  return readFileSync(`sandbox/service/demo/dishes/${name}.svg`, 'utf8');
}

/** The dish on a warm ground, as wide as cards show it. */
export function dishPicture(name: string): string {
  const [, drawn = ''] = /<svg[^>]*>(.*)<\/svg>/s.exec(dishDrawing(name)) ?? [];
  const ground =
    '<linearGradient id="ground" x2="1" y2="1"><stop stop-color="#f6e8d0"/><stop offset="1" stop-color="#e6cba3"/></linearGradient>';
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 50 400 300" width="400" height="300">${ground}<path d="M0 0h400v400H0z" fill="url(#ground)"/>${drawn}</svg>`;
}
