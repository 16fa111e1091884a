/*
 * Lets a page work with an outlet's network printers through the service: name the network, search
 * it, check one place and print a test. The check routes and the exported diagnosis share one
 * function that describes a place. There a silent printer is an ordinary result with reachable
 * false, whereas a failed test print ends in a 502 error.
 */
import type { Context } from 'hono';
import type { CashierProfile, PrinterDevice } from '../../../../src/shared/records';
import type { PlaceCheck, ServiceDiagnostics } from '../../../../src/shared/requests/service/hardware';
import type { LanPrinters } from '../../../printers/lan-printers';
import { networkOf } from '../../../printers/pretend-printers';
import { requireStore } from '../../access';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes, type RequestContext, type Service } from '../../service';
import { ServiceError } from '../../service-error';

/** Finds, checks and tries the printers of an outlet's network, for pages without the app. */
export const lanPrinting: Family = ({ printers }) => {
  // One handler for two paths, so both answer alike.
  const check = async (c: Context<RequestContext>) => {
    const { store_id, host, port } = await bodyFields<'POST /api/lan-printers/check'>(c);
    requireStore(c.var.account, store_id);
    // A port that is missing, 0 or not a number becomes 9100.
    return { data: tryPlace(printers, String(host), Number(port) || 9100) };
  };
  return newRoutes()
    .get('/api/lan-printers/interfaces', c => {
      const network = networkOf(requireStore(c.var.account, c.req.query('store_id'))!);
      // The network is the part of an address up to and including its last dot, so adding a number
      // completes it.
      const interfaces = [{ address: `${network}2`, label: `${network}0/24` }];
      return { data: { interfaces } };
    })
    .post('/api/lan-printers/check', check)
    .post('/api/hardware/tcp-check', check)
    .post('/api/lan-printers/discover', async c => {
      const { store_id, interface_address } = await bodyFields(c);
      requireStore(c.var.account, store_id);
      // Cuts the last number off and keeps the dot before it, the same form that the interfaces
      // route builds on.
      const network = String(interface_address).replace(/\d+$/, '');
      const found = printers.answering(network).map(({ host = '', port = 9100, name, latencyMs = 0 }) => ({
        host,
        port,
        factory_name: name,
        latency_ms: latencyMs,
        service_name: 'Raw ESC/POS',
      }));
      return { data: { printers: found, interface: { subnet: `${network}0/24` } } };
    })
    .post('/api/cashier-profile/printer-test', async c => {
      const { store_id, printer } = await bodyFields(c);
      requireStore(c.var.account, store_id);
      // The printer comes from the body, not from the stored profile, so settings can be tried
      // before they are saved.
      const { host = '', port = 9100, name } = printer as PrinterDevice;
      const text = `\nKuvo POS\nPRINTER TEST\n${name}\n\n`;
      // print hands trouble back as a value; nothing returned means that the slip was printed.
      const trouble = printers.print(host, port, { text, cut: true, footerMarginMm: 40 });
      if (trouble) throw new ServiceError(502, trouble.code, trouble.message);
      return { data: { printed: true } };
    });
};

/** How the service finds an outlet's printers. The others hang on the tablets. */
export function tryPrinters(
  { printers, records }: Service,
  storeId: number,
): NonNullable<ServiceDiagnostics['printers']> {
  // The outlet's profile must exist with a printers part; only the devices within it may be
  // missing, which gives an empty result.
  const { devices = [] } = (records.get('cashier-profiles', storeId) as unknown as CashierProfile).printers;
  // For printers not on the network, reachable is null and not false: the service doesn't know,
  // which differs from having had no answer.
  return devices.map(({ id, type, host = '', port = 9100 }) =>
    type === 'lan'
      ? { printer_id: id, ...tryPlace(printers, host, port) }
      : { printer_id: id, reachable: null, status: 'Only this POS can test it' },
  );
}

function tryPlace(printers: LanPrinters, host: string, port: number): PlaceCheck {
  const trouble = printers.silenceAt(host, port);
  const latency_ms = printers.find(host, port)?.latencyMs ?? 0;
  // Spreading the trouble last adds its fields when there is some and nothing otherwise. A printer
  // that isn't found has a latency of 0.
  return { host, port, latency_ms, reachable: !trouble, ...trouble };
}
