import { moduleRequest } from '../../shared/requests/module-request';

/** What the service writes for the operator after a change. */
export interface Outcome {
  message: string;
}

export const accountRequest = moduleRequest('/api/zorim/account', 'Unable to complete this request. Please try again.');
