/**
 * Wraps the selector lookups: first match or null, or an array of matches, page-wide by default.
 */
export function $<Found extends Element = HTMLElement>(selector: string, root: ParentNode = document): Found | null {
  return root.querySelector<Found>(selector);
}

export function $$<Found extends Element = HTMLElement>(selector: string, root: ParentNode = document): Found[] {
  return [...root.querySelectorAll<Found>(selector)];
}
