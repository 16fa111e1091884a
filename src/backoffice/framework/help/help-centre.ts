/*
 * Opens the help dialog over the current screen and keeps it up to date while a person uses it.
 * openHelpCenter makes sure the preferences belong to the signed-in user, closes other help, opens
 * the layer and then fills the topic list. Presses and typing are caught at the layer's root:
 * press turns them into closing, the inspector, the tour or a preference change, and typing
 * redraws just the list. The choices have a host of their own, so a changed preference redraws
 * them without touching the search.
 */
import { Search } from 'lucide';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import { sameId } from '../../../shared/row-by-id';
import { type Layer, openLayer } from '../../../shared/screen/layer';
import { animateKuvoCopy, kuvoAvatar } from '../../../shell/account/kuvo-speech';
import { toast } from '../../../shell/dialogs/notices';
import { $, $$ } from '../../../shell/dom';
import { changeHelpPreferences, loadHelpPreferences } from '../../../shell/help/help-preferences';
import {
  closeHelpCenter,
  closeHelpPopover,
  closeTutorial,
  startHelpInspector,
  stopHelpInspector,
} from '../../../shell/help/help-surfaces';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { number } from '../../../shell/texts/money-text';
import { startGuidedTour } from './guided-tour';
import { availableHelpTopics, currentScreenHelp, type HelpTopic } from './help-topics';

/**
 * The mode values are compared with state.helpMode and sent back as help_mode, so they are data,
 * not wording. modeChoice counts on finding the current one here.
 */
const MODES = [
  {
    mode: 'always',
    label: 'Always show',
    hint: 'Best while learning',
    explanation: 'Show tips every time a control is hovered or focused, even if that tip was dismissed before.',
  },
  {
    mode: 'new',
    label: 'Until dismissed',
    hint: 'Optional',
    explanation: 'Show tips until you dismiss each one. Dismissed tips can be restored here.',
  },
  {
    mode: 'off',
    label: 'Only when requested',
    hint: 'Recommended',
    explanation: 'Do not open tips automatically. F1, touch Explain mode, and this Help Center remain available.',
  },
];

/** Shows what the current screen is for, the guides to every other one, and which help a person wants. */
export async function openHelpCenter(): Promise<void> {
  const userId = state.boot?.user.id;
  if (!userId) return;
  if (!sameId(state.tutorial?.user_id, userId)) await loadHelpPreferences();
  // Somebody else may have signed in during the wait; the dialog must not open for them on the
  // earlier call.
  if (state.boot?.user.id !== userId) return;
  closeTutorial();
  closeHelpPopover();
  stopHelpInspector();
  // An earlier Help Center goes too, so that ids such as help-choices, by which the parts are
  // looked up, aren't in the page twice.
  closeHelpCenter();
  const layer = openLayer({
    host: $('#help-root')!,
    className: 'help-center-backdrop',
    content: centre(),
  });
  // Needs the layer in the page, because it looks its list up by id.
  renderHelpCenterTopics();
  layer.root.addEventListener('click', event => press(layer, event));
  // The search field is the dialog's only input, so the target's value is the query.
  layer.root.addEventListener('input', event => renderHelpCenterTopics((event.target as HTMLInputElement).value));
  requestAnimationFrame(() => $('.help-center .modal-close')?.focus({ preventScroll: true }));
  animateKuvoCopy($('.help-center .help-here p'));
}

function centre(): Markup {
  const { title, copy } = currentScreenHelp();
  return html`<section class="modal wide help-center" role="dialog" aria-modal="true" aria-labelledby="help-center-title" tabindex="-1">
    <header class="modal-head">
      ${raw(kuvoAvatar())}
      <div><p>${tr('Kuvo POS Guide')}</p><h2 id="help-center-title">${tr('Help Center')}</h2></div>
      <button type="button" class="modal-close" data-help-close aria-label="${tr('Close Help Center')}">×</button>
    </header>
    <div class="modal-body">
      <section class="help-here">
        <small>${tr('YOU ARE HERE')}</small>
        <h3>${title}</h3>
        <p>${copy}</p>
        <button type="button" class="button" data-help-inspect>${tr('Explain a control')}</button>
      </section>
      <div id="help-choices">${raw(choices())}</div>
      ${raw(state.route !== 'pos' && tourOffer())}
      <section>
        <h3>${tr('All screen guides')}</h3>
        <p class="quiet">${tr('Search a task or open a guide for any menu you can access.')}</p>
        <label class="field">${raw(icon(Search))}<input type="search" placeholder="${tr('Search printer, item, member, tax…')}" aria-label="${tr('Search screen guides')}" autocomplete="off"></label>
        <div class="help-topics" id="help-center-topics"></div>
      </section>
    </div>
    <footer class="modal-foot">
      <span class="quiet help-keys"><kbd>F1</kbd> ${tr('contextual help')} <kbd>Esc</kbd> ${tr('close')}</span>
      <button type="button" class="button primary" data-help-close>${tr('Done')}</button>
    </footer>
  </section>`;
}

/**
 * Kept apart from centre, because showChoices draws the same part again after a change.
 */
const choices = () => html`${raw(modeChoice())}${raw(dismissedTips())}`;

function modeChoice(): Markup {
  const buttons = MODES.map(
    ({ mode, label, hint }) =>
      html`<button type="button" data-help-mode="${mode}" aria-pressed="${String(state.helpMode === mode)}"><strong>${tr(label)}</strong><small>${tr(hint)}</small></button>`,
  );
  const chosen = MODES.find(({ mode }) => mode === state.helpMode)!;
  return html`<section>
    <h3>${tr('How often should detailed tips appear?')}</h3>
    <div class="help-modes" role="group" aria-label="${tr('Tooltip display preference')}">${raw(buttons)}</div>
    <p class="quiet">${tr(chosen.explanation)}</p>
  </section>`;
}

function dismissedTips(): Markup {
  // At 0 the plural text is used and the button is disabled, as there is nothing to restore.
  const count = state.dismissedTips.size;
  return html`<section class="help-row">
    <div><h3>${tr(count === 1 ? '{n} dismissed tip' : '{n} dismissed tips').replace('{n}', number(count))}</h3>
      <p class="quiet">${tr('Restore dismissed explanations so they appear again in “Until dismissed” mode.')}</p></div>
    <button type="button" class="button" data-help-restore${!count && ' disabled'}>${tr('Review all again')}</button>
  </section>`;
}

function tourOffer(): Markup {
  return html`<section class="help-row">
    <div><h3>${tr('Guided introduction')}</h3>
      <p class="quiet">${tr('Walk through store selection, dashboard, product library, reports, business settings, employees, and where to find help.')}</p></div>
    <button type="button" class="button" data-help-tour>${tr('Start guided tour')}</button>
  </section>`;
}

/** Lists the guides that have these words. */
export function renderHelpCenterTopics(query = ''): void {
  const list = $('#help-center-topics');
  // The dialog may be closed, and then there is nothing to fill.
  if (!list) return;
  // Kept for the listeners below: the button at 2 opens topics[2], because buttons and topics have
  // the same order. A new query makes new buttons with an array of their own.
  const topics = topicsWith(query);
  draw(
    list,
    topics.length
      ? html`${raw(topics.map(topicButton))}`
      : html`<div class="empty"><strong>${tr('No matching guide found')}</strong><p>${tr('Try a feature name such as printer, member, ingredient, promotion, payment, or report.')}</p></div>`,
  );
  for (const [at, button] of $$('button', list).entries())
    button.addEventListener('click', () => {
      // Closed before the click, so the screen that opens isn't left behind the dialog.
      closeHelpCenter();
      // The menu knows best what its entries open.
      topics[at]!.link.click();
    });
}

function topicsWith(query: string): HelpTopic[] {
  // ' Printer ' becomes 'printer'. An empty query is contained in every text, so the full list
  // shows.
  const needle = query.trim().toLowerCase();
  // The four texts are joined by spaces, so a match may run from one into the next. The query has
  // to occur as one piece, not word by word.
  return availableHelpTopics().filter(({ label, title, copy, group }) =>
    [label, title, copy, group].join(' ').toLowerCase().includes(needle),
  );
}

function topicButton({ group, label, copy }: HelpTopic): Markup {
  return html`<button type="button"><small>${group}</small><strong>${label}</strong><span>${copy}</span><i aria-hidden="true">→</i></button>`;
}

function press(layer: Layer, { target }: Event): void {
  // Finds the button from whatever inside it was hit, such as its small hint.
  const pressed = (selector: string) => (target as Element).closest<HTMLElement>(selector);
  const mode = pressed('[data-help-mode]')?.dataset['helpMode'];
  // A press on the root itself is one on the backdrop beside the dialog, and closes it like the
  // buttons.
  if (target === layer.root || pressed('[data-help-close]')) layer.close();
  else if (pressed('[data-help-inspect]')) startHelpInspector();
  else if (pressed('[data-help-tour]')) {
    // The layer goes first, because the tour points at controls that it would cover.
    layer.close();
    startGuidedTour();
  } else if (pressed('[data-help-restore]'))
    void change({ dismissed_tips: [] }, 'All dismissed tips are ready to review again.');
  else if (mode) void change({ help_mode: mode }, 'Help preference saved.');
}

async function change(choice: Parameters<typeof changeHelpPreferences>[0], done: string): Promise<void> {
  try {
    // The success text waits for the change; a rejection skips it and shows its own message
    // instead, so press can drop the promise.
    await changeHelpPreferences(choice, showChoices);
    toast(tr(done));
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}

/** Whoever chose with the keyboard stays where they were. */
function showChoices(): void {
  const host = $('#help-choices');
  // The answer can come after the dialog was closed.
  if (!host) return;
  // Read before drawing, since replacing the focused button loses the focus; afterwards the chosen
  // mode gets it.
  const hadFocus = host.contains(document.activeElement);
  draw(host, choices());
  if (hadFocus) $('[aria-pressed="true"]', host)?.focus({ preventScroll: true });
}
