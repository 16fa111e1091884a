/*
 * Answers a request for the help page with all guides written into the markup, grouped by topic.
 * The language is taken from the request, and the texts around the guides come from the table
 * here, while the guides and the words of the search come from the shared help data. Topic links
 * are plain anchors and guides are details elements, so both work without scripts. The search
 * starts hidden, since it needs one.
 */
import type { Context } from 'hono';
import { Plus, Search } from 'lucide';
import { html, type Markup, raw } from '../../src/shared/page/html';
import { icon } from '../../src/shared/page/icon';
import { SUPPORT_ADDRESS } from '../../src/shared/support-address';
import type { Guide } from '../../src/site/help/faq-guide';
import { faqData } from '../../src/site/help/home-faq-data';
import type { HomeLanguage } from '../../src/site/home-texts';
import type { RequestContext } from '../service/service';
import { siteLanguage } from './language';
import { sitePage } from './site-page';

const { categories, categoryLabel, copy, entries } = faqData;

/**
 * The intro names the number of guides in words, while the count line on the page is taken from
 * the entries. When guides are added or removed, the intro has to be changed by hand in each
 * language.
 */
const TEXTS: Record<HomeLanguage, Record<'title' | 'heading' | 'intro' | 'topics' | 'empty' | 'write', string>> = {
  en: {
    title: 'Help: the register and the back office, step by step',
    heading: 'Help, step by step',
    intro: 'Seventy guides for the register and the back office. Each takes half a minute.',
    topics: 'Topics',
    empty: 'No guide has all of these words. Try fewer, or',
    write: 'write to us',
  },
  id: {
    title: 'Bantuan: kasir dan back office, langkah demi langkah',
    heading: 'Bantuan, langkah demi langkah',
    intro: 'Tujuh puluh panduan untuk kasir dan back office. Masing-masing setengah menit saja.',
    topics: 'Topik',
    empty: 'Tidak ada panduan yang memuat semua kata ini. Coba lebih sedikit, atau',
    write: 'tulis kepada kami',
  },
  zh: {
    title: '帮助：收银台与后台，一步一步来',
    heading: '帮助，一步一步来',
    intro: '七十篇收银台和后台指南，每篇半分钟就能看完。',
    topics: '主题',
    empty: '没有指南包含所有这些词。请减少几个词，或者',
    write: '写信给我们',
  },
};

/** "/faq": all guides by topic, which the package's script makes searchable. */
export function supportFaq(c: Context<RequestContext>): Response {
  const language = siteLanguage(c);
  const { title, intro } = TEXTS[language];
  const page = sitePage({
    language,
    path: '/faq',
    title,
    description: intro,
    main: content(language),
    styles: ['support-pages'],
    scripts: ['home-faq-data', 'faq-page'],
    root: { 'data-faq-locale': language },
  });
  // With no-cache a browser may keep the page but has to ask the server before using it again, so
  // changed guides show at once.
  c.header('Cache-Control', 'no-cache');
  return c.html(page) as Response;
}

function content(language: HomeLanguage): Markup {
  const { heading, intro, topics, empty, write } = TEXTS[language];
  const { all, search, placeholder, clear, results } = copy[language];
  // The entry 'all' is not a category of the data. Its link leads to #topic-all, the block around
  // all sections, just as the others lead to #topic- and their category's id.
  const links = [{ id: 'all', label: all }, ...categories.map(labelled(language))];
  // The count starts as the number of all entries, which is right while nothing is filtered. The
  // message for an empty result starts hidden. Its sentence ends in the mail link, so the full
  // stop is added after the link, in the Chinese form for Chinese.
  return html`<div class="support-page">
    <div class="support-head"><div class="wide">
      <h1>${heading}</h1>
      <p class="intro">${intro}</p>
      <div data-faq-tools hidden>
        <form class="faq-search field" role="search">
          ${raw(icon(Search))}<label class="unseen" for="faq-search">${search}</label>
          <input id="faq-search" type="text" placeholder="${placeholder}" autocomplete="off" enterkeyhint="search">
          <button type="button" class="button plain icon-only" data-faq-clear aria-label="${clear}">×</button>
        </form>
      </div>
      <img src="/marketing-assets/kuvo.svg" alt="" width="240" height="264">
    </div></div>
    <div class="support-body wide">
      <nav aria-label="${topics}">
        ${raw(links.map(({ id, label }) => html`<a href="#topic-${id}" data-faq-category="${id}">${label}</a>`))}
      </nav>
      <div id="topic-all">
        <p class="quiet" data-faq-count role="status">${results.replace('{count}', String(entries.length))}</p>
        <p class="support-empty" data-faq-empty hidden>${empty} <a href="mailto:${SUPPORT_ADDRESS}">${write}</a>${language === 'zh' ? '。' : '.'}</p>
        ${raw(categories.map(labelled(language)).map(topic => section(topic, language)))}
      </div>
    </div>
  </div>`;
}

/**
 * Takes the language first and the topic second, so that the result can be given straight to map.
 * As a const it is not usable before this line has run, which is fine for the function above, as
 * it is called only on a request.
 */
const labelled = (language: HomeLanguage) => (topic: (typeof categories)[number]) => ({
  id: topic.id,
  label: categoryLabel(topic, language),
});

function section({ id, label }: { id: string; label: string }, language: HomeLanguage): Markup {
  // An entry belongs to the section whose id equals its category. An entry with a category that is
  // not listed would be counted above but shown nowhere, so new categories must be added to the
  // list too.
  const guides = entries.filter(({ category }) => category === id);
  return html`<section class="faq-list" id="topic-${id}" data-faq-topic="${id}" aria-label="${label}">
    <h2>${label}</h2>
    ${raw(guides.map(guide => row(guide, language)))}
  </section>`;
}

/**
 * The guide's key becomes the element's id, so an address ending in # and the key leads to that
 * guide. Keys must therefore be unique on the page. What is left of the guide after the key is
 * read by language.
 */
function row({ key, ...texts }: Guide, language: HomeLanguage): Markup {
  const { question, steps } = texts[language];
  return html`<details id="${key}" data-faq-entry="${key}">
    <summary>${question}${raw(icon(Plus))}</summary>
    <ol class="steps">${raw(steps.map(step => html`<li><p>${step}</p></li>`))}</ol>
  </details>`;
}
