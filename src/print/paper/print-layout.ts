import { normalizeFontScale } from '../../shared/printing/font-scale';
import { inkWidth, isTooWide } from '../../shared/printing/text-width';
import type {
  CheckerItem,
  PrintDocument,
  PrintItem,
  PrintRow,
  PrintSection,
  TextLook,
  TextPlace,
  TextSize,
} from '../document/print-model';
import type { Alignment } from '../document/receipt-data';
import { measure, textRoom, wrap } from './wrap-text';

const DOTS_PER_MM = 8;
const BASE_SIZES = { small: 19, normal: 22, large: 25 };
/** Between the columns of a checker ticket. */
const COLUMN_GAP = 12;
/** Between what a row says on the left and on the right. */
const ROW_GAP = 18;
/** At least this much stays blank between a name and its amount. */
const NAME_GAP = 10;
/** How far a text may run into the gap beside it. */
const OVERHANG = 6;

/** Every mark of a document at its place, in dots. */
export interface LayoutPlan {
  width: number;
  height: number;
  /** Without the blank paper at the end. */
  contentHeight: number;
  commands: LayoutCommand[];
  margin: number;
  base: number;
}

export type LayoutCommand =
  | TextCommand
  | { type: 'line'; x1: number; x2: number; y: number }
  | { type: 'image'; href: string; x: number; y: number; width: number; height: number };

export interface TextCommand {
  type: 'text';
  text: string;
  x: number;
  y: number;
  size: number;
  weight: 400 | 700;
  anchor: Anchor;
  /** The width to squeeze it into; none when it fits as it is. */
  fit?: number;
}

type Anchor = 'start' | 'middle' | 'end';
const ANCHORS: Record<Alignment, Anchor> = { left: 'start', center: 'middle', right: 'end' };

/** Pictures that the caller has loaded; they take the place of their addresses. An empty one only keeps its space. */
export interface PictureSources {
  logoHref?: string | null;
  qrHref?: string | null;
}

export function layoutCommands(model: PrintDocument, pictures: PictureSources = {}): LayoutPlan {
  const paper = new Paper(model);
  if (model.logo) {
    const box = Math.min(112, 0.45 * paper.contentWidth);
    paper.picture(pictures.logoHref ?? model.logo.url, box, model.logo.alignment);
    paper.y += 8;
  }
  for (const { text, ...look } of model.header) paper.text(text, { ...look, align: model.headerAlignment });
  // The first row of a checker ticket carries its title.
  if (model.type !== 'checker') {
    paper.text(model.title, { size: 'large', bold: true, align: 'center', gap: 7 });
    paper.rule();
  }
  for (const section of model.sections) drawSection(paper, section, pictures);
  if (model.footer) {
    paper.rule();
    paper.text(model.footer, { bold: true, align: 'center' });
  }
  paper.y += 12;

  const { width, y, commands, margin, base } = paper;
  const blank = Math.max(0, Math.round(model.footerMarginMm * DOTS_PER_MM));
  return { width, height: Math.max(1, Math.ceil(y + blank)), contentHeight: Math.ceil(y), commands, margin, base };
}

/** The paper as it fills up from the top. */
class Paper {
  readonly commands: LayoutCommand[] = [];
  readonly width: number;
  readonly margin: number;
  readonly contentWidth: number;
  readonly scale: number;
  readonly base: number;
  private readonly sizes: Record<TextSize, number>;
  /** Where the next mark goes. */
  y = 14;

  constructor({ width, fontScale, fontSize }: PrintDocument) {
    this.width = width;
    this.margin = width <= 384 ? 20 : width <= 576 ? 28 : 36;
    this.contentWidth = width - 2 * this.margin;
    this.scale = normalizeFontScale(fontScale) / 100;
    const base = BASE_SIZES[fontSize] ?? BASE_SIZES.normal;
    const { scale } = this;
    this.base = base * scale;
    this.sizes = {
      small: Math.max(13, base - 3) * scale,
      large: (base + 4) * scale,
      xlarge: (base + 8) * scale,
      display: (base + 16) * scale,
    };
  }

  fontSize(size?: TextSize): number {
    return size ? this.sizes[size] : this.base;
  }

  text(text: string, { size, bold, align = 'left', x, width, gap = 2 }: TextLook & TextPlace = {}): void {
    const fontSize = this.fontSize(size);
    const edge = { left: this.margin, center: this.width / 2, right: this.width - this.margin }[align];
    const room = width || this.contentWidth;
    for (const line of wrap(text, room, fontSize)) {
      this.write(line, x ?? edge, fontSize, bold, ANCHORS[align], room + OVERHANG);
      this.y += lineHeight(fontSize);
    }
    this.y += gap;
  }

  row({ left, right, size, bold, emphasis, fullWidth, gap = 2 }: PrintRow): void {
    if (fullWidth) {
      this.text(`${left}: ${right}`, { size, bold, gap });
      return;
    }
    const fontSize = this.fontSize(size);
    const room = this.contentWidth;
    const column = Math.min(0.56 * room, Math.max(0.26 * room, right.length * fontSize * 0.56));
    // An order's number isn't torn apart while its label leaves it room, nor "Meja A1" beside nothing.
    const free = room - ROW_GAP - textRoom(left, fontSize);
    const needed = Math.max(...right.split(/\s/).map(word => textRoom(word, fontSize)));
    const rightWidth = left ? Math.max(column, needed <= free ? needed : 0) : room;
    const lefts = wrap(left, Math.max(40, room - rightWidth - ROW_GAP), fontSize);
    const rights = wrap(right, rightWidth, fontSize);
    const extra = emphasis ? 2 * this.scale : 0;
    const drawnSize = fontSize + extra;
    for (let line = 0; line < Math.max(lefts.length, rights.length); line++) {
      const leftText = lefts[line] ?? '';
      const rightText = rights[line] ?? '';
      // A name makes way for its amount, never the other way round.
      const leftRoom = room - inkWidth(rightText, drawnSize, bold) - NAME_GAP;
      if (leftText) this.write(leftText, this.margin, drawnSize, bold, 'start', leftRoom);
      if (rightText) this.write(rightText, this.width - this.margin, drawnSize, bold, 'end', room);
      this.y += lineHeight(fontSize) + extra;
    }
    this.y += gap;
  }

  rule(): void {
    this.y += 6;
    this.commands.push({ type: 'line', x1: this.margin, x2: this.width - this.margin, y: this.y });
    this.y += 12;
  }

  picture(href: string, box: number, alignment: Alignment = 'center'): void {
    const x = { left: this.margin, center: (this.width - box) / 2, right: this.width - this.margin - box }[alignment];
    this.commands.push({ type: 'image', href, x, y: this.y, width: box, height: box });
    this.y += box;
  }

  private write(text: string, x: number, size: number, bold = false, anchor: Anchor, room: number): void {
    // Capitals and bold letters take more than `wrap` allows them.
    const command: TextCommand = { type: 'text', text, x, y: this.y, size, weight: bold ? 700 : 400, anchor };
    if (isTooWide(text, size, bold, room)) command.fit = room;
    this.commands.push(command);
  }
}

function lineHeight(fontSize: number): number {
  return Math.ceil(fontSize * 1.34);
}

function drawSection(paper: Paper, section: PrintSection, { qrHref }: PictureSources): void {
  switch (section.type) {
    case 'rule':
      paper.rule();
      break;
    case 'rows':
      for (const row of section.rows) paper.row(row);
      break;
    case 'items':
      for (const item of section.items) drawItem(paper, item, !!section.large, !!section.kitchen);
      break;
    case 'checker-items':
      drawCheckerItems(paper, section.items, section.large, section.quantityFirst);
      break;
    case 'text':
      paper.text(section.text, section);
      break;
    case 'note':
      paper.text(`${section.label}: ${section.text}`, { size: 'small', bold: section.bold });
      break;
    case 'center':
      paper.text(section.text, { size: section.size, align: 'center' });
      break;
    case 'qr':
      paper.y += 8;
      paper.picture(qrHref ?? section.url, Math.min(150, 0.48 * paper.contentWidth));
      paper.y += 4;
      paper.text(section.caption, { size: 'small', align: 'center' });
      break;
  }
}

function drawItem(paper: Paper, { name, amount, details }: PrintItem, large: boolean, kitchen: boolean): void {
  paper.row({ left: name, right: amount, bold: true, size: large ? 'large' : undefined, emphasis: kitchen });
  if (details) paper.text(details, { size: 'small', bold: kitchen, gap: 5 });
  paper.y += kitchen ? 5 : 2;
}

/** Columns as narrow as their longest text, so that quantities and amounts line up and names get the rest. */
function drawCheckerItems(paper: Paper, items: CheckerItem[], large: boolean, quantityFirst: boolean): void {
  const size = large ? 'xlarge' : 'large';
  const room = paper.contentWidth;
  const widest = (texts: string[], fontSize: number, least: number) =>
    Math.max(least, ...texts.map(text => measure(text) * fontSize * 0.6));
  const itemSize = paper.fontSize(size);
  const quantityWidth = Math.min(0.25 * room, widest(items.map(item => item.quantity), itemSize, itemSize)); // biome-ignore format: one column a line
  const amountWidth = Math.min(0.32 * room, widest(items.map(item => item.amount), paper.fontSize('small'), 0)); // biome-ignore format: one column a line
  const nameWidth = room - quantityWidth - COLUMN_GAP - (amountWidth && amountWidth + COLUMN_GAP);
  const nameX = paper.margin + (quantityFirst ? quantityWidth + COLUMN_GAP : 0);
  const quantityX = paper.margin + (quantityFirst ? 0 : nameWidth + COLUMN_GAP);

  for (const { name, quantity, amount, details } of items) {
    const top = paper.y;
    const columns = [
      () => {
        paper.text(name, { size, bold: true, x: nameX, width: nameWidth });
        if (details) paper.text(details, { size: 'small', x: nameX, width: nameWidth });
      },
      () => paper.text(quantity, { size, bold: true, x: quantityX, width: quantityWidth }),
      () => amount && paper.text(amount, { size: 'small', align: 'right', width: amountWidth }),
    ];
    const ends = columns.map(draw => {
      paper.y = top;
      draw();
      return paper.y;
    });
    paper.y = Math.max(...ends) + 8;
  }
}
