import { isPosSurface, NOT_ON_REGISTER } from './languages';
import { language } from './translation';

export const SWITCHER = '.language-switcher';

interface SetAside {
  option: HTMLOptionElement;
  position: number;
}

/** The options that a switcher lacks on the register, as it first had them. */
const switcherOptions = new WeakMap<HTMLSelectElement, SetAside[]>();

/** Has the language switchers show the current language, and offer those that the page can show. */
export function syncSwitchers(root: ParentNode = document): void {
  for (const switcher of root.querySelectorAll<HTMLSelectElement>(SWITCHER)) {
    if (switcher.localName === 'select') offerLanguages(switcher);
    switcher.value = language();
  }
}

function offerLanguages(switcher: HTMLSelectElement): void {
  const options = [...switcher.options];
  const setAside =
    switcherOptions.get(switcher) ??
    options.flatMap((option, position) =>
      NOT_ON_REGISTER.includes(option.value) ? [{ option: option.cloneNode(true) as HTMLOptionElement, position }] : [],
    );
  switcherOptions.set(switcher, setAside);
  if (isPosSurface()) {
    for (const option of options) if (NOT_ON_REGISTER.includes(option.value)) option.remove();
    return;
  }
  for (const { option, position } of setAside) {
    if (options.some(({ value }) => value === option.value)) continue;
    switcher.insertBefore(option.cloneNode(true), switcher.options[position] ?? null);
  }
}
