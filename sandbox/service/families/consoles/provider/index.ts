import type { Family } from '../../../service';
import { clientCompanies } from './client-companies';
import { providerAccounts } from './provider-accounts';
import { salesCleanup } from './sales-cleanup';
import { usage } from './usage';

/** What the platform's staff do with the sign-in that they share with the back office. */
export const provider: Family[] = [clientCompanies, providerAccounts, salesCleanup, usage];
