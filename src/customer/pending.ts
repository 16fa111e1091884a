import { notBuilt } from '../shared/not-built';

/** What the menu page already calls and nobody has built, each with the least that its callers rely on. */
export const openReservation = notBuilt('Tables cannot be reserved from here yet.');
