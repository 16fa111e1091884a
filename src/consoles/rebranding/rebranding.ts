/*
 * Runs the workspace in which one letter is worded, issued and found again. The view is built once
 * per host and its state lives in the closures of build; later mounts get the same controller and
 * refresh it. A refresh loads the template, draws the preview and then the list, while a submit
 * posts the form and reads the list again. Two counters decide whether an answer may still be
 * shown: one moves when the session is cleared, the other with each list read, search input and
 * clear.
 */
import { draw } from '../../shared/page/html';
import type { DataOf } from '../../shared/requests/module-request';
import { isRefusal } from '../../shared/requests/refusal';
import type { SentTo } from '../../shared/requests/service';
import type { LetterLanguage, LetterTemplate } from '../../shared/requests/service/consoles/letters';
import { newUuid } from '../../shared/uuid';
import { historyMarkup, resultMarkup, VIEW, wordingMarkup } from './letter-markup';
import { letterRequest } from './letter-request';

interface LetterController {
  /**
   * Also wakes a controller that clear has put to rest.
   */
  refresh(): Promise<void>;
  clear(): void;
}

type Host = HTMLElement & { _rebranding?: LetterController };

const QUIET = 250;

/** One letter for every company: its wording, its issue, and those that were issued. */
export function mount(host: Host): LetterController {
  host._rebranding ??= build(host);
  host._rebranding.refresh();
  return host._rebranding;
}

function build(host: HTMLElement): LetterController {
  host.classList.add('rebrand-workspace');
  draw(host, VIEW);
  const part = <Found extends HTMLElement = HTMLElement>(selector: string) => host.querySelector<Found>(selector)!;
  const input = (name: string) => part<HTMLInputElement>(`[name="${name}"]`);
  const form = part<HTMLFormElement>('form');
  const submit = form.querySelector('button')!;
  let active = true;
  let pending = false;
  /** The same letter, sent once more, is still one letter. */
  let key = newUuid();
  let sessionRevision = 0;
  let historyRevision = 0;
  let historyTimer: ReturnType<typeof setTimeout> | undefined;
  let template: LetterTemplate | undefined;
  let language: LetterLanguage = 'id';

  const tell = (text: string, isFailure = false) => {
    // After clear nothing may be written, so late answers stay silent.
    if (!active) return;
    const line = part('[data-message]');
    line.textContent = text;
    line.hidden = !text;
    line.classList.toggle('warn', isFailure);
  };
  const tellFailure = (error: unknown) => tell((error as Error).message, true);

  const drawWording = () => {
    if (!template) return;
    // Without a name the title in the shown language stands in: with 'id' chosen that is the field
    // title_id.
    const signatory = input('signatory_name').value || input(`title_${language}`).value;
    draw(part('[data-wording]'), wordingMarkup(template.copy[language], signatory));
  };

  const history = async () => {
    // Of two reads numbered 1 and 2, the first finds the counter at 2 and is dropped, even if its
    // answer comes last.
    const mine = ++historyRevision;
    try {
      const query = encodeURIComponent(part<HTMLInputElement>('[data-search]').value);
      const letters = await letterRequest<DataOf<'GET /api/zorim/rebranding/letters'>>(`/letters?q=${query}`);
      if (active && mine === historyRevision) draw(part('[data-history]'), historyMarkup(letters));
    } catch (error) {
      if (mine === historyRevision) tellFailure(error);
    }
  };

  const refresh = async () => {
    // Must come before the message is emptied, as tell does nothing while inactive.
    active = true;
    tell('');
    const mine = sessionRevision;
    try {
      const loaded = await letterRequest<DataOf<'GET /api/zorim/rebranding/template'>>('/template');
      if (!active || mine !== sessionRevision) return;
      template = loaded;
      drawWording();
      // history reports its own failure, so the catch below is there for the template.
      await history();
    } catch (error) {
      if (mine === sessionRevision) tellFailure(error);
    }
  };

  const issue = async () => {
    // The flag outlives clear: whoever returns while a letter is under way cannot send another
    // until its answer has come.
    if (pending) return;
    const mine = sessionRevision;
    const isShown = () => active && mine === sessionRevision;
    // Taken before the request, so that typing during the wait changes neither the letter sent nor
    // the key it is compared with.
    const body: SentTo<'POST /api/zorim/rebranding/letters'> = {
      signatory_name: input('signatory_name').value,
      title_id: input('title_id').value,
      title_en: input('title_en').value,
      confirm_signature: input('confirm_signature').checked,
      admin_password: input('admin_password').value,
      request_id: key,
    };
    pending = true;
    submit.disabled = true;
    try {
      // If this fails the key stays, and a second try with unchanged fields carries the same
      // request_id.
      const letter = await letterRequest<DataOf<'POST /api/zorim/rebranding/letters'>>('/letters', body);
      // Whoever has left meanwhile must not issue the same letter under an old name.
      if (key === body.request_id) key = newUuid();
      if (!isShown()) {
        // Whoever came back before the answer looks for the letter in the list.
        if (active) history();
        return;
      }
      draw(part('[data-result]'), resultMarkup(letter));
      part('[data-result]').hidden = false;
      tell('Signed bilingual PDF and Word document created and saved. Nothing has been emailed.');
      // The tick counts for one letter; the next has to be confirmed anew.
      input('confirm_signature').checked = false;
      history();
    } catch (error) {
      if (isShown()) tellFailure(error);
      // It may have been issued all the same.
      if (active && !isRefusal(error)) history();
    } finally {
      // Runs after the early return and after a failure too, so the button comes back and the
      // password is gone after each attempt.
      pending = false;
      submit.disabled = false;
      input('admin_password').value = '';
    }
  };

  form.addEventListener('submit', event => {
    event.preventDefault();
    issue();
  });
  // A changed field makes another letter, hence the new key. The language tabs only switch the
  // preview and leave the key alone.
  for (const name of ['signatory_name', 'title_id', 'title_en'])
    input(name).addEventListener('input', () => {
      key = newUuid();
      drawWording();
    });
  const tabs = host.querySelectorAll<HTMLElement>('[data-language]');
  for (const tab of tabs)
    tab.addEventListener('click', () => {
      language = tab.dataset['language'] as LetterLanguage;
      for (const each of tabs) {
        each.classList.toggle('active', each === tab);
        each.setAttribute('aria-selected', String(each === tab));
      }
      drawWording();
    });
  part('[data-search]').addEventListener('input', () => {
    // Raised at once and not after the pause, so an answer to the older search text cannot be
    // drawn meanwhile.
    historyRevision++;
    clearTimeout(historyTimer);
    // Each input restarts the wait: keys at 0, 100 and 200 ms lead to one request at about 450 ms.
    historyTimer = setTimeout(history, QUIET);
  });
  part('[data-refresh]').addEventListener('click', refresh);

  const clear = () => {
    active = false;
    // Both counters move, so answers still under way stay undrawn even if refresh makes the
    // controller active again before they arrive.
    sessionRevision++;
    historyRevision++;
    clearTimeout(historyTimer);
    input('admin_password').value = '';
    input('confirm_signature').checked = false;
  };
  return { refresh, clear };
}
