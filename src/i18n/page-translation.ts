import { isPosSurface } from './languages';
import { hasWords, language, sourceOf, translated } from './translation';

const EXCLUDED = 'script, style, [data-no-translate]';
/** Their own text isn't read, or belongs to the person who writes there and gets saved. */
const WITHOUT_TEXT = new Set(['SCRIPT', 'STYLE', 'TEXTAREA']);
const ATTRIBUTES = ['placeholder', 'title', 'aria-label', 'alt'];
const WITH_ATTRIBUTES = ATTRIBUTES.map(name => `[${name}]`).join();

/** What was last written into a place of the page, and the English text behind it. */
interface Rendering {
  source: string;
  rendered: string;
  language: string;
}

const textRenderings = new WeakMap<Text, Rendering>();
const attributeRenderings = new Map(ATTRIBUTES.map(name => [name, new WeakMap<Element, Rendering>()]));

/** Translates an element with everything in it, or a single text. */
export function translateNode(node: Node): void {
  const onRegister = isPosSurface();
  if (node instanceof Text) translateText(node, onRegister);
  if (!(node instanceof Element) || node.closest(EXCLUDED)) return;
  translateAttributes(node, onRegister);
  // Whole screens are drawn all the time: the browser itself finds what there is to do.
  for (const element of node.querySelectorAll(WITH_ATTRIBUTES))
    if (!element.closest(EXCLUDED)) translateAttributes(element, onRegister);
  const texts = document.createTreeWalker(node, NodeFilter.SHOW_TEXT);
  for (let text = texts.nextNode(); text; text = texts.nextNode()) translateText(text as Text, onRegister);
}

function translateText(node: Text, onRegister: boolean): void {
  const text = node.data;
  const shown = text.trim();
  const parent = node.parentElement;
  if (!shown || !hasWords(shown)) return;
  if (parent && (WITHOUT_TEXT.has(parent.nodeName) || parent.closest('[data-no-translate]'))) return;
  const rendering = render(shown, textRenderings.get(node), onRegister);
  textRenderings.set(node, rendering);
  if (rendering.rendered !== shown) node.data = text.replace(shown, () => rendering.rendered);
}

function translateAttributes(element: Element, onRegister: boolean): void {
  for (const name of ATTRIBUTES) {
    const shown = element.getAttribute(name);
    if (!shown) continue;
    const renderings = attributeRenderings.get(name)!;
    const rendering = render(shown, renderings.get(element), onRegister);
    renderings.set(element, rendering);
    if (rendering.rendered !== shown) element.setAttribute(name, rendering.rendered);
  }
}

/** What shall stand in the place of the text that is shown now. */
function render(shown: string, last: Rendering | undefined, onRegister: boolean): Rendering {
  const untouched = last?.rendered === shown;
  if (untouched && last.language === language()) return last;
  const source = untouched ? last.source : sourceOf(shown);
  return { source, rendered: hasWords(source) ? translated(source, onRegister) : source, language: language() };
}

/** Translates from now on whatever appears or changes on the page, before it is painted. */
export function observePage(): void {
  const observer = new MutationObserver(changes => {
    for (const { type, target, addedNodes } of changes) {
      if (type === 'childList') addedNodes.forEach(translateNode);
      else if (type === 'characterData') translateText(target as Text, isPosSurface());
      else if (!(target as Element).closest(EXCLUDED)) translateAttributes(target as Element, isPosSurface());
    }
    // What the translation itself has written needs no second look.
    observer.takeRecords();
  });
  observer.observe(document.body, {
    childList: true,
    characterData: true,
    attributeFilter: ATTRIBUTES,
    subtree: true,
  });
}
