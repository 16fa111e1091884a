import { language } from '../../shell/texts/language';

/** Tells the service what is being used. It goes by itself: what `api` does for a screen's requests would be too much. */
export function submitUsage(usage: object): Promise<Response> {
  return fetch('/api/usage', {
    method: 'POST',
    credentials: 'same-origin',
    headers: { 'Content-Type': 'application/json', 'Accept-Language': language() },
    body: JSON.stringify(usage),
  });
}
