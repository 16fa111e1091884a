import { draw, html, raw } from '../../../src/shared/html';
import type { PrintedJob } from '../../printers/lan-printers';
import { type Conditions, pretendPrinters, printerKey } from '../../printers/pretend-printers';
import { printerConditions } from '../channel/actions/printer-conditions';
import { keepPaper } from '../channel/actions/printing';
import { show } from './show';

const CONDITIONS = { '': 'Ready', off: 'Off', 'no-paper': 'Out of paper', held: 'Held by another tablet' };

/** Each printer, and what has happened to it. */
export function connectPrinters(): void {
  const host = document.querySelector<HTMLElement>('#printers')!;
  const choices = Object.entries(CONDITIONS).map(([key, name]) => html`<option value="${key}">${name}</option>`);
  const rows = pretendPrinters.map(printer => {
    const place = printer.host ?? printer.address ?? printer.transport;
    return html`<label><span>${printer.name}<small>${place}</small></span><span class="field"><select data-printer="${printerKey(printer)}">${raw(choices)}</select></span></label>`;
  });
  draw(host, html`${raw(rows)}`);
  const lists = [...host.querySelectorAll('select')];
  for (const list of lists)
    list.addEventListener('change', () =>
      printerConditions.change(conditions => {
        const { [list.dataset['printer']!]: _before, ...others } = conditions;
        return (list.value ? { ...others, [list.dataset['printer']!]: list.value } : others) as Conditions;
      }),
    );
  show(printerConditions, conditions => {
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
