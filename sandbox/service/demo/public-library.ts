import { drawing, svg } from './pictures';

interface Poster {
  id: number;
  lines: string[];
  price: string;
  picture: string;
  /** Of the ground and of the disc behind the picture. */
  colours: [ground: string, disc: string];
}

const posters: Poster[] = [
  {
    id: 1,
    lines: ['Es Kopi Susu', 'Nusantara'],
    price: 'Rp22.000',
    picture: 'glass-kopisusu',
    colours: ['#e0f2fc', '#bfe1f5'],
  },
  {
    id: 2,
    lines: ['Sarapan', 'sampai jam 11'],
    price: 'Rp45.000',
    picture: 'plate-nasigoreng',
    colours: ['#fff3dc', '#f7dca6'],
  },
];

/** What an outlet shows its guests between two bills. */
export const publicLibrary = {
  show_queue: true,
  poster_interval_seconds: 10,
  posters: posters.map(({ id, lines }) => ({ id, url: `/public-library-media/${id}`, alt_text: lines.join(' ') })),
  draft_enabled: true,
  draft_interval_seconds: 5,
  drafts: [{ id: 1, title: 'Selamat datang', body: 'Pesan di kasir,\nkami antar ke meja Anda.', color: '#0969b5' }],
};

/** A poster as SVG text, or nothing when there is none of that number. */
export function demoPoster(id: number): string | undefined {
  const poster = posters.find(one => one.id === id);
  if (!poster) return undefined;
  const { lines, price, picture, colours } = poster;
  const [ground, disc] = colours;
  const text = (x: number, y: number, size: number, colour: string, content: string) =>
    `<text x="${x}" y="${y}" font-family="Plus Jakarta Sans, Helvetica, Arial, sans-serif" font-weight="700" font-size="${size}" fill="${colour}">${content}</text>`;
  return svg(
    1600,
    1000,
    `<rect width="1600" height="1000" fill="${ground}"/>` +
      `<circle cx="1170" cy="500" r="400" fill="${disc}"/>` +
      `<g transform="translate(610 170) scale(3.5)">${drawing(picture)}</g>` +
      lines.map((line, index) => text(110, 400 + index * 116, 96, '#173b57', line)).join('') +
      `<rect x="110" y="580" width="390" height="118" rx="59" fill="#0969b5"/>` +
      text(166, 662, 64, '#ffffff', price),
  );
}
