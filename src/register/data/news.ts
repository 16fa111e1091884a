import type { PosData } from '../../shared/records';

/** What is new in the register, for whoever shows it. */
interface RegisterNews {
  /** The service has priced the ticket in hand. */
  ticketPriced(): void;
  /** The floor's data has got more than it was drawn with. */
  floorCompleted(): void;
  /** The floor on the screen was drawn from this data. */
  floorDrawn(data: PosData): void;
}

/** Those who tell it import nobody who draws. */
export let news: RegisterNews;

export function connectNews(listeners: RegisterNews): void {
  news = listeners;
}
