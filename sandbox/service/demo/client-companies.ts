/*
 * Expands a short list of invented client businesses into company, outlet and login rows that join
 * the café's own rows in the demo data. Each entry keeps its outlets and owner inline, and these
 * are split off into rows that point back through company_id. A client with no outlets yields no
 * store rows, yet still gets its company and its one login.
 */
import type { Store } from '../../../src/shared/records';
import type { ClientCompany } from '../company-access';
import type { DemoUser } from './demo-business';
import { password } from './staff';

/**
 * Counts back from now, so the newest client is two days old at every start, while the others have
 * fixed dates.
 */
const DAY_MS = 86_400_000;

/**
 * The two added fields serve only to build the store and user rows; they are dropped from the
 * company row.
 */
type Client = ClientCompany & { outlets: Pick<Store, 'name' | 'city' | 'timezone'>[]; owner: string };

/** Small companies beside the café, for the platform's own staff: each is in another state. */
const clients = (now: number): Client[] => [
  {
    id: 3,
    brand_name: 'Warung Senja',
    legal_name: 'CV Senja Contoh',
    business_type: 'fnb',
    create_time: Date.UTC(2025, 2, 11),
    email: 'halo@warungsenja.example',
    owner: 'Sekar Senja',
    status: 'suspended',
    suspension_reason: 'Invoice KV-2026-118 is unpaid since October.',
    outlets: [{ name: 'Denpasar', city: 'Denpasar', timezone: 'Asia/Makassar' }],
  },
  {
    id: 4,
    brand_name: 'Studio Kirana',
    legal_name: 'PT Kirana Cantik Contoh',
    business_type: 'beauty_wellness',
    create_time: Date.UTC(2025, 8, 2),
    email: 'salam@studiokirana.example',
    owner: 'Kirana Ayu',
    outlets: [
      { name: 'Dago', city: 'Bandung', timezone: 'Asia/Jakarta' },
      { name: 'Setiabudi', city: 'Bandung', timezone: 'Asia/Jakarta' },
    ],
  },
  {
    id: 5,
    brand_name: 'Kuvo Demo',
    legal_name: 'Kuvo POS',
    business_type: 'retail',
    protected_demo: true,
    create_time: Date.UTC(2024, 6, 1),
    email: 'demo@kuvo.example',
    owner: 'Demo Kuvo',
    outlets: [{ name: 'Showroom', city: 'Jakarta Barat', timezone: 'Asia/Jakarta' }],
  },
  {
    id: 6,
    brand_name: 'Bengkel Maju',
    legal_name: 'UD Maju Contoh',
    business_type: 'professional_services',
    create_time: now - 2 * DAY_MS,
    email: 'bengkel@maju.example',
    owner: 'Tigor Maju',
    outlets: [],
  },
];

/**
 * Ids come from the company's: client 4 gets outlets 400 and 401 and user 400. A hundred and first
 * outlet would take the next company's first id.
 */
export function clientCompanies(now: number): { companies: ClientCompany[]; stores: Store[]; users: DemoUser[] } {
  const all = clients(now);
  // Only spaces are replaced, so "Studio Kirana" with outlet "Dago" becomes "studio-kirana-dago";
  // other punctuation would stay in the public id.
  const slug = (text: string) => text.toLowerCase().replaceAll(' ', '-');
  return {
    companies: all.map(({ outlets: _outlets, owner: _owner, ...company }) => ({
      ...company,
      public_id: slug(company.brand_name),
    })),
    stores: all.flatMap(({ id: company_id, brand_name, business_type, outlets }) =>
      outlets.map((outlet, index) => ({
        id: company_id * 100 + index,
        company_id,
        public_id: slug(`${brand_name} ${outlet.name}`),
        brand_name,
        ...outlet,
        business_type: business_type!,
        active: 1,
        currency: 'IDR',
        daily_closing_time: '23:59',
      })),
    ),
    users: all.map(({ id: company_id, email, owner: name }) => ({
      id: company_id * 100,
      company_id,
      name,
      email: email!,
      password,
      role: 'admin_store',
      active: true,
    })),
  };
}
