/*
 * Binds the set-up address and its fallback error message into one request function.
 */
import { moduleRequest } from '../../shared/requests/module-request';

export const setupRequest = moduleRequest('/api/zorim/site-setup', 'Setup request failed.');
