/*
 * Builds the list of companies, sorted by brand name, each with its outlets nested inside. A
 * company without a status counts as active, and inactive outlets stay in the list with active set
 * to false. Outlets are read separately for each company.
 */
import type { Store } from '../../../../src/shared/records';
import type { PasswordCompany } from '../../../../src/shared/requests/service/consoles/passwords';
import { isActive } from '../../accounts';
import type { ClientCompany } from '../../company-access';
import type { Row } from '../../demo/demo-business';
import type { Service } from '../../service';

/** All companies with their outlets, as views of the console offer them. */
export function companiesWithOutlets({ records }: Service): PasswordCompany[] {
  return records
    .list<ClientCompany>('companies', { sort: 'brand_name' })
    .map(({ id, brand_name, status = 'active' }) => ({
      id,
      name: brand_name,
      status,
      outlets: records
        .list<Store & Row>('stores', { company: id })
        .map(store => ({ id: store.id, name: store.name, active: isActive(store) })),
    }));
}
