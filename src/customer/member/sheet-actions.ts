import { tellFailure } from '../frame/notices';

/** What the buttons of the open dialog do, by their `data-member`. */
export function onActions(actions: Record<string, (button: HTMLButtonElement) => unknown>): void {
  document.querySelector('#guest-modal [role]')!.addEventListener('click', ({ target }) => {
    const button = (target as Element).closest<HTMLButtonElement>('[data-member]');
    if (button && !button.disabled) Promise.resolve(actions[button.dataset['member']!]?.(button)).catch(tellFailure);
  });
}

/** The open dialog's form, which sends nothing that the browser refuses. */
export function onSubmit(send: (form: HTMLFormElement, button: HTMLButtonElement) => unknown): HTMLFormElement {
  const form = document.querySelector<HTMLFormElement>('#guest-modal form')!;
  form.addEventListener('submit', event => {
    event.preventDefault();
    void send(form, form.querySelector<HTMLButtonElement>('.button.primary')!);
  });
  return form;
}
