/*
 * Runs the page on which the open API can be read about and tried out. start connects the
 * controls, applies the stored language and loads the API's description, which is grouped by tag
 * and drawn as cards. Submitting the form sends one request with the typed key, and its reply or
 * failure goes through showReply to the output. The current language is the one piece of state the
 * module keeps; everything else is read from the elements when needed. The language has to be
 * applied before any text is looked up.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { ReplyTo } from '../../shared/requests/service';
import type { ApiOperation } from '../../shared/requests/service/site';
import { LANGUAGES, translations } from './open-api-texts';

/**
 * Both types follow from the data in open-api-texts, so a language or text added there is known
 * here without further changes.
 */
type Language = (typeof LANGUAGES)[number];
type TextKey = keyof typeof translations;

const LANGUAGE_KEY = 'zavpos_language';
/**
 * Serves as a filter too: other keys of a path's entry, such as parameters or head, get no card.
 */
const METHODS = ['get', 'post', 'patch', 'put', 'delete'];
const COPIED_MS = 1200;
/**
 * Requests go to the server that delivered the page. The origin is read at each call, not on
 * import.
 */
const base = () => `${location.origin}/open-api/v1`;

interface Endpoint {
  path: string;
  method: string;
  operation: ApiOperation;
}

/**
 * Unset until applyLanguage has run; before that, text would look up index -1 and find nothing.
 */
let language: Language;

/**
 * Expects the page's elements to exist already, and is meant for one call per document: a second
 * would add each listener again, so one click would show the key and hide it at once.
 */
export function start(): void {
  const choice = element<HTMLSelectElement>('language');
  choice.addEventListener('change', () => {
    keepLanguage(choice.value);
    applyLanguage(choice.value);
  });
  // A stored language is applied without being stored again; just a choice made by the user is
  // kept.
  applyLanguage(storedLanguage());
  for (const place of document.querySelectorAll('[data-base-url]')) place.textContent = base();
  element('toggle-key').addEventListener('click', toggleKey);
  element('explorer').addEventListener('submit', event => {
    // Without this the browser would submit the form itself and leave the page, losing the reply.
    event.preventDefault();
    void runRequest(event.target as HTMLFormElement);
  });
  element('copy-response').addEventListener('click', copyResponse);
  // Not awaited: the form can be used while the list is loading. Failures are handled inside.
  void showEndpoints();
}

/**
 * The cast hides a missing element from the compiler; a wrong id shows up as an error on null
 * where the result is used.
 */
function element<T extends HTMLElement>(id: string): T {
  return document.getElementById(id) as T;
}

function text(key: TextKey): string {
  // Translations are arrays in the order of LANGUAGES, so a language's position there selects its
  // wording. Reordering one without the other would mix the languages up.
  return translations[key][LANGUAGES.indexOf(language)]!;
}

/**
 * Browsers can refuse access to storage by throwing, for instance when site data is blocked. The
 * page then starts as if nothing had been stored.
 */
function storedLanguage(): string | null {
  try {
    return localStorage.getItem(LANGUAGE_KEY);
  } catch {
    return null;
  }
}

/**
 * If storing fails, the choice still holds until the page is left, because the caller applies it
 * anyway.
 */
function keepLanguage(code: string): void {
  try {
    localStorage.setItem(LANGUAGE_KEY, code);
  } catch {}
}

function applyLanguage(code: string | null): void {
  // The search compares whole values, so null, an outdated code or a word such as toString ends in
  // English.
  language = LANGUAGES.find(known => known === code) ?? 'en';
  document.documentElement.lang = language;
  // Brings the select in line with a stored language or the fallback. Setting it from code fires
  // no change event, so this doesn't loop.
  element<HTMLSelectElement>('language').value = language;
  for (const place of document.querySelectorAll<HTMLElement>('[data-t]')) {
    const key = place.dataset['t']!;
    // For a key without a translation, the text from the HTML stays.
    if (key in translations) place.textContent = text(key as TextKey);
  }
  // The button's label depends on the state of the key field as well as on the language, so it is
  // worked out separately.
  labelToggle();
}

function keyField(): HTMLInputElement {
  return element<HTMLFormElement>('explorer').elements.namedItem('api_key') as HTMLInputElement;
}

/**
 * The field's type is the only record of whether the key is visible, so the label is derived from
 * it and the two can't disagree.
 */
function toggleKey(): void {
  const field = keyField();
  field.type = field.type === 'password' ? 'text' : 'password';
  labelToggle();
}

function labelToggle(): void {
  const isHidden = keyField().type === 'password';
  const toggle = element('toggle-key');
  toggle.textContent = text(isHidden ? 'show' : 'hide');
  // The label for screen readers has a text of its own and must change along with the visible one.
  toggle.setAttribute('aria-label', text(isHidden ? 'showKey' : 'hideKey'));
}

/** The key is read from its field for each request, and kept nowhere else. */
async function runRequest(form: HTMLFormElement): Promise<void> {
  const button = form.querySelector<HTMLButtonElement>('.run')!;
  const endpoint = (form.elements.namedItem('endpoint') as HTMLSelectElement).value;
  // Trimmed because a pasted key easily brings a space or line break along. The language is sent
  // too, as the reader's preference for the reply.
  const headers = { Authorization: `Bearer ${keyField().value.trim()}`, 'Accept-Language': language };
  // Prevents a second request while one is running, whose reply could overwrite the newer one.
  button.disabled = true;
  const started = performance.now();
  try {
    // The endpoint's value begins with a slash: /company becomes /open-api/v1/company on this
    // origin. A refusal such as 401 doesn't throw, so it is shown like any other reply.
    const reply = await fetch(base() + endpoint, { headers });
    // The body is read before showReply is called, so the time shown includes the download.
    showReply(await reply.json(), `${reply.status} ${reply.statusText}`, started);
  } catch (failure) {
    // Reached when no connection was made and also when the body isn't JSON. The failure is given
    // the shape of an API error, so the output looks alike in both cases.
    const error = { code: 'NETWORK_ERROR', message: (failure as Error).message };
    showReply({ error }, text('networkError'), started);
  } finally {
    // Runs after success and failure alike; otherwise one failed request would leave the button
    // dead.
    button.disabled = false;
  }
}

/**
 * Takes the status as the text to show and judges it by its first character: "200 OK" is good,
 * "401 No" and a translated network error are bad.
 */
function showReply(value: unknown, status: string, started: number): void {
  element('response-output').textContent = typeof value === 'string' ? value : JSON.stringify(value, null, 2);
  element('response-status').textContent = status;
  // Both classes are set explicitly each time, so the colour of the previous reply doesn't linger.
  element('response-status').classList.toggle('good', status.startsWith('2'));
  element('response-status').classList.toggle('bad', !status.startsWith('2'));
  // Written last, which lets the tests take it as the sign that the whole reply is in place. A
  // difference of 123.6 is shown as 124 ms.
  element('response-time').textContent = `${Math.round(performance.now() - started)} ms`;
}

async function copyResponse(): Promise<void> {
  try {
    // Outside a secure context navigator.clipboard is undefined, and a browser may refuse
    // permission. Both end in the catch, and the button then shows no tick.
    await navigator.clipboard.writeText(element('response-output').textContent ?? '');
  } catch {
    return;
  }
  element('copy-response').textContent = '✓';
  setTimeout(() => {
    // The text is looked up when the time is over, so a language chosen in the meantime is
    // respected.
    element('copy-response').textContent = text('copy');
  }, COPIED_MS);
}

async function showEndpoints(): Promise<void> {
  const list = element('endpoint-list');
  try {
    const reply = await fetch('/open-api/openapi.json');
    // Grouping happens inside the try, so a reply without usable paths ends in the same note as a
    // failed request.
    draw(list, groups(await reply.json()));
  } catch (failure) {
    draw(list, html`<p class="note">${(failure as Error).message}</p>`);
  }
}

/**
 * Turns the description into one section per tag. A Map keeps the order of insertion, so sections
 * appear as their tags are first met, and cards in the order of the paths.
 */
function groups({ paths }: ReplyTo<'GET /open-api/openapi.json'>): Markup {
  const byTag = new Map<string, Endpoint[]>();
  for (const [path, item] of Object.entries(paths)) {
    // A path's entry mixes methods with other fields. From parameters, get and head, for example,
    // just get remains.
    for (const method of Object.keys(item).filter(name => METHODS.includes(name))) {
      const operation = item[method]!;
      // An operation with several tags is listed once, under the first.
      const [tag] = operation.tags ?? [];
      // No tags, an empty tag or one that isn't a string all lead to the group API.
      const group = typeof tag === 'string' && tag ? tag : 'API';
      byTag.set(group, [...(byTag.get(group) ?? []), { path, method, operation }]);
    }
  }
  // Tags go through html and are shown as plain text. raw is for the cards, which are finished
  // markup and would otherwise appear as source code.
  const sections = [...byTag].map(
    ([tag, endpoints]) =>
      html`<section class="endpoint-group"><h3>${tag}</h3>${raw(endpoints.map(endpointCard))}</section>`,
  );
  return html`${raw(sections)}`;
}

/**
 * Values from the description are put in by html as text, so markup in a summary is displayed, not
 * interpreted. A missing summary or scope leaves its element empty. The class keeps the method in
 * lower case, while the label is in capitals.
 */
function endpointCard({ path, method, operation }: Endpoint): Markup {
  return html`<article class="endpoint-card">
    <span class="method ${method}">${method.toUpperCase()}</span>
    <code>${path}</code>
    <p>${operation.summary}</p>
    <code class="scope">${operation['x-required-scope']}</code>
  </article>`;
}
