/*
 * Draws a card's decoration, which lies beneath its logo, label and texts. The style picks a
 * function from one table, and this combines borders, filled panels and small paths repeated at
 * corners or sides. Colour and line width live in the context: a pen stays set until the next one,
 * so the order of calls matters. Lengths are units of the layout, except where the whole canvas is
 * filled in pixels, bleed included.
 */
import type { Design, FrameStyle } from './qr-design';

/** The finished card, scaled so that a unit of its layout is 1, with its corner at 0. */
export interface Card {
  context: CanvasRenderingContext2D;
  width: number;
  height: number;
  colours: Pick<Design, 'accent' | 'secondary' | 'paper'>;
  /** How many times as thick as on the card its lines are. */
  lines?: number;
}

type Colour = keyof Card['colours'];

export function drawFrame(card: Card, style: FrameStyle): void {
  // Keeps the frame's pens and fills from leaking into what is drawn on the same context
  // afterwards.
  card.context.save();
  FRAMES[style](card);
  card.context.restore();
}

const BRACKET = 'M0 7V0H7V3H3V7';
const CLOUD = 'M-2 2C-4 -1 0 -3 2 0C4 -3 8 -1 6 2C11 1 11 5 7 5H-2';

const FRAMES: Record<FrameStyle, (card: Card) => void> = {
  signature: card => {
    border(card, 'accent', 0.45, 2.5, 6);
    const { context, width, colours } = card;
    context.fillStyle = colours.accent;
    context.beginPath();
    // In the middle, as 0.35 + 0.3 + 0.35 is 1, and over the top line of the border, which runs at
    // 2.5.
    context.roundRect(0.35 * width, 2.4, 0.3 * width, 1.5, 0.6);
    context.fill();
  },
  gallery: card => panel(card, 5),
  arch: card => border(card, 'accent', 0.45, 4, Math.min(0.45 * card.width, 18)),
  craft: card => {
    border(card, 'accent', 0.45, 3);
    border(card, 'accent', 0.15, 4.5);
    atCorners(card, 7, 7, 'M-.75 0a.75 .75 0 1 0 1.5 0a.75 .75 0 1 0 -1.5 0');
  },
  minimal: () => {},
  lattice: card => ornate(card, 0.4, 6, BRACKET),
  imperial: card => {
    // Must come first, as it paints the whole canvas. The line at 2 then lies on the coloured
    // ground, the one at 5.5 on the paper, which begins at 4.
    panel(card, 0);
    border(card, 'secondary', 0.5, 2);
    border(card, 'secondary', 0.5, 5.5);
    atCorners(card, 6, 6, BRACKET);
  },
  ruyi: card => ornate(card, 0.4, 8, CLOUD),
  moon: card => {
    const short = Math.min(card.width, card.height);
    border(card, 'accent', 0.45, 3, 0.23 * short);
    border(card, 'secondary', 0.2, 5, 0.21 * short);
  },
  bamboo: card => {
    border(card, 'accent', 0.45, 2.5, 1);
    // Each piece of stem reaches from 5 above its node to 8 below, so steps of 14 leave a gap of
    // 1. The limit keeps the last piece on the card: at a height of 150 the nodes run from 12 to
    // 138, and the last stem ends at 146.
    for (let node = 12; node < card.height - 8; node += 14) {
      pen(card, 'accent', 0.7);
      atSides(card, node, 'M0 -5V8M-1.2 2H1.2');
      pen(card, 'secondary', 0.7);
      atSides(card, node, 'M0 0Q2 -4 3 -5M0 3Q-2 1 -2.5 -1');
    }
  },
  seal: card => ornate(card, 1.2, 6, BRACKET),
};

function ornate(card: Card, lineWidth: number, across: number, corner: string): void {
  border(card, 'accent', lineWidth, 3);
  border(card, 'secondary', 0.2, 5);
  // The border before it has left the secondary colour and a thinner line in the context.
  pen(card, 'accent', 0.5);
  atCorners(card, across, 6, corner);
}

function pen({ context, colours, lines = 1 }: Card, colour: Colour, width: number): void {
  context.strokeStyle = colours[colour];
  context.lineWidth = width * lines;
}

function border(card: Card, colour: Colour, lineWidth: number, inset: number, radius = 0): void {
  pen(card, colour, lineWidth);
  card.context.beginPath();
  addPanel(card, inset, radius);
  card.context.stroke();
}

/** Paper within a ground of the frame's colour, which reaches over the edge of the card. */
function panel(card: Card, radius: number): void {
  const { context, colours } = card;
  fillCanvas(context, colours.accent);
  context.fillStyle = colours.paper;
  context.beginPath();
  addPanel(card, 4, radius);
  context.fill();
}

function addPanel({ context, width, height }: Card, inset: number, radius: number): void {
  const [across, down] = [width - 2 * inset, height - 2 * inset];
  // Half the shorter side is the most a corner can take: a panel 12 wide gets a radius of at most
  // 6.
  context.roundRect(inset, inset, across, down, Math.min(radius, across / 2, down / 2));
}

/** In whole pixels: what is cut off at the edge must not shine through. */
export function fillCanvas(context: CanvasRenderingContext2D, colour: string): void {
  context.save();
  context.resetTransform();
  context.fillStyle = colour;
  context.fillRect(0, 0, context.canvas.width, context.canvas.height);
  context.restore();
}

/** The same drawing at each corner, turned into the card. */
function atCorners(card: Card, across: number, down: number, path: string): void {
  for (const side of [1, -1]) for (const end of [1, -1]) strokeAt(card, across, down, side, end, path);
}

function atSides(card: Card, down: number, path: string): void {
  for (const side of [1, -1]) strokeAt(card, 4.5, down, side, 1, path);
}

function strokeAt(
  { context, width, height }: Card,
  across: number,
  down: number,
  side: number,
  end: number,
  path: string,
): void {
  context.save();
  // Moves first, then mirrors, so the path flips about its own corner point: 6 from the right of a
  // card 100 wide it starts at 94 and grows to the left. The other way round it would land off the
  // card.
  context.translate(side > 0 ? across : width - across, end > 0 ? down : height - down);
  context.scale(side, end);
  context.stroke(new Path2D(path));
  context.restore();
}
