import { AT_ONCE, drawInTwo } from './growing-list';

/** Pixels; no row is lower. */
export const LOWEST_ROW = 50;
/** A row's height until one has been measured, and how many rows are ready above and below those in view. */
const [ROW_HEIGHT, SPARE_ROWS] = [52, 5];
/** Milliseconds; while somebody types, only what is in view is drawn. */
const LULL = 250;
/** Narrower windows show cards, which are as high as what they say. */
const CARDS_BELOW = 841;

interface LongTable {
  /** Scrolls the table. */
  host: HTMLElement;
  /** The part of the window's height that the host takes at most. */
  share: number;
  columns: number;
  body: () => Element;
  count: () => number;
  rows: (from: number, to: number) => Node;
  /** Draws the rows for a window that shows cards. */
  drawCards: () => void;
}

/** Keeps only the rows in view in the page, between two spaces. All are of one height. */
export class RowsInView {
  // What the page would have to lay itself out for is only asked in a lull, or while somebody scrolls.
  private first = 0;
  private top = 0;
  private height = ROW_HEIGHT;
  /** How many rows the host shows at once, as soon as that was measured. */
  private inView = Number.POSITIVE_INFINITY;
  private lull: ReturnType<typeof setTimeout> | undefined;
  private stop = () => {};

  constructor(private readonly table: LongTable) {
    table.host.addEventListener('scroll', () => this.followScroll(), { passive: true });
    if ('ResizeObserver' in globalThis) new ResizeObserver(() => this.giveWayToCards()).observe(table.host);
  }

  /** Whether the window shows rows, and not cards, and there are any. */
  fits(): boolean {
    return innerWidth >= CARDS_BELOW && this.table.count() > 0;
  }

  /** Draws other rows, from the first one on. */
  begin(): void {
    if (this.top) this.table.host.scrollTop = 0;
    this.top = 0;
    this.drawBeginning();
    this.lull = setTimeout(() => this.drawRest(), LULL);
  }

  /** Calls off what was to follow in the lull. */
  endLull(): void {
    this.stop();
    clearTimeout(this.lull);
    this.lull = undefined;
  }

  private drawBeginning(): void {
    const { body, count, rows } = this.table;
    const all = count();
    const sight = Math.min(this.inView, this.mostRows(), all);
    const begun = Math.min(AT_ONCE, sight);
    this.first = 0;
    // With the space below them, all rows from before stay for that moment.
    const staying = all > begun ? Number.POSITIVE_INFINITY : 0;
    this.stop = drawInTwo(body(), [this.space(0), rows(0, begun)], staying, () => {
      body().append(rows(begun, sight), this.space(count() - sight));
    });
  }

  /** Leaves the rows alone that are there: somebody may be pressing one. */
  private drawRest(): void {
    this.endLull();
    const { host, body, count, rows } = this.table;
    if (host.scrollHeight > host.clientHeight) this.inView = Math.ceil(host.clientHeight / LOWEST_ROW);
    const drawn = body().querySelectorAll('[data-row]').length;
    const end = Math.min(this.mostRows(), count());
    if (end > drawn) body().lastElementChild!.replaceWith(rows(drawn, end), this.space(count() - end));
  }

  private followScroll(): void {
    const { host, body } = this.table;
    this.height = body().querySelector('[data-row]')?.getBoundingClientRect().height || ROW_HEIGHT;
    this.top = host.scrollTop;
    const moved = this.firstReady() - this.first;
    const isDue = (this.lull && this.top) || moved > 2 || (moved < 0 && this.first > 0);
    if (this.fits() && isDue) this.drawAround();
  }

  /** The window was made narrow: no space is as high as the cards that it would stand for. */
  private giveWayToCards(): void {
    const { host, body, drawCards } = this.table;
    if (this.fits() || !body().querySelector('[data-row]') || body().firstElementChild!.matches('[data-row]')) return;
    this.endLull();
    host.scrollTop = 0;
    drawCards();
  }

  private drawAround(): void {
    this.endLull();
    const { body, count, rows } = this.table;
    this.first = Math.max(0, this.firstReady());
    const end = Math.min(this.firstReady() + SPARE_ROWS + this.mostRows(), count());
    body().replaceChildren(this.space(this.first), rows(this.first, end), this.space(count() - end));
  }

  /** Below 0 near the top. */
  private firstReady(): number {
    return Math.floor(this.top / this.height) - SPARE_ROWS;
  }

  private mostRows(): number {
    return Math.ceil((innerHeight * this.table.share) / this.height) + SPARE_ROWS;
  }

  /** Stands for rows that are out of view. */
  private space(rows: number): Element {
    const row = document.createElement('tr');
    const cell = document.createElement('td');
    cell.colSpan = this.table.columns;
    cell.style.cssText = `height: ${rows * this.height}px; padding: 0; border: 0`;
    row.hidden = !rows;
    row.append(cell);
    return row;
  }
}
