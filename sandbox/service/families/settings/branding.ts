/*
 * Serves the logos of outlets and companies, and the QR code for an outlet's menu address.
 * Requests that name an outlet pass the account check first and then outletOf, so the handlers
 * below work on a row that exists. Logos are read through logoOf, which gives older rows with only
 * a logo_url a logo of the same shape, and the delete route finds its target by the number that
 * logoOf reports. The QR routes build address and file name from the outlet's public_id, so
 * preview and download agree.
 */
import type { Store } from '../../../../src/shared/records';
import type { BrandLogo, QrReadiness } from '../../../../src/shared/requests/service/settings';
import { companyFor, requireRight, requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import { qrPicture } from '../../qr-picture';
import { bodyFields, queryOf } from '../../request-body';
import { type Family, newRoutes, type Service } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import { keepPicture } from '../../uploaded-pictures';

type Branded = Row & { logo?: BrandLogo | null; logo_url?: string };

/** The logos of a company and its outlets, and the code that leads to an outlet's menu. */
export const branding: Family = service => {
  const { records } = service;
  const outletOf = (store: number | undefined): Store & Branded => {
    // A missing store number and a number without a row end the same way, in a not-found answer.
    const outlet = store && records.get<Store & Branded>('stores', store);
    if (!outlet) throw notFound('This outlet');
    return outlet;
  };
  // The path starts with a slash, so it replaces the path and query of the request and keeps only
  // its origin: the code leads to the host that the office itself was opened on.
  const menuOf = (request: string, { public_id }: Store) => new URL(`/menu/${public_id}`, request).href;
  const fileOf = ({ public_id }: Store) => `kuvo-pos-${public_id}-qr.png`;
  return newRoutes()
    .get('/api/branding', c => {
      const outlet = outletOf(requireStore(c.var.account, queryOf(c).store_id));
      return { data: logosOf(service, outlet) };
    })
    .post('/api/branding/logo', async c => {
      requireRight(c.var.account, 'stores', 'update');
      const { scope, store_id, image, alt_text } = await bodyFields(c);
      if (!(image instanceof File)) throw new ServiceError(422, 'NO_PICTURE', 'Choose a picture.');
      const outlet = outletOf(requireStore(c.var.account, store_id));
      // The company is reached through the outlet, so store_id is needed for a company logo too.
      // Any scope other than 'company' sets the outlet's own logo.
      const [type, row] =
        scope === 'company' ? ['companies', records.get('companies', Number(outlet.company_id))!] : ['stores', outlet];
      const logo = {
        ...(await keepPicture(service, image, row as Row)),
        alt_text: String(alt_text ?? (row as Row).name ?? ''),
      };
      // The address is written twice, in logo and in logo_url, and both must change together:
      // logoOf falls back on logo_url only where logo was never set.
      records.change(type as string, row as Row, { logo, logo_url: logo.url });
      c.status(201);
      return { ...logo, data: logo };
    })
    .delete('/api/branding/logo/:id{\\d+}', c => {
      const { account } = c.var;
      requireRight(account, 'stores', 'update');
      // The path names just a logo, so its owner has to be searched for: first among the account's
      // own outlets, then in its company.
      const id = Number(c.req.param('id'));
      const company = records.get<Branded>('companies', companyFor(account));
      const outlet = records
        .list<Branded>('stores', { ids: account.stores.map(store => store.id) })
        .find(row => logoOf(row)?.id === id);
      // Null marks a logo as removed. Leaving the field undefined would send logoOf back to
      // deriving one from logo_url.
      if (outlet) records.change('stores', outlet, { logo: null, logo_url: '' });
      else if (logoOf(company)?.id === id) records.change('companies', company!, { logo: null, logo_url: '' });
      else throw notFound('This logo');
      return c.body(null, 204);
    })
    .get('/api/store-qr', c => {
      const outlet = outletOf(requireStore(c.var.account, queryOf(c).store_id));
      const url = menuOf(c.req.url, outlet);
      const data = {
        url,
        data_url: qrPicture(url),
        filename: fileOf(outlet),
        store: { name: outlet.name },
        qr_spec: { error_correction: 'H', quiet_zone_modules: 4 },
        compatibility: linkChecks(url),
      };
      return { data };
    })
    .get('/api/store-qr/download', c => {
      const outlet = outletOf(requireStore(c.var.account, queryOf(c).store_id));
      // qrPicture gives a data URL, and the bytes of the image are the base64 text after its
      // comma.
      const [, content = ''] = qrPicture(menuOf(c.req.url, outlet)).split(',');
      return c.body(new Uint8Array(Buffer.from(content, 'base64')), 200, {
        'Content-Type': 'image/png',
        'Content-Disposition': `attachment; filename="${fileOf(outlet)}"`,
      });
    });
};

export function logosOf({ records }: Service, outlet: Branded): Record<'company' | 'store', BrandLogo | null> {
  const company = records.get<Branded>('companies', Number(outlet.company_id));
  return { company: logoOf(company), store: logoOf(outlet) };
}

function logoOf(row: Branded | undefined): BrandLogo | null {
  // A logo field that is present decides, even when it is null; only rows without the field go on
  // to the derived logo.
  if (!row || row.logo !== undefined) return row?.logo ?? null;
  // Outlets have a company, companies have none: the same number must not name both logos.
  const id = row.company_id ? row.id * 2 : row.id * 2 + 1;
  return row.logo_url ? { id, url: row.logo_url, alt_text: String(row.name ?? '') } : null;
}

/** Whether guests' phones will open an address. */
export function linkChecks(address: string): QrReadiness {
  const { protocol, hostname } = new URL(address);
  // A name without a dot, such as localhost, is not public, nor is a host of digits and dots only,
  // such as 127.0.0.1.
  const isPublic = hostname.includes('.') && !/^[\d.]+$/.test(hostname);
  const checks = [
    { ok: protocol === 'https:', label: 'Secure connection (HTTPS)', action: 'Set up a certificate for this address.' },
    { ok: isPublic, label: 'Public website address', action: 'Serve the menu from a public domain.' },
  ];
  return { wechat_technical_ready: checks.every(({ ok }) => ok), checks, note: '' };
}
