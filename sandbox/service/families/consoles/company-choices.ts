import { isActive } from '../../accounts';
import type { Service } from '../../service';

/** All companies with their outlets, as views of the console offer them. */
export function companiesWithOutlets({ records }: Service) {
  return records.list('companies', { sort: 'brand_name' }).map(({ id, brand_name, name, status = 'active' }) => ({
    id,
    name: brand_name ?? name,
    status,
    outlets: records
      .list('stores', { company: id })
      .map(store => ({ id: store.id, name: store.name, active: isActive(store) })),
  }));
}
