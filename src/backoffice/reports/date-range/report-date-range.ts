import { CalendarDays, ChevronDown } from 'lucide';
import { draw, html, nodesOf, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import { pageLanguage } from '../../../shared/texts/own-words';
import { businessDate } from '../../../shared/time/business-date';
import { dayByKey, SUNDAY, shiftMonth } from '../../../shared/time/calendar-days';
import {
  chosenDay,
  complaint,
  DAY_BEGINS,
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

const mounted = new WeakSet<HTMLInputElement>();
let panels = 0;
/** At most one panel is open on the page. */
let closeOpen: (() => void) | null = null;

/** Puts one range button in place of the fields "from" and "to" of each form. */
export function mount(scope: Element, options: RangeOptions = {}): void {
  const forms = scope.matches('form') ? [scope as HTMLFormElement] : scope.querySelectorAll('form');
  for (const form of forms) {
    const from = form.querySelector<HTMLInputElement>('input[name="from"]');
    const to = form.querySelector<HTMLInputElement>('input[name="to"]');
    if (!from || !to || mounted.has(from) || ![from, to].every(({ type }) => KINDS.includes(type))) continue;
    mounted.add(from);
    mountForm(form, { from, to }, options);
  }
}

/** Writes a range into the form and submits it. */
export function applyValues(form: HTMLFormElement, range: RangeTexts, before: () => void = () => {}): void {
  for (const name of ['from', 'to'] as const) {
    const field = form.querySelector<HTMLInputElement>(`input[name="${name}"]`)!;
    field.value = range[name];
    field.setCustomValidity('');
  }
  before();
  if (form.requestSubmit) form.requestSubmit();
  else form.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
}

function mountForm(form: HTMLFormElement, fields: RangeFields, options: RangeOptions): void {
  const {
    timeZone: timezone = '',
    closing = '',
    language = pageLanguage(),
    now = Date.now,
    allowFuture = false,
  } = options;
  const timed = fields.from.type === 'datetime-local';
  const words = copy(language);
  const host = hostOf(fields);
  for (const element of host.children) (element as HTMLElement).hidden = true;
  fields.from.type = fields.to.type = 'hidden';

  const id = `report-date-range-${++panels}`;
  host.append(
    nodesOf(
      html`<button type="button" class="range-trigger" data-no-translate aria-haspopup="dialog" aria-expanded="false" aria-controls="${id}" aria-label="${words['Date range']}">${raw(icon(CalendarDays))}<span></span>${raw(icon(ChevronDown))}</button>`,
    ),
  );
  const trigger = host.querySelector<HTMLButtonElement>('.range-trigger')!;
  const panel = document.createElement('div');
  Object.assign(panel, { id, className: 'range-panel', hidden: true });
  panel.setAttribute('role', 'dialog');
  panel.setAttribute('aria-label', words['Date range']);
  panel.setAttribute('data-no-translate', '');
  document.body.append(panel);

  let model: RangeModel | null = null;
  const showLabel = () => {
    trigger.querySelector('span')!.textContent = rangeLabel(fields.from.value, fields.to.value, timed);
  };
  const show = (next: RangeModel, focus = `[data-range-day="${next.focused}"]:not(:disabled)`) => {
    model = next;
    draw(panel, render(next));
    placePanel(panel, trigger);
    panel.querySelector<HTMLElement>(focus)?.focus({ preventScroll: true });
  };
  const close = (keepFocus = false) => {
    if (!model) return;
    model = null;
    closeOpen = null;
    panel.hidden = true;
    trigger.setAttribute('aria-expanded', 'false');
    if (!keepFocus) trigger.focus({ preventScroll: true });
  };
  const closeQuietly = () => close(true);
  const open = () => {
    closeOpen?.();
    closeOpen = closeQuietly;
    panel.hidden = false;
    trigger.setAttribute('aria-expanded', 'true');
    const range = { from: fields.from.value, to: fields.to.value };
    const today = businessDate(now(), { timezone, daily_closing_time: timed ? '' : closing });
    show(openedModel(range, { today, language, timed, allowFuture }));
  };
  const commit = () => {
    const range = values(model!);
    if (!range) {
      panel.querySelector('.range-error')!.textContent = complaint(model!);
      return;
    }
    applyValues(form, range, () => {
      showLabel();
      close();
    });
  };
  const choose = (day: string) => {
    show(chosenDay(model!, day));
    if (model!.end) commit();
  };

  const press = ({ target }: Event) => {
    const button = (target as Element).closest<HTMLElement>('button');
    if (!button || !model) return;
    const { rangeDay, rangePreset, rangeTurn } = button.dataset;
    if (rangeDay) choose(rangeDay);
    else if (rangePreset) {
      show({ ...model, ...preset(rangePreset, model.today), fromTime: DAY_BEGINS!, toTime: DAY_ENDS! });
      commit();
    } else if (rangeTurn) {
      const month = shiftMonth(model.month, Number(rangeTurn))!;
      show({ ...model, month, focused: month }, `[data-range-turn="${rangeTurn}"]`);
    } else if (button.matches('[data-range-apply]')) commit();
    else close();
  };
  const type = ({ target }: Event) => {
    const { dataset, value } = target as HTMLInputElement;
    if (!model || !dataset['rangeTime']) return;
    model = { ...model, [dataset['rangeTime'] === 'From' ? 'fromTime' : 'toTime']: value };
    panel.querySelector('.range-error')!.textContent = '';
  };
  const onKey = (event: KeyboardEvent) => {
    const { rangeDay, rangeTime } = (event.target as HTMLElement).dataset;
    if (event.key === 'Enter' && rangeTime) {
      event.preventDefault();
      commit();
    }
    const day = rangeDay && dayByKey(rangeDay, event.key, event.shiftKey, SUNDAY);
    if (day === undefined || day === '') return;
    event.preventDefault();
    if (model && day && !(model.max && day > model.max)) show(focusedDay(model, day));
  };
  const onEscape = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || !model) return;
    event.stopPropagation();
    close();
  };
  const preview = ({ target }: Event) => {
    const day = (target as HTMLElement).dataset['rangeDay'];
    if (day && model?.start && !model.end) markBetween(panel, model.start, day);
  };
  const pressOutside = ({ target }: Event) => {
    if (![host, panel].some(part => part.contains(target as Node))) close(true);
  };
  const follow = ({ target }: Event) => {
    if (model && !panel.contains(target as Node | null)) placePanel(panel, trigger);
  };

  const whileMounted = new AbortController();
  const { signal } = whileMounted;
  trigger.addEventListener('click', () => (model ? close(true) : open()), { signal });
  panel.addEventListener('click', press, { signal });
  panel.addEventListener('input', type, { signal });
  panel.addEventListener('keydown', onKey, { signal });
  for (const part of [panel, host]) part.addEventListener('keydown', onEscape, { signal });
  panel.addEventListener('pointerover', preview, { signal });
  form.addEventListener('reset', () => setTimeout(showLabel), { signal });
  document.addEventListener('pointerdown', pressOutside, { signal, capture: true });
  document.addEventListener('scroll', follow, { signal, capture: true, passive: true });
  window.addEventListener('resize', () => model && placePanel(panel, trigger), { signal });
  const watch = new MutationObserver(() => {
    if (form.isConnected) return;
    close(true);
    whileMounted.abort();
    watch.disconnect();
    panel.remove();
    mounted.delete(fields.from);
  });
  watch.observe(document, { childList: true, subtree: true });
  showLabel();
}

/** The wrapper of both fields; made when the form has none. */
function hostOf({ from, to }: RangeFields): HTMLElement {
  const given = from.closest<HTMLElement>('[data-report-range]');
  const host = given ?? document.createElement('div');
  if (!given) {
    const [first, last] = [from.closest('label') ?? from, to.closest('label') ?? to];
    first.before(host);
    host.append(first, last);
  }
  host.classList.add('range-host');
  return host;
}

function markBetween(panel: Element, start: string, day: string): void {
  const [first, last] = start < day ? [start, day] : [day, start];
  for (const button of panel.querySelectorAll<HTMLButtonElement>('[data-range-day]')) {
    const own = button.dataset['rangeDay']!;
    button.classList.toggle('preview', !button.disabled && first <= own && own <= last);
  }
}
