/*
 * Draws the settings panel for the customer display and wires its buttons. The markup is built
 * from the detected screens, the draft and the saved assignment; the handlers read the marked
 * radio buttons back into the draft and let the assignment functions detect, save or open. Those
 * leave their results in shared state, and the caller's redraw then builds the panel again from
 * it. Binding has to follow each drawing, since the listeners sit on the drawn elements.
 */
import type { DisplayPurpose } from '../../bridge/customer-display/display-assignment';
import type { ScreenDescription } from '../../bridge/customer-display/display-screens';
import { html, type Markup, raw } from '../../shared/page/html';
import { toast } from '../../shell/dialogs/notices';
import { $, $$ } from '../../shell/dom';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { number } from '../../shell/texts/money-text';
import { ticket } from '../../subsystems';
import {
  cashierDisplayConfig,
  cashierDisplayPurposeLabel,
  chooseDisplay,
  detectDisplays,
  keepKnownScreen,
  openChosenDisplay,
  saveDisplaySetup,
  screensText,
} from './display-assignment';
import { cashierDetectedScreens, cashierDisplayManager, knownScreens } from './display-screens';

/**
 * The first entry of each tuple is the value of the radio button and ends up in the saved
 * assignment; the other three are texts, translated when they are drawn.
 */
const PURPOSES: readonly [purpose: DisplayPurpose, title: string, text: string, tag: string][] = [
  [
    'customer_review',
    'Customer Order Review',
    'Live items, quantities, discounts, tax, total, amount paid, and amount due during checkout.',
    'Checkout',
  ],
  [
    'public_library',
    'Public Library',
    'Outlet posters, reusable messages, live queue, and call numbers.',
    'Idle display',
  ],
];

/** Which screen faces the customers, and what they see there. */
export function cashierDisplayPanelMarkup(): Markup {
  const screens = cashierDetectedScreens();
  // Drawing also settles the draft: if its screen is gone from the list, another one is picked
  // here, so the card marked below and the draft agree.
  const draft = keepKnownScreen(screens);
  const saved = cashierDisplayConfig();
  // The footer speaks of what is saved, not of the draft, so a changed but unsaved choice doesn't
  // show here.
  const footer = saved.purpose
    ? `${tr('Saved on this device:')} ${cashierDisplayPurposeLabel(saved.purpose)}`
    : tr('No customer display is assigned on this device yet.');
  return html`<section class="card cashier-settings-card hardware-part" id="display-assignment">
    <header class="hardware-head"><div><p class="eyebrow">${tr('Display assignment')}</p><h3>${tr('Screen detection & assignment')}</h3>
      <p class="quiet">${tr('After testing hardware above, choose the customer-facing content permanently assigned to this POS display.')}</p></div></header>
    ${raw(statusRow(screens.length))}
    ${raw(step(1, 'Choose a physical screen', 'Screen access is requested by your browser and saved only on this device.'))}
    <div class="display-choices">${raw(screens.map((screen, place) => screenChoice(screen, place, screen.key === draft.screen_key, saved)))}</div>
    ${raw(step(2, 'Choose what customers see', 'Only one purpose is assigned to the selected display.'))}
    <div class="display-choices">${raw(PURPOSES.map(purpose => purposeChoice(purpose, draft.purpose)))}</div>
    <p class="note"><strong>${tr('Customer-safe by design')}</strong> ${tr('The review display receives product lines and totals only. Card numbers, payment references, staff permissions, and back-office data are never broadcast.')}</p>
    <footer><p class="quiet">${footer}</p>
      <button type="button" class="button" data-display="open"${!(draft.purpose && draft.screen_key) && ' disabled'}>${tr('Open on selected screen')}</button>
      <button type="button" class="button primary" data-display="save">${tr('Save display setup')}</button></footer>
  </section>`;
}

function step(place: number, title: string, text: string): Markup {
  return html`<div class="numbered-step"><b>${place}</b><div><strong>${tr(title)}</strong><small>${tr(text)}</small></div></div>`;
}

function statusRow(count: number): Markup {
  const detection = state.cashierScreenDetection;
  // A detection made under another store key is left out, and the row falls back to the plain
  // advice for the number of screens.
  const ofThisDisplay = detection?.storeKey === ticket.cashierDisplayStoreKey() ? detection : null;
  const { detecting = false, message, tone = '' } = ofThisDisplay ?? {};
  return html`<div class="notice-line" data-tone="${tone}" role="status">
    <div><strong>${count > 1 ? '✓' : '▣'} ${tr(screensText(count))}</strong><span>${tr(message || screensAdvice(count))}</span></div>
    <button type="button" class="button" data-display="detect"${detecting && ' disabled'}>${tr(detecting ? 'Detecting…' : 'Detect screens')}</button>
  </div>`;
}

function screensAdvice(count: number): string {
  // The order of the cases matters: a count above one needs no further advice. After that comes a
  // browser without access to several screens, and last the browser's own hint whether the desktop
  // is extended.
  if (count > 1) return `${count} screens detected and ready to assign.`;
  // Either sign is enough to pass this: the last detection reported a multi-screen API, or the
  // browser has getScreenDetails. The first also covers a detection that didn't go through the
  // browser's function.
  if (!knownScreens()?.multiScreenApi && !('getScreenDetails' in globalThis))
    return 'This browser exposes the current screen only. Chrome or Edge can request access to connected screens.';
  // This is the browser's global screen object, not one of the detected descriptions. The cast is
  // there because isExtended is missing from the Screen type; where the browser lacks it, the
  // value is undefined and the second text is shown.
  return (screen as Screen & { isExtended?: boolean }).isExtended
    ? 'More than one screen may be connected. Choose Detect screens to identify them.'
    : 'One screen is currently visible to this browser.';
}

function screenChoice(
  screen: ScreenDescription,
  place: number,
  isChosen: boolean,
  saved: { purpose: string; screen_key: string },
): Markup {
  const { key, label, width, height, availWidth, availHeight, isPrimary, isCurrent } = screen;
  const size = `${number(width)} × ${number(height)} · ${tr(`${number(availWidth)} × ${number(availHeight)} available`)}`;
  // Both marks are optional, and filtering before joining avoids a stray dot: a primary screen
  // that isn't the current one gives just 'Primary', and a screen with neither gives an empty
  // string, which leaves out the line below.
  const marks = [isPrimary && tr('Primary'), isCurrent && tr('Current POS screen')].filter(Boolean).join(' · ');
  // The badge marks the saved screen, while isChosen marks the one in the draft. The two can be on
  // different cards until the choice is saved.
  const purpose = saved.purpose && saved.screen_key === key && cashierDisplayPurposeLabel(saved.purpose);
  return choice('display-screen', key, isChosen, [
    html`<strong>${place + 1}. <span data-no-translate>${label}</span></strong><small>${size}</small>`,
    marks && html`<small>${marks}</small>`,
    purpose && html`<span class="badge good">${purpose}</span>`,
  ]);
}

/**
 * The name 'display-purpose' makes the purposes one radio group, apart from 'display-screen', so
 * one of each can be marked. The handlers look the groups up by these same names.
 */
function purposeChoice([purpose, title, text, tag]: (typeof PURPOSES)[number], chosen: string): Markup {
  return choice('display-purpose', purpose, purpose === chosen, [
    html`<strong>${tr(title)}</strong><small>${tr(text)}</small><span class="badge">${tr(tag)}</span>`,
  ]);
}

function choice(name: string, value: string, isChosen: boolean, caption: (Markup | '' | false)[]): Markup {
  return html`<label class="choice"><input type="radio" name="${name}" value="${value}"${isChosen && ' checked'}><span>${raw(caption)}</span></label>`;
}

/** `redraw` draws the diagnostics anew, this panel with them. */
export function bindCashierDisplayPanel(redraw: () => unknown): void {
  const panel = $('#display-assignment');
  // Without the panel on the page or without a display manager nothing is bound. saveDisplaySetup
  // relies on this, as it uses the manager without a check of its own.
  if (!panel || !cashierDisplayManager()) return;
  const button = (name: string) => $<HTMLButtonElement>(`[data-display="${name}"]`, panel)!;
  const take = () => {
    // A group with nothing marked gives '', which the draft accepts as not chosen yet.
    const chosen = (name: string) => $<HTMLInputElement>(`[name="${name}"]:checked`, panel)?.value ?? '';
    return chooseDisplay(chosen('display-screen'), chosen('display-purpose') as DisplayPurpose | '');
  };
  for (const input of $$('input', panel))
    input.addEventListener('change', () => {
      const { screen_key, purpose } = take();
      // The button is switched directly instead of by a redraw, so the person keeps their place in
      // the form while choosing.
      button('open').disabled = !(screen_key && purpose);
    });
  button('detect').addEventListener('click', async () => {
    // The panel isn't redrawn until detection ends, so the busy look is set by hand here.
    // detectDisplays turns its own failures into a message in state, and the redraw then shows
    // either outcome and a fresh button.
    button('detect').disabled = true;
    button('detect').textContent = tr('Detecting…');
    await detectDisplays();
    redraw();
  });
  button('save').addEventListener('click', () => {
    take();
    // An incomplete choice returns before the redraw, so the form stays as it is and can be
    // completed.
    if (!saveDisplaySetup()) return toast('Choose a screen and its customer-facing purpose.', 'error');
    toast('Display setup saved on this POS device.');
    redraw();
  });
  button('open').addEventListener('click', () => {
    take();
    // It is saved with that: the footer and the mark on the screen's card follow.
    void openChosenDisplay().then(redraw);
  });
}
