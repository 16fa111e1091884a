import { readFileSync } from 'node:fs';
import { drawing } from './pictures';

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

/** A drawing that a page shows as a picture sees none of the page's fonts. */
const FONT = 'node_modules/@fontsource-variable/plus-jakarta-sans/files/plus-jakarta-sans-latin-wght-normal.woff2';
const fontStyle = () =>
  `<style>@font-face { font-family: Poster; font-weight: 200 800; src: url(data:font/woff2;base64,${readFileSync(FONT, 'base64')}) }` +
  'text { font: 700 96px Poster }</style>';

/** A poster as SVG text, whose ground fills screens of any shape, or nothing when there is none of that number. */
export function demoPoster(id: number): string | undefined {
  const poster = posters.find(one => one.id === id);
  if (!poster) return undefined;
  const { lines, price, picture, colours } = poster;
  const [ground, disc] = colours;
  return (
    `<svg xmlns="http://www.w3.org/2000/svg">${fontStyle()}<rect width="100%" height="100%" fill="${ground}"/>` +
    '<svg viewBox="0 0 1200 1000">' +
    `<circle cx="780" cy="620" r="330" fill="${disc}"/>` +
    `<g transform="translate(300 337) scale(3)">${drawing(picture)}</g>` +
    lines.map((line, index) => `<text x="90" y="${170 + index * 108}" fill="#173b57">${line}</text>`).join('') +
    '<rect x="90" y="330" width="390" height="112" rx="56" fill="#0969b5"/>' +
    `<text x="285" y="408" text-anchor="middle" style="font-size: 64px" fill="#ffffff">${price}</text></svg></svg>`
  );
}
