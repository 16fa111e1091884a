import type { Alignment, FontSize } from './receipt-data';

/** Printable dots of each paper width in millimetres. */
export const PAPER_WIDTH_DOTS: Readonly<Record<string, number>> = {
  '57': 384,
  '58': 384,
  '76': 576,
  '80': 576,
  '110': 832,
  '112': 832,
};

/** A document as it will be printed, before anything has its place on the paper. */
export interface PrintDocument {
  version: 1;
  type: string;
  /** Millimetres, as text. */
  paperWidth: string;
  /** Dots. */
  width: number;
  fontSize: FontSize;
  /** Percent. */
  fontScale: number;
  /** Blank paper after the content. */
  footerMarginMm: number;
  language: string;
  logo: { url: string; alt: string; alignment: Alignment } | null;
  headerAlignment: Alignment;
  header: HeaderLine[];
  title: string;
  sections: PrintSection[];
  outlet: OutletBlock;
  createdAt: number;
  footer?: string;
}

/** Text sizes beside the normal one. */
export type TextSize = 'small' | 'large' | 'xlarge' | 'display';

export interface TextLook {
  size?: TextSize;
  bold?: boolean;
}

export interface HeaderLine extends TextLook {
  text: string;
}

export interface OutletBlock {
  name: string;
  address: string;
  region: string;
  phone: string;
  description: string;
  /** Address of a picture. */
  socialQr: string;
}

export type PrintSection =
  | { type: 'rule' }
  | { type: 'rows'; rows: PrintRow[] }
  | { type: 'items'; items: PrintItem[]; large?: boolean; kitchen?: boolean }
  | { type: 'checker-items'; items: CheckerItem[]; quantityFirst: boolean; large: boolean }
  | ({ type: 'text'; text: string } & TextLook & TextPlace)
  | { type: 'note'; label: string; text: string; bold?: boolean }
  | { type: 'center'; text: string; size?: TextSize }
  | { type: 'qr'; url: string; caption: string };

/** Where a text stands, in dots, when it is not just below the last one. */
export interface TextPlace {
  align?: Alignment;
  x?: number;
  width?: number;
  /** Blank dots below. */
  gap?: number;
}

/** Two texts at the two ends of a line. */
export interface PrintRow extends TextLook {
  left: string;
  right: string;
  /** A little larger. */
  emphasis?: boolean;
  /** One text instead: "left: right". */
  fullWidth?: boolean;
  gap?: number;
}

export interface PrintItem {
  /** The second line, if any, is its name in another language. */
  name: string;
  /** Empty when amounts don't show. */
  amount: string;
  details: string;
}

export interface CheckerItem extends PrintItem {
  quantity: string;
}
