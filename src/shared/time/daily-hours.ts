const MINUTES = 24 * 60;

/**
 * The last minute of hours that repeat each day, as people typed them: "00:00" to "00:00" is the whole day, not its first
 * minute.
 */
export function lastMinute(start: string, end: string): string {
  if (!start || start !== end) return end;
  const minute = (Number(start.slice(0, 2)) * 60 + Number(start.slice(3, 5)) + MINUTES - 1) % MINUTES;
  return [Math.floor(minute / 60), minute % 60].map(part => String(part).padStart(2, '0')).join(':');
}

interface DatedHours {
  start_time?: string | null;
  end_time?: string | null;
  valid_from?: number | string | null;
  valid_to?: number | string | null;
}

/** For how long the hours of an evening go on past midnight. In milliseconds. */
export function pastMidnight({ start_time, end_time }: DatedHours): number {
  if (!start_time || !end_time || start_time <= end_time) return 0;
  return (Number(end_time.slice(0, 2)) * 60 + Number(end_time.slice(3, 5)) + 1) * 60_000;
}

/** A moment of the last day of an offer: that evening's hours may end on the next one. */
export function lastEvening(offer: DatedHours): number | null {
  return offer.valid_to ? Number(offer.valid_to) - pastMidnight(offer) : null;
}

/** An offer with its days from midnight to midnight, whatever its hours: one person may change these, and another the days. */
export function withMidnights<Offer extends DatedHours>(offer: Offer): Offer {
  return moved(offer, -pastMidnight(offer));
}

/** The same offer as it is stored. */
export function withEvenings<Offer extends DatedHours>(offer: Offer): Offer {
  return moved(offer, pastMidnight(offer));
}

function moved<Offer extends DatedHours>(offer: Offer, by: number): Offer {
  const { valid_from, valid_to } = offer;
  return {
    ...offer,
    ...(valid_from && { valid_from: Number(valid_from) + by }),
    ...(valid_to && { valid_to: Number(valid_to) + by }),
  };
}
