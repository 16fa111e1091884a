/*
 * Builds the markup of the help dialog from a snapshot of its state and keeps nothing itself. The
 * full dialog holds the conversation and a picker whose result area starts empty; the questions
 * are made separately, so they can be redrawn without touching the search field. The data-faq
 * attributes are the contract with the dialog's code, which reads button presses from them and
 * finds turns and answers by their number. Renaming one means changing both sides.
 */
import { Search } from 'lucide';
import { html, type Markup, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import { SUPPORT_ADDRESS } from '../../shared/support-address';
import type { HomeLanguage } from '../home-texts';
import type { Guide } from './faq-guide';
import type { FaqTexts } from './faq-texts';

export interface FaqView {
  /**
   * The type comes from the global that the data script sets, so the view follows the shape of the
   * guide data without importing it.
   */
  data: NonNullable<typeof NalvoFaqData>;
  language: HomeLanguage;
  texts: FaqTexts;
  /**
   * Handed in as finished markup, since it is repeated in the header, the greeting and every turn.
   */
  avatar: Markup;
  /** The guides asked so far. */
  turns: readonly Guide[];
  /**
   * Put back into the field at each full redraw, so a change of language doesn't lose what was
   * typed.
   */
  query: string;
  /** What an e-mail to a person starts with. */
  message: string;
}

/** The whole dialog; only its questions come later, as they follow every key. */
export function faqDialog(view: FaqView): Markup {
  const { texts, avatar, turns, message } = view;
  // Both parts are encoded because a space, "&" or line break in the message would otherwise cut
  // or garble the mail link.
  const mail = `mailto:${SUPPORT_ADDRESS}?subject=${encodeURIComponent('Kuvo POS')}&body=${encodeURIComponent(message)}`;
  return html`<header>
      ${raw(avatar)}
      <div>
        <h2 id="home-faq-title">${texts.title}</h2>
        <p id="home-faq-subtitle">${texts.subtitle}</p>
        <p class="home-faq-status" data-kuvo-status>${texts.ready}</p>
      </div>
      <button type="button" class="button plain icon-only" data-faq-close aria-label="${texts.close}">×</button>
    </header>
    <div class="home-faq-body">
      <div class="home-faq-thread" role="log" aria-live="off" aria-label="${texts.conversation}">
        <div class="home-faq-row">${raw(avatar)}<div class="home-faq-answer" data-faq-greeting><h3>${texts.welcome}</h3><p>${texts.intro}</p></div></div>
        ${raw(turns.map((guide, at) => turn(view, guide, at)))}
      </div>
      ${raw(picker(view))}
      <p class="home-faq-note">${texts.note}</p>
    </div>
    <footer>
      <a class="button" href="${mail}">${texts.support}</a>
      <p>${texts.privacy}</p>
    </footer>`;
}

/**
 * The number is the turn's place in the conversation. The dialog scrolls to data-faq-turn and
 * types out data-faq-answer, so both have to carry the same index.
 */
function turn({ avatar, language, texts, ...view }: FaqView, guide: Guide, at: number): Markup {
  const { question, steps } = guide[language];
  return html`<section class="home-faq-turn" data-faq-turn="${at}">
    <p class="home-faq-user-message">${question}</p>
    <div class="home-faq-row">${raw(avatar)}<div class="home-faq-answer" data-faq-answer="${at}"><small>Kuvo · ${topicOf(view, language, guide)}</small><ol aria-label="${texts.steps}">${raw(steps.map(step => html`<li>${step}</li>`))}</ol></div></div>
  </section>`;
}

function picker({ data, language, texts, query }: FaqView): Markup {
  // "all" is no topic of the data but the value the dialog starts with and resets to, so it is
  // added here in front.
  const topics = [
    { id: 'all', label: texts.all },
    ...data.categories.map(topic => ({ id: topic.id, label: data.categoryLabel(topic, language) })),
  ];
  // The heading, the results and the label of the browse button are left empty, and no topic is
  // marked as pressed. The dialog fills these in right after drawing and again after each change,
  // which is why the clear button can start hidden.
  return html`<section class="home-faq-picker" aria-label="${texts.choose}">
    <h3>${texts.choose}</h3>
    <form class="home-faq-search field" role="search">
      ${raw(icon(Search))}<label class="unseen" for="home-faq-search">${texts.search}</label>
      <input id="home-faq-search" type="text" value="${query}" placeholder="${texts.placeholder}" autocomplete="off" enterkeyhint="search" aria-controls="home-faq-results">
      <button type="button" class="button plain icon-only" data-faq-clear aria-label="${texts.clear}" hidden>×</button>
    </form>
    <div class="home-faq-topics" role="group" aria-label="${texts.all}">
      ${raw(topics.map(({ id, label }) => html`<button type="button" data-faq-category="${id}">${label}</button>`))}
    </div>
    <h4 id="home-faq-result-count" role="status" aria-live="polite" aria-atomic="true"></h4>
    <div id="home-faq-results"></div>
    <button type="button" class="button" data-faq-browse></button>
  </section>`;
}

/** Guides to ask, or what to do when none fits. */
export function faqQuestions({ language, texts, ...view }: FaqView, guides: readonly Guide[]): Markup {
  // Its button starts over completely, dropping the topic as well as the query, unlike the × in
  // the field, which clears the query alone.
  if (!guides.length)
    return html`<div class="home-faq-empty"><strong>${texts.empty}</strong><p>${texts.emptyHint}</p><button type="button" class="button" data-faq-reset>${texts.clear}</button></div>`;
  return html`${raw(
    guides.map(
      guide =>
        html`<button type="button" class="home-faq-question" data-faq-question="${guide.key}"><small>${topicOf(view, language, guide)}</small>${guide[language].question}<i aria-hidden="true">↗</i></button>`,
    ),
  )}`;
}

/**
 * A category without a topic gives an empty label instead of an error, because the label function
 * accepts undefined.
 */
function topicOf({ data }: Pick<FaqView, 'data'>, language: HomeLanguage, { category }: Guide): string {
  return data.categoryLabel(
    data.categories.find(({ id }) => id === category),
    language,
  );
}
