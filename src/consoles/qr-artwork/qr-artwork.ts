import { type CardLayout, layOut } from './card-layout';
import { drawText } from './fitted-text';
import { jpegDensity, pngDensity } from './image-density';
import {
  type Design,
  type DesignInput,
  type Dimensions,
  dimensions,
  type FrameStyle,
  normalize,
  presets,
} from './qr-design';
import { type Card, drawFrame, fillCanvas } from './qr-frames';
import type { QrMatrix, QrTarget } from './qr-target';

/** A decoded picture. */
export type Logo = CanvasImageSource & { naturalWidth: number; naturalHeight: number };

export interface Artwork {
  /** The caller's: its memory is free once its width is 0. */
  canvas: HTMLCanvasElement;
  /** Of the whole artwork, also for a preview. */
  dimensions: Dimensions;
  /** The white square on the canvas, in its pixels. */
  qr: QrSquare;
  design: Design;
}

interface QrSquare {
  x: number;
  y: number;
  size: number;
  module_pixels: number;
  quiet_zone_modules: number;
}

const QUIET_ZONE = 4;
const PREVIEW_SIDE = 1000;

interface RenderOptions {
  logo?: Logo | null;
  preview?: boolean;
  /** One that is no longer needed: to get the room for another takes longer than to draw. */
  canvas?: HTMLCanvasElement | null;
}

/** Draws a card as it will be printed. Its text needs the page's fonts, which the caller waits for. */
export function render(
  target: QrTarget,
  input: DesignInput,
  { logo, preview = false, canvas: used }: RenderOptions = {},
): Artwork {
  const design = normalize(input);
  const matrix = checked(target.matrix);
  const { width_px, height_px, width_mm, bleed_mm } = design;
  const ratio = preview ? Math.min(1, PREVIEW_SIDE / Math.max(width_px, height_px)) : 1;
  const [width, height] = [Math.round(width_px * ratio), Math.round(height_px * ratio)];
  const scale = width / (width_mm + 2 * bleed_mm);
  const layout = layOut(target, design, !!logo);
  const qr = squareOf(matrix, layout, bleed_mm, scale);

  const canvas = used ?? document.createElement('canvas');
  Object.assign(canvas, { width, height });
  // Its dots are read again for the file, and a graphics card gives them back slowly.
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  context.scale(scale, scale);
  context.translate(bleed_mm, bleed_mm);
  context.scale(layout.unit, layout.unit);
  fillCanvas(context, design.qr_only ? '#ffffff' : design.paper);
  if (!design.qr_only) drawCard(context, design, layout, logo);
  drawQr(context, matrix, qr);
  return { canvas, dimensions: dimensions(design), qr, design };
}

function checked(matrix: QrMatrix | undefined): QrMatrix {
  const size = matrix?.size ?? 0;
  if (Number.isInteger(size) && size >= 21 && size <= 177 && matrix?.data?.length === size * size) return matrix;
  throw new Error('Load a QR code before rendering.');
}

/** Whole pixels for each module, so that all are equally wide and sharp. */
function squareOf({ size }: QrMatrix, { qr, unit }: CardLayout, bleed: number, scale: number): QrSquare {
  const modules = size + 2 * QUIET_ZONE;
  const module_pixels = Math.floor((qr.side * unit * scale) / modules);
  if (module_pixels < 2) throw new Error('Increase the download dimensions or DPI for a clear QR.');
  const side = module_pixels * modules;
  const place = (start: number) => Math.round((bleed + (start + qr.side / 2) * unit) * scale - side / 2);
  return { x: place(qr.left), y: place(qr.top), size: side, module_pixels, quiet_zone_modules: QUIET_ZONE };
}

function drawCard(context: CanvasRenderingContext2D, design: Design, layout: CardLayout, logo?: Logo | null): void {
  drawFrame(cardOf(context, design, layout.unit), design.style);
  if (layout.logo && logo) drawLogo(context, layout.logo, logo);
  if (layout.label) {
    const { left, top, width, height, colour } = layout.label;
    fillPlate(context, colour, [left, top, width, height], 3);
  }
  for (const text of layout.texts) drawText(context, text, design.font);
}

function cardOf(context: CanvasRenderingContext2D, colours: Design, unit: number): Card {
  return { context, width: colours.width_mm / unit, height: colours.height_mm / unit, colours };
}

function drawLogo(context: CanvasRenderingContext2D, box: NonNullable<CardLayout['logo']>, logo: Logo): void {
  const ratio = Math.min(box.width / logo.naturalWidth, box.height / logo.naturalHeight);
  const [width, height] = [logo.naturalWidth * ratio, logo.naturalHeight * ratio];
  const [left, top] = [box.left + (box.width - width) / 2, box.top + (box.height - height) / 2];
  fillPlate(context, '#ffffff', [left - 1, top - 1, width + 2, height + 2], 2);
  context.imageSmoothingQuality = 'high';
  context.drawImage(logo, left, top, width, height);
}

type Plate = [left: number, top: number, width: number, height: number];

function fillPlate(context: CanvasRenderingContext2D, colour: string, plate: Plate, radius: number): void {
  context.fillStyle = colour;
  context.beginPath();
  context.roundRect(...plate, radius);
  context.fill();
}

/** Always black on white: no colour of the design makes a code that phones can't read. */
function drawQr(context: CanvasRenderingContext2D, { size, data }: QrMatrix, square: QrSquare): void {
  const { x, y, module_pixels: side } = square;
  context.resetTransform();
  context.fillStyle = '#ffffff';
  context.fillRect(x, y, square.size, square.size);
  context.fillStyle = '#050505';
  data.forEach((isDark, index) => {
    if (!isDark) return;
    const [column, row] = [index % size, Math.floor(index / size)];
    context.fillRect(x + (column + QUIET_ZONE) * side, y + (row + QUIET_ZONE) * side, side, side);
  });
}

/** A frame in its own colours on an empty card, to choose it by. */
export function sample(style: FrameStyle, width: number): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  const [across, down] = [44, 60];
  Object.assign(canvas, { width, height: Math.round((width * down) / across) });
  const context = canvas.getContext('2d')!;
  const colours = { ...normalize({}), ...presets[style], width_mm: across, height_mm: down };
  fillCanvas(context, colours.paper);
  context.scale(width / across, width / across);
  // As thin as on the card, lines would vanish here.
  drawFrame({ ...cardOf(context, colours, 1), lines: 2 }, style);
  return canvas;
}

const TYPES: Record<string, string | undefined> = { png: 'image/png', jpeg: 'image/jpeg' };

/** A file that says how large it is to be printed. */
export async function exportImage(
  { canvas, design }: Pick<Artwork, 'canvas' | 'design'>,
  format = 'png',
): Promise<Blob> {
  const type = TYPES[format];
  if (!type) throw new Error('Choose PNG or JPEG.');
  const encoded = await new Promise<Blob | null>(done => canvas.toBlob(done, type, 0.97));
  if (!encoded) throw new Error('The browser could not export this artwork.');
  const bytes = new Uint8Array(await encoded.arrayBuffer());
  return new Blob((format === 'png' ? pngDensity : jpegDensity)(bytes, design.dpi), { type });
}
