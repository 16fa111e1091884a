/** Small drawings of what the café sells. A name is a motif and a colouring: "cup-kopi". */

/** Where the service serves a picture. */
export function pictureUrl(name: string): string {
  const [motif = '', colouring = ''] = name.split('-');
  // The motif's place, counted from 1, makes the hundreds and the colouring's place, counted from
  // 0, the rest: "glass-teh" is 100 * (1 + 1) + 4, so /media/204. The places follow the order of
  // the keys, so a key put in the middle renumbers the pictures behind it; new ones belong at the
  // end. A motif has room for 100 colourings. Both parts must be known keys, as indexOf answers -1
  // for others.
  return `/media/${100 * (1 + Object.keys(motifs).indexOf(motif)) + Object.keys(colourings).indexOf(colouring)}`;
}

/** The name of the picture that is served under a number. */
export function pictureName(id: number): string {
  // Undoes pictureUrl: 204 gives floor(2.04) - 1 = 1, the glass, and 204 % 100 = 4, teh. A number
  // with no picture gives a name with "undefined" in it, such as "cup-undefined" for 199, which
  // drawing then turns down.
  return `${Object.keys(motifs)[Math.floor(id / 100) - 1]}-${Object.keys(colourings)[id % 100]}`;
}

/** The main colour of what is in the cup or on the plate, and the colour beside it. */
const colourings: Record<string, [main: string, beside: string]> = {
  // drinks
  kopi: ['#4a2c1a', '#7a4b2a'],
  susu: ['#c08a5a', '#f6e7d3'],
  kopisusu: ['#a9744a', '#e9cfa9'],
  rempah: ['#8a4b1f', '#d9a05b'],
  teh: ['#c26b24', '#eab676'],
  uwuh: ['#a3262a', '#dd7a6a'],
  matcha: ['#7fa650', '#dbe8b9'],
  pandan: ['#6fae5d', '#e9f3d8'],
  alpukat: ['#a5b85a', '#5b3a22'],
  leci: ['#d98f5c', '#f8dfe0'],
  jeruk: ['#f0962e', '#ffd08a'],
  markisa: ['#e0b02c', '#f7e3a0'],
  kelapa: ['#dfe9ea', '#ffffff'],
  cokelat: ['#5d3320', '#a56a45'],
  air: ['#8fc9ea', '#0969b5'],
  aren: ['#6b3a1a', '#b98a1d'],
  tumbler: ['#173b57', '#0969b5'],
  // dishes
  nasigoreng: ['#c9803a', '#5d9c45'],
  nasi: ['#fbf6ea', '#b3541e'],
  nasikuning: ['#f0c33c', '#b3541e'],
  ayam: ['#c8742c', '#6aa04c'],
  rendang: ['#6d3a20', '#4f8a3f'],
  mie: ['#dfa647', '#6aa04c'],
  soto: ['#eec05a', '#6aa04c'],
  santan: ['#f1dcb2', '#c8742c'],
  bakso: ['#dcb98c', '#8c6a52'],
  rawon: ['#3b2a24', '#9dbb5a'],
  sayur: ['#6aa04c', '#d9863a'],
  sate: ['#a3552a', '#d79a55'],
  bakar: ['#a8562f', '#e2a06a'],
  // snacks, bread and cake
  pisang: ['#e3a33a', '#b9731f'],
  singkong: ['#f0d9a0', '#e3a33a'],
  tempe: ['#dcb168', '#a87834'],
  kentang: ['#f2c14e', '#d99a22'],
  lumpia: ['#d18a3c', '#a8622a'],
  klepon: ['#5fa052', '#ffffff'],
  bika: ['#e8b740', '#b9801f'],
  croissant: ['#d9964a', '#a8652a'],
  srikaya: ['#8fb35a', '#d9a05b'],
  // to take home, sets and rooms
  toraja: ['#7c2f2a', '#e6c48e'],
  saring: ['#0969b5', '#e0f2fc'],
  pagi: ['#f0c33c', '#7a4b2a'],
  siang: ['#c9803a', '#c26b24'],
  rapat: ['#0969b5', '#173b57'],
};

/**
 * Returns bare SVG elements, placed in a field 320 wide and 200 high. SVG paints in the order of
 * the text, so whatever is joined later lies on top; swapping two parts of a motif can hide one of
 * them.
 */
type Drawing = (main: string, beside: string) => string;

/**
 * These four stay the same in whatever colouring a motif is drawn.
 */
const ink = '#173b57';
const china = '#ffffff';
const rim = '#c9dae6';
const wood = '#b98452';

/**
 * x and y are the centre, and width and height are radii: 92 and 46 make an ellipse 184 wide and
 * 92 high.
 */
const ellipse = (x: number, y: number, width: number, height: number, fill: string): string =>
  `<ellipse cx="${x}" cy="${y}" rx="${width}" ry="${height}" fill="${fill}"/>`;
/**
 * Here x and y are the top left corner, unlike in ellipse. turn holds what SVG's rotate takes, the
 * degrees and then the point to turn about; when it is left out, no transform is written.
 */
const box = (x: number, y: number, width: number, height: number, round: number, fill: string, turn = ''): string =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${round}" fill="${fill}"${turn && ` transform="rotate(${turn})"`}/>`;
const shape = (path: string, fill: string): string => `<path d="${path}" fill="${fill}"/>`;
/**
 * fill="none" is needed because SVG fills a path with black by default, which would turn an open
 * curve into a blot.
 */
const line = (path: string, colour: string, width: number): string =>
  `<path d="${path}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`;

const steam = line('M146 52c-8-9 8-15 0-25M172 52c-8-9 8-15 0-25', '#9fb8c9', 4);
/**
 * The rim is the same ellipse as the china, 5 lower, so only a thin edge of it shows below.
 */
const plate = ellipse(160, 122, 92, 46, rim) + ellipse(160, 117, 92, 46, china) + ellipse(160, 117, 68, 32, '#eef4f8');
const basket =
  shape('M84 112h152l-16 46q-3 10-14 10h-92q-11 0-14-10z', wood) +
  line('M92 130h136M98 148h124', '#93633a', 4) +
  box(78, 104, 164, 13, 6, '#cf9d6b');

/**
 * The order of these keys is part of each picture's number, see pictureUrl. Inside the functions,
 * plate and basket mean the constants above, not the motifs with the same names.
 */
const motifs: Record<string, Drawing> = {
  // The handle comes before the body, which covers its lower end. The drink, with radii 47 and
  // 10.5, lies on an ellipse of 54 and 14, so a ring of rim stays visible.
  cup: (main, beside) =>
    steam +
    ellipse(156, 162, 76, 13, rim) +
    ellipse(156, 158, 76, 13, china) +
    line('M208 90h10a18 18 0 0 1 0 38h-16', china, 11) +
    shape('M102 76h108v32q0 44-40 46h-28q-40-2-40-46z', china) +
    ellipse(156, 77, 54, 14, rim) +
    ellipse(156, 78, 47, 10.5, main) +
    line('M138 78q18-9 36 0', beside, 4),
  // Colours of eight digits end in their opacity: cc of ff is 80%, so the straw, drawn first,
  // shimmers through the glass above the drink. Each ice cube turns about its own centre, for the
  // first 134 + 10 and 72 + 10.
  glass: (main, beside) =>
    line('M172 82l14-56h16', '#0969b5', 6) +
    shape('M116 50h88l-11 112q-1 8-9 8h-48q-8 0-9-8z', '#ffffffcc') +
    shape('M120.500 78h79l-7.600 78q-.700 7-8 7h-47.800q-7.300 0-8-7z', main) +
    shape('M120.500 78h79l-2.400 25q-19 13-39 3t-35 2z', beside) +
    box(134, 72, 20, 20, 5, '#ffffff99', '-12 144 82') +
    box(162, 76, 20, 20, 5, '#ffffff99', '14 172 86') +
    line('M116 50h88', rim, 5),
  pot: (main, beside) =>
    steam +
    line('M206 96q28 6 22 34q-4 18-30 16', main, 10) +
    shape('M108 104l-30-20 6-8 38 14z', main) +
    ellipse(156, 122, 56, 42, main) +
    ellipse(156, 84, 32, 8, beside) +
    ellipse(156, 76, 8, 8, beside) +
    line('M122 126q34 16 68 0', beside, 5),
  bottle: (main, beside) =>
    box(146, 22, 28, 18, 5, ink) +
    shape('M148 38h24v16q18 10 18 32v74q0 12-12 12h-36q-12 0-12-12v-74q0-22 18-32z', main) +
    box(130, 96, 60, 40, 0, china) +
    ellipse(160, 116, 12, 12, beside) +
    line('M140 70q2-9 9-13', '#ffffff88', 5),
  plate: (main, beside) =>
    plate +
    shape('M112 118q4-42 48-42t48 42q-8 16-48 16t-48-16z', main) +
    ellipse(196, 124, 20, 9, beside) +
    ellipse(122, 127, 15, 7, beside) +
    ellipse(156, 88, 23, 11, china) +
    ellipse(158, 86, 9, 6, '#f5b021') +
    line('M130 108l8 3M178 104l8-3M150 114l9 2', beside, 4),
  noodles: (main, beside) =>
    plate +
    shape('M106 120q4-38 54-38t54 38q-8 15-54 15t-54-15z', main) +
    line('M116 118q18-26 42-8t46-8M120 104q22-18 40-2t38-8M126 128q24-14 40-2t36-6', '#ffffff77', 4) +
    ellipse(194, 126, 17, 7, beside) +
    ellipse(130, 128, 13, 6, beside) +
    line('M204 40l-34 58M218 46l-40 56', wood, 5),
  chicken: (main, beside) =>
    plate +
    ellipse(120, 116, 30, 18, '#f4f0e4') +
    ellipse(178, 134, 26, 9, beside) +
    line('M190 104l26-20', '#f3e6d0', 9) +
    ellipse(218, 80, 7, 7, '#f3e6d0') +
    ellipse(214, 88, 6, 6, '#f3e6d0') +
    shape('M146 118q-4-28 26-32q24-2 26 16q-2 26-32 30q-16 0-20-14z', main) +
    line('M160 106q6-9 15-9', '#ffffff66', 5),
  slice: (main, beside) =>
    plate +
    shape('M108 100l64-24 44 18-62 26z', beside) +
    shape('M108 100l46 20v24l-46-20z', main) +
    shape('M154 120l62-26v24l-62 26z', main) +
    line('M122 114v6M136 120v6M170 122v6M186 115v6M202 109v6', '#ffffff88', 4),
  bowl: (main, beside) =>
    steam +
    ellipse(160, 166, 40, 8, rim) +
    shape('M82 94h156q0 70-62 72h-32q-62-2-62-72z', china) +
    line('M90 118q70 22 140 0', '#0969b5', 5) +
    ellipse(160, 94, 78, 22, rim) +
    ellipse(160, 95, 69, 17, main) +
    ellipse(136, 92, 15, 7, beside) +
    ellipse(182, 98, 13, 6, beside) +
    ellipse(164, 89, 13, 7, china) +
    ellipse(165, 88, 6, 4, '#f5b021'),
  // Five pieces fan out about the point 160 120: x / 3 turns the first by about -21 degrees and
  // the last by 14. Odd ones sit 8 lower and take the second colour. The basket comes last to hide
  // their lower ends.
  basket: (main, beside) =>
    [-62, -36, -10, 16, 42]
      .map((x, index) => box(162 + x, 58 + (index % 2) * 8, 22, 64, 10, index % 2 ? beside : main, `${x / 3} 160 120`))
      .join('') + basket,
  bread: (main, beside) =>
    plate +
    shape('M96 112q0-36 34-34h62q34-2 34 34q0 12-14 12H110q-14 0-14-12z', beside) +
    shape('M102 106q2-30 32-28h54q30-2 32 28q0 9-12 9h-94q-12 0-12-9z', main) +
    line('M130 84l-8 26M160 80v32M190 84l8 26', beside, 6),
  // Three pieces below and then two above, which are painted later and so rest on the first three.
  cake: (main, beside) =>
    plate +
    [
      [128, 112],
      [160, 120],
      [192, 112],
      [144, 92],
      [176, 92],
    ]
      .map(
        ([x, y]) => ellipse(x!, y!, 19, 16, main) + line(`M${x! - 8} ${y! - 6}l5 3M${x! + 3} ${y! - 9}l5 2`, beside, 3),
      )
      .join(''),
  bag: (main, beside) =>
    shape('M112 46h96l8 118q0 8-8 8h-96q-8 0-8-8z', main) +
    box(108, 34, 104, 18, 4, ink) +
    box(124, 84, 72, 58, 8, china) +
    ellipse(160, 112, 13, 19, beside) +
    line('M160 95q-8 17 0 34', main, 3),
  skewer: (main, beside) =>
    plate +
    [0, 1, 2]
      .map(row => {
        // The three rows lie at 92, 114 and 136, and y is the middle of the stick.
        const y = 92 + row * 22;
        // Pieces are 22 wide and start 25 apart, which leaves a gap of 3 where the stick shows.
        const pieces = [0, 1, 2, 3].map(piece => box(106 + piece * 25, y - 9, 22, 18, 8, piece % 2 ? beside : main));
        // The stick goes first, so that the pieces look threaded on it.
        return line(`M92 ${y}h142`, '#e2c08d', 4) + pieces.join('');
      })
      .join(''),
  fish: (main, beside) =>
    plate +
    shape('M196 112l40-24v48z', main) +
    ellipse(152, 112, 58, 25, main) +
    line('M132 96l10 30M152 92l10 38M172 96l8 28', beside, 5) +
    ellipse(110, 106, 4, 4, ink),
  leaf: (main, beside) =>
    plate +
    shape('M82 112q34-44 78-42t80 42q-36 38-80 38t-78-38z', '#4f8a3f') +
    ellipse(160, 110, 50, 23, main) +
    line('M138 106l10 5M164 100l10 4M176 114l9-3M150 118l10 2', beside, 5),
  tray: (main, beside) =>
    box(66, 74, 188, 94, 16, wood) +
    box(74, 80, 172, 80, 11, '#d8ab7b') +
    ellipse(130, 120, 44, 32, china) +
    ellipse(130, 118, 29, 19, main) +
    ellipse(206, 120, 27, 27, china) +
    ellipse(206, 120, 19, 19, beside),
  // The table top starts at 114 and covers the lowest 8 of the chairs, which reach down to 122.
  room: (main, beside) =>
    box(112, 34, 96, 52, 6, beside) +
    box(118, 40, 84, 40, 3, '#e0f2fc') +
    line('M130 68l16-12 14 8 28-18', main, 4) +
    [92, 130, 168, 206].map(x => box(x, 96, 24, 26, 8, main)).join('') +
    box(72, 114, 176, 18, 9, wood) +
    line('M98 132v36M222 132v36', '#93633a', 8),
};

/**
 * Motifs that demoPicture sets on cream; the others get pale blue. The names have to match the
 * keys of motifs.
 */
const warm = new Set(['pot', 'basket', 'bread', 'cake', 'slice', 'bag', 'skewer', 'tray', 'leaf']);

/** The picture as SVG text, or nothing when there is none of that name. */
export function demoPicture(name: string): string | undefined {
  // "cover" has no colouring, so drawing would turn it down; it has to be caught first.
  if (name === 'cover') return cover();
  const drawn = drawing(name);
  // An unknown name leaves drawn undefined, and && hands that on. Otherwise the layers go from
  // back to front: backdrop, a shadow at about 12% opacity (1f of ff), then the drawing.
  return (
    drawn && svg(320, 200, backdrop(warm.has(name.split('-')[0]!)) + ellipse(160, 172, 84, 9, '#173b571f') + drawn)
  );
}

/** Only what is in the picture, 320 wide and 200 high. */
export function drawing(name: string): string | undefined {
  const [motif = '', colouring = ''] = name.split('-');
  // Object.hasOwn keeps out names that every object inherits, such as "constructor", which a plain
  // lookup would find. Past this check the two lookups below can't miss. Anything after a second
  // hyphen is ignored.
  if (!Object.hasOwn(motifs, motif) || !Object.hasOwn(colourings, colouring)) return undefined;
  return motifs[motif]!(...colourings[colouring]!);
}

export const svg = (width: number, height: number, content: string): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">${content}</svg>`;

/**
 * The gradient runs from the top left corner to the bottom right. Its id is the same in each
 * picture, which holds as long as each one is a document of its own.
 */
const backdrop = (isWarm: boolean): string =>
  `<defs><linearGradient id="b" x2="1" y2="1"><stop stop-color="${isWarm ? '#fff7e8' : '#eaf6fd'}"/>` +
  `<stop offset="1" stop-color="${isWarm ? '#f5e3c2' : '#cde6f7'}"/></linearGradient></defs>` +
  '<rect width="320" height="200" fill="url(#b)"/>';

/** A counter with some of everything. */
function cover(): string {
  // These names must exist in both tables, or the word "undefined" would be written into the
  // picture.
  const shown = ['pot-teh', 'cup-susu', 'glass-kopisusu', 'plate-nasigoreng', 'bread-croissant'];
  // Enlarged to 384 wide but set 228 apart, the fields overlap; that works because drawing adds no
  // backdrop. A plate's rim ends at 168, so it comes down to 96 + 168 * 1.2 = 297.6, just past the
  // counter's edge at 296.
  const things = shown.map(
    (name, index) => `<g transform="translate(${index * 228 - 46} 96) scale(1.2)">${drawing(name)}</g>`,
  );
  const wall = `${box(0, 0, 1200, 420, 0, '#e0f2fc')}${box(0, 296, 1200, 124, 0, wood)}${box(0, 296, 1200, 12, 0, '#d8ab7b')}`;
  return svg(1200, 420, wall + things.join(''));
}
