/*
 * Gives the account view and the recovery panel one request function.
 */
import { moduleRequest } from '../../shared/requests/module-request';

export const accountRequest = moduleRequest('/api/zorim/account', 'Unable to complete this request. Please try again.');
