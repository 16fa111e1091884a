/*
 * Draws the bar that chooses outlet and period for a statement, and runs the cycle behind it. A
 * change in the bar stores the choice, marks it at once and reads the statement again; the answer
 * redraws the page and binds a new bar to it. Replies that arrive after the page was left are
 * dropped. The statement itself is passed in as functions for reading, content and binding, so
 * this code knows nothing of its figures.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { FinanceReport } from '../../../shared/records';
import { showOwnName } from '../../../shared/reports/report-screen';
import { toast } from '../../../shell/dialogs/notices';
import { $, $$ } from '../../../shell/dom';
import { notePage, noteScreen } from '../../../shell/late-replies';
import { tr } from '../../../shell/texts/language';
import { chooseStatement, chosenStatement, downloadFinanceStatement, type StatementChoice } from './finance-data';

/** The head's buttons that take the statement along. */
export function exportButtons(primary = ''): Markup {
  const button = (format: string, text: string, className = '') =>
    html`<button type="button" class="button ${className}" data-statement-export="${format}">↓ ${tr(text)}</button>`;
  return html`${raw(button('pdf', 'Download PDF'))}${raw(button('xlsx', 'Download Excel', primary))}`;
}

/** For which outlets and which time the statement speaks. */
export function statementBar(report: FinanceReport, choice: StatementChoice): Markup {
  const option = (key: 'scope' | 'period', value: string, name: string) =>
    html`<button type="button" data-statement-${key}="${value}" aria-pressed="${String(choice[key] === value)}" class="${choice[key] === value && 'active'}">${tr(name)}</button>`;
  const label = tr('Statement period');
  // The input's type and its earliest value belong together: a date field needs a full day, a
  // month field just year and month, or the browser ignores the limit.
  const [type, earliest] = choice.period === 'daily' ? ['date', '2000-01-01'] : ['month', '2000-01'];
  return html`<div class="statement-bar">
    <div class="tabs" role="group" aria-label="${tr('Outlets')}">${raw(option('scope', 'store', 'This store'))}${raw(option('scope', 'company', 'Entire company'))}</div>
    <div class="tabs" role="group" aria-label="${label}">${raw(option('period', 'daily', 'Daily'))}${raw(option('period', 'monthly', 'Monthly'))}</div>
    <label class="field"><input type="${type}" min="${earliest}" data-statement-anchor value="${choice.anchor}" aria-label="${label}"></label>
    <p data-no-translate><strong>${report.range.label}</strong> <small>${placeOf(report, choice)} · ${report.timezone}</small></p>
  </div>`;
}

/** The company's name, or the outlet's. */
export function placeOf({ company, store }: FinanceReport, { scope }: Pick<StatementChoice, 'scope'>): string {
  return scope === 'company' ? company.brand_name : store.name;
}

interface StatementPage {
  read: (force: boolean) => Promise<FinanceReport>;
  content: (report: FinanceReport, choice: StatementChoice) => Markup;
  /** Lists what the statement counts. */
  bind: (page: HTMLElement, report: FinanceReport) => void;
  /** Without a date the statement is of today. */
  emptyIsToday?: boolean;
}

/** Reads the chosen statement and draws it, unless somebody has gone elsewhere meanwhile. */
export async function showStatement(statement: StatementPage, force: boolean): Promise<void> {
  // Has to be noted before the wait, as it is compared with what is on screen afterwards. The
  // choice is also taken first, so the page is labelled with the one in force when reading began.
  const isNewest = notePage();
  const choice = chosenStatement();
  const report = await statement.read(force);
  if (!isNewest()) return;
  const host = $('#main-content')!;
  draw(host, statement.content(report, choice));
  showOwnName(host);
  // Looked up after drawing, since the elements to bind do not exist before. A failed read throws
  // earlier, leaving the page on show as it was.
  const page = $('.statement-page', host)!;
  bindStatementBar(page, choice, statement);
  statement.bind(page, report);
}

/**
 * Counts the choices made across pages. It lives outside the function because each drawing binds
 * anew, and a count kept inside would start over.
 */
let choices = 0;

/** Makes the bar and the exports work. Until another choice is read, the figures on show stay, dimmed. */
function bindStatementBar(page: HTMLElement, shown: StatementChoice, statement: StatementPage): void {
  // What the page says it shows: after a failure that is the choice before.
  let marked = shown;
  const mark = (choice: StatementChoice) => {
    marked = choice;
    markOptions(page, choice);
  };
  const field = $<HTMLInputElement>('[data-statement-anchor]', page)!;
  // On success nothing is tidied up here, as the page is drawn afresh with its own marks. The
  // forced read asks for the statement anew.
  const choose = async (change: Partial<StatementChoice>) => {
    const isCurrent = noteScreen();
    const own = ++choices;
    chooseStatement(change);
    mark(chosenStatement());
    page.setAttribute('aria-busy', 'true');
    try {
      await showStatement(statement, true);
    } catch (failure) {
      // If a first choice fails after a second was made, own is 1 and choices is 2, so the failure
      // stays silent and the page remains dimmed for the second. The same goes for a failure after
      // the screen was left.
      if (own !== choices || !isCurrent()) return;
      toast((failure as Error).message, 'error');
      mark(shown);
      // The field keeps what was typed, unlike the buttons, which mark has just set back, so its
      // value is restored separately.
      field.value = shown.anchor;
      page.removeAttribute('aria-busy');
    }
  };
  const options = (key: 'scope' | 'period') => $$<HTMLButtonElement>(`[data-statement-${key}]`, page);
  for (const button of options('scope'))
    button.addEventListener('click', () => choose({ scope: choiceOf(button, 'scope') as StatementChoice['scope'] }));
  for (const button of options('period'))
    button.addEventListener('click', () => choose({ period: choiceOf(button, 'period') as StatementChoice['period'] }));

  field.addEventListener('change', () => {
    // A date outside the limits or half typed is ignored. An emptied field counts as a choice just
    // for statements that take it as today; the profit and loss page does not ask for that.
    if (field.validity.valid && (field.value || statement.emptyIsToday)) void choose({ anchor: field.value });
  });
  // The marked choice is read at the click, not when the page is bound, so a download asks for
  // what the bar shows at that moment.
  for (const button of $$<HTMLButtonElement>('[data-statement-export]', page))
    button.addEventListener('click', () => downloadFinanceStatement(choiceOf(button, 'export')!, button, marked));
}

function choiceOf(element: Element, key: string): string | null {
  return element.getAttribute(`data-statement-${key}`);
}

/**
 * Changes the buttons in place so that a click is answered before the new statement arrives, and
 * so that they can be set back if it fails.
 */
function markOptions(page: HTMLElement, choice: StatementChoice): void {
  for (const key of ['scope', 'period'] as const)
    for (const button of $$(`[data-statement-${key}]`, page)) {
      const isChosen = choiceOf(button, key) === choice[key];
      button.classList.toggle('active', isChosen);
      button.setAttribute('aria-pressed', String(isChosen));
    }
}
