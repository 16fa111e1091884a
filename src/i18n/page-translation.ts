import { isPosSurface } from './languages';
import { type PutIn, saidAnew } from './said-anew';
import { takeSaidTexts } from './said-texts';
import { hasWords, isEnglishSource, joined, language, sourceOf, translated } from './translation';

/** A browser that translates pages by itself puts its texts into `font` elements: both would write for ever. */
const EXCLUDED = 'script, style, font, [data-no-translate]';
/** The text of a text area belongs to the person who writes there, and gets saved. */
const WITHOUT_TEXT = `${EXCLUDED}, textarea`;
const ATTRIBUTES = ['placeholder', 'title', 'aria-label', 'alt'];
const WITH_ATTRIBUTES = ATTRIBUTES.map(name => `[${name}]`).join();
const OBSERVED = { childList: true, characterData: true, attributeFilter: ATTRIBUTES, subtree: true };

/** What was last written into a place of the page, and the text behind it. */
interface Rendering extends PutIn {
  rendered: string;
  language: string;
}

const textRenderings = new WeakMap<Text, Rendering>();
const attributeRenderings = new Map(ATTRIBUTES.map(name => [name, new WeakMap<Element, Rendering>()]));

/** The rendering of a text that is new in its place. */
type Renderer = (shown: string) => Rendering | null;

/** Translates an element with everything in it, or a single text. */
export function translateNode(node: Node, renderer: Renderer = newRenderer()): void {
  const element = node instanceof Element ? node : node.parentElement;
  if (element?.closest(EXCLUDED)) return;
  if (node instanceof Text && element?.nodeName !== 'TEXTAREA') translateText(node, renderer);
  if (!(node instanceof Element)) return;
  translateAttributes(node, renderer);
  // Few elements have such attributes: the browser itself finds them.
  for (const inner of node.querySelectorAll(WITH_ATTRIBUTES))
    if (!inner.closest(EXCLUDED)) translateAttributes(inner, renderer);
  translateTextsIn(node, renderer);
}

function translateTextsIn(element: Element, renderer: Renderer): void {
  if (element.matches(WITHOUT_TEXT)) return;
  for (let child = element.firstChild; child; child = child.nextSibling) {
    const type = child.nodeType;
    if (type === Node.TEXT_NODE) translateText(child as Text, renderer);
    else if (type === Node.ELEMENT_NODE) translateTextsIn(child as Element, renderer);
  }
}

function translateText(node: Text, renderer: Renderer): void {
  const text = node.data;
  const shown = text.trim();
  const rendering = shown && render(shown, textRenderings.get(node), renderer);
  if (!rendering) return;
  textRenderings.set(node, rendering);
  const { rendered } = rendering;
  if (rendered !== shown) node.data = text === shown ? rendered : text.replace(shown, () => rendered);
}

function translateAttributes(element: Element, renderer: Renderer): void {
  for (const name of ATTRIBUTES) {
    const shown = element.getAttribute(name);
    if (!shown) continue;
    const renderings = attributeRenderings.get(name)!;
    const rendering = render(shown, renderings.get(element), renderer);
    if (!rendering) continue;
    renderings.set(element, rendering);
    if (rendering.rendered !== shown) element.setAttribute(name, rendering.rendered);
  }
}

/** What shall stand in the place of the text that is shown now; null for figures and signs. */
function render(shown: string, last: Rendering | undefined, renderer: Renderer): Rendering | null {
  if (last?.rendered !== shown) return renderer(shown);
  if (last.language === language()) return last;
  return { ...last, rendered: saidAnew(last, isPosSurface()), language: language() };
}

/** A screen says the same few things many times: each is worked out once. */
function newRenderer(): Renderer {
  const onRegister = isPosSurface();
  const known = new Map<string, Rendering | null>();
  const said = takeSaidTexts();
  const renderingOf = (shown: string): Rendering => {
    const now = language();
    if (said?.has(shown)) return { source: shown, from: now, said, rendered: joined(shown), language: now };
    const source = sourceOf(shown);
    const rendered = translated(source, onRegister);
    const isEnglish =
      source !== shown || isEnglishSource(source) || (rendered !== joined(source) && !source.includes(' · '));
    return { source, from: isEnglish ? 'en' : now, said, rendered, language: now };
  };
  return shown => {
    let rendering = known.get(shown);
    if (rendering === undefined) {
      rendering = hasWords(shown) ? renderingOf(shown) : null;
      known.set(shown, rendering);
    }
    return rendering;
  };
}

/** Translates from now on whatever appears or changes on the page, before it is painted. */
export function observePage(): void {
  const observer = new MutationObserver(changes => {
    // What the translation itself writes needs no second look, and noting it takes as long as writing it.
    observer.disconnect();
    try {
      translateChanges(changes);
    } finally {
      observer.observe(document.body, OBSERVED);
    }
  });
  observer.observe(document.body, OBSERVED);
}

function translateChanges(changes: MutationRecord[]): void {
  const renderer = newRenderer();
  for (const { type, target, addedNodes } of changes) {
    if (type === 'childList') for (const node of addedNodes) translateNode(node, renderer);
    else if (type === 'characterData') translateNode(target, renderer);
    else if (!(target as Element).closest(EXCLUDED)) translateAttributes(target as Element, renderer);
  }
}
