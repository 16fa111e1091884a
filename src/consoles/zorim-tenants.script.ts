import { bindTenants } from './admin/zorim-tenants';

bindTenants();
