/*
 * Gives each outlet the same set of guest reviews, with ids and times that differ by outlet. Times
 * count back from now, two days apart, so the reviews stay recent at every start.
 */
import type { MoreRows } from './more-rows';

const day = 86_400_000;

type Review = [rating: number, content: string, name?: string];

/**
 * The position sets id and age: the third review of outlet 2 is 202, a little over five days old.
 * Ratings of 2 or less start inactive. Without a name, the row says Guest and the email stays
 * blank.
 */
const words: Review[] = [
  [5, 'Es kopi susunya pas, tidak terlalu manis. Baristanya ingat pesanan saya.', 'Anjani Kemuning'],
  [4, 'Tempatnya tenang untuk kerja. Colokan di lantai atas kurang.', 'Damar Senja'],
  [5, 'Nasi goreng kampung terbaik di Menteng!'],
  [2, 'Menunggu 35 menit saat jam makan siang, dan minumannya datang belakangan.', 'Hasan Muara'],
  [3, 'Kopinya enak, musiknya terlalu keras.'],
  [5, '咖啡很香，服务很好。', 'Lin Wei'],
  [4, 'Paket berdua cocok untuk sore hari. Croissant bisa lebih hangat.', 'Utari Kelana'],
];

/** What guests wrote after their visits. */
export const guestReviews: MoreRows = ({ now, outlets }) => ({
  evaluations: outlets.flatMap(({ outlet }) =>
    words.map(([rating, content, name], index) => ({
      id: outlet.id * 100 + index,
      store_id: outlet.id,
      name: name ?? 'Guest',
      code: null,
      status: 'active',
      active: rating > 2,
      create_time: now - (index * 2 + 1) * day - outlet.id * 3_700_000,
      data: {
        rating,
        content,
        customer_name: name ?? '',
        phone: '',
        email: name ? `${name.toLowerCase().replace(' ', '.')}@contoh.example` : '',
      },
    })),
  ),
});
