/*
 * Measures typing in the search of the provider's company directory with 1,000 companies. The list
 * of companies is made up entirely, while the bootstrap reply stays real except for its stores,
 * which are made to fit those companies. Both routes must be set before the page opens, and the
 * shown count of 1,000 tells when typing can begin.
 */
import type { Boot } from '../../src/shared/records';
import { type Measure, milliseconds, percentile, searchTimes } from './measurement';

const COMPANIES = 1000;
const WORDS = ['kopi 12', 'warung', 'toko-7', 'bengkel 99'];
const NAMES = ['Kopi', 'Warung', 'Toko', 'Studio', 'Bengkel'];

/** The provider's directory has all companies in hand. */
const measure: Measure = async ({ sandbox, slowPage }) => {
  const page = await slowPage();
  const data = { email: 'putri@kuvo.example', password: 'kopi-nusantara' };
  await page.request.post(`${sandbox.browserUrl}/auth/login`, { data });
  // Index 7 becomes "Toko 7" with id 8. Every ninth company, from index 0 on, is suspended, 112 in
  // all.
  const companies = Array.from({ length: COMPANIES }, (_, index) => {
    const name = `${NAMES[index % NAMES.length]} ${index}`;
    return {
      id: index + 1,
      brand_name: name,
      legal_name: `PT ${name}`,
      public_id: `c-${index}`,
      business_type: 'fnb',
      status: index % 9 ? 'active' : 'suspended',
      create_time: Date.now(),
      user_count: 4,
      store_count: 2,
    };
  });
  await page.route('**/api/provider/companies', route => route.fulfill({ json: { data: companies } }));
  await page.route('**/api/bootstrap', async route => {
    const boot = (await (await route.fetch()).json()) as Boot;
    // Two stores for each company. The company with id 8 gets stores 80 and 81, named toko-7-0 and
    // toko-7-1 in their public ids; the search for "toko-7" fits only those, as the company's own
    // names have a space.
    const stores = companies.flatMap(({ id, brand_name }) =>
      ['Pusat', 'Utara'].map((name, index) => ({
        ...{
          id: id * 10 + index,
          company_id: id,
          name,
          public_id: `${brand_name.toLowerCase().replace(' ', '-')}-${index}`,
        },
      })),
    );
    await route.fulfill({ json: { ...boot, stores } });
  });
  await page.goto(`${sandbox.browserUrl}/provider-operations.html`);
  await page.locator('#providerNav [data-view="companies"]').click();
  await page.locator('#companyCount', { hasText: '1,000' }).waitFor({ timeout: 60_000 });
  const keys = await searchTimes(page, '#companySearch', WORDS);
  await page.context().close();
  return [
    {
      what: `Key to the rows of the directory, ${COMPANIES} companies, 95 of 100`,
      figure: milliseconds(percentile(keys, 0.95)),
      target: '100 ms',
    },
  ];
};

export default measure;
