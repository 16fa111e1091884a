/**
 * Connects the search field, topic links and address hash of the help page to the guide search.
 * The field's text and the chosen topic are the whole state: handlers change one of them and then
 * run the filter, which derives from both what is hidden, the count and the marked link. A hash
 * that names a guide first clears both, then opens that guide.
 */
const ALL = 'all';

/** Makes the listed guides searchable. Whoever has no scripts finds them all, one under the other. */
export function startFaqPage(): void {
  const data = globalThis.NalvoFaqData;
  const page = document.querySelector('.support-page');
  const field = document.querySelector<HTMLInputElement>('#faq-search');
  if (!data || !page || !field) return;

  const language = data.lang(document.documentElement.dataset.faqLocale);
  const rows = [...page.querySelectorAll<HTMLDetailsElement>('[data-faq-entry]')];
  const sections = [...page.querySelectorAll<HTMLElement>('[data-faq-topic]')];
  const topics = [...page.querySelectorAll<HTMLElement>('a[data-faq-category]')];
  const count = document.querySelector('[data-faq-count]');
  const nothing = document.querySelector<HTMLElement>('[data-faq-empty]');
  let topic = ALL;

  function filter(): void {
    // Only membership counts here: the rows keep their order on the page, whatever the search
    // ranks first.
    const found = new Set(data!.search(field!.value, topic, language).map(({ key }) => key));
    for (const row of rows) row.hidden = !found.has(row.dataset.faqEntry!);
    // Must follow the loop over the rows, since a section hides when no visible row is left in it.
    for (const section of sections) section.hidden = !section.querySelector('[data-faq-entry]:not([hidden])');
    if (count) count.textContent = data!.copy[language].results.replace('{count}', String(found.size));
    if (nothing) nothing.hidden = found.size > 0;
    for (const link of topics) {
      if (link.dataset.faqCategory === topic) link.setAttribute('aria-current', 'true');
      else link.removeAttribute('aria-current');
    }
  }

  function showAll(): void {
    field!.value = '';
    topic = ALL;
    filter();
  }

  function openHash(): void {
    const id = decoded(location.hash.slice(1));
    // Comparing ids, not building a selector, lets the hash hold any characters.
    const row = rows.find(row => row.id === id);
    if (!row) return;
    // The filter may have hidden this row, and a hidden row can't be scrolled to.
    showAll();
    row.open = true;
    row.scrollIntoView({ block: 'start' });
  }

  page.querySelector<HTMLElement>('[data-faq-tools]')?.removeAttribute('hidden');
  field.addEventListener('input', filter);
  field.form?.addEventListener('submit', event => {
    // Otherwise the browser would send the form and leave the page.
    event.preventDefault();
    filter();
    // The first in page order, which needn't be the best match.
    const first = rows.find(row => !row.hidden);
    if (!first) return;
    first.open = true;
    first.querySelector('summary')?.focus();
  });
  page.querySelector('[data-faq-clear]')?.addEventListener('click', () => {
    showAll();
    field.focus();
  });
  for (const link of topics)
    link.addEventListener('click', event => {
      event.preventDefault();
      topic = link.dataset.faqCategory!;
      filter();
    });
  addEventListener('hashchange', openHash);
  // Runs before openHash, which returns early without a matching guide and would leave the count
  // and marked link unset.
  filter();
  openHash();
}

function decoded(text: string): string | undefined {
  try {
    return decodeURIComponent(text);
  } catch {
    // Undefined equals no row's id, so a malformed hash such as '%E0%A4%A' opens nothing.
    return undefined;
  }
}
