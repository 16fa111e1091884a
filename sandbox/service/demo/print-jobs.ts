/*
 * Makes one kitchen print job for each order that has no closed_time yet. An order's place among
 * the open ones of its outlet decides whether its job was sent, failed or is still pending.
 */
import type { PrintJobRow, PrintOutput } from '../print-jobs';
import type { MoreRows, OutletStory } from './more-rows';

const NO_PAPER = 'The printer is out of paper.';

/** What the service printed for the guests that are being served. One ticket is stuck, another waits for its payment. */
export const printJobs: MoreRows = ({ outlets }) => ({ 'print-jobs': outlets.flatMap(jobsOf) });

function jobsOf({ outlet, orders, registerProfile: { printers } }: OutletStory): PrintJobRow[] {
  const served = orders.filter(({ closed_time }) => !closed_time);
  return served.map((order, index) => {
    // Places count from 0, so this is the third open order; an outlet with fewer has no stuck job.
    const isStuck = index === 2;
    const awaiting_payment = index === 4;
    // In the stuck job the first printer still succeeds, as its place is 0, and those after it
    // fail.
    const outputs = printers.kitchen.map(
      ({ id, name }, place): PrintOutput => ({
        printer_name: name,
        segment_key: 'combined',
        route_id: id,
        ...(isStuck && place ? { status: 'failed', error: NO_PAPER } : { status: 'sent' }),
      }),
    );
    // A job awaiting payment has no outputs and names the first kitchen printer as its route, so
    // that list can't be empty then.
    return {
      id: order.id,
      store_id: outlet.id,
      order_id: order.id,
      order_number: order.order_number,
      type: 'kitchen',
      status: awaiting_payment ? 'pending' : isStuck ? 'failed' : 'sent',
      awaiting_payment,
      error: isStuck ? NO_PAPER : null,
      route_id: awaiting_payment ? printers.kitchen[0]!.id : null,
      create_time: order.create_time,
      can_retry: isStuck,
      outputs: awaiting_payment ? [] : outputs,
    };
  });
}
