/*
 * Shows a calendar in the page's dialog and carries out the day or date range picked there. `open`
 * builds a model from the options, and one `CalendarDialog` owns it, changes it in place and draws
 * the body and footer from it. A click finds its action through the button's `data-calendar`
 * value; a step that only alters the view goes through `change`, which merges, repaints and sets
 * the focus again. A final choice goes through `carryOut`, which locks the model while the
 * caller's `onSelect` runs and closes the dialog once that succeeds. `show` has to run first,
 * since it sets the element and the observer that the other methods use.
 */
import { draw, type Markup } from '../../../shared/page/html';
import { type DayKey, dayByKey } from '../../../shared/time/calendar-days';
import { exceeds } from '../../../shared/time/date-range-limit';
import { render, shortcuts } from './calendar-body';
import {
  type CalendarModel,
  chosenYear,
  firstYearShown,
  isDay,
  pressedDay,
  shownDay,
  turnedPage,
} from './calendar-model';
import { rangeLimitMessage, rangeTranslator, type Translate } from './calendar-texts';

interface DialogOptions {
  /** The outlet's current day. */
  today: DayKey;
  locale?: string;
  translate?: Translate;
  /** The page's own dialog. */
  modal(options: { title: string; body: Markup; footer: Markup }): void;
  closeModal(): void;
  /** What opened the calendar, and gets the focus back. */
  trigger?: HTMLElement | null;
}

export interface DayOptions extends DialogOptions {
  range?: false;
  /** A day key; anything else stands for all dates. */
  selectedDate?: string | null;
  /**
   * May return a promise: the calendar waits for it, and shows the message of a rejection in the
   * dialog instead of closing.
   */
  onSelect(day: DayKey | 'all'): unknown;
}

export interface CalendarRange {
  start: DayKey;
  end: DayKey;
}

export interface RangeOptions extends DialogOptions {
  startDate?: string | null;
  endDate?: string | null;
  /** The end that the person wants to change. */
  activeDate?: 'start' | 'end';
  /** What is wrong with a range, if anything. */
  validate?(range: CalendarRange): string | null | undefined;
  onSelect(range: CalendarRange): unknown;
}

/**
 * `range: true` tells the two kinds apart, here and in the checks on `options.range` before
 * `onSelect` is called.
 */
export type CalendarOptions = DayOptions | (RangeOptions & { range: true });

export function openRange(options: RangeOptions): void {
  open({ ...options, range: true });
}

/** Lets a person pick a day, or a range of days. The calendar stays open until the choice has been carried out. */
export function open(options: CalendarOptions): void {
  if (!isDay(options.today)) throw new Error('An outlet-local today is required.');
  new CalendarDialog(options).show();
}

function firstModel(options: CalendarOptions): CalendarModel {
  const { today, locale = 'en-ID' } = options;
  const shared = { today, locale, mode: 'days', error: '', busy: false, embeddedShortcuts: false } as const;
  if (!options.range) {
    // Anything but a day key becomes 'all', and the calendar then opens on today.
    const selectedDate = isDay(options.selectedDate) ? options.selectedDate : 'all';
    const viewDate = selectedDate === 'all' ? today : selectedDate;
    const noRange = { range: false, rangeStart: null, rangeEnd: null };
    return { ...shared, ...noRange, selectedDate, viewDate, focusedDate: viewDate };
  }
  const { startDate, endDate, activeDate } = options;
  const rangeStart = isDay(startDate) ? startDate : null;
  // An end counts only beside a valid start that it does not precede. An end of 8 May with a start
  // of 10 May is dropped, while the start stays.
  const rangeEnd = rangeStart && isDay(endDate) && endDate >= rangeStart ? endDate : null;
  // Opens on the end only if that was asked for and the end survived the check above; else on the
  // start, else on today.
  const viewDate = (activeDate === 'end' && rangeEnd) || rangeStart || today;
  return { ...shared, selectedDate: 'all', range: true, rangeStart, rangeEnd, viewDate, focusedDate: viewDate };
}

class CalendarDialog {
  private readonly options: CalendarOptions;
  private readonly model: CalendarModel;
  private readonly tr: Translate;
  private dialog!: HTMLElement;
  private leaving!: MutationObserver;

  constructor(options: CalendarOptions) {
    this.options = options;
    this.model = firstModel(options);
    const { translate = text => text } = options;
    this.tr = options.range ? rangeTranslator(translate, this.model.locale) : translate;
  }

  show(): void {
    const { range, modal, trigger } = this.options;
    const title = this.tr(range ? 'Choose date range' : 'Choose order date');
    modal({ title, body: render(this.model, this.tr), footer: shortcuts(this.model, this.tr) });
    // The dialog is looked up right after the call, so `modal` must have drawn it before it
    // returns.
    const root = document.querySelector<HTMLElement>('#modal-root')!;
    this.dialog = root.querySelector<HTMLElement>('.modal')!;
    this.dialog.classList.add('calendar-dialog');
    if (range) this.dialog.classList.add('calendar-range-dialog');
    this.dialog.setAttribute('aria-label', title);
    trigger?.setAttribute('aria-expanded', 'true');
    this.dialog.addEventListener('click', event => this.press(event));
    this.dialog.addEventListener('keydown', event => this.typeKey(event));
    // The dialog can also vanish without `close`, for instance when another one replaces it. The
    // trigger is then put right all the same.
    this.leaving = new MutationObserver(() => this.dialog.isConnected || this.restore());
    this.leaving.observe(root, { childList: true });
    this.focusShown();
  }

  private close(): void {
    // If `onSelect` has already closed or replaced the dialog, a second `closeModal` could hit
    // whatever stands there now.
    if (!this.dialog.isConnected) return;
    this.options.closeModal();
    this.restore();
  }

  /** The register may have drawn its date button anew meanwhile. */
  private restore(): void {
    // Drops undelivered records too, so the removal by `closeModal` does not bring a second run of
    // this method.
    this.leaving.disconnect();
    const { trigger, range } = this.options;
    const button = trigger?.isConnected || range ? trigger : document.querySelector<HTMLElement>('#cashier-order-date');
    button?.setAttribute('aria-expanded', 'false');
    // The focus stays where it is while another dialog is open.
    if (!document.querySelector('#modal-root .modal')) button?.focus({ preventScroll: true });
  }

  private change(step: Partial<CalendarModel> | null | undefined): void {
    if (!step) return;
    Object.assign(this.model, step);
    this.paint();
    this.focusShown();
  }

  private paint(): void {
    draw(this.dialog.querySelector('.modal-body')!, render(this.model, this.tr));
    draw(this.dialog.querySelector('.modal-foot')!, shortcuts(this.model, this.tr));
  }

  private focusShown(): void {
    const body = this.dialog.querySelector('.modal-body')!;
    const day = `.calendar-day[value="${this.model.focusedDate}"]`;
    // In order of preference: the focused day, then the selected month or year, then the first
    // choice, then any button of the body.
    const places = [day, '.calendar-choices .selected', '.calendar-choices button', 'button'];
    const target = places.map(place => body.querySelector<HTMLElement>(place)).find(Boolean);
    target?.focus({ preventScroll: true });
  }

  private press(event: Event): void {
    const button = (event.target as Element).closest('button');
    if (!button || button.disabled) return;
    const action = button.classList.contains('modal-close') ? 'close' : button.dataset['calendar'];
    // Closing works even while a choice is being carried out; the other actions wait for that to
    // end.
    if (action === 'close') this.close();
    else if (action && !this.model.busy) this.actions[action]?.(button.value);
  }

  private readonly actions: Record<string, ((value: string) => void) | undefined> = {
    // In a range a day only alters the model, and `apply` finishes; a single day is carried out at
    // once.
    day: key => (this.model.range ? this.change(pressedDay(this.model, key)) : void this.choose(key)),
    month: key => this.change({ ...shownDay(key), mode: 'days' }),
    year: year => this.change(chosenYear(this.model, year)),
    months: () => this.change({ mode: 'months' }),
    years: () => this.change({ mode: 'years', yearStart: firstYearShown({ viewDate: this.model.viewDate }) }),
    previous: () => this.change(turnedPage(this.model, -1)),
    next: () => this.change(turnedPage(this.model, 1)),
    today: () => this.chooseToday(),
    all: () => void this.choose('all'),
    apply: () => void this.chooseRange(),
  };

  private chooseToday(): void {
    const { today, range } = this.model;
    // Today becomes a range of one day that still has to be applied.
    if (range) this.change({ ...shownDay(today), rangeStart: today, rangeEnd: today, mode: 'days', error: '' });
    else void this.choose(today);
  }

  private choose(day: DayKey | 'all'): Promise<void> | undefined {
    const { options } = this;
    return options.range ? undefined : this.carryOut(() => options.onSelect(day));
  }

  private chooseRange(): Promise<void> | undefined {
    const { options } = this;
    const { rangeStart: start, rangeEnd: end } = this.model;
    if (!options.range) return undefined;
    // Equal ends pass, so a single day is a valid range. A start without an end stops here.
    if (!isDay(start) || !isDay(end) || end < start) {
      this.change({ error: this.tr('Choose valid start and end dates.') });
      return undefined;
    }
    const range = { start, end };
    // The length limit comes first, so the caller's `validate` is asked only about ranges within
    // it.
    const error = exceeds(start, end) ? rangeLimitMessage(this.model.locale) : options.validate?.(range);
    if (!error) return this.carryOut(() => options.onSelect(range));
    this.change({ error });
    return undefined;
  }

  /**
   * Relies on `press` to keep out a second choice while `busy` is set. The error of an earlier try
   * is cleared before the new one starts.
   */
  private async carryOut(select: () => unknown): Promise<void> {
    Object.assign(this.model, { busy: true, error: '' });
    this.paint();
    try {
      // Inside the `try`, so that both a direct throw and a rejected promise end in the `catch`.
      await select();
      this.close();
    } catch (failure) {
      // With the dialog gone there is no place left to show the failure, so it is dropped.
      if (!this.dialog.isConnected) return;
      this.change({ busy: false, error: (failure as Error).message || this.tr('Request failed.') });
    }
  }

  /** The page's own shortcuts stay out of the calendar. */
  private typeKey(event: KeyboardEvent): void {
    event.stopPropagation();
    const day = (event.target as HTMLElement).closest<HTMLButtonElement>('[data-calendar="day"]');
    if (event.key === 'Escape') this.close();
    else if (event.key === 'Tab') this.keepFocus(event);
    else if (day && !this.model.busy) this.moveFocus(event, day.value);
  }

  private moveFocus(event: KeyboardEvent, day: DayKey): void {
    const target = dayByKey(day, event.key, event.shiftKey);
    // Keys that don't move between days keep their usual effect, such as Enter pressing the
    // button.
    if (target === undefined) return;
    event.preventDefault();
    this.change(shownDay(target));
  }

  /**
   * Makes Tab go round within the dialog: from the last usable button to the first, and with Shift
   * the other way. Focus that is on none of them is brought back in.
   */
  private keepFocus(event: KeyboardEvent): void {
    const buttons = [...this.dialog.querySelectorAll<HTMLButtonElement>('button')];
    const stops = buttons.filter(button => !button.disabled && button.tabIndex >= 0);
    const [first, last] = [stops[0], stops.at(-1)];
    const inside = stops.includes(document.activeElement as HTMLButtonElement);
    const leaves = document.activeElement === (event.shiftKey ? first : last);
    // Between two buttons of the dialog the browser's own step is right.
    if (inside && !leaves) return;
    event.preventDefault();
    (event.shiftKey ? last : first)?.focus();
  }
}
