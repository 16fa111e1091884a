/*
 * Answers one read of a company's integration keys, for accounts that may read stores; companyFor
 * settles which company is meant before keysOf looks them up.
 */
import { companyFor, requireRight } from '../../access';
import { keysOf } from '../../integration-keys';
import { queryOf } from '../../request-body';
import { type Family, newRoutes } from '../../service';

/** What a company has let other systems read. */
export const integrationKeys: Family = service =>
  newRoutes().get('/api/integrations/api-keys', c => {
    const { account } = c.var;
    requireRight(account, 'stores', 'read');
    return { data: keysOf(service, companyFor(account, queryOf(c).company_id)) };
  });
