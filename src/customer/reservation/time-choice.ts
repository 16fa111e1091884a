import { draw, html, raw } from '../../shared/page/html';
import { partOfDialog } from '../../shared/page/page-dialog';
import type { GuestAvailability } from '../../shared/records';
import { choiceField, textField } from '../../shared/screen/fields';
import { optionsMarkup } from './booking-options';
import { calendarMarkup, dayByKey } from './reservation-calendar';
import type { ReservationFlow } from './reservation-flow';
import { showSheet, tips } from './reservation-sheet';
import { calendar, canSelect, dayText } from './reservation-state';
import { selectionModel } from './selection-model';

const DURATIONS = [60, 90, 120, 180];

/** The first screen: a day, how many come for how long, and what is free then. */
export function chooseTime(flow: ReservationFlow, problem = ''): void {
  const { state, t, context } = flow;
  const model = selectionModel();
  /** Only the newest read may draw. */
  let generation = 0;
  let isLoading = false;

  const party = { name: 'party_size', label: t('People'), value: state.party, required: true };
  const whole = html`min="1" max="1000" step="1" inputmode="numeric"`;
  const durations = DURATIONS.map(value => ({ value, label: `${value} ${t('minutes')}` }));
  showSheet(
    flow,
    'Reserve a table',
    html`<div class="sheet-body">
      <section data-booking-calendar></section>
      <div class="booking-party">${raw(textField({ ...party, more: whole }, 'number'))}
        ${raw(choiceField({ name: 'duration_minutes', label: t('Duration'), value: state.duration }, durations))}</div>
      <p class="field-error" role="alert" data-booking-error></p>
      <div data-booking-options></div>
      ${raw(tips(flow))}
      <div class="sheet-foot"><p aria-live="polite" data-booking-prompt></p><button type="button" class="button primary" data-book disabled>${t('Book Now')}</button></div>
    </div>`,
  );
  const days = partOfDialog('booking-calendar');
  const options = partOfDialog('booking-options');
  const error = partOfDialog('booking-error');
  const prompt = partOfDialog('booking-prompt');
  const book = partOfDialog<HTMLButtonElement>('book');
  const sheet = days.parentElement!;
  const people = sheet.querySelector<HTMLInputElement>('[name="party_size"]')!;

  const drawDays = (focused?: string) => {
    draw(days, calendarMarkup(state, t));
    if (focused) days.querySelector<HTMLElement>(`[data-day="${focused}"]`)?.focus();
  };
  const follow = () => {
    const [slot, choice] = [model.slot(), model.choice()];
    book.disabled = isLoading || !choice;
    const day = dayText(state.date, state.locale, { day: 'numeric', month: 'short' });
    const table = choice?.key === 'auto' ? t('Any available table') : choice?.name;
    prompt.textContent = slot && choice ? `${day} · ${slot.start} · ${table}` : t('Choose a table to continue.');
  };
  const drawOptions = () => {
    if (!options.isConnected) return;
    const { slot: time, choice: key } = (document.activeElement as HTMLElement | null)?.dataset ?? {};
    draw(options, optionsMarkup(model, t));
    const again = [...options.querySelectorAll('button')].find(
      ({ dataset }) => (time && dataset['slot'] === time) || (key && dataset['choice'] === key),
    );
    again?.focus({ preventScroll: true });
    follow();
  };
  const startAnew = () => {
    model.reset();
    error.textContent = '';
    follow();
    return ++generation;
  };
  const load = async () => {
    isLoading = true;
    const own = startAnew();
    const isCurrent = () => options.isConnected && own === generation;
    options.setAttribute('aria-busy', 'true');
    draw(options, html`<p class="empty" role="status"><span class="spinner"></span>${t('Loading availability…')}</p>`);
    const { date, party: party_size, duration: duration_minutes } = state;
    const query = `date=${date}&party_size=${party_size}&duration_minutes=${duration_minutes}`;
    try {
      const url = `${context.url}/reservation-availability?${query}`;
      const { data } = await context.request<{ data: GuestAvailability }>(url);
      if (!isCurrent()) return;
      const { today, max_date, weekdays } = data;
      Object.assign(state, { today, max_date, weekdays });
      const focused = (document.activeElement as HTMLElement | null)?.dataset['day'];
      drawDays(focused);
      model.apply(data);
      isLoading = false;
      drawOptions();
    } catch (failure) {
      if (!isCurrent()) return;
      const reason = failure instanceof Error ? failure.message : String(failure);
      error.textContent = `${t('Availability could not be loaded.')} ${t(reason)}`;
      draw(options, html`<button type="button" class="button" data-refresh>${t('Try again')}</button>`);
    } finally {
      if (isCurrent()) {
        isLoading = false;
        options.removeAttribute('aria-busy');
      }
    }
  };

  days.addEventListener('click', ({ target }) => {
    const { day, month } = (target as Element).closest('button')?.dataset ?? {};
    if (day) {
      state.date = day;
      drawDays(day);
      void load();
    } else if (month) {
      state.view = calendar().shiftMonth(`${state.view.slice(0, 7)}-01`, Number(month))!;
      drawDays();
      days.querySelector<HTMLElement>(`[data-month="${month}"]`)?.focus();
    }
  });
  days.addEventListener('keydown', event => {
    const from = (event.target as HTMLElement).dataset['day'];
    const day = from && dayByKey(event.key, from, state);
    if (!day) return;
    event.preventDefault();
    if (!canSelect(day, state)) return;
    state.view = day;
    drawDays(day);
  });
  options.addEventListener('click', ({ target }) => {
    const { slot, choice, refresh } = (target as Element).closest('button')?.dataset ?? {};
    if (refresh !== undefined) void load();
    else if (!isLoading && ((slot && model.selectTime(slot)) || (choice && model.selectChoice(choice)))) drawOptions();
  });
  people.addEventListener('input', () => {
    startAnew();
    isLoading = false;
    options.replaceChildren();
    options.removeAttribute('aria-busy');
    if (people.validity.valid) {
      state.party = people.valueAsNumber;
      void load();
    } else error.textContent = people.validationMessage;
  });
  sheet.addEventListener('change', ({ target }) => {
    const { name, value } = target as HTMLInputElement;
    if (name !== 'duration_minutes') return;
    state.duration = Number(value);
    if (people.validity.valid) void load();
  });
  book.addEventListener('click', () => {
    const [slot, choice] = [model.slot(), model.choice()];
    if (slot && choice && people.reportValidity()) flow.askDetails(slot, choice);
  });

  drawDays();
  void load();
  error.textContent = problem;
}
