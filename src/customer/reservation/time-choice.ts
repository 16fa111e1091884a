/*
 * Draws the first booking screen and reads availability each time the day, the party size or the
 * duration changes. The inputs write to the flow's state, load sends that state to the service,
 * and show passes the reply to the selection model, from which the options, the prompt and the
 * booking button are drawn. Each read gets a number from startAnew, and a reply whose number is no
 * longer the newest is dropped. When a time and a table are chosen, the flow goes on to ask for
 * the guest's details.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { partOfDialog } from '../../shared/page/page-dialog';
import type { GuestAvailability } from '../../shared/records';
import type { GuestReply } from '../../shared/requests/service/guests';
import { choiceField, textField } from '../../shared/screen/fields';
import { optionsMarkup } from './booking-options';
import { calendarMarkup, dayByKey } from './reservation-calendar';
import type { ReservationFlow } from './reservation-flow';
import { showSheet, tips } from './reservation-sheet';
import { calendar, canSelect, dayText } from './reservation-state';
import { selectionModel } from './selection-model';

/**
 * In minutes, as the query parameter duration_minutes expects.
 */
const DURATIONS = [60, 90, 120, 180];

/** The first screen: a day, how many come for how long, and what is free then. */
export function chooseTime(flow: ReservationFlow, problem = ''): void {
  // The sheet has to be shown first, because TimeChoice looks up its elements while its fields are
  // initialised.
  showSheet(flow, 'Reserve a table', sheetMarkup(flow));
  new TimeChoice(flow).start(problem);
}

function sheetMarkup(flow: ReservationFlow): Markup {
  const { state, t } = flow;
  const party = { name: 'party_size', label: t('People'), value: state.party, required: true };
  // bindParty relies on these limits: an empty, fractional or out-of-range number makes the field
  // invalid, and then nothing is read.
  const whole = html`min="1" max="1000" step="1" inputmode="numeric"`;
  const durations = DURATIONS.map(value => ({ value, label: `${value} ${t('minutes')}` }));
  return html`<div class="sheet-body">
      <section data-booking-calendar></section>
      <div class="booking-party">${raw(textField({ ...party, more: whole }, 'number'))}
        ${raw(choiceField({ name: 'duration_minutes', label: t('Duration'), value: state.duration }, durations))}</div>
      <p class="field-error" role="alert" data-booking-error></p>
      <div data-booking-options></div>
      ${raw(tips(flow))}
      <div class="sheet-foot"><p aria-live="polite" data-booking-prompt></p><button type="button" class="button primary" data-book disabled>${t('Book Now')}</button></div>
    </div>`;
}

/**
 * Serves one shown sheet. The order of the fields matters: the sheet is found through the
 * calendar's parent, and the people field is found inside the sheet.
 */
class TimeChoice {
  private readonly model = selectionModel();
  private readonly days = partOfDialog('booking-calendar');
  private readonly options = partOfDialog('booking-options');
  private readonly error = partOfDialog('booking-error');
  private readonly prompt = partOfDialog('booking-prompt');
  private readonly book = partOfDialog<HTMLButtonElement>('book');
  private readonly sheet = this.days.parentElement!;
  private readonly people = this.sheet.querySelector<HTMLInputElement>('[name="party_size"]')!;
  /** Only the newest read may draw. */
  private generation = 0;
  /**
   * While true, clicks on times and tables are ignored and the booking button stays off.
   */
  private isLoading = false;

  constructor(private readonly flow: ReservationFlow) {}

  start(problem: string): void {
    this.bindDays();
    this.bindParty();
    this.bindOptions();
    this.drawDays();
    void this.load();
    // This comes last because load clears the error before its first await. Set any earlier, the
    // problem would vanish at once. It stays until the next change or read.
    this.error.textContent = problem;
  }

  private bindDays(): void {
    const { days } = this;
    const { state } = this.flow;
    days.addEventListener('click', ({ target }) => {
      // A click beside the buttons finds none, and the empty object then leaves both values
      // undefined.
      const { day, month } = (target as Element).closest('button')?.dataset ?? {};
      if (day) {
        state.date = day;
        this.drawDays(day);
        void this.load();
      } else if (month) {
        // The step is counted from the first of the shown month, so a view of 2027-01-31 starts
        // from 2027-01-01 and no 31st has to be found in a shorter month.
        state.view = calendar().shiftMonth(`${state.view.slice(0, 7)}-01`, Number(month))!;
        this.drawDays();
        // Drawing again can replace the button that was pressed, so its successor gets the focus.
        days.querySelector<HTMLElement>(`[data-month="${month}"]`)?.focus();
      }
    });
    // Keys only move the focus and the shown month. The booked date changes on a click, so moving
    // through the days starts no reads.
    days.addEventListener('keydown', event => {
      const from = (event.target as HTMLElement).dataset['day'];
      const day = from && dayByKey(event.key, from, state);
      if (!day) return;
      // This comes before the check below, so that a key which leads to a day out of range doesn't
      // scroll the page either.
      event.preventDefault();
      if (!canSelect(day, state)) return;
      // The view follows the day, so that its month is drawn and the day's button can be focused.
      state.view = day;
      this.drawDays(day);
    });
  }

  private bindParty(): void {
    const { people, options, error } = this;
    const { state } = this.flow;
    people.addEventListener('input', () => {
      // This makes a running read stale, even when the new number is invalid and no other read
      // follows.
      this.startAnew();
      // A stale read doesn't reset this flag or aria-busy when it ends, so both are cleared here.
      // With a valid number, load sets them again.
      this.isLoading = false;
      options.replaceChildren();
      options.removeAttribute('aria-busy');
      if (people.validity.valid) {
        // The field is required, so a valid one is never empty and this is never NaN.
        state.party = people.valueAsNumber;
        void this.load();
      } else error.textContent = people.validationMessage;
    });
    // Listens on the whole sheet, hence the test of the name. A duration chosen while the party
    // size is invalid is kept for the next read.
    this.sheet.addEventListener('change', ({ target }) => {
      const { name, value } = target as HTMLInputElement;
      if (name !== 'duration_minutes') return;
      state.duration = Number(value);
      if (people.validity.valid) void this.load();
    });
  }

  private bindOptions(): void {
    const { model } = this;
    this.options.addEventListener('click', ({ target }) => {
      // The attribute data-refresh has no value and reads as an empty string, so it is compared
      // with undefined instead of tested for truth.
      const { slot, choice, refresh } = (target as Element).closest('button')?.dataset ?? {};
      if (refresh !== undefined) void this.load();
      else if (!this.isLoading && ((slot && model.selectTime(slot)) || (choice && model.selectChoice(choice))))
        this.drawOptions();
    });
    // The selection is read at the moment of the press, and an invalid party size is reported by
    // the browser instead of going on.
    this.book.addEventListener('click', () => {
      const [slot, choice] = [model.slot(), model.choice()];
      if (slot && choice && this.people.reportValidity()) this.flow.askDetails(slot, choice);
    });
  }

  private async load(): Promise<void> {
    const { options, error, flow } = this;
    const { t } = flow;
    // Set before startAnew, which calls follow, and follow reads this flag.
    this.isLoading = true;
    const own = this.startAnew();
    // If this read is number 3 and the guest then picks another day, the generation becomes 4 and
    // the reply to 3 draws nothing. Closing the sheet has the same effect.
    const isCurrent = () => options.isConnected && own === this.generation;
    options.setAttribute('aria-busy', 'true');
    draw(options, html`<p class="empty" role="status"><span class="spinner"></span>${t('Loading availability…')}</p>`);
    try {
      const data = await readAvailability(flow);
      if (isCurrent()) this.show(data);
    } catch (failure) {
      // The failure of an outdated read must not replace what a newer one shows.
      if (!isCurrent()) return;
      const reason = failure instanceof Error ? failure.message : String(failure);
      error.textContent = `${t('Availability could not be loaded.')} ${t(reason)}`;
      draw(options, html`<button type="button" class="button" data-refresh>${t('Try again')}</button>`);
    } finally {
      // After a failure this ends the loading state. After a success, show has already cleared the
      // flag.
      if (isCurrent()) {
        this.isLoading = false;
        options.removeAttribute('aria-busy');
      }
    }
  }

  private startAnew(): number {
    // Forgets the selection with the data, so after each read the model starts from the first free
    // time.
    this.model.reset();
    this.error.textContent = '';
    this.follow();
    return ++this.generation;
  }

  private show(data: GuestAvailability): void {
    const { today, max_date, weekdays } = data;
    // The calendar's limits come with the reply, so the days are drawn again, and the focused day
    // is noted before that happens.
    Object.assign(this.flow.state, { today, max_date, weekdays });
    this.drawDays((document.activeElement as HTMLElement | null)?.dataset['day']);
    this.model.apply(data);
    // Cleared before drawing, since follow would otherwise leave the booking button off.
    this.isLoading = false;
    this.drawOptions();
  }

  private drawDays(focused?: string): void {
    draw(this.days, calendarMarkup(this.flow.state, this.flow.t));
    if (focused) this.days.querySelector<HTMLElement>(`[data-day="${focused}"]`)?.focus();
  }

  private drawOptions(): void {
    const { options } = this;
    if (!options.isConnected) return;
    // Noted before drawing, to find the button for the same time or table afterwards.
    const { slot: time, choice: key } = (document.activeElement as HTMLElement | null)?.dataset ?? {};
    draw(options, optionsMarkup(this.model, this.flow.t, this.flow.state.party));
    const again = [...options.querySelectorAll('button')].find(
      ({ dataset }) => (time && dataset['slot'] === time) || (key && dataset['choice'] === key),
    );
    again?.focus({ preventScroll: true });
    this.follow();
  }

  /** Says what is chosen, and whether that can be booked. */
  private follow(): void {
    const { state, t } = this.flow;
    const [slot, choice] = [this.model.slot(), this.model.choice()];
    // The choice is looked up within the slot, so having one implies a free slot too.
    this.book.disabled = this.isLoading || !choice;
    const day = dayText(state.date, state.locale, { day: 'numeric', month: 'short' });
    // The key auto stands for no particular table and gets a translated text. A real table shows
    // its own name.
    const table = choice?.key === 'auto' ? t('Any available table') : choice?.name;
    this.prompt.textContent = slot && choice ? `${day} · ${slot.start} · ${table}` : t('Choose a table to continue.');
  }
}

async function readAvailability({ state, context }: ReservationFlow): Promise<GuestAvailability> {
  const { date, party: party_size, duration: duration_minutes } = state;
  const query = `date=${date}&party_size=${party_size}&duration_minutes=${duration_minutes}`;
  const url = `${context.url}/reservation-availability?${query}`;
  return (await context.request<GuestReply<'GET /reservation-availability'>>(url)).data;
}
