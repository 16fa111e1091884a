import { html, type Markup, raw } from '../../shared/page/html';
import type { Channel, PrinterDevice, Table } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { sameId } from '../../shared/row-by-id';
import { currentStore } from '../../shell/current-outlet';
import { closeModal, modal } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { noteOwner } from '../../shell/late-replies';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { printFooterMm } from '../../shell/texts/print-footer';
import { devices, framework } from '../../subsystems';
import { printCard } from '../order/print-card';
import type { TableQrTicket } from './table-qr-print';

/** A ticket or an order, as far as its table goes. */
export interface TableTicket {
  channel?: Channel | string;
  table_id?: number | string | null | undefined;
}

/** The table whose guests may order by its code: an active one of this outlet, on a dine-in ticket. */
function posTableForQr(ticket: TableTicket = state.cartMeta): Table | undefined {
  return ticket.channel === 'dine_in' ? activeTable(ticket.table_id) : undefined;
}

function activeTable(id: TableTicket['table_id']): Table | undefined {
  const table = id ? state.posData?.tables.find(row => sameId(row.id, id)) : undefined;
  const isHere = !table?.store_id || sameId(table.store_id, state.storeId);
  return table?.active && isHere ? table : undefined;
}

export function posTableQrCard(ticket?: TableTicket): Markup | false {
  const table = posTableForQr(ticket);
  return (
    !!table &&
    printCard({
      icon: 'QR',
      title: tr('Print table QR'),
      description: `${table.name} · ${tr('Customer scan-to-order QR')}`,
      action: tr('Preview →'),
      typed: true,
      data: { 'print-table-qr': table.id },
    })
  );
}

/** Shows the code that guests of a table scan to order, ready to print. */
export async function previewPosTableQr(tableId: number): Promise<void> {
  const table = activeTable(tableId);
  const store = currentStore();
  if (!table || !store) return;
  const sameOwner = noteOwner();
  const ticketOf = {
    base: state.boot!.public_base_url ?? location.origin,
    store: { ...store },
    table: await withCode(table),
  };
  await framework.loadResourceEditorModule({
    name: 'KuvoTableQrPrint',
    file: 'table-qr-print.js',
    methods: ['url', 'render', 'raster'],
  });
  if (!sameOwner()) return;

  const printer = devices.registerReceiptPrinter() ?? state.cashierProfile?.printers.lobby[0];
  const paperWidth = printer?.paper_width || state.cashierProfile?.printer?.paper_width || 58;
  const ticket = globalThis.KuvoTableQrPrint!.render({ ...ticketOf, paperWidth, title: tr('Scan to order') });
  const picture = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(ticket.svg)}`;
  modal({
    title: tr('Print table QR'),
    subtitle: table.name,
    subtitleIsName: true,
    body: html`<div class="table-qr-preview">
      <img src="${picture}" width="300" alt="${table.name} QR">
      <p class="quiet" data-no-translate>${ticket.url}</p>
    </div>`,
    footer: html`<button type="button" class="button" id="close-table-qr">${tr('Close')}</button>
      <button type="button" class="button primary" id="print-table-qr">${tr('Print table QR')}</button>`,
  });
  $('#close-table-qr')!.addEventListener('click', () => closeModal());
  const button = $<HTMLButtonElement>('#print-table-qr')!;
  button.addEventListener('click', async () => {
    button.disabled = true;
    try {
      if (sameOwner()) await printTicket(ticket, table, printer);
    } catch (failure) {
      toast((failure as Error).message, 'error');
    } finally {
      button.disabled = false;
    }
  });
}

/** What a register reads of its tables may lack their codes, which the outlet's list of them has. */
async function withCode(table: Table): Promise<Table> {
  if (table.code) return { ...table };
  const { data } = await api<ReplyTo<'GET /api/resources/tables'>>(`/api/resources/tables?store_id=${state.storeId}`, {
    backgroundRead: true,
  });
  return { ...table, code: data.find(({ id }) => sameId(id, table.id))?.code };
}

async function printTicket(ticket: TableQrTicket, table: Table, printer: PrinterDevice | undefined): Promise<void> {
  const device = devices.bridgePrinterTarget(printer);
  const bridge = globalThis.POSBridge;
  if (device && bridge) {
    const picture = await globalThis.KuvoTableQrPrint!.raster(ticket);
    await bridge.printReceipt({ device, ...picture, copies: 1, cut: true, footerMarginMm: printFooterMm() });
    return toast(tr('QR print sent.'));
  }
  if (bridge?.isAvailable) return toast(tr('Configure a cashier printer in POS settings first.'), 'error');
  const popup = window.open('', 'kuvo-table-qr', 'popup,width=520,height=760');
  if (!popup) throw new Error('Allow pop-ups to print the table QR.');
  devices.writePrintPopup(popup, printPage(ticket, table));
}

function printPage({ svg, paperWidth, width, height }: TableQrTicket, { name }: Table): Markup {
  // Browsers ignore a page size whose length is "auto", and would fill a whole sheet with the code.
  const length = Math.ceil((paperWidth * height) / width) + 4;
  return html`<!doctype html>
    <title>${name} QR</title>
    <style>
      @page { size: ${paperWidth}mm ${length}mm; margin: 2mm; }
      body { margin: 0; text-align: center; }
      svg { width: 100%; height: auto; }
    </style>
    ${raw(svg)}`;
}
