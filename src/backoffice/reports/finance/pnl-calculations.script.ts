import { markup, values } from './pnl-calculations';
import { copies } from './pnl-calculations-texts';

const pnlCalculations = Object.freeze({ markup, values, copies });
globalThis.NalvoPnlCalculations = pnlCalculations;

declare global {
  /* How the figures of profit and loss are made. */
  var NalvoPnlCalculations: typeof pnlCalculations | undefined;
}
