/*
 * Draws a list of conditions for each simulated device and keeps it in step with the
 * printerConditions record. A choice changes the record, and the record's followers then set the
 * lists and post the conditions to the server. In the other direction, jobs printed on the server
 * arrive as events and are kept as papers.
 */
import type { FoundDevice } from '../../../src/bridge/bridge-records';
import { draw, html, type Markup, raw } from '../../../src/shared/page/html';
import type { PrintedJob } from '../../printers/lan-printers';
import { type Conditions, DRAWER, deviceKey, pretendPrinters } from '../../printers/pretend-printers';
import { customerScreen, inputDevices } from '../channel/actions/devices-nearby';
import { printerConditions } from '../channel/actions/printer-conditions';
import { keepPaper } from '../channel/actions/printing';
import { show } from './show';

/**
 * The keys are the values stored as conditions; the empty one means ready and is never stored.
 */
const OF_PRINTERS = { '': 'Ready', off: 'Off', 'no-paper': 'Out of paper', held: 'Held by another tablet' };
const UNPLUGGED = { '': 'Ready', off: 'Unplugged' };
const ASKS = { 'not-allowed': 'Waits for a permission' };

/** Each device, and what has happened to it. */
export function connectPrinters(): void {
  const host = document.querySelector<HTMLElement>('#printers')!;
  const others = [...inputDevices, customerScreen];
  const rows = [
    ...pretendPrinters.map(printer => row(printer, OF_PRINTERS)),
    row({ transport: DRAWER, name: 'Cash drawer' }, UNPLUGGED),
    ...others.map(device => row(device, UNPLUGGED)),
  ];
  draw(host, html`${raw(rows)}`);
  const lists = [...host.querySelectorAll('select')];
  for (const list of lists)
    list.addEventListener('change', () =>
      printerConditions.change(conditions => {
        // The device's old entry is taken out first and put back only for a non-empty choice. From
        // { a: 'off', b: 'held' }, setting a to ready leaves { b: 'held' }.
        const { [list.dataset['printer']!]: _before, ...others } = conditions;
        return (list.value ? { ...others, [list.dataset['printer']!]: list.value } : others) as Conditions;
      }),
    );
  // Runs at the start as well as on changes, so the server learns the stored conditions when the
  // page opens.
  show(printerConditions, conditions => {
    // A device without an entry falls back to the empty option, ready.
    for (const list of lists) list.value = conditions[list.dataset['printer']!] ?? '';
    void fetch('/device/printers', { method: 'POST', body: JSON.stringify(conditions) });
  });
  // The register's own start comes first.
  addEventListener('load', () => {
    new EventSource('/device/papers').addEventListener('message', ({ data }) => {
      void keepPaper(JSON.parse(data) as PrintedJob);
    });
  });
}

function row(device: FoundDevice, conditions: object): Markup {
  const { transport, host, address, name } = device;
  // Only USB devices can also wait for a permission; for others the spread of false adds nothing.
  const choices = Object.entries({ ...conditions, ...(transport === 'usb' && ASKS) }).map(
    ([key, title]) => html`<option value="${key}">${title}</option>`,
  );
  return html`<label><span>${name}<small>${host ?? address ?? transport}</small></span><span class="field"><select data-printer="${deviceKey(device)}">${raw(choices)}</select></span></label>`;
}
