/*
 * Works out where logo, wording and QR code stand on a printed card, in units that grow with its
 * size; nothing is drawn here. layOut() chooses unit and orientation, then one of two arrangements
 * fills a Column, whose top moves down with each line. In portrait the heading comes first and the
 * code gets the room that is left; in landscape the code is sized first and the wording gets the
 * rest. Last, the printed size of the code is checked.
 */
import { luminance, readColour } from '../../shared/colour-light';
import type { Design } from './qr-design';
import { interpolate, type QrTarget } from './qr-target';

interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

export interface CardText extends Box {
  text: string;
  size: number;
  bold: boolean;
  colour: string;
}

interface Heading {
  logo?: Box;
  label?: Box & { colour: string };
}

/** Where everything stands on the finished card, in units from its corner. */
export interface CardLayout extends Heading {
  /** In millimetres: 1 for a counter stand of 100 × 150 mm, and in proportion for other sizes. */
  unit: number;
  texts: CardText[];
  /** With its white margin. */
  qr: { left: number; top: number; side: number };
}

const EDGE = 8;

export function layOut(target: QrTarget, design: Design, hasLogo: boolean): CardLayout {
  const { width_mm, height_mm } = design;
  const isLandscape = width_mm > 1.15 * height_mm;
  // The smaller ratio wins, so the reference card fits within the real one. A square of 100 × 100
  // mm counts as portrait: the unit is 100 / 150 = 0.667 and the card measures 150 × 150 units.
  const unit = isLandscape ? Math.min(width_mm / 150, height_mm / 100) : Math.min(width_mm / 100, height_mm / 150);
  const card = { width: width_mm / unit, height: height_mm / unit };
  if (design.qr_only) {
    // EDGE is shared by both sides here: on 100 × 150 units the code is 92 wide, with 4 left and
    // right and 29 above and below.
    const side = Math.min(card.width, card.height) - EDGE;
    return { unit, texts: [], qr: { left: (card.width - side) / 2, top: (card.height - side) / 2, side } };
  }
  const layout = (isLandscape ? besideQr : aroundQr)({ target, design, hasLogo, card });
  // Compared in millimetres: a card 100 wide needs a code of 28, one 50 wide needs 20. A side that
  // came out negative is caught here too.
  if (layout.qr.side * unit < Math.min(28, 0.4 * width_mm))
    throw new Error('The QR has too little room. Increase the print size, hide a heading, or choose QR only.');
  return { unit, ...layout };
}

interface Order {
  target: QrTarget;
  design: Design;
  hasLogo: boolean;
  card: { width: number; height: number };
}

/** All wording at the left, the code at the right. */
function besideQr(order: Order): Omit<CardLayout, 'unit'> {
  const { design, card } = order;
  const code = codeLine(order);
  const below = code ? 7 : 0;
  // On 150 × 100 units with a code line this is min(66.78, 84) - 7 = 59.78. The wording then gets
  // 150 - 24 - 59.78 = 66.22, and one EDGE stays free between the two.
  const side = Math.min(0.53 * (card.width - 3 * EDGE), card.height - 2 * EDGE) - below;
  const qr = { left: card.width - EDGE - side, top: (card.height - side - below) / 2, side };
  const column = new Column(order, card.width - 3 * EDGE - side);
  const heading = addHeading(column, order);
  if (design.subtitle) column.add(design.subtitle, 9, 2.8);
  // Puts the footer at the bottom, unless the wording already reaches further down; then it
  // follows the wording.
  column.top = Math.max(column.top, card.height - 14);
  if (design.footer) column.add(design.footer, 5, 2.6);
  // The same column moves under the code, so that this line lands in the same list of texts.
  Object.assign(column, { left: qr.left, top: qr.top + side + 1, width: side });
  if (code) column.add(code, 5, 2.5);
  return { ...heading, texts: column.texts, qr };
}

/** The code takes what the lines above and below it leave. */
function aroundQr(order: Order): Omit<CardLayout, 'unit'> {
  const { design, card } = order;
  const code = codeLine(order);
  const column = new Column(order, card.width - 2 * EDGE);
  const heading = addHeading(column, order);
  // Each number is the height given to add() below plus its gap of 1: 5 + 1, 8 + 1 and 5 + 1.
  // Change them together, or the lines no longer fit the room kept for them.
  const below = (design.footer ? 6 : 0) + (design.subtitle ? 9 : 0) + (code ? 6 : 0);
  const bottom = card.height - EDGE - below;
  const side = Math.min(column.width, bottom - column.top);
  const qr = { left: (card.width - side) / 2, top: column.top, side };
  column.top = bottom + 2;
  if (design.subtitle) column.add(design.subtitle, 8, 2.8);
  if (code) column.add(code, 5, 2.5);
  if (design.footer) column.add(design.footer, 5, 2.6);
  return { ...heading, texts: column.texts, qr };
}

function codeLine({ target, design }: Order): string {
  // Returned with its placeholder, which Column.add() fills in. Callers also use the empty text to
  // decide whether to keep room for the line.
  return design.show_code && target.table ? 'No. {code}' : '';
}

function addHeading(column: Column, { target, design, hasLogo }: Order): Heading {
  const heading: Heading = {};
  if (design.show_logo && hasLogo) {
    const width = Math.min(42, 0.85 * column.width);
    heading.logo = { left: column.left + (column.width - width) / 2, top: column.top, width, height: 13 };
    column.top += 16;
  }
  const { company, outlet } = target;
  if (design.show_company) column.add(company.name, 9, 4.2, true);
  if (design.show_outlet && outlet.name !== company.name) column.add(outlet.name, 6, 2.8);
  if (design.title) column.add(design.title, 13, 5.7, true);
  // Filled in here, not by add(), because a label that turns out blank should get neither a box
  // nor room.
  const label = interpolate(design.label_template, target).trim();
  if (label) {
    const isPlain = design.style === 'minimal';
    const { left, top, width } = column;
    // In the minimal style the box takes the colour of the paper and so can't be seen; the text
    // then uses the ink of the column.
    heading.label = { left, top, width, height: 10, colour: isPlain ? design.paper : design.accent };
    const colour = isPlain ? column.ink : readable('#ffffff', design.accent);
    column.texts.push({
      text: label,
      left: left + 2,
      top,
      width: width - 4,
      height: 10,
      size: 4.7,
      bold: true,
      colour,
    });
    column.top += 13;
  }
  return heading;
}

/** Lines below each other, each with its room even when it turns out to say nothing. */
class Column {
  readonly texts: CardText[] = [];
  readonly ink: string;
  left = EDGE;
  top = EDGE;

  constructor(
    private readonly order: Order,
    public width: number,
  ) {
    this.ink = readable(order.design.ink, order.design.paper);
  }

  add(template: string, height: number, size: number, bold = false): void {
    const { left, top, width, ink: colour } = this;
    const text = interpolate(template, this.order.target);
    this.texts.push({ text, left, top, width, height, size, bold, colour });
    this.top += height + 1;
  }
}

/** The colour itself, or ink or white where it would be hard to read. */
export function readable(colour: string, background: string): string {
  // Contrast as WCAG reckons it: the lighter luminance over the darker, each raised by 0.05. At
  // 4.5 or more the wanted colour stays. White on white gives 1.05 / 1.05 = 1 and is replaced by
  // the dark ink.
  const [text, ground] = [colour, background].map(value => luminance(readColour(value)!)) as [number, number];
  const contrast = (Math.max(text, ground) + 0.05) / (Math.min(text, ground) + 0.05);
  if (contrast >= 4.5) return colour;
  // Around a luminance of 0.179 black and white contrast equally with a ground; lighter grounds
  // get the dark colour.
  return ground > 0.179 ? '#142c3f' : '#ffffff';
}
