/** One action: the controls that ask for it, and what a press on one does. */
export interface ClickAction {
  /** Matches the control itself. */
  selector: string;
  run(control: HTMLButtonElement): unknown;
  rule?: ClickRule;
}

/**
 * "last": later actions of the same control don't run.
 * "last if refused": nor do they when this one answers false.
 * "background": the next action doesn't wait for this one.
 */
export type ClickRule = 'last' | 'last if refused' | 'background';

type Press<Value> = (value: Value, control: HTMLButtonElement) => unknown;

/** For controls with this attribute, whatever its value. */
export function marked(attribute: string, press: Press<string>, rule?: ClickRule): ClickAction {
  return action(`[${attribute}]`, control => press(control.getAttribute(attribute)!, control), rule);
}

/** For controls on which this attribute has a value. */
export function valued(attribute: string, press: Press<string>, rule?: ClickRule): ClickAction {
  return { ...marked(attribute, press, rule), selector: `[${attribute}]:not([${attribute}=""])` };
}

/** For controls on which this attribute names a record by its id. */
export function ofRecord(attribute: string, press: Press<number>, rule?: ClickRule): ClickAction {
  return valued(attribute, (id, control) => press(Number(id), control), rule);
}

/** For controls whose `data-action` is this name. */
export function named(name: string, press: ClickAction['run'], rule?: ClickRule): ClickAction {
  return action(`[data-action="${name}"]`, press, rule);
}

export function action(selector: string, run: ClickAction['run'], rule?: ClickRule): ClickAction {
  return { selector, run, ...(rule && { rule }) };
}
