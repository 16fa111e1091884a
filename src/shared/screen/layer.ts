import { dropDoubleTap } from '../page/double-tap';
import { keepFocusInside } from '../page/focus';
import { draw, html, type Markup, raw } from '../page/html';
import { leaveChanges } from './leaving';
import type { Translate } from './services';

/** A dialog above the page's one dialog. */
export interface Layer {
  readonly root: HTMLElement;
  /** False while it is locked. */
  close(): boolean;
  /** Takes all controls out of use, and refuses to close, until the returned function is called. */
  lock(): () => void;
  isLocked(): boolean;
}

interface LayerOptions {
  /** The page's dialog root: a new dialog of the page takes the layers away with the old one. */
  host: Element;
  className?: string;
  content: Markup;
  /** What gets the focus. */
  focus?: string;
  /** Stands over a form that goes on below: a press beside the layer closes it, and its keys mean nothing to the page. */
  overForm?: boolean;
  /** What Escape and a press beside it do, while it isn't locked. They close it, unless told otherwise. */
  leave?: () => void;
  onClose?: () => void;
}

/** Its keys stay inside, Escape closes only it, and the focus goes back to where it came from. */
export function openLayer(options: LayerOptions): Layer {
  const { host, className = '', content, focus = '[autofocus]', overForm, onClose } = options;
  const opener = document.activeElement as HTMLElement | null;
  const root = document.createElement('div');
  root.className = `modal-backdrop layer ${className}`;
  draw(root, content);

  let open = true;
  let locks = 0;
  const close = () => {
    // A new dialog of the page has taken it away, and the focus with it.
    const isGone = !root.isConnected;
    if (locks && !isGone) return false;
    if (!open) return true;
    open = false;
    removeEventListener('keydown', onKey, true);
    removal.disconnect();
    root.remove();
    dropDoubleTap();
    uncover?.();
    if (!isGone && opener?.isConnected) opener.focus({ preventScroll: true });
    onClose?.();
    return true;
  };
  const leave = () => {
    if (!locks) (options.leave ?? close)();
  };
  const onKey = (event: KeyboardEvent) => {
    if (!root.isConnected) {
      close();
    } else if (!isOnTop(root) || (event.key === 'Escape' && hasOwnEscape(event.target))) {
      return;
    } else if (event.key === 'Escape') {
      // The dialog below would close as well.
      event.preventDefault();
      event.stopImmediatePropagation();
      leave();
    } else if (event.key === 'Tab') {
      keepFocusInside(root, event);
    }
  };
  const lock = () => {
    const unlock = lockControls(root);
    locks += 1;
    return () => {
      locks -= 1;
      unlock();
    };
  };

  const uncover = overForm ? coverForm(host) : undefined;
  if (overForm) closeBeside(root, leave);
  host.append(root);
  // Another screen, or the page's next dialog, takes it away without a word.
  const removal = new MutationObserver(() => !root.isConnected && close());
  removal.observe(host, { childList: true });
  dropDoubleTap();
  addEventListener('keydown', onKey, true);
  (root.querySelector<HTMLElement>(focus) ?? root.querySelector<HTMLElement>('[role="dialog"]'))?.focus({
    preventScroll: true,
  });
  return { root, close, lock, isLocked: () => locks > 0 };
}

/** What explains a control, say, closes before the layer does. */
function hasOwnEscape(target: EventTarget | null): boolean {
  return !!(target as Element | null)?.closest?.('[data-own-escape]');
}

/** Nobody gets into the form, until the returned function is called. */
function coverForm(host: Element): () => void {
  const covered = ([...host.children] as HTMLElement[]).filter(element => !element.inert);
  for (const element of covered) element.inert = true;
  return () => {
    for (const element of covered) element.inert = false;
  };
}

/** A press that only ends beside the dialog was a slip. */
function closeBeside(root: HTMLElement, leave: () => void): void {
  let began: EventTarget | null = null;
  root.addEventListener('keydown', event => event.stopPropagation());
  root.addEventListener('pointerdown', ({ target }) => {
    began = target;
  });
  root.addEventListener('click', ({ target }) => {
    if (target === root && began === root) leave();
  });
}

/** The page tells what lies above what: scripts of their own share nothing else. */
function isOnTop(root: Element): boolean {
  const layers = document.querySelectorAll('.modal-backdrop, dialog[open]');
  return layers[layers.length - 1] === root;
}

interface DialogLayerOptions {
  host: Element;
  tr: Translate;
  title: string;
  subtitle?: string;
  body: Markup;
  footer?: Markup;
  className?: string;
  wide?: boolean;
  focus?: string;
  overForm?: boolean;
  /** What was typed in it is only thrown away after a question. */
  isForm?: boolean;
  /** What × is called; "Close" when nothing is said. */
  closeLabel?: string;
  onClose?: () => void;
}

/** A layer with the head, body and footer of the page's dialog. */
export function openDialogLayer(options: DialogLayerOptions): Layer {
  const { tr, title, subtitle, body, footer, wide, isForm, closeLabel = tr('Close'), ...rest } = options;
  const leave = () => leaveChanges(layer.root, tr, layer.close);
  const layer = openLayer({
    ...rest,
    leave,
    content: html`<section class="modal${wide && ' wide'}" role="dialog" aria-modal="true" tabindex="-1" aria-label="${title}">
      <header class="modal-head">
        <div><h2>${title}</h2>${raw(subtitle && html`<p>${subtitle}</p>`)}</div>
        <button type="button" class="modal-close" data-layer-close aria-label="${closeLabel}">×</button>
      </header>
      <div class="modal-body">${raw(body)}</div>
      <p class="form-failure" role="alert" hidden></p>
      ${raw(footer && html`<footer class="modal-foot">${raw(footer)}</footer>`)}
    </section>`,
  });
  layer.root.addEventListener('click', event => {
    if ((event.target as Element).closest('[data-layer-close]')) leave();
  });
  if (isForm) {
    layer.root.dataset['sheetAddress'] = location.hash;
    globalThis.NalvoModalExit?.watch(layer.root);
  }
  return layer;
}

interface Question {
  host: Element;
  tr: Translate;
  title: string;
  /** Names what can't be undone. */
  text?: string;
  yes: string;
  no?: string;
  danger?: boolean;
  overForm?: boolean;
}

/** Asks in a layer. The answer is no when it is closed in any other way than by its own button. */
export function ask({ host, tr, title, text, yes, no, danger, overForm }: Question): Promise<boolean> {
  return new Promise(answer => {
    let agreed = false;
    const layer = openLayer({
      host,
      ...(overForm && { overForm }),
      className: 'question',
      content: html`<section class="modal" role="alertdialog" aria-modal="true" tabindex="-1" aria-label="${title}">
        <h2>${title}</h2>
        ${raw(text && html`<p>${text}</p>`)}
        <footer>
          <button type="button" class="button" data-answer="no" autofocus>${no ?? tr('Cancel')}</button>
          <button type="button" class="button ${danger ? 'danger' : 'primary'}" data-answer="yes">${yes}</button>
        </footer>
      </section>`,
      onClose: () => answer(agreed),
    });
    layer.root.addEventListener('click', event => {
      const pressed = (event.target as Element).closest<HTMLElement>('[data-answer]');
      if (!pressed) return;
      agreed = pressed.dataset['answer'] === 'yes';
      layer.close();
    });
  });
}

/** All get back the state that they had, and the focus its place. */
export function lockControls(root: Element): () => void {
  const focused = document.activeElement as HTMLElement | null;
  const controls = [...root.querySelectorAll<HTMLButtonElement>('button, input, select, textarea')];
  const usable = controls.filter(control => !control.disabled);
  for (const control of usable) control.disabled = true;
  root.setAttribute('aria-busy', 'true');
  return () => {
    for (const control of usable) control.disabled = false;
    root.removeAttribute('aria-busy');
    if (focused && root.contains(focused)) focused.focus({ preventScroll: true });
  };
}
