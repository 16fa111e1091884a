import { compactText } from '../../../shell/help/help-targets';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { type AskedControl, type ControlHelp, helpRules } from './help-rules';

type Control = HTMLElement & {
  labels?: NodeListOf<HTMLLabelElement> | null;
  placeholder?: string;
  name?: string;
  form?: HTMLFormElement | null;
};

const LONGEST_KEY = 160;

/** The screens' areas, and what names them. */
const AREAS = '.modal, .section-card, .classic-settings-sheet, .cashier-settings-card, .page-area, main';
const HEADINGS = 'h1, h2, h3, .card-head strong';

/** What tells apart controls without a name of their own. */
const TELLING_DATA = new Set([
  'action',
  'menuKey',
  'route',
  'openTab',
  'classicView',
  'newResource',
  'newFeature',
  'sectionTab',
  'settingsTarget',
  'posSetupToggle',
  'dashboardView',
  'dashboardPeriod',
]);

/** What a control is called on the screen. */
export function helpLabel(element: HTMLElement): string {
  const control = element as Control;
  const told = element.dataset['helpTitle'] || element.getAttribute('aria-label') || element.title;
  if (told) return compactText(told);
  const label = control.labels?.[0] ?? element.closest('label');
  // The choices of a list stand inside its label.
  const text = compactText(ownText(label ?? element), '') || compactText(element.textContent, '');
  return text || compactText(control.placeholder || control.name || element.id || element.tagName.toLowerCase());
}

/** A label's text without what can be typed or chosen in it, and without the hint below. */
function ownText(label: Element): string {
  const copy = label.cloneNode(true) as Element;
  for (const part of copy.querySelectorAll('select, textarea, datalist, small, .field-error')) part.remove();
  return copy.textContent ?? '';
}

/** The part of the screen that a control stands in. */
function helpContext(element: Element): string {
  const heading = element.closest(AREAS)?.querySelector(HEADINGS);
  return compactText(heading?.textContent, tr('this screen')).replace(/[.!?]+$/, '');
}

/** Names the same control on every visit, in every language. */
export function helpKey(element: HTMLElement): string {
  const route = compactText(location.hash.slice(1) || state.route || 'dashboard')
    .toLowerCase()
    .replace(/[^a-z0-9_-]+/g, '_');
  const given = element.dataset['helpKey'];
  if (given) return `${route}:${given}`.slice(0, LONGEST_KEY);
  const { form } = element as Control;
  const scope = form && (form.dataset['resourceType'] || form.getAttribute('id') || 'form');
  return [route, scope, identity(element)]
    .filter(Boolean)
    .join(':')
    .toLowerCase()
    .replace(/[^a-z0-9:_-]+/g, '_')
    .replace(/_+/g, '_')
    .slice(0, LONGEST_KEY);
}

function identity(element: HTMLElement): string {
  const named = element.id || element.getAttribute('name');
  if (named) return named;
  const telling = Object.entries(element.dataset).find(([name]) => TELLING_DATA.has(name));
  return telling ? telling.join('_') : `${element.tagName.toLowerCase()}_${englishOf(helpLabel(element))}`;
}

/** What a control is for, how it is used, what follows, and what helps to know. */
export function helpDescriptor(element: HTMLElement): ControlHelp {
  const label = helpLabel(element);
  const asked: AskedControl = {
    element: element as HTMLInputElement,
    label,
    context: helpContext(element),
    wording: `${englishOf(label)} ${element.dataset['action'] ?? ''}`.toLowerCase(),
  };
  // The last rule fits everything.
  return helpRules.find(({ fits }) => fits(asked))!.help(asked);
}

/** The rules read English, whatever the page is shown in. */
function englishOf(text: string): string {
  return globalThis.VezERIR18a?.sourceOf(text) ?? text;
}
