/*
 * Opens a dialog that tells a guest ordering is closed on the chosen channel, with the opening
 * hours and a button to dismiss it. hourLines turns the rules into plain lines; without any, the
 * guest is told to contact the outlet. The dialog has to be opened first, because its parts are
 * then looked up to set the role and wire the button.
 */
import { html, raw } from '../../shared/page/html';
import { type DialogTools, partOfDialog } from '../../shared/page/page-dialog';
import type { Channel, OrderingAvailability, PublicMenuReply } from '../../shared/records';
import { dayHoursText, hoursText, WEEK } from '../../shared/time/opening-hours';
import { DEFAULT_TIME_ZONE } from '../../shared/time/wall-clock';
import { text } from './online-order-texts';

interface ClosedOptions extends DialogTools {
  channel?: Channel;
  /** As it was last read. */
  availability?: OrderingAvailability | null;
  data: PublicMenuReply;
}

/** Says that a way to order is closed, and when it opens. */
export function closed({ channel = 'pickup', availability, data, modal, close }: ClosedOptions): void {
  // What was read last wins over the rules that came with the menu; with neither, an empty object
  // leads to no lines.
  const hours = hourLines(channel, availability ?? data.ordering_rules ?? {});
  const { name, timezone = DEFAULT_TIME_ZONE } = data.store;
  const rows = hours.map(line => html`<li>${line}</li>`);
  modal(html`<div class="sheet-body closed-notice" data-closed-notice>
    <p class="eyebrow" data-no-translate>${name}</p>
    <h2>${text(channel === 'delivery' ? 'Delivery Closed' : 'Takeaway Closed')}</h2>
    <span class="closed-clock" aria-hidden="true">◷</span>
    <p id="closed-explanation">${text('You can browse the menu, but orders are not accepted right now.')}</p>
    ${raw(
      rows.length
        ? html`<details class="closed-hours" open><summary>${text('Opening hours')}</summary><ul>${raw(rows)}</ul><small>${timezone}</small></details>`
        : html`<p>${text('Please contact the outlet for the next opening time.')}</p>`,
    )}
    <div class="sheet-foot"><button type="button" class="button primary" data-understood>${text('I Understand')}</button></div>
  </div>`);
  const dialog = partOfDialog('closed-notice').closest('[role]');
  // With this role a screen reader can announce the explanation, tied to the dialog below, as it
  // opens.
  dialog?.setAttribute('role', 'alertdialog');
  dialog?.setAttribute('aria-describedby', 'closed-explanation');
  const understood = partOfDialog('understood');
  understood.addEventListener('click', close);
  understood.focus();
}

/**
 * Delivery hours come first, and just for delivery; the outlet's own follow on any channel. Weekly
 * hours win over daily ones, and weekdays without hours are left out.
 */
function hourLines(channel: Channel, { outlet, delivery }: Partial<OrderingAvailability>): string[] {
  const deliveries = channel === 'delivery' ? (delivery?.opening_hours ?? []).map(hoursText) : [];
  const { by_week, daily_hours, days } = outlet ?? {};
  if (!by_week)
    return daily_hours?.enabled ? [...deliveries, `${text('Every day')}: ${hoursText(daily_hours)}`] : deliveries;
  const week = WEEK.map(([weekday, name]) => [text(name), dayHoursText(days, weekday)]);
  return [...deliveries, ...week.filter(([, hours]) => hours).map(line => line.join(': '))];
}
