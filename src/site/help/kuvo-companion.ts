import { html, type Markup } from '../../shared/page/html';

export interface TypingOptions {
  /** Only the typing sign shows for so long, in milliseconds. */
  delay?: number;
  /** The whole text takes so long to appear, whatever its length. */
  duration?: number;
  label?: string;
  skipLabel?: string;
  /** Keeps the element as high as it was. */
  reserveSpace?: boolean;
  onComplete?: () => void;
}

export interface Typing {
  /** Shows the whole text now and reports that it is complete. */
  finish: () => void;
  /** Shows the whole text now and reports nothing. */
  cancel: () => void;
}

const MOTION = '(prefers-reduced-motion: reduce)';
const SPEAKING = 'kuvo-speaking';
const NOTHING: Typing = Object.freeze({ finish() {}, cancel() {} });

const running = new Map<Element, Typing>();

/** Kuvo's face. */
export function avatar(): Markup {
  return html`<span class="kuvo-avatar" aria-hidden="true"><img src="/assets/kuvo/kuvo-avatar.webp?v=20261021-1" alt="" width="160" height="160" decoding="async"></span>`;
}

export function reducedMotion(): boolean {
  return !!globalThis.matchMedia?.(MOTION)?.matches;
}

/** Lets the element's text appear as if Kuvo were typing it. */
export function animate(element?: HTMLElement | null, options: TypingOptions = {}): Typing {
  if (!element) return NOTHING;
  running.get(element)?.finish();
  if (reducedMotion()) {
    options.onComplete?.();
    return NOTHING;
  }
  const { delay = 420, duration = 1600, reserveSpace = false, onComplete } = options;
  const height = element.offsetHeight;
  const parts = addParts(element, options);
  if (reserveSpace) element.style.minHeight = `${height}px`;
  const { write, restore } = textOf(parts.visual);

  let timer: ReturnType<typeof setTimeout> | undefined;
  let frame = 0;
  let start: number | undefined;
  const type = (now: number) => {
    if (!element.isConnected) return typing.cancel();
    start ??= now;
    const done = duration > 0 ? Math.min(1, (now - start) / duration) : 1;
    write(done);
    if (done < 1) frame = requestAnimationFrame(type);
    else typing.finish();
  };
  const end = (): boolean => {
    if (running.get(element) !== typing) return false;
    running.delete(element);
    clearTimeout(timer);
    cancelAnimationFrame(frame);
    restore();
    removeParts(element, parts);
    return true;
  };
  const typing: Typing = {
    finish: () => void (end() && onComplete?.()),
    cancel: () => void end(),
  };
  running.set(element, typing);
  parts.skip.addEventListener('click', typing.finish);
  timer = setTimeout(() => {
    parts.sign.classList.add('kuvo-typing-writing');
    frame = requestAnimationFrame(type);
  }, delay);
  return typing;
}

/** Nobody waits for a text in the language before, or for motion that they have just turned off. */
export function finishOnChanges(): void {
  const finishAll = () => {
    for (const typing of [...running.values()]) typing.finish();
  };
  addEventListener('zavpos-language-change', finishAll);
  globalThis.matchMedia?.(MOTION)?.addEventListener?.('change', ({ matches }) => matches && finishAll());
}

interface Parts {
  /** The whole text at once, for assistive technology. */
  spoken: HTMLElement;
  sign: HTMLElement;
  visual: HTMLElement;
  skip: HTMLButtonElement;
}

function addParts(element: HTMLElement, { label = 'Kuvo is typing…', skipLabel = 'Show now' }: TypingOptions): Parts {
  // biome-ignore lint/performance/useDomNodeTextContent: read aloud, its lines would run together.
  const text = element.innerText;
  // A paragraph holds no blocks.
  const visual = part(element.localName === 'p' ? 'span' : 'div', 'kuvo-reply-visual');
  visual.append(...element.childNodes);
  const spoken = part('span', 'kuvo-sr-only');
  spoken.textContent = text;
  const sign = part('span', 'kuvo-typing');
  const dots = part('span', 'kuvo-dots');
  dots.append(part('i'), part('i'), part('i'));
  sign.append(dots, label);
  for (const hidden of [visual, sign]) hidden.setAttribute('aria-hidden', 'true');
  const skip = part('button', 'kuvo-show-now');
  skip.type = 'button';
  skip.textContent = skipLabel;
  // The translation would write into texts that are half there.
  element.setAttribute('data-no-translate', '');
  element.setAttribute('aria-busy', 'true');
  element.classList.add(SPEAKING);
  element.append(spoken, sign, visual, skip);
  return { spoken, sign, visual, skip };
}

function removeParts(element: HTMLElement, { spoken, sign, visual, skip }: Parts): void {
  visual.replaceWith(...visual.childNodes);
  for (const added of [spoken, sign, skip]) added.remove();
  element.removeAttribute('aria-busy');
  element.classList.remove(SPEAKING);
  element.style.minHeight = '';
}

function part<Name extends keyof HTMLElementTagNameMap>(name: Name, className = ''): HTMLElementTagNameMap[Name] {
  const made = document.createElement(name);
  if (className) made.className = className;
  return made;
}

/** The text nodes below an element, emptied, to be filled to any share of all their characters. */
function textOf(visual: HTMLElement): { write: (share: number) => void; restore: () => void } {
  const texts: { node: Node; whole: string; characters: string[] }[] = [];
  const walker = document.createTreeWalker(visual, NodeFilter.SHOW_TEXT);
  while (walker.nextNode()) {
    const whole = walker.currentNode.nodeValue ?? '';
    texts.push({ node: walker.currentNode, whole, characters: Array.from(whole) });
  }
  const total = texts.reduce((sum, { characters }) => sum + characters.length, 0);
  const write = (share: number) => {
    let left = Math.ceil(total * share);
    for (const { node, characters } of texts) {
      const shown = characters.slice(0, left).join('');
      if (node.nodeValue !== shown) node.nodeValue = shown;
      left = Math.max(0, left - characters.length);
    }
  };
  write(0);
  return {
    write,
    restore: () => {
      for (const { node, whole } of texts) node.nodeValue = whole;
    },
  };
}
