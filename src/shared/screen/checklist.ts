import { Search, X } from 'lucide';
import { html, type Markup, raw } from '../page/html';
import { icon } from '../page/icon';
import { searchable, wordsOf } from '../texts/word-match';

/** What a checklist says, in the language of its form. */
export interface ChecklistTexts {
  title: string;
  subtitle: string;
  hint?: string;
  search: string;
  clear: string;
  all: string;
  /** The button that hides what isn't ticked. */
  selected: string;
  /** Follows the number of ticks: "selected". */
  count: string;
  none: string;
  /** Follows the number of rows in sight: "shown". */
  shown: string;
  empty: string;
  /** There is nothing to choose from yet. */
  setup: string;
  browse: string;
}

export interface ChecklistRow {
  /** Holds the row's tick box. */
  content: Markup;
  isChosen: boolean;
  /** What people may search for. */
  words: readonly unknown[];
}

interface ChecklistOptions {
  className: string;
  texts: ChecklistTexts;
  rows: readonly ChecklistRow[];
  heads?: Markup;
}

/** A section of a form whose rows are ticked, with a search; those ticked when it opens come first. */
export function checklistMarkup({ className, texts, rows, heads }: ChecklistOptions): Markup {
  const chosen = rows.filter(({ isChosen }) => isChosen);
  const sorted = [...chosen, ...rows.filter(({ isChosen }) => !isChosen)];
  return html`<details class="checklist ${className}" data-no-translate>
    <summary><span><strong>${texts.title}</strong><small>${texts.subtitle}</small></span><span class="checklist-count" aria-live="polite">${countText(chosen.length, texts)}</span></summary>
    <div class="checklist-body">
      ${raw(texts.hint && html`<p class="quiet">${texts.hint}</p>`)}
      <div class="checklist-tools">
        <span class="field search">${raw(icon(Search))}<input type="search" placeholder="${texts.search}" aria-label="${texts.search}" autocomplete="off"><button type="button" data-clear aria-label="${texts.clear}" title="${texts.clear}" hidden>${raw(icon(X))}</button></span>
        <span class="tabs" role="group" aria-label="${texts.title}"><button type="button" class="active" aria-pressed="true" data-show="all">${texts.all}</button><button type="button" aria-pressed="false" data-show="chosen">${texts.selected} <b>${chosen.length}</b></button></span>
      </div>
      ${raw(heads && html`<div class="checklist-heads">${raw(heads)}</div>`)}
      <div class="checklist-rows" role="region" tabindex="0" aria-label="${texts.browse}">${raw(sorted.map(rowMarkup))}</div>
      <p class="checklist-empty"${rows.length > 0 && ' hidden'}>${rows.length ? texts.empty : texts.setup}</p>
      <p class="quiet" role="status"></p>
    </div>
  </details>`;
}

function rowMarkup({ content, isChosen, words }: ChecklistRow): Markup {
  const text = searchable(words.filter(Boolean).join(' '));
  return html`<div class="checklist-row${isChosen && ' selected'}" data-words="${text}">${raw(content)}</div>`;
}

function countText(count: number, texts: ChecklistTexts): string {
  return count ? `${count} ${texts.count}` : texts.none;
}

export interface Checklist {
  /** Counts again, after ticks were changed by others. */
  refresh(): void;
  /** Leaves only what is ticked in sight. */
  showChosen(): void;
}

interface Row {
  element: HTMLElement;
  box: HTMLInputElement;
  words: string;
  /** As it was last counted. */
  isTicked?: boolean;
}

/**
 * Makes a checklist work. Rows are only hidden and shown again, so that ticks and what was typed beside them stay.
 * `ticked` follows each row's tick. Nothing when it works already.
 */
export function bindChecklist(
  section: HTMLDetailsElement,
  texts: ChecklistTexts,
  ticked?: (row: HTMLElement, isTicked: boolean) => void,
): Checklist | undefined {
  if ('bound' in section.dataset) return undefined;
  section.dataset['bound'] = '';
  const find = <Found extends HTMLElement>(selector: string) => section.querySelector<Found>(selector)!;
  const search = find<HTMLInputElement>('input[type="search"]');
  const list = find('.checklist-rows');
  const rows = [...list.querySelectorAll<HTMLElement>('.checklist-row')].map(
    (element): Row => ({
      element,
      box: element.querySelector<HTMLInputElement>('input[type="checkbox"]')!,
      words: element.dataset['words']!,
    }),
  );
  let onlyChosen = false;

  const refresh = () => {
    const words = wordsOf(search.value);
    let [chosen, shown] = [0, 0];
    for (const row of rows) {
      const { checked } = row.box;
      const isShown = (checked || !onlyChosen) && words.every(word => row.words.includes(word));
      if (row.isTicked !== checked) {
        row.isTicked = checked;
        row.element.classList.toggle('selected', checked);
        ticked?.(row.element, checked);
      }
      if (row.element.hidden === isShown) row.element.hidden = !isShown;
      chosen += Number(checked);
      shown += Number(isShown);
    }
    find('.checklist-count').textContent = countText(chosen, texts);
    find('[data-show="chosen"] b').textContent = String(chosen);
    find('[role="status"]').textContent = `${shown} / ${rows.length} ${texts.shown} · ${chosen} ${texts.count}`;
    find('.checklist-empty').hidden = shown > 0;
    list.hidden = !shown;
    find('[data-clear]').hidden = !search.value;
    for (const button of section.querySelectorAll<HTMLElement>('[data-show]')) {
      const isPressed = (button.dataset['show'] === 'chosen') === onlyChosen;
      button.classList.toggle('active', isPressed);
      button.setAttribute('aria-pressed', String(isPressed));
    }
  };
  const showFromTop = () => {
    refresh();
    list.scrollTop = 0;
  };
  /** The row that was just unticked is gone from sight, and the focus with it. */
  const focusNext = (left: Element) => {
    const place = rows.findIndex(({ element }) => element.contains(left));
    const next = [...rows.slice(place + 1), ...rows.slice(0, place)].find(({ element }) => !element.hidden);
    (next?.box ?? find('[data-show="chosen"]')).focus();
  };

  search.addEventListener('input', event => {
    // It changes nothing of the form, which would look through all of itself.
    event.stopPropagation();
    showFromTop();
  });
  search.addEventListener('keydown', event => {
    // It would save the form.
    if (event.key === 'Enter') event.preventDefault();
  });
  section.addEventListener('click', event => {
    const button = (event.target as Element).closest<HTMLElement>('[data-clear], [data-show]');
    if (!button) return;
    if (button.matches('[data-clear]')) search.value = '';
    else onlyChosen = button.dataset['show'] === 'chosen';
    showFromTop();
    if (button.matches('[data-clear]')) search.focus();
  });
  list.addEventListener('change', event => {
    const box = event.target as HTMLInputElement;
    // Whoever sets many boxes tells of each, changed or not.
    if (!rows.some(row => row.box === box && row.isTicked !== box.checked)) return;
    refresh();
    if (onlyChosen && !box.checked) focusNext(box);
  });
  refresh();

  return {
    refresh,
    showChosen() {
      search.value = '';
      onlyChosen = true;
      section.open = true;
      refresh();
    },
  };
}
