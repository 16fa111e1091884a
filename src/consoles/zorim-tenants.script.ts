/*
 * Binds the tenants' controls as soon as the script loads.
 */
import { bindTenants } from './admin/company-deletion';

bindTenants();
