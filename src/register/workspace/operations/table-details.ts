import { sum } from '../../../shared/money/money';
import { html, type Markup, nodesOf, raw } from '../../../shared/page/html';
import { countOf } from '../../../shared/quantity';
import type { Epoch, Order, OrderLine } from '../../../shared/records';
import { DAY_MS } from '../../../shared/time/date-range-limit';
import { main } from './operations-context';
import type { PaintedView } from './view-additions';

/** What the floor's bills say about their tables, beyond what each record of a bill has. */
interface TableBill extends Order {
  item_count?: number;
  running_timer_count?: number;
}

/** Shows who sits at each occupied table, and since when, in place of how many could. */
export function showTableDetails({ data }: Pick<PaintedView, 'data'>): void {
  const bills = new Map((data?.orders ?? []).map(order => [Number(order.id), order]));
  for (const tile of document.querySelectorAll<HTMLElement>('.floor-table.occupied[data-pos-table-order]')) {
    const bill = bills.get(Number(tile.dataset['posTableOrder']));
    if (!bill) continue;
    for (const small of tile.querySelectorAll(':scope > small')) small.remove();
    tile.append(nodesOf(details(bill)));
    tile.classList.toggle('timed', !!tile.querySelector('.table-timers'));
  }
}

function details(bill: TableBill): Markup {
  const { tr, number } = main;
  const { guest_count, item_count, running_timer_count, create_time, lines } = bill;
  const [guests, items] = [Number(guest_count) || 0, Number(item_count ?? sum((lines ?? []).map(countOf)))];
  // Only the floor's own pages count them: bills that come with a change or a start don't.
  const running = running_timer_count ?? lines?.filter(isRunning).length;
  const timers = Number(running) > 0 && html`<span class="table-timers">◷ ${number(running)} ${tr('running')}</span>`;
  return html`<small class="table-details">
    <span>${number(guests)} ${tr(guests === 1 ? 'guest' : 'guests')} · ${tr(`${number(items)} ${items === 1 ? 'item' : 'items'}`)}</span>
    <span>${tr('Opened')} ${raw(openingTime(create_time))}</span>
    ${raw(timers)}
  </small>`;
}

function isRunning({ timed_session: session }: OrderLine): boolean {
  return !!session && !session.ended_time;
}

/** A table is narrow: it shows the hours, or the day where they could be another day's. */
function openingTime(time: Epoch): Markup {
  const [date, hours] = main.dateTime(time).split(' ');
  const isRecent = Date.now() - time < DAY_MS;
  const [day, year] = [date!.slice(0, 5), date!.slice(5)];
  return html`<i${isRecent && ' hidden'}>${day}</i><i hidden>${year} </i><i${!isRecent && ' hidden'}>${hours}</i>`;
}
