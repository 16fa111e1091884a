/*
 * Lets the user pick the form's plan from a menu that opens at a button and lives in the document
 * body, outside the form. The plan field holds the state: opening marks the option that equals its
 * value, and choosing writes the value, renames the label, closes the menu and then fires a change
 * event. While the menu is open, listeners and an observer watch keys, outside presses, scrolling,
 * resizing and the form's removal, and closing undoes them together.
 */
import { html, nodesOf, raw } from '../../../shared/page/html';
import { fieldIn } from '../../../shared/screen/fields';
import type { Translate } from '../../../shared/screen/services';

export interface PlanPickerOptions {
  choices: readonly (readonly [value: string, label: string])[];
  translate?: Translate;
}

export interface PlanPicker {
  close(focus?: boolean): void;
  /** Names the plan that the form has. */
  update(): void;
}

/** Pixels between the menu and what is around it. */
const [EDGE, ROOM, GAP] = [8, 16, 6];
/**
 * WIDTH is the least width unless the window is narrower, HEIGHT the greatest height, and LOWEST
 * the height kept even where the window leaves less room.
 */
const [WIDTH, HEIGHT, LOWEST] = [250, 300, 80];

/** Makes the form's "Marketing plan" a list to choose from. */
export function mountPlanPicker(
  form: HTMLFormElement,
  { choices, translate = text => String(text ?? '') }: PlanPickerOptions,
): PlanPicker {
  const field = fieldIn(form, 'plan');
  const button = form.querySelector<HTMLButtonElement>('[data-promotion-plan-trigger]')!;
  let menu: HTMLElement | undefined;
  let listening: (() => void)[] = [];

  const listen = (target: EventTarget, type: string, work: (event: never) => void) => {
    // Scroll events of inner boxes do not bubble, so they reach the document only in the capture
    // phase. The removal has to pass the same flag, or the listener would stay.
    target.addEventListener(type, work as EventListener, true);
    listening.push(() => target.removeEventListener(type, work as EventListener, true));
  };
  const update = () => {
    const label = choices.find(([value]) => value === field.value)?.[1];
    // A value that is not among the choices is shown as it stands.
    form.querySelector('[data-promotion-plan-label]')!.textContent = label ? translate(label) : field.value;
  };
  const close = (focus = false) => {
    // Several listeners may ask for the same menu to close, so a second call has to do nothing.
    if (!menu) return;
    menu.remove();
    menu = undefined;
    for (const stop of listening) stop();
    listening = [];
    button.setAttribute('aria-expanded', 'false');
    if (focus && form.isConnected) button.focus();
  };
  const place = () => {
    if (!menu) return;
    if (!form.isConnected) return close();
    const { left, top, width, height } = placeOf(button.getBoundingClientRect(), menu.scrollHeight);
    menu.style.cssText = `left: ${left}px; top: ${top}px; width: ${width}px; max-height: ${height}px`;
  };
  const choose = (value: string) => {
    field.value = value;
    update();
    close(true);
    // Fired last, so that whoever listens finds the new value in the field and the menu already
    // gone.
    field.dispatchEvent(new Event('change', { bubbles: true }));
  };
  const onKey = (event: KeyboardEvent) => {
    if (event.key === 'Escape') {
      // The dialog around the form stays.
      event.preventDefault();
      event.stopImmediatePropagation();
      close(true);
    } else if (event.key === 'Tab') {
      // The key keeps its default action: focus goes back to the button first, and the browser
      // moves on from there.
      close(true);
    } else if (menu?.contains(document.activeElement)) {
      const options = [...menu.querySelectorAll('button')];
      const at = options.indexOf(document.activeElement as HTMLButtonElement);
      const next = { ArrowDown: at + 1, ArrowUp: at - 1, Home: 0, End: -1 }[event.key];
      if (next === undefined) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      // Wraps at both ends. With 4 options, ArrowDown on the last gives 4 % 4 = 0, the first;
      // ArrowUp on the first gives -1, which at() reads as the last.
      options.at(next % options.length)!.focus();
    }
  };
  const open = () => {
    const options = choices.map(([value, label]) => {
      const isChosen = value === field.value;
      return html`<button type="button" role="option" value="${value}" aria-selected="${String(isChosen)}">${translate(label)}</button>`;
    });
    const list = html`<div id="promotion-plan-options" class="plan-menu" role="listbox" aria-label="${translate('Marketing plan')}">${raw(options)}</div>`;
    document.body.append(nodesOf(list));
    menu = document.getElementById('promotion-plan-options')!;
    button.setAttribute('aria-expanded', 'true');
    place();
    menu.querySelector<HTMLElement>('[aria-selected="true"]')?.focus({ preventScroll: true });
    menu.addEventListener('click', event => {
      const option = (event.target as Element).closest('button');
      if (option) choose(option.value);
    });
    listen(window, 'keydown', onKey);
    listen(window, 'resize', place);
    listen(document, 'scroll', place);
    // Presses on the button are left alone. Closing here would make the click that follows find no
    // menu and open it again.
    listen(document, 'pointerdown', ({ target }: PointerEvent) => {
      if (!menu?.contains(target as Node) && !button.contains(target as Node)) close();
    });
    // The menu is no child of the form, so it would stay on the page when the form is taken away.
    const watcher = new MutationObserver(() => form.isConnected || close());
    watcher.observe(document.body, { childList: true, subtree: true });
    listening.push(() => watcher.disconnect());
  };

  button.addEventListener('click', () => (menu ? close() : open()));
  button.addEventListener('keydown', event => {
    if (menu || (event.key !== 'ArrowDown' && event.key !== 'ArrowUp')) return;
    event.preventDefault();
    open();
  });
  update();
  return { close, update };
}

/** Below its button, or above it where there is more room. */
function placeOf(button: DOMRect, content: number): { left: number; top: number; width: number; height: number } {
  const width = Math.min(Math.max(button.width, WIDTH), innerWidth - ROOM);
  const [below, above] = [innerHeight - button.bottom - ROOM, button.top - ROOM];
  // With a window 700 high, a button from 500 to 540 and 280 of content, below is 144 and above is
  // 484. The height is 280, which does not fit below, so the top becomes 500 - 280 - 6 = 214.
  const height = Math.min(content, HEIGHT, Math.max(below, above));
  const isBelow = below >= height || below >= above;
  return {
    left: Math.max(EDGE, Math.min(button.right - width, innerWidth - width - EDGE)),
    top: isBelow ? button.bottom + GAP : Math.max(EDGE, button.top - height - GAP),
    width,
    height: Math.max(LOWEST, height),
  };
}
