/*
 * Gathers the outlet's name, contact details and logo for a paper. Texts in the layout come before
 * the store record, and the name and phone fall back further to the company. logoFor picks a
 * picture by the layout's scope, and printedLogo adds its alternative text and alignment.
 */
import type { PrintCopy } from './print-copy';
import type { OutletBlock, PrintDocument } from './print-model';
import type { Alignment, Logo } from './receipt-data';

/** How the outlet presents itself on paper. */
export function outletFor(copy: PrintCopy): OutletBlock {
  const { layout, data } = copy;
  const { store, company } = data;
  const trimmed = (text: string | null | undefined) => String(text ?? '').trim();
  // When set, the layout's own name, address and phone print just trimmed, even if empty: no
  // fallback and no country code.
  const asStored = layout.legacy_contact_override === true;
  const name = layout.outlet_name || copy.field(store, 'name') || company?.brand_name || '';
  const phone = layout.outlet_phone || store?.phone || company?.phone;
  return {
    name: asStored ? trimmed(layout.outlet_name) : name,
    address: asStored ? trimmed(layout.outlet_address) : layout.outlet_address || store?.address || '',
    phone: asStored ? trimmed(layout.outlet_phone) : phoneText(trimmed(phone)),
    region: [layout.outlet_region, layout.outlet_postal_code].map(trimmed).filter(Boolean).join(', '),
    description: trimmed(layout.outlet_description),
    socialQr: trimmed(layout.social_qr_data_url),
  };
}

/** Indonesian numbers get their country code and lose their leading zero. */
function phoneText(phone: string): string {
  if (/^\+(?!62)/.test(phone)) return phone;
  const local = phone.replace(/^\+?62[\s-]*/, '');
  // '0812-345' first becomes '+62 0812-345', then '+62 812-345'. An empty number stays empty
  // instead of printing a bare country code.
  return local && `+62 ${local}`.replace(/^\+62 0[\s-]*(?=[1-9])/, '+62 ');
}

const PICTURE_DATA = /^data:image\/(png|jpeg|webp|gif);base64,[A-Za-z0-9+/=]*$/;

export function logoFor({ layout, data }: PrintCopy): Logo | null {
  const scope = layout.logo_scope;
  if (!scope || scope === 'none') return null;
  if (scope === 'receipt') {
    const url = layout.logo_data_url;
    // A picture that isn't embedded data of a listed kind gives no logo at all; the store's
    // doesn't step in.
    return url && PICTURE_DATA.test(url) ? { url, alt_text: 'Receipt logo' } : null;
  }
  // The store scope borrows the company's logo when the store has none; other scopes have no
  // substitute.
  return data.logos?.[scope] ?? (scope === 'store' ? data.logos?.company : null) ?? null;
}

export function printedLogo(copy: PrintCopy, logo: Logo | null | undefined, alt: string): PrintDocument['logo'] {
  return logo
    ? { url: logo.url ?? '', alt: logo.alt_text || alt, alignment: alignmentOf(copy.layout.logo_alignment) }
    : null;
}

export function alignmentOf(value: string | undefined): Alignment {
  return value === 'left' || value === 'right' ? value : 'center';
}
