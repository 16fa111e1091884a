/*
 * Draws the schema as cards in a grid, with a canvas for the lines between related tables.
 * `renderErd` filters the tables, writes new cards and a new canvas, and leaves the lines to the
 * next animation frame. `drawRelations` then sizes the canvas, looks up the two cards of each
 * relation and hands their curve to `drawLine`. Callers that only changed the layout use
 * `drawRelationsSoon`, which keeps the cards.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { ViewerSchema, ViewerTable } from '../../shared/requests/service/consoles/database-viewer';
import { pageText as t } from '../../shared/screen/company-request';
import { emptyMarkup } from './data-grid';

const MOST_COLUMNS = 12;
const LINE = 'rgba(11,101,156,.30)';
const DOT = 'rgba(11,101,156,.55)';
/** Lines meet a card in its head. */
const HEAD = 29;

const element = <Found extends HTMLElement>(id: string) => document.getElementById(id) as Found | null;

/** Each table as a card, and what refers to what as lines below them. */
export function renderErd(schema: ViewerSchema, selected: string | null): void {
  const wanted = element<HTMLInputElement>('erd-search')!.value.trim().toLowerCase();
  const holds = (text: string) => text.toLowerCase().includes(wanted);
  // One matching column is enough to keep a table, so a search for `store_id` finds the tables
  // that refer to a store by that name.
  const shown = schema.tables.filter(({ name, columns }) => holds(name) || columns.some(column => holds(column.name)));
  const cards = shown.map(table => cardMarkup(table, table.name === selected));
  draw(
    element('erd-viewport')!,
    shown.length
      ? html`<canvas id="erd-canvas"></canvas><div id="erd-grid">${raw(cards)}</div>`
      : emptyMarkup('No tables found', 'Try another table or column name.'),
  );
  drawRelationsSoon(schema);
}

function cardMarkup({ name, row_count, columns, foreign_keys }: ViewerTable, isSelected: boolean): Markup {
  const references = new Set(foreign_keys.map(({ from }) => from));
  const locale = globalThis.VezERIR18a?.locale ?? 'en-ID';
  const lines = columns.slice(0, MOST_COLUMNS).map(column => {
    // The primary key is tested first, so a column that is also a foreign key gets only the
    // primary mark.
    const [mark, kind] = column.pk ? ['◆', 'pk'] : references.has(column.name) ? ['↗', 'fk'] : ['·', ''];
    return html`<li><i class="${kind}">${mark}</i><span title="${column.name}">${column.name}</span><small>${column.type || 'ANY'}</small></li>`;
  });
  // With 15 columns, 12 are listed and `+ 3` follows; with 12 or fewer the line is left out.
  const more = columns.length - MOST_COLUMNS;
  return html`<button type="button" class="entity-card${isSelected && ' selected'}" data-entity-table="${name}">
    <span class="entity-head"><strong data-no-translate>${name}</strong><small>${(row_count || 0).toLocaleString(locale)} ${t('rows')}</small></span>
    <ul data-no-translate>${raw(lines)}</ul>${raw(more > 0 && html`<small class="more">+ ${more} ${t('more columns')}</small>`)}</button>`;
}

let frame = 0;

export function drawRelationsSoon(schema: ViewerSchema | null): void {
  // Replaces a drawing that is still pending, so several calls before the next frame, as while
  // resizing, draw once and with the latest schema.
  cancelAnimationFrame(frame);
  frame = requestAnimationFrame(() => schema && drawRelations(schema));
}

function drawRelations({ relations }: ViewerSchema): void {
  const canvas = element<HTMLCanvasElement>('erd-canvas');
  const grid = element('erd-grid');
  const viewport = element('erd-viewport')!;
  const pen = canvas?.getContext('2d');
  // When the search finds no table, the placeholder stands here without canvas or grid.
  if (!canvas || !grid || !pen) return;
  const width = Math.max(grid.scrollWidth, viewport.clientWidth);
  const height = Math.max(grid.scrollHeight, viewport.clientHeight);
  const ratio = devicePixelRatio || 1;
  // Setting the size also empties the canvas and resets its scale, so nothing of the last drawing
  // remains. At a ratio of 2, a width of 800 gets 1600 pixels but is still shown at 800px, and the
  // scale below lets all coordinates stay in page units.
  canvas.width = Math.floor(width * ratio);
  canvas.height = Math.floor(height * ratio);
  canvas.style.width = `${width}px`;
  canvas.style.height = `${height}px`;
  pen.scale(ratio, ratio);
  pen.lineWidth = 1.15;
  const cards = new Map(
    [...grid.querySelectorAll<HTMLElement>('[data-entity-table]')].map(card => [card.dataset['entityTable']!, card]),
  );
  for (const { from_table, to_table } of relations) {
    const from = cards.get(from_table);
    const to = cards.get(to_table);
    // A relation is skipped when the search has filtered out one of its tables.
    if (from && to) drawLine(pen, relationCurve(from, to));
  }
}

type Box = Pick<HTMLElement, 'offsetLeft' | 'offsetTop' | 'offsetWidth'>;

export interface Curve {
  start: [x: number, y: number];
  bends: [number, number];
  end: [x: number, y: number];
}

/** Out of the side that faces the target, unless both stand in one column. */
function relationCurve(from: Box, to: Box): Curve {
  // Cards 200 wide at 0 and 300 give a line from 200 to 300. The distance of 100 makes a bend of
  // 42, so the bends lie at 242 and 258. Within one column the line leaves on the left and arrives
  // on the right.
  const isRightward = from.offsetLeft < to.offsetLeft;
  const startX = from.offsetLeft + (isRightward ? from.offsetWidth : 0);
  const endX = to.offsetLeft + (isRightward ? 0 : to.offsetWidth);
  const bend = Math.max(30, 0.42 * Math.abs(endX - startX)) * (isRightward ? 1 : -1);
  return {
    start: [startX, from.offsetTop + HEAD],
    bends: [startX + bend, endX - bend],
    end: [endX, to.offsetTop + HEAD],
  };
}

function drawLine(pen: CanvasRenderingContext2D, { start, bends, end }: Curve): void {
  pen.strokeStyle = LINE;
  pen.beginPath();
  pen.moveTo(...start);
  // Each bend has the height of its own end, so the line leaves and arrives level.
  pen.bezierCurveTo(bends[0], start[1], bends[1], end[1], ...end);
  pen.stroke();
  pen.fillStyle = DOT;
  pen.beginPath();
  pen.arc(...start, 2.4, 0, 2 * Math.PI);
  pen.fill();
}
