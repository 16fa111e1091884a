import { state } from '../../shell/state';

/** What printers are for. */
export type PrinterDestination = 'lobby' | 'kitchen' | 'label';

/** The one that the printers' settings show; a new printer gets its first plan there. */
export function shownDestination(): PrinterDestination {
  const shown = state.cashierPrinterDestination;
  return shown === 'kitchen' || shown === 'label' ? shown : 'lobby';
}

/** Draws what shows the printers. */
export type Rerender = (force: boolean) => unknown;
