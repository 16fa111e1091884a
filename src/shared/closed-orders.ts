/** In these states, an order takes neither items nor money. */
export const CLOSED: readonly string[] = ['paid', 'completed', 'cancelled'];
