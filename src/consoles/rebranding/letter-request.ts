/*
 * Keeps the rebranding endpoints under one base path, shared by the request function and by the
 * addresses of a letter's files.
 */
import { moduleRequest } from '../../shared/requests/module-request';
import type { IssuedLetter } from '../../shared/requests/service/consoles/letters';

const BASE = '/api/zorim/rebranding';

/** Its files are opened by plain links. */
export function letterFile(id: IssuedLetter['id'], file: string): string {
  return `${BASE}/letters/${encodeURIComponent(id)}/${file}`;
}

export const letterRequest = moduleRequest(BASE, 'Could not complete the rebranding request.');
