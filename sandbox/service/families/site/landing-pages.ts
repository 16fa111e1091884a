/*
 * Answers a public request with a company, its active outlets and its colours, all found through
 * the slug. Each part of the reply is picked field by field, so a new column of a row stays
 * private until it is named here. The colours come from the menu profile of the first active
 * outlet; without an outlet or a profile they are undefined and drop out of the JSON.
 */
import type { Company, CustomerMenuProfile, Store } from '../../../../src/shared/records';
import { isActive } from '../../accounts';
import type { Row } from '../../demo/demo-business';
import { type Family, newRoutes } from '../../service';
import { ServiceError } from '../../service-error';

type Branded = Row & { logo?: { url: string; alt_text: string } | null };

/** A company's public page: its outlets, in the colours of the first one's menu. */
export const landingPages: Family = ({ records }) =>
  newRoutes().get('/api/public/landing-page/:slug', c => {
    const slug = c.req.param('slug').toLowerCase();
    const company = records.first<Company & Branded>('companies', { where: { landing_page_slug: slug } });
    if (!company) throw new ServiceError(404, 'NOT_FOUND', 'Company landing page not found.');
    const stores = records.list<Store & Row>('stores', { company: company.id }).filter(isActive);
    const [first] = stores;
    const face = first && records.get<Row & { profile: CustomerMenuProfile }>('customer-menu-profiles', first.id);
    const { primary_color, secondary_color, accent_color, background_color } = face?.profile ?? {};
    const { brand_name, business_type = 'fnb', website_url = '' } = company;
    // An undefined logo was never set, so the first outlet's logo stands in; null means no logo
    // and stays null.
    const logo = company.logo === undefined && first?.logo_url ? { url: first.logo_url } : (company.logo ?? null);
    return {
      company: { brand_name, business_type, website_url },
      stores: stores.map(({ public_id, name, address, phone, timezone }) => ({
        public_id,
        name,
        address,
        phone,
        timezone,
      })),
      branding: { primary_color, secondary_color, accent_color, background_color, logo },
      terminology: { catalog_label: business_type === 'fnb' ? 'Menu' : 'Items' },
    };
  });
