/**
 * Turns what a form or storage holds into a whole design that can be drawn, or throws an error
 * that says why not. Missing fields come from the defaults; then frame, size, texts, flags and
 * colours are checked or set right on one new object, so the input stays untouched. The size mode
 * names which of the two sizes is read, and the other is worked out from it. A finished design
 * passes through again unchanged, so it may be completed more than once. Presets lend their keys
 * to the check of the frame, but their colours are not filled in here.
 */
interface Preset {
  name: string;
  collection?: 'chinese';
  accent: string;
  /** Without one, a design keeps its own. */
  secondary?: string;
  paper: string;
  ink: string;
}

export type FrameStyle =
  'signature' | 'gallery' | 'arch' | 'craft' | 'minimal' | 'lattice' | 'imperial' | 'ruyi' | 'moon' | 'bamboo' | 'seal';

export const presets: Record<FrameStyle, Preset> = {
  signature: { name: 'Signature blue', accent: '#0969b5', paper: '#ffffff', ink: '#173b57' },
  gallery: { name: 'Bold border', accent: '#123e62', paper: '#ffffff', ink: '#173b57' },
  arch: { name: 'Soft arch', accent: '#548fbc', paper: '#f5f9fc', ink: '#173b57' },
  craft: { name: 'Craft / engraving', accent: '#44362b', paper: '#fffdf7', ink: '#30271f' },
  minimal: { name: 'Minimal', accent: '#242c35', paper: '#ffffff', ink: '#242c35' },
  lattice: chinese('Chinese lattice', '#8d2428', '#c69a45', '#fffaf0', '#3d2420'),
  imperial: chinese('Imperial red & gold', '#9c2029', '#d8b45d', '#fff9ec', '#48231f'),
  ruyi: chinese('Ruyi clouds', '#8f2d35', '#c5a25d', '#fffaf3', '#472d2a'),
  moon: chinese('Moon gate', '#456b65', '#b69c68', '#f7faf3', '#244640'),
  bamboo: chinese('Jade bamboo', '#346f56', '#849c57', '#faf9ed', '#294739'),
  seal: chinese('Vermilion seal', '#ac3b2b', '#c59457', '#fffbef', '#482c23'),
};

function chinese(name: string, accent: string, secondary: string, paper: string, ink: string): Preset {
  return { name, collection: 'chinese', accent, secondary, paper, ink };
}

/** How a card looks, whichever table it is for. Lengths are millimetres, but for those that end in "_px". */
export interface Design {
  style: FrameStyle;
  /** Which of the two sizes counts; the other follows from it. */
  size_mode: 'mm' | 'px';
  /**
   * The finished size, without bleed; the pixels below include it on both sides.
   */
  width_mm: number;
  height_mm: number;
  width_px: number;
  height_px: number;
  dpi: number;
  bleed_mm: number;
  accent: string;
  secondary: string;
  paper: string;
  ink: string;
  font: 'modern' | 'elegant' | 'strong';
  title: string;
  subtitle: string;
  footer: string;
  label_template: string;
  show_logo: boolean;
  logo_source: 'kuvo' | 'company' | 'outlet' | 'upload';
  show_company: boolean;
  show_outlet: boolean;
  show_code: boolean;
  qr_only: boolean;
}

/** As a form or the browser's storage gives it: fields may be missing, and numbers may be texts. */
export type DesignInput = { readonly [Field in keyof Design]?: unknown };

/**
 * Its keys are also the list of fields that a design keeps, so a field without a default would be
 * dropped. The pixels must match the millimetres: 150 / 25.4 * 300 is 1771.7, hence 1772.
 */
export const defaults: Design = {
  style: 'signature',
  size_mode: 'mm',
  width_mm: 100,
  height_mm: 150,
  width_px: 1181,
  height_px: 1772,
  dpi: 300,
  bleed_mm: 0,
  accent: '#0969b5',
  secondary: '#c5a35b',
  paper: '#ffffff',
  ink: '#173b57',
  font: 'modern',
  title: 'Scan to order',
  subtitle: 'Browse the menu. Order at your pace.',
  footer: 'Enjoy your visit',
  label_template: '{table}',
  show_logo: true,
  logo_source: 'kuvo',
  show_company: true,
  show_outlet: true,
  show_code: false,
  qr_only: false,
};

const MOST_PIXELS = 18_000_000;
const LONGEST_TEXT = 120;
const INCH = 25.4;
const TEXTS = ['title', 'subtitle', 'footer', 'label_template'] as const;
const FLAGS = ['show_logo', 'show_company', 'show_outlet', 'show_code', 'qr_only'] as const;
const COLOURS = ['accent', 'secondary', 'paper', 'ink'] as const;

/** A whole design that can be drawn, or an error that says what is wrong with it. */
export function normalize(input: DesignInput = {}): Design {
  const fields = Object.keys(defaults) as (keyof Design)[];
  // Null counts as missing, but an empty text, 0 and false are kept. Fields without a default are
  // left behind. The cast comes before the checks: until they have run, a value can still be of
  // another type.
  const design = Object.fromEntries(fields.map(field => [field, input[field] ?? defaults[field]])) as unknown as Design;
  // Looks at the presets' own keys, as a plain lookup would also find "constructor", which every
  // object inherits.
  ensure(Object.keys(presets).includes(design.style), 'Choose a frame style.');
  ensure(['mm', 'px'].includes(design.size_mode), 'Choose millimeters or pixels for the download size.');
  takeSize(design);
  for (const field of TEXTS) design[field] = textOf(design[field]);
  for (const field of FLAGS) design[field] = Boolean(design[field]);
  // A colour that is not "#" and six digits gives way to the default without an error, unlike a
  // wrong frame or logo source.
  for (const field of COLOURS) if (!/^#[\da-f]{6}$/i.test(design[field])) design[field] = defaults[field];
  ensure(['kuvo', 'company', 'outlet', 'upload'].includes(design.logo_source), 'Choose a logo source.');
  if (!['modern', 'elegant', 'strong'].includes(design.font)) design.font = 'modern';
  return design;
}

function takeSize(design: Design): void {
  const take = (
    field: 'dpi' | 'bleed_mm' | 'width_mm' | 'height_mm' | 'width_px' | 'height_px',
    min: number,
    max: number,
  ) => {
    // Turns "300" into 300, which the list of resolutions below needs, since `includes` does not
    // match a text with a number. An empty text becomes 0: fine as bleed, too small for the rest.
    const value = Number(design[field]);
    // Nor is what is no number in this range.
    ensure(value >= min && value <= max, `${field.replace('_', ' ')} must be between ${min} and ${max}.`);
    design[field] = value;
  };
  const isPixels = design.size_mode === 'px';
  take('dpi', 150, 600);
  take('bleed_mm', 0, 3);
  // Only the size that counts is checked. The other may hold anything, because it is overwritten
  // below.
  for (const side of ['width', 'height'] as const)
    if (isPixels) take(`${side}_px`, 256, 8000);
    else take(`${side}_mm`, 20, 600);
  const { dpi, bleed_mm } = design;
  ensure([150, 300, 600].includes(dpi) && [0, 3].includes(bleed_mm), 'Choose a supported DPI and bleed.');
  if (isPixels) {
    const isWhole = Number.isInteger(design.width_px) && Number.isInteger(design.height_px);
    ensure(isWhole, 'Pixel dimensions must be whole numbers.');
    ensure(bleed_mm === 0, 'Use millimeter sizing to add print bleed.');
  }
  for (const side of ['width', 'height'] as const) {
    // Bleed is added on both sides before rounding: 100 mm with 3 mm bleed at 300 dpi is 106 /
    // 25.4 * 300, or 1252 pixels. Millimetres that follow from pixels are neither rounded nor held
    // to 20 to 600: 256 pixels at 600 dpi are 10.8 mm.
    if (isPixels) design[`${side}_mm`] = (design[`${side}_px`] / dpi) * INCH;
    else design[`${side}_px`] = Math.round(((design[`${side}_mm`] + 2 * bleed_mm) / INCH) * dpi);
  }
  ensure(
    design.width_px * design.height_px <= MOST_PIXELS,
    'This size at this DPI exceeds 18 megapixels. Choose 300 DPI or a smaller print.',
  );
}

function textOf(value: unknown): string {
  // Whatever comes before the blank controls a terminal, such as a pasted line break.
  const text = String(value)
    .replace(/[^ -\uffff]/g, ' ')
    .trim();
  // Counts after trimming, so blanks at the ends cost nothing. An empty text is allowed.
  ensure(text.length <= LONGEST_TEXT, `Keep each artwork text field within ${LONGEST_TEXT} characters.`);
  return text;
}

function ensure(isRight: boolean, message: string): void {
  if (!isRight) throw new Error(message);
}

export interface Dimensions {
  /** Pixels, bleed included. */
  width: number;
  height: number;
  dpi: number;
  /** The finished size. */
  width_mm: number;
  height_mm: number;
  bleed_mm: number;
}

export function dimensions(input: DesignInput): Dimensions {
  // Completes its input first, so it throws for the same designs as `normalize`.
  const { width_px, height_px, dpi, width_mm, height_mm, bleed_mm } = normalize(input);
  return { width: width_px, height: height_px, dpi, width_mm, height_mm, bleed_mm };
}
