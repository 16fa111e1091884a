/*
 * Checks which printers the report dialog offers and which one it has chosen beforehand. The three
 * cases differ in the printers that the app reaches: both, the outlet's alone, or none.
 */
import assert from 'node:assert/strict';
import { afterEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { drawMainPage, MAIN_PAGE } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import type { CashierProfile, PrinterDevice } from '../../../shared/records';
import { services } from '../../../shell/services';
import { connectMainPage, type OperationsContext } from './operations-context';
import { printShift } from './shift-report-print';

const OWN: PrinterDevice = { id: 'own', name: 'Printer kasir', type: 'usb', paper_width: '58' };
const PROFILE = { printers: { lobby: [{ id: 'plan', name: 'Struk', type: 'lan' }] } } as CashierProfile;

describe('printing a shift report', () => {
  usePage(MAIN_PAGE);
  afterEach(() => {
    // The report view is a global, so it is taken away again and cannot reach other tests.
    Reflect.deleteProperty(globalThis, 'NalvoShiftReport');
  });

  // Per case: the name, the ids the app reaches, and the chosen value with the options in order;
  // '' is system printing.
  for (const [where, reached, expected] of [
    ['a tablet offers its own receipt printer first', ['own', 'plan'], ['own', ['', 'own', 'plan']]],
    ['a tablet without one begins with the outlet’s', ['plan'], ['plan', ['', 'plan']]],
    ['a browser leaves it to the system', [], ['', ['', 'plan']]],
  ] as const)
    test(where, async () => {
      connectAllBut({});
      drawMainPage();
      const snapshot = { record: { id: 5, start_time: 1 }, summary: {} };
      // With a snapshot at hand printShift need not draw the register first.
      Object.assign(services.state, { cashierShiftPrintSnapshot: snapshot });
      globalThis.NalvoShiftReport = { displayed: () => snapshot, sections: [], defaultSections: [] } as never;
      connectMainPage({
        ...services,
        // The register has its own printer in all three cases, yet the browser case must not list
        // it, because it is not reached.
        registerReceiptPrinter: () => OWN,
        bridgePrinterTarget: ({ id }: PrinterDevice) => (reached as readonly string[]).includes(id),
      } as unknown as OperationsContext);
      await printShift(PROFILE);
      const choice = document.querySelector<HTMLSelectElement>('[name="route_id"]')!;
      assert.deepEqual([choice.value, [...choice.options].map(({ value }) => value)], expected);
    });
});
