import { encodeQR } from 'qr';
import { toBase64 } from '../../shared/base64';
import { html, type Markup, raw } from '../../shared/page/html';
import { escapeXml } from '../../shared/printing/escape-xml';
import { drawnRaster } from '../../shared/printing/one-bit-raster';
import { isTooWide } from '../../shared/printing/text-width';
import type { Store, Table } from '../../shared/records';

type Outlet = Pick<Store, 'name' | 'public_id'>;
type QrTable = Pick<Table, 'name'> & { code?: string | null };

interface TicketInput {
  /** Where customers reach the service. */
  base: string;
  store: Outlet;
  table: QrTable;
  /** Millimetres. */
  paperWidth?: number | string;
  title?: string;
}

export interface TableQrTicket {
  svg: Markup;
  width: number;
  height: number;
  url: string;
  paperWidth: 58 | 80;
}

/** Blank modules that scanners need around a code. */
const QUIET_ZONE = 4;
const CODE_TOP = 108;
const BELOW_CODE = 64;
const SIDE_MARGIN = 16;
const NAME_SIZE = 20;

/** The customer menu's address with the table already chosen. */
export function url(base: string, store: Outlet, table: QrTable): string {
  const service = new URL(base);
  const isPublic = /^https?:$/.test(service.protocol) && !service.username && !service.password;
  if (!isPublic || !store.public_id || !table.code?.trim())
    throw new Error('Refresh outlet data before printing this table QR.');
  const address = new URL(`${service.href.replace(/\/$/, '')}/menu/${encodeURIComponent(store.public_id)}`);
  address.searchParams.set('table', table.code);
  return address.href;
}

/** A slip to leave on the table: the outlet, the table, and the code that opens its menu. */
export function render({ base, store, table, paperWidth = 58, title = 'Scan to order' }: TicketInput): TableQrTicket {
  const address = url(base, store, table);
  const isWide = Number(paperWidth) >= 80;
  const width = isWide ? 576 : 384;
  const room = width - 2 * SIDE_MARGIN;

  const modules = encodeQR(address, 'raw', { ecc: 'high', border: QUIET_ZONE });
  const count = modules.length;
  const side = Math.max(1, Math.floor(room / count));
  const left = Math.floor((width - count * side) / 2);
  const height = CODE_TOP + count * side + BELOW_CODE;
  const squares = modules.flatMap((row, y) =>
    row.flatMap((dark, x) => (dark ? [`M${left + x * side} ${CODE_TOP + y * side}h${side}v${side}h-${side}z`] : [])),
  );

  const line = (text: string, y: number, size: number, { bold = false, length = 0 } = {}) => {
    const fit = length || (isTooWide(text, size, bold, room) ? room : 0);
    return html`<text x="${width / 2}" y="${y}" font-size="${size}"${raw(bold && html` font-weight="700"`)}${raw(!!fit && html` textLength="${fit}" lengthAdjust="spacingAndGlyphs"`)}>${raw(escapeXml(text))}</text>`;
  };
  const parts = [
    line(store.name, 28, NAME_SIZE, { length: Math.min(room, nameLength(store.name)) }),
    line(table.name, 66, 30, { bold: true }),
    line(title, 94, 17),
    html`<path d="${squares.join('')}"/>`,
    line('Kuvo POS', height - 22, 15),
  ];
  const svg = html`<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}" font-family="Arial,sans-serif" text-anchor="middle"><rect width="${width}" height="${height}" fill="#fff"/>${raw(parts)}</svg>`;
  return { svg, width, height, url: address, paperWidth: isWide ? 80 : 58 };
}

/** 12 dots a character; Chinese, Japanese and Korean ones are as wide as they are high. */
function nameLength(name: string): number {
  return [...name].reduce((length, character) => length + (character > '\u2000' ? NAME_SIZE : 12), 0);
}

/** The ticket as a printer takes it, ready for the app. */
export async function raster(
  ticket: Pick<TableQrTicket, 'svg' | 'width' | 'height'>,
): Promise<{ width: number; height: number; rasterBase64: string }> {
  const isBlack = (red: number, green: number, blue: number) => red + green + blue < 555;
  const { width, height } = ticket;
  return { width, height, rasterBase64: toBase64(await drawnRaster(ticket, isBlack, 'QR preview could not load.')) };
}
