/*
 * Runs the help dialog: it keeps the conversation, the query and the chosen topic, and redraws
 * from them. A full redraw replaces the dialog's contents and happens on opening, on a new answer
 * and on a change of language; searching and browsing redraw just the results, so the field keeps
 * its focus and a running text goes on. Clicks are caught on the dialog itself and outlive
 * redraws, while the field and form get new listeners each time. One typing runs at a time and is
 * finished before its element is replaced.
 */
import { keepFocusInside } from '../../shared/page/focus';
import { draw } from '../../shared/page/html';
import type { HomeLanguage } from '../home-texts';
import type { Guide } from './faq-guide';
import { type FaqView, faqDialog, faqQuestions } from './home-faq-view';
import type { Typing } from './kuvo-companion';

/** How far below the edge of the conversation a new answer starts. */
const HEADROOM = 12;
/**
 * At most this many; a small topic may offer fewer.
 */
const RELATED = 4;

export interface HomeFaq {
  setLanguage(code: string): void;
}

/** Makes the assistant's dialog for the page's button. Without the guides, the button or Kuvo there is none. */
export function createHomeFaq(): HomeFaq | undefined {
  const data = globalThis.NalvoFaqData;
  const kuvo = globalThis.KuvoCompanion;
  const launcher = document.querySelector<HTMLButtonElement>('#home-faq-launcher');
  // Leaves before anything is added to the page. The function declarations below are hoisted, so
  // TypeScript forgets this check inside them, hence data! and launcher!.
  if (!data || !kuvo || !launcher) return undefined;

  const dialog = document.createElement('dialog');
  dialog.id = 'home-faq-dialog';
  dialog.className = 'home-faq-dialog';
  dialog.setAttribute('aria-labelledby', 'home-faq-title');
  dialog.setAttribute('aria-describedby', 'home-faq-subtitle');
  document.body.append(dialog);
  // Made once and put back after each redraw, so it stays the same live region.
  const announcer = document.createElement('p');
  announcer.className = 'kuvo-sr-only';
  announcer.setAttribute('role', 'status');
  announcer.setAttribute('aria-live', 'polite');

  let language: HomeLanguage = 'en';
  let category = 'all';
  let query = '';
  let browsesAll = false;
  // Closing the dialog doesn't empty this, so the conversation is still there when it opens again.
  const turns: Guide[] = [];
  let wasOpened = false;
  let typing: Typing | undefined;

  // The "!" only quiets the compiler: a selector may still find nothing, as with the first
  // question of an empty result.
  const find = <Found extends HTMLElement = HTMLElement>(selector: string) => dialog.querySelector<Found>(selector)!;
  const field = () => find<HTMLInputElement>('#home-faq-search');
  const focus = (element: HTMLElement) => element.focus({ preventScroll: true });
  const view = (): FaqView => ({
    data,
    language,
    turns,
    query,
    texts: data.copy[language],
    avatar: kuvo.avatar(),
    message:
      globalThis.NalvoHomeCopy?.whatsappMessages[language].general || 'Hello Kuvo POS, I need help using Kuvo POS.',
  });

  function render(): void {
    // Finishing first lets the old text complete on elements that are still in the dialog.
    typing?.finish();
    draw(dialog, faqDialog(view()));
    announcer.textContent = '';
    dialog.append(announcer);
    const { launcher: label, open } = data!.copy[language];
    // Only the last direct span is the label; the button needs at least one.
    const shown = launcher!.querySelectorAll(':scope > span');
    shown[shown.length - 1]!.textContent = label;
    launcher!.setAttribute('aria-label', open);
    renderResults();
    field().addEventListener('input', () => {
      query = field().value;
      // A query searches all topics, but typing mere spaces leaves the topic alone.
      if (query.trim()) category = 'all';
      renderResults();
    });
    find('.home-faq-search').addEventListener('submit', event => {
      // Keeps the browser from sending the form and leaving the page.
      event.preventDefault();
      const found = search();
      if (found.length === 1) ask(found[0]!);
      else find('.home-faq-question')?.focus();
    });
  }

  const search = () => data.search(query, category, language);

  /** What somebody searched for or browses, else what goes with the last answer, else what most people ask. */
  function results(): { heading: string; guides: Guide[] } {
    const { results, related, popular } = data!.copy[language];
    // Any of the three is enough. After "browse all", the query is blank and the topic "all", so
    // the search returns every guide.
    if (query.trim() || category !== 'all' || browsesAll) {
      const guides = search();
      return { heading: results.replace('{count}', String(guides.length)), guides };
    }
    const last = turns[turns.length - 1];
    if (!last) return { heading: popular, guides: data!.popular.map(key => guideOf(key)!) };
    // Only the last guide is left out; ones answered earlier may be offered again.
    const alike = data!.entries.filter(guide => guide.category === last.category && guide !== last);
    return { heading: related, guides: alike.slice(0, RELATED) };
  }

  const guideOf = (key: string | undefined) => data.entries.find(guide => guide.key === key);

  function renderResults(): void {
    const { heading, guides } = results();
    find('#home-faq-result-count').textContent = heading;
    draw(find('#home-faq-results'), faqQuestions(view(), guides));
    const browse = find('[data-faq-browse]');
    browse.textContent = data!.copy[language].browse.replace('{count}', String(data!.entries.length));
    browse.hidden = !!query.trim() || category !== 'all' || browsesAll;
    // Tests the untrimmed query, so a field holding just spaces can be cleared.
    find('[data-faq-clear]').hidden = !query;
    for (const topic of dialog.querySelectorAll<HTMLElement>('[data-faq-category]'))
      topic.setAttribute('aria-pressed', String(topic.dataset.faqCategory === category));
  }

  // Call this after drawing, with an element of the current dialog. Where motion is reduced, the
  // completion runs before animate returns, so it must not rely on the typing variable.
  function speak(element: HTMLElement): void {
    const { typing: label, showNow: skipLabel, ready } = data!.copy[language];
    const status = find('[data-kuvo-status]');
    status.textContent = label;
    typing = kuvo!.animate(element, {
      delay: 520,
      duration: 1800,
      label,
      skipLabel,
      onComplete() {
        status.textContent = ready;
        // biome-ignore lint/performance/useDomNodeTextContent: read aloud, its steps would run together.
        announcer.textContent = element.innerText;
        // "Show now" is gone, and the focus with it.
        if (dialog.open && !dialog.contains(document.activeElement)) focus(find('[data-faq-close]'));
      },
    });
  }

  function showLastTurn(): void {
    const body = find('.home-faq-body');
    const turn = find(`[data-faq-turn="${turns.length - 1}"]`);
    // Moves by the distance between the two tops, less the headroom: a turn at 500 in a body at
    // 100 scrolls 388 further and ends up 12 below the edge.
    body.scrollTop += turn.getBoundingClientRect().top - body.getBoundingClientRect().top - HEADROOM;
  }

  // The order matters: the guide joins the turns before the redraw, so its answer exists to be
  // scrolled to and typed. The redraw also removes the question just pressed, so the focus moves
  // to the close button.
  function ask(guide: Guide | undefined): void {
    if (!guide) return;
    typing?.finish();
    turns.push(guide);
    reset();
    render();
    showLastTurn();
    speak(find(`[data-faq-answer="${turns.length - 1}"]`));
    focus(find('[data-faq-close]'));
  }

  // Changes the state only; the caller has to draw.
  function reset(): void {
    query = '';
    category = 'all';
    browsesAll = false;
  }

  function showEmptyField(): void {
    renderResults();
    // The results are redrawn without the field, so its text is cleared by hand. This fires no
    // input event.
    field().value = '';
    focus(field());
  }

  // The names are dataset keys: data-faq-close arrives as faqClose.
  const presses: Readonly<Record<string, (value: string) => void>> = {
    faqClose: () => dialog.close(),
    faqQuestion: key => ask(guideOf(key)),
    faqCategory(id) {
      category = id;
      // Without this, going back to the topic "all" would show popular or related questions
      // instead of all guides.
      browsesAll = true;
      renderResults();
    },
    faqBrowse() {
      browsesAll = true;
      renderResults();
    },
    faqReset() {
      reset();
      showEmptyField();
    },
    faqClear() {
      query = '';
      showEmptyField();
    },
  };

  dialog.addEventListener('click', ({ target }) => {
    const button = (target as Element).closest<HTMLElement>('button');
    for (const [name, press] of Object.entries(presses)) {
      const value = button?.dataset[name];
      // Attributes without a value arrive as an empty string, so testing for truth would ignore
      // the close button.
      if (value !== undefined) press(value);
    }
  });
  closeFromOutside(dialog);
  dialog.addEventListener('keydown', event => event.key === 'Tab' && keepFocusInside(dialog, event));
  // Also runs when Escape closes the dialog. It is no longer open by then, so finishing the text
  // doesn't pull the focus back in before the launcher gets it.
  dialog.addEventListener('close', () => {
    typing?.finish();
    document.body.classList.remove('home-faq-open');
    launcher.setAttribute('aria-expanded', 'false');
    focus(launcher);
  });
  launcher.addEventListener('click', () => {
    render();
    // Has to come before speaking and scrolling: a closed dialog has no layout to measure or to
    // read lines from.
    dialog.showModal();
    launcher.setAttribute('aria-expanded', 'true');
    document.body.classList.add('home-faq-open');
    focus(find('[data-faq-close]'));
    if (!wasOpened) speak(find('[data-faq-greeting]'));
    wasOpened = true;
    if (turns.length) showLastTurn();
  });

  // Gives the launcher its label before anybody opens the dialog.
  render();
  return {
    setLanguage(code) {
      // Codes that match no language fall back to English.
      language = data.lang(code);
      render();
    },
  };
}

/** A press beside the dialog closes it; one that only ends there doesn't. */
function closeFromOutside(dialog: HTMLDialogElement): void {
  let startedOutside = false;
  const isOutside = ({ target, clientX, clientY }: MouseEvent) => {
    const { left, right, top, bottom } = dialog.getBoundingClientRect();
    // A click on the backdrop reports the dialog as its target, but so does one on the dialog's
    // own padding, so the position decides. With a left edge at 100, x = 60 is outside and x = 100
    // is not.
    return target === dialog && (clientX < left || clientX > right || clientY < top || clientY > bottom);
  };
  dialog.addEventListener('pointerdown', event => {
    startedOutside = isOutside(event);
  });
  dialog.addEventListener('click', event => {
    // Selecting text and letting go beside the dialog also ends in a click on it, but that press
    // began inside.
    if (startedOutside && isOutside(event)) dialog.close();
    startedOutside = false;
  });
}
