import { hasFocus, type TextField } from './text-fields';

/** Some room beside the caret, so that people see where they are. */
const MARGIN = 24;

let pen: CanvasRenderingContext2D | null = null;

/** Browsers scroll a long text along only for keys of their own. */
export function keepCaretInView(field: TextField): void {
  const { clientWidth, scrollWidth, scrollHeight, value } = field;
  const cursor = field.selectionEnd ?? value.length;
  if (!hasFocus(field)) return;
  if (field.localName === 'textarea') {
    if (cursor === value.length) field.scrollTop = scrollHeight;
  } else if (scrollWidth > clientWidth) {
    const caret = cursor === value.length ? scrollWidth : textWidth(field, value.slice(0, cursor));
    if (caret < field.scrollLeft + MARGIN) field.scrollLeft = caret - MARGIN;
    else if (caret > field.scrollLeft + clientWidth - MARGIN) field.scrollLeft = caret - clientWidth + MARGIN;
  }
}

function textWidth(field: TextField, text: string): number {
  pen ??= document.createElement('canvas').getContext('2d')!;
  pen.font = getComputedStyle(field).font;
  return pen.measureText(field.type === 'password' ? '•'.repeat(text.length) : text).width;
}
