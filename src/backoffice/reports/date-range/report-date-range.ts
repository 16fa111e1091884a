/*
 * Puts one button and a pop-up panel in the place of a form's from and to inputs. The inputs stay
 * in the form, turned hidden, and remain the record of the range last submitted. An open panel
 * works on a model of its own, which is null while it is closed. Presses and keys make the next
 * model and show draws it, whereas typed times change the model without a redraw. commit turns the
 * model into texts, which applyValues writes into the inputs before it submits the form.
 */
import { CalendarDays, ChevronDown } from 'lucide';
import { draw, html, nodesOf, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import { pageLanguage } from '../../../shared/texts/own-words';
import { businessDate, businessDayMinutes, lastDayOf } from '../../../shared/time/business-date';
import { dayByKey, SUNDAY, shiftMonth } from '../../../shared/time/calendar-days';
import {
  chosenDay,
  complaint,
  DAY_ENDS,
  focusedDay,
  openedModel,
  preset,
  type RangeModel,
  type RangeTexts,
  rangeLabel,
  values,
} from './report-date-range-model';
import { render } from './report-date-range-panel';
import { placePanel } from './report-date-range-place';
import { copy } from './report-date-range-texts';

/**
 * What is left out falls back: the language to that of the page, the clock to Date.now, and days
 * after today are not allowed.
 */
export interface RangeOptions {
  timeZone?: string | undefined;
  /** When the business day ends, for forms that go by whole days. */
  closing?: string | undefined;
  language?: string;
  now?: () => number;
  allowFuture?: boolean;
}

interface RangeFields {
  from: HTMLInputElement;
  to: HTMLInputElement;
}

const KINDS = ['date', 'datetime-local'];

/**
 * Keyed by the "from" field, so that mounting the same scope twice does not give a form a second
 * button. Being weak, it does not keep discarded fields alive.
 */
const mounted = new WeakSet<HTMLInputElement>();
let panels = 0;
/** At most one panel is open on the page. */
let opened: RangeButton | null = null;

/** Puts one range button in place of the fields "from" and "to" of each form. */
export function mount(scope: Element, options: RangeOptions = {}): void {
  // querySelectorAll looks at descendants only, so a scope that is itself the form has to be taken
  // separately.
  const forms = scope.matches('form') ? [scope as HTMLFormElement] : scope.querySelectorAll('form');
  for (const form of forms) {
    const from = form.querySelector<HTMLInputElement>('input[name="from"]');
    const to = form.querySelector<HTMLInputElement>('input[name="to"]');
    if (!from || !to || mounted.has(from) || ![from, to].every(({ type }) => KINDS.includes(type))) continue;
    mounted.add(from);
    new RangeButton(form, { from, to }, options).start();
  }
}

/** Writes a range into the form and submits it. */
export function applyValues(form: HTMLFormElement, range: RangeTexts, before: () => void = () => {}): void {
  for (const name of ['from', 'to'] as const) {
    // Throws if the form lacks either field; mount has checked this for its own forms, other
    // callers must see to it.
    const field = form.querySelector<HTMLInputElement>(`input[name="${name}"]`)!;
    field.value = range[name];
    // requestSubmit validates first, and a message left on a field that takes part in validation
    // would stop the submit.
    field.setCustomValidity('');
  }
  // Runs between writing and submitting, so a callback that reads the fields, as showLabel does,
  // finds the new range.
  before();
  form.requestSubmit();
}

/** The button shows the range, and opens a panel in which another one is chosen. */
class RangeButton {
  private readonly language: string;
  private readonly timed: boolean;
  private readonly host: HTMLElement;
  private readonly trigger: HTMLButtonElement;
  private readonly panel = document.createElement('div');
  /** None while the panel is closed. */
  private model: RangeModel | null = null;

  constructor(
    private readonly form: HTMLFormElement,
    private readonly fields: RangeFields,
    private readonly options: RangeOptions,
  ) {
    this.language = options.language ?? pageLanguage();
    // Has to be read before the types are set to "hidden" below. The "from" field alone decides
    // for both.
    this.timed = fields.from.type === 'datetime-local';
    this.host = hostOf(fields);
    // Comes before the trigger is added, which would otherwise be hidden too. Whatever else a
    // given wrapper holds disappears with the fields.
    for (const element of this.host.children) (element as HTMLElement).hidden = true;
    fields.from.type = fields.to.type = 'hidden';
    const title = copy(this.language)['Date range'];
    this.trigger = this.addTrigger(title);
    this.addPanel(title);
  }

  start(): void {
    this.bind();
    this.showLabel();
  }

  private addTrigger(title: string): HTMLButtonElement {
    // The id is set before the markup is built, since aria-controls refers to it; the counter
    // keeps it unique among these panels.
    this.panel.id = `report-date-range-${++panels}`;
    const trigger = html`<button type="button" class="range-trigger" data-no-translate aria-haspopup="dialog" aria-expanded="false" aria-controls="${this.panel.id}" aria-label="${title}">${raw(icon(CalendarDays))}<span></span>${raw(icon(ChevronDown))}</button>`;
    this.host.append(nodesOf(trigger));
    return this.host.querySelector<HTMLButtonElement>('.range-trigger')!;
  }

  private addPanel(title: string): void {
    const { panel } = this;
    Object.assign(panel, { className: 'range-panel', hidden: true });
    panel.setAttribute('role', 'dialog');
    panel.setAttribute('aria-label', title);
    panel.setAttribute('data-no-translate', '');
    // The panel lives in the body, outside form and host. That is why Escape and outside presses
    // are checked against both parts, and why it must be removed by hand when the form goes.
    document.body.append(panel);
  }

  private bind(): void {
    const { form, trigger, panel, host } = this;
    // One signal takes off all listeners, including those on document and window, which would
    // otherwise outlive the form.
    const whileMounted = new AbortController();
    const { signal } = whileMounted;
    trigger.addEventListener('click', () => (this.model ? this.close(true) : this.open()), { signal });
    panel.addEventListener('click', event => this.press(event), { signal });
    panel.addEventListener('input', event => this.takeTime(event), { signal });
    panel.addEventListener('keydown', event => this.onKey(event), { signal });
    for (const part of [panel, host]) part.addEventListener('keydown', event => this.onEscape(event), { signal });
    panel.addEventListener('pointerover', event => this.preview(event), { signal });
    // The reset event fires before the fields get their old values back, so the label waits for
    // the next task.
    form.addEventListener('reset', () => setTimeout(() => this.showLabel()), { signal });
    document.addEventListener('pointerdown', event => this.pressOutside(event), { signal, capture: true });
    // Scroll events of elements do not bubble; capturing lets the document hear those of inner
    // containers as well.
    document.addEventListener('scroll', event => this.follow(event), { signal, capture: true, passive: true });
    window.addEventListener('resize', () => this.model && placePanel(panel, trigger), { signal });
    // Observers run after the current script, so a form that is taken out and put back in one go
    // is still connected here and keeps its button.
    const watch = new MutationObserver(() => {
      if (form.isConnected) return;
      this.close(true);
      whileMounted.abort();
      watch.disconnect();
      panel.remove();
      mounted.delete(this.fields.from);
    });
    watch.observe(document, { childList: true, subtree: true });
  }

  private showLabel(): void {
    const { from, to } = this.fields;
    this.trigger.querySelector('span')!.textContent = rangeLabel(from.value, to.value, this.timed);
  }

  private open(): void {
    const { now = Date.now, allowFuture = false } = this.options;
    const { timed, fields, language, outlet } = this;
    // Must precede the next line, because close sets opened to null.
    opened?.close(true);
    opened = this;
    // A hidden element cannot take focus, so the panel is revealed before show focuses a day.
    this.panel.hidden = false;
    this.trigger.setAttribute('aria-expanded', 'true');
    const range = { from: fields.from.value, to: fields.to.value };
    const today = businessDate(now(), timed ? { ...outlet, daily_closing_time: '' } : outlet);
    this.show(openedModel(range, { today, language, timed, allowFuture }));
  }

  private close(keepFocus = false): void {
    // pressOutside reaches closed buttons too. Without this check one of them would clear opened
    // while another button's panel is open.
    if (!this.model) return;
    this.model = null;
    opened = null;
    this.panel.hidden = true;
    this.trigger.setAttribute('aria-expanded', 'false');
    if (!keepFocus) this.trigger.focus({ preventScroll: true });
  }

  private show(next: RangeModel, focus = `[data-range-day="${next.focused}"]:not(:disabled)`): void {
    this.model = next;
    draw(this.panel, render(next));
    placePanel(this.panel, this.trigger);
    this.panel.querySelector<HTMLElement>(focus)?.focus({ preventScroll: true });
  }

  private press({ target }: Event): void {
    const { model } = this;
    const button = (target as Element).closest<HTMLElement>('button');
    if (!button || !model) return;
    const { rangeDay, rangePreset, rangeTurn } = button.dataset;
    if (rangeDay) this.choose(chosenDay(model, rangeDay));
    else if (rangePreset) {
      const today = businessDate((this.options.now ?? Date.now)(), this.outlet);
      // The two times meet the last case of isWhole, so on a timed form a preset runs until
      // closing.
      this.show({ ...model, ...preset(rangePreset, today), fromTime: this.begins, toTime: DAY_ENDS! });
      this.commit(true);
    } else if (rangeTurn) {
      const month = shiftMonth(model.month, Number(rangeTurn))!;
      // Focus returns to the same turn button after the redraw, so that months can be turned
      // repeatedly from the keyboard.
      this.show({ ...model, month, focused: month }, `[data-range-turn="${rangeTurn}"]`);
    } else if (button.matches('[data-range-apply]')) this.commit();
    else this.close();
  }

  private choose(next: RangeModel): void {
    this.show(next);
    // With only a start chosen the panel stays open for the second day; an end submits at once,
    // without the apply button.
    if (next.end) this.commit(true);
  }

  private commit(isOfDays = false): void {
    const model = this.model!;
    // Days and presets may be stretched to the closing time; the apply button and Enter take the
    // times as they stand. Without a usable range the panel stays open and shows the complaint.
    const range = isOfDays && this.isWhole(model) ? this.untilClosing(model) : values(model);
    if (!range) {
      this.panel.querySelector('.range-error')!.textContent = complaint(this.model!);
      return;
    }
    applyValues(this.form, range, () => {
      this.showLabel();
      this.close();
    });
  }

  private get outlet(): { timezone: string; daily_closing_time: string } {
    const { timeZone = '', closing = '' } = this.options;
    return { timezone: timeZone, daily_closing_time: closing };
  }

  /** When business days begin. */
  private get begins(): string {
    // Position 11 is just after the T: 2000-01-01T04:00 leaves 04:00.
    return businessDayMinutes('2000-01-01', this.outlet).from.slice(11);
  }

  /** Nobody has set another end than that of business days. */
  private isWhole({ today, fromTime, toTime }: RangeModel): boolean {
    const closes = businessDayMinutes(today, this.outlet).to.slice(11);
    // Zero-padded times compare correctly as text. A start before the business day begins counts
    // as somebody's own choice.
    if (!this.timed || fromTime < this.begins) return false;
    return toTime === closes || (toTime === DAY_ENDS && fromTime === this.begins);
  }

  /** Whole days last until the outlet closes, which may be after midnight; the running one until midnight. */
  private untilClosing(model: RangeModel): RangeTexts | null {
    const range = values({ ...model, toTime: DAY_ENDS! });
    // Both texts have the same layout, so sorting puts the earlier first. With end and today on
    // 2026-03-07 and closing at 2026-03-08T03:00, the range stops at the end of the 7th; when
    // today is the 8th, it runs until 03:00.
    const ends = [businessDayMinutes(model.end!, this.outlet).to, `${model.today}T${DAY_ENDS}`];
    return range && { ...range, to: ends.sort()[0]! };
  }

  private takeTime({ target }: Event): void {
    const { dataset, value } = target as HTMLInputElement;
    const { model } = this;
    if (!model || !dataset['rangeTime']) return;
    // These are the texts last written, not the state of the panel. If they end at
    // 2026-03-08T03:00 and days begin at 04:00, typing 22:00 moves the end back to the business
    // day that lastDayOf finds.
    const [from, to] = [this.fields.from.value, this.fields.to.value];
    if (dataset['rangeTime'] === 'From') this.model = { ...model, fromTime: value };
    // An earlier end than that of the night is on the chosen day itself.
    else if (value >= this.begins && model.end === to.slice(0, 10))
      this.model = { ...model, end: lastDayOf(from, to, this.outlet), toTime: value };
    else this.model = { ...model, toTime: value };
    this.panel.querySelector('.range-error')!.textContent = '';
  }

  private onKey(event: KeyboardEvent): void {
    const { rangeDay, rangeTime } = (event.target as HTMLElement).dataset;
    if (event.key === 'Enter' && rangeTime) {
      event.preventDefault();
      this.commit();
    }
    const day = rangeDay && dayByKey(rangeDay, event.key, event.shiftKey, SUNDAY);
    if (day === undefined || day === '') return;
    // The key is also taken when the day lies past model.max; the focus then just stays put.
    event.preventDefault();
    const { model } = this;
    if (model && day && !(model.max && day > model.max)) this.show(focusedDay(model, day));
  }

  private onEscape(event: KeyboardEvent): void {
    if (event.key !== 'Escape' || !this.model) return;
    // One press closes the panel only, and not also something further out that listens for Escape.
    event.stopPropagation();
    this.close();
  }

  private preview({ target }: Event): void {
    const day = (target as HTMLElement).dataset['rangeDay'];
    if (day && this.model?.start && !this.model.end) markBetween(this.panel, this.model.start, day);
  }

  private pressOutside({ target }: Event): void {
    // The host counts as inside because it holds the trigger: closing on its pointerdown would
    // make the click that follows open the panel again.
    if (![this.host, this.panel].some(part => part.contains(target as Node))) this.close(true);
  }

  private follow({ target }: Event): void {
    if (this.model && !this.panel.contains(target as Node | null)) placePanel(this.panel, this.trigger);
  }
}

/** The wrapper of both fields; made when the form has none. */
function hostOf({ from, to }: RangeFields): HTMLElement {
  const given = from.closest<HTMLElement>('[data-report-range]');
  const host = given ?? document.createElement('div');
  if (!given) {
    const [first, last] = [from.closest('label') ?? from, to.closest('label') ?? to];
    // The host takes its place before the fields move into it, or their position in the form would
    // be lost.
    first.before(host);
    host.append(first, last);
  }
  host.classList.add('range-host');
  return host;
}

function markBetween(panel: Element, start: string, day: string): void {
  // The pointer may be on either side of the start: from the 10th, hovering over the 7th marks the
  // 7th to the 10th, both included.
  const [first, last] = start < day ? [start, day] : [day, start];
  for (const button of panel.querySelectorAll<HTMLButtonElement>('[data-range-day]')) {
    const own = button.dataset['rangeDay']!;
    button.classList.toggle('preview', !button.disabled && first <= own && own <= last);
  }
}
