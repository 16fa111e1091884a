/*
 * Drives the help popover, the help centre and the guided tour through clicks on a drawn main
 * page, with prepared answers in place of the server. Before each test the session, the route and
 * the help preferences are set anew and open help is closed, so that no test depends on what
 * another dismissed. Clicks start work that nobody awaits, so the tests wait with settled before
 * they look at what was sent or shown.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { answerRequests, drawMainPage, MAIN_PAGE, refused, toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import { $, $$ } from '../../../shell/dom';
import { applyHelpPreferences } from '../../../shell/help/help-preferences';
import { closeHelpSurface, closeTutorial } from '../../../shell/help/help-surfaces';
import { state } from '../../../shell/state';
import { showTutorialStep, startGuidedTour, tutorialPosition } from './guided-tour';
import { openHelpCenter, renderHelpCenterTopics } from './help-centre';
import { positionHelpPopover, showHelpPopover } from './help-popover';

/**
 * A short timer lets the promises behind a click finish first.
 */
const settled = () => new Promise(done => setTimeout(done, 5));

describe('help for those who want it', () => {
  usePage(`${MAIN_PAGE}<div id="tutorial-root"></div><div id="help-root"></div>`);
  const press = (selector: string) => $(selector)!.click();
  const isOpen = () => !!$('.help-popover');

  beforeEach(() => {
    connectAllBut({});
    drawMainPage();
    state.boot = sessionOf();
    state.route = 'dashboard';
    // One call closes one surface, so it is repeated until nothing is left to close.
    while (closeHelpSurface());
    applyHelpPreferences({ user_id: state.boot.user.id, help_mode: 'new' });
  });
  // Without a session showHelpPopover returns at once, so nothing of these tests stays active.
  after(() => {
    state.boot = null;
    applyHelpPreferences();
  });

  test('a dismissed tip opens only when it is asked for, until all are restored', async t => {
    const control = $('#refresh-button')!;
    // The answer repeats what was just sent, as if it had been stored. It may use sent, because it
    // runs only once a request arrives.
    const sent = answerRequests(t as TestContext, {
      'PUT /api/tutorial': () => ({ data: { ...(sent.at(-1)!.body as object), user_id: state.boot!.user.id } }),
    });
    showHelpPopover(control);
    assert.equal(control.getAttribute('aria-describedby'), 'nalvo-context-help');
    press('[data-help-dismiss]');
    await settled();
    // Dismissing concerns one key only: another control is still explained.
    showHelpPopover($('.main-nav [data-menu-key]')!);
    assert.ok(isOpen());
    // Closes the popover of the menu link and opens none, since this tip was dismissed.
    showHelpPopover(control);
    assert.ok(!isOpen());
    showHelpPopover(control, true);
    assert.ok(isOpen());

    await openHelpCenter();
    assert.match($('#help-choices')!.textContent, /1 dismissed tip\s/);
    press('[data-help-restore]');
    await settled();
    closeHelpSurface();
    showHelpPopover(control);
    assert.ok(isOpen());

    // When saving fails, the tip must not count as dismissed, and the server's message is shown.
    answerRequests(t as TestContext, { 'PUT /api/tutorial': refused(503, 'AWAY', 'Try again later.') });
    press('[data-help-dismiss]');
    await settled();
    assert.deepEqual([state.dismissedTips.size, toasts().at(-1)], [0, 'Try again later.']);
  });

  test('a popover stands beside its control, wherever there is room', t => {
    const control = $('#refresh-button')!;
    showHelpPopover(control, true);
    // Room at the right: 200 + 12 = 212. No room there, but at the left: 600 - 390 - 12 = 198.
    // Room on neither side: held at the edge of 12.
    const places: [width: number, left: number, right: number, at: string][] = [
      [1440, 100, 200, '212px'],
      [1000, 600, 700, '198px'],
      [900, 300, 890, '12px'],
    ];
    for (const [width, left, right, at] of places) {
      t.mock.method(control, 'getBoundingClientRect', () => ({ left, right, top: 40, bottom: 80 }));
      globalThis.innerWidth = width;
      positionHelpPopover();
      assert.equal($('.help-popover')!.style.getPropertyValue('--left'), at);
    }
  });

  test('the help centre finds a guide and opens its screen', async () => {
    await openHelpCenter();
    const guides = () => $$('#help-center-topics strong').map(({ textContent }) => textContent);
    assert.ok(guides().includes('Kitchen display'));
    // These words stand in the topic's description and not in its title, so the search has to
    // cover both.
    renderHelpCenterTopics('service charge');
    assert.deepEqual(guides(), ['Fees & tax']);
    let followed = '';
    // Records where the link leads without following it, which shows that choosing a guide presses
    // the real menu link.
    $('[data-open-tab="fees"]')!.addEventListener('click', event => {
      event.preventDefault();
      followed = (event.currentTarget as HTMLAnchorElement).hash;
    });
    press('#help-center-topics button');
    assert.deepEqual([followed, !!$('.help-center')], ['#catalog', false]);
    await openHelpCenter();
    renderHelpCenterTopics('xyz');
    assert.deepEqual(guides(), ['No matching guide found']);
  });

  test('the tour leaves out what the role hides', t => {
    answerRequests(t as TestContext, { 'PUT /api/tutorial': { data: {} } });
    const entry = $('.main-nav [data-menu-key="employees"]')!;
    // The step for this entry is number six, so going on from 5/7 leads to 7/7, and going back
    // skips it again.
    entry.hidden = true;
    showTutorialStep(4);
    press('[data-tour="next"]');
    assert.match($('.tour-card small')!.textContent, /7\/7/);
    press('[data-tour="back"]');
    assert.match($('.tour-card small')!.textContent, /5\/7/);
    entry.hidden = false;
    closeTutorial();
  });

  test('the tour opens closed groups, and tells how it ended', async t => {
    const sent = answerRequests(t as TestContext, { 'PUT /api/tutorial': { data: {} } });
    startGuidedTour();
    assert.ok(!$('[data-tour="back"]'));
    press('[data-tour="next"]');
    assert.match($('.tour-card small')!.textContent, /2\/7/);
    showTutorialStep(4);
    const group = $('[data-menu-key="business_settings"]')!.closest('details')!;
    assert.ok(group.open);
    showTutorialStep(3);
    press('[data-tour="exit"]');
    // A step past the end is held at the last one, which is why finishing reports step 6 below.
    showTutorialStep(99);
    press('[data-tour="finish"]');
    await settled();
    // Steps are counted from 0 here and from 1 on the card, so 2/7 is sent as 1. Showing a step
    // directly sends nothing; only the three buttons do.
    assert.deepEqual(
      sent.map(({ body }) => body),
      [{ current_step: 1 }, { current_step: 3, skipped: true }, { current_step: 6, completed: true }],
    );
    assert.equal($('#tutorial-root')!.childElementCount, 0);

    const card = document.createElement('section');
    globalThis.innerWidth = 1440;
    // The card keeps the target's left edge at 1040 and stands below it, 14 pixels under its
    // bottom at 50.
    t.mock.method(card, 'getBoundingClientRect', () => ({ left: 1040, right: 1230, top: 12, bottom: 50 }));
    tutorialPosition(card, card);
    assert.deepEqual([card.style.getPropertyValue('--left'), card.style.getPropertyValue('--top')], ['1040px', '64px']);
  });
});
