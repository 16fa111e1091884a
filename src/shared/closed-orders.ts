/** Whether it completed by itself or not, an order in these states is paid and over. */
export const PAID: readonly string[] = ['paid', 'completed'];

/** In these states, an order takes neither items nor money. */
export const CLOSED: readonly string[] = [...PAID, 'cancelled'];
