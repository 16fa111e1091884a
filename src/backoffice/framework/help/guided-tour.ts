/*
 * Walks a person through seven controls of the frame, one card at a time. showTutorialStep is the
 * centre: it clamps the step and stores it in state.tutorialStep, uncovers the control, draws the
 * card and places it with the spotlight. The card's buttons run ACTIONS, which either show a
 * neighbouring step or end the tour, so the shared step number ties one card to the next. Progress
 * is saved on the way, but a failed save doesn't hold the tour up.
 */
import { keepFocusInside } from '../../../shared/page/focus';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { animateKuvoCopy, kuvoAvatar } from '../../../shell/account/kuvo-speech';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { saveHelpPreferences } from '../../../shell/help/help-preferences';
import { closeHelpSurface, closeTutorial } from '../../../shell/help/help-surfaces';
import { setMobileNavigation, setNavigationGroup } from '../../../shell/navigation/navigation';
import { state } from '../../../shell/state';
import { tr, trAbout } from '../../../shell/texts/language';

/**
 * The target is a selector, looked up when the step is shown; title and copy go through tr only
 * then, too.
 */
interface TourStep {
  target: string;
  title: string;
  copy: string;
}

const menuEntry = (key: string) => `.main-nav [data-menu-key="${key}"]`;

const tutorialSteps: readonly TourStep[] = [
  {
    target: '#store-switcher-wrap',
    title: 'Choose the active store',
    copy: 'Every order, payment, reservation, stock movement, price, and setting is recorded against the selected store. Check this before changing data.',
  },
  {
    target: menuEntry('dashboard'),
    title: 'Start from Dashboard',
    copy: 'Use the dashboard to review sales, payments, COGS, inventory warnings, and operating activity before opening detailed reports.',
  },
  {
    target: menuEntry('library_items'),
    title: 'Build the product library',
    copy: 'Items, options, variants, toppings, ingredients, barcodes, fees, categories, and sale schedules are managed from the Library.',
  },
  {
    target: '#backoffice-report-link',
    title: 'Verify with reports',
    copy: 'Review daily or monthly sales and download the same operational detail as PDF or Excel.',
  },
  {
    target: menuEntry('business_settings'),
    title: 'Control how sales behave',
    copy: 'Taxes, extra fees, sales types, payment methods, printers, receipts, and operating reasons are configured under Business Settings.',
  },
  {
    target: menuEntry('employees'),
    title: 'Give each person the right workspace',
    copy: 'Assign cashier, kitchen, delivery, or back-office views and restrict access with role permissions and store assignments.',
  },
  {
    target: '#zav-guide-button',
    title: 'Help is always available',
    copy: 'Open Kuvo POS Guide to search every screen, restart this tour, choose how often tooltips appear, or review tips you dismissed.',
  },
];

/**
 * Index of the final step, 6 for the seven above.
 */
const LAST = tutorialSteps.length - 1;

export function startGuidedTour(): void {
  showTutorialStep(0);
}

/** Shows one control of the frame and tells what it is for. Where it is missing, the tour ends. */
export function showTutorialStep(index: number = state.tutorialStep): void {
  closeHelpSurface();
  // Numbers out of range are pulled in: 9 becomes 6 and -1 becomes 0, so the lookup below finds a
  // step.
  state.tutorialStep = Math.max(0, Math.min(LAST, index));
  const step = tutorialSteps[state.tutorialStep]!;
  const target = $(step.target);
  if (!target) return;
  // A control inside a closed details element has no box to measure, so its group is opened first.
  const group = target.closest<HTMLDetailsElement>('details:not([open])');
  if (group) setNavigationGroup(group, true, false);
  // Narrow screens have the menu in a drawer.
  const drawer = target.closest<HTMLElement>('#sidebar');
  // Also closes the drawer when the control lies outside the sidebar.
  setMobileNavigation(!!drawer);
  const region = $('#tutorial-root')!;
  draw(region, tourMarkup(step));
  const card = region.querySelector<HTMLElement>('.tour-card')!;
  const place = () => {
    // The drawer still moves while somebody goes on.
    if (!card.isConnected) return;
    // Scrolled before measuring, since both positions are taken from the window and would be stale
    // afterwards.
    target.scrollIntoView?.({ block: 'center' });
    putSpotlight(region.querySelector<HTMLElement>('.tour-spotlight'), target);
    tutorialPosition(card, target);
  };
  const focus = () => card.querySelector<HTMLElement>('.primary')?.focus({ preventScroll: true });
  place();
  // The first placing may measure the drawer on its way; this one corrects it when the move is
  // over.
  drawer?.addEventListener('transitionend', place, { once: true });
  animateKuvoCopy(card.querySelector('p'));
  card.addEventListener('keydown', event => event.key === 'Tab' && keepFocusInside(card, event));
  card.addEventListener('click', ({ target: pressed }) => {
    const action = (pressed as Element).closest<HTMLElement>('[data-tour]')?.dataset['tour'];
    if (action) ACTIONS[action]!();
  });
  focus();
  // A drawer that opens goes to the entry of its page first.
  if (document.body.classList.contains('nav-open'))
    requestAnimationFrame(() => {
      place();
      focus();
    });
}

const ACTIONS: Readonly<Record<string, () => void>> = {
  exit: () => void endTour({ skipped: true }, 'Tour closed. Open Kuvo POS Guide any time.'),
  finish: () => void endTour({ completed: true }, 'Guided tour complete.'),
  back: () => showTutorialStep(stepBeside(-1)),
  next() {
    // Worked out once, before showTutorialStep changes the state it counts from.
    const current_step = stepBeside(1);
    // Nobody waits for it.
    saveHelpPreferences({ current_step }).catch(() => undefined);
    showTutorialStep(current_step);
  },
};

/** Leaves out what the person's role doesn't show. */
function stepBeside(by: 1 | -1): number {
  // From step 0 with step 1 hidden, going on gives 2. The first and last are never skipped, which
  // ends the loop in both directions. A control that is missing, not hidden, also stops it.
  let step = state.tutorialStep + by;
  while (step > 0 && step < LAST && $(tutorialSteps[step]!.target)?.hidden) step += by;
  return step;
}

async function endTour(how: { skipped: true } | { completed: true }, done: string): Promise<void> {
  // The tour is closed before the save is awaited, so a slow or failed request doesn't keep
  // anybody in it.
  closeTutorial();
  setMobileNavigation(false);
  toast(tr(done));
  await saveHelpPreferences({ current_step: state.tutorialStep, ...how }).catch(() => undefined);
}

const px = (value: number) => `${Math.round(value)}px`;

function putSpotlight(spotlight: HTMLElement | null, target: Element): void {
  const { left, top, width, height } = target.getBoundingClientRect();
  // Five pixels of margin on each side: a control at left 100 and 40 wide gives left 95 and width
  // 50.
  const box = { left: left - 5, top: top - 5, width: width + 10, height: height + 10 };
  for (const [side, value] of Object.entries(box)) spotlight?.style.setProperty(side, px(value));
}

function tourMarkup({ title, copy }: TourStep): Markup {
  // Counted from 0, so at 2 the card reads 3/7 and three marks are done.
  const at = state.tutorialStep;
  const marks = tutorialSteps.map((_, step) => html`<i${step <= at && ' class=done'}></i>`);
  return html`<div class="tour-backdrop"></div>
    <div class="tour-spotlight"></div>
    <section class="tour-card" role="dialog" aria-modal="true" aria-label="${trAbout(tr(title), 'Guided tour: {x}')}">
      <header>${raw(kuvoAvatar())}<div><small>${tr('Kuvo POS Guide')} · ${at + 1}/${tutorialSteps.length}</small><strong data-no-translate>Kuvo</strong></div></header>
      <h2>${tr(title)}</h2>
      <p>${tr(copy)}</p>
      <div class="tour-progress" aria-hidden="true">${raw(marks)}</div>
      <footer>
        <button type="button" class="button plain" data-tour="exit">${tr('Exit tour')}</button>
        ${raw(at > 0 && html`<button type="button" class="button" data-tour="back">${tr('Back')}</button>`)}
        <button type="button" class="button primary" data-tour="${at < LAST ? 'next' : 'finish'}">${tr(at < LAST ? 'Next' : 'Finish')}</button>
      </footer>
    </section>`;
}

const EDGE = 14;
const ROOM = 360;

/** Puts the card at the right of its control, or below it where there is no room. */
export function tutorialPosition(card: HTMLElement, target: Element): void {
  // 360 wide at most, less in a narrow window: 380 gives 352.
  const width = Math.min(ROOM, innerWidth - 2 * EDGE);
  const height = card.offsetHeight;
  const control = target.getBoundingClientRect();
  const farLeft = innerWidth - width - EDGE;
  const farTop = innerHeight - height - EDGE;
  // In a window 1280 wide, a control ending at 240 leaves room (240 + 360 + 16 = 616), and the
  // card starts at 256. One ending at 1000 would need 1376, so the card goes below.
  const isBelow = control.right + width + 16 > innerWidth;
  const left = isBelow
    ? Math.max(EDGE, Math.min(control.left, farLeft))
    : Math.min(farLeft, Math.max(EDGE, control.right + 16));
  const top = Math.min(farTop, isBelow ? control.bottom + EDGE : Math.max(EDGE, control.top));
  card.style.setProperty('--left', px(left));
  // The edge has the last word: a card taller than the window makes farTop negative, and its head
  // must stay in view.
  card.style.setProperty('--top', px(Math.max(EDGE, top)));
}
