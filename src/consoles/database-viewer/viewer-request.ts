/*
 * Sends the viewer's requests under one prefix, in the page's language, and unwraps `data` from
 * the reply; handling a failure is left to the caller.
 */
import { requestJson } from '../../shared/requests/module-request';
import { pageText } from '../../shared/screen/company-request';

/** With a body it sends, without one it reads. */
export async function viewerRequest<Data>(path: string, body?: object): Promise<Data> {
  const headers = { 'Accept-Language': globalThis.VezERIR18a?.lang ?? 'en' };
  const failure = pageText('Request failed.');
  const { data } = await requestJson<{ data: Data }>(`/api/debug/${path}`, { body, headers, failure });
  return data;
}
