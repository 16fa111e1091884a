/*
 * Connects the forms of the site set-up page with the requests behind them. A submit or a press
 * goes through `run`, which starts the steps, locks the controls, tells the outcome and shows the
 * settings that came back. `refresh` reads the settings anew and asks first if typing would be
 * lost. `busy` is shared by both, so a second action does nothing until the first has ended.
 */
import type { DataOf, RequestError } from '../../shared/requests/module-request';
import { isRefusal } from '../../shared/requests/refusal';
import type { SiteSettings } from '../../shared/requests/service/consoles/site-setup';
import { lockControls } from '../../shared/screen/layer';
import { checkDomain, Deed, saveDomain, saveEmail, saveRecipients, sendTest, switchDomain } from './site-setup-deeds';
import { type Form, SetupForms } from './site-setup-forms';
import { setupRequest } from './site-setup-request';

interface SetupController {
  refresh(): void;
  clear(): void;
}

const CHANGES_GO = 'What you have typed and not saved will be lost. Refresh the settings?';
const OVERTAKEN =
  'Somebody else has changed these settings, and nothing of yours was saved. Your form is still as you left it: enter its passwords again, then save once more.';

type Host = HTMLElement & { _siteSetup?: SetupController };

/** The service's address, its outgoing mail, and who hears of new companies. */
export function mount(host: Host): SetupController {
  // The controller is kept on the element, so mounting again refreshes the same page and doesn't
  // bind its listeners twice.
  host._siteSetup ??= new SiteSetup(host);
  host._siteSetup.refresh();
  return host._siteSetup;
}

class SiteSetup implements SetupController {
  private readonly forms: SetupForms;
  private busy = false;

  constructor(private readonly host: HTMLElement) {
    this.forms = new SetupForms(host);
    this.onSubmit('domain', saveDomain);
    this.onSubmit('email', saveEmail);
    this.onSubmit('signup', saveRecipients);
    this.onPress('check-domain', checkDomain);
    this.onPress('enable-domain', switchDomain);
    this.onPress('test', sendTest);
    this.forms.button('refresh').addEventListener('click', () => this.refresh());
  }

  async refresh(): Promise<void> {
    // Asked before the lock, so a refusal leaves the page exactly as it was.
    if (this.busy || (this.forms.isTyped() && !confirm(CHANGES_GO))) return;
    this.busy = true;
    // The answer would take the place of what is typed meanwhile.
    const unlock = lockControls(this.host);
    let next: SiteSettings | undefined;
    try {
      next = await setupRequest<DataOf<'GET /api/zorim/site-setup'>>();
    } catch (error) {
      this.forms.tell((error as Error).message, true);
    } finally {
      this.busy = false;
      unlock();
    }
    // After a failure there is nothing new to show, and the fields keep what they had.
    if (next) this.forms.show(next);
  }

  /**
   * Takes what is left in the forms as the new starting point, so the next refresh replaces it
   * without a question.
   */
  clear(): void {
    this.forms.emptySecrets();
    this.forms.noteFilled();
  }

  private onSubmit(form: Form, steps: Steps): void {
    this.forms.part(`form[data-${form}]`).addEventListener('submit', event => {
      event.preventDefault();
      this.run(steps, [form]);
    });
  }

  private onPress(name: string, steps: Steps): void {
    // Nothing is stored by these, so an answer updates the status but leaves the typing in the
    // forms.
    this.forms.button(name).addEventListener('click', () => this.run(steps, []));
  }

  /** Every save, check and test. `stored` are the forms that it saves. */
  private async run(steps: Steps, stored: readonly Form[]): Promise<void> {
    const { forms, host } = this;
    // Without settings there is no state to base a change on, so presses before the first reading
    // do nothing.
    if (this.busy || !forms.settings) return;
    this.busy = true;
    const deed = new Deed(forms, forms.settings);
    // The steps have read the fields once they wait.
    const work = steps(deed);
    const unlock = lockControls(host);
    let filled = stored;
    try {
      forms.tell(await work);
    } catch (error) {
      // Nothing counts as saved after a failure, so `show` below may renew the settings but must
      // not refill a form.
      filled = [];
      await this.tellFailure(error as Error, deed);
    } finally {
      this.busy = false;
      unlock();
      // Follows the unlocking, so that the states set by `show` and the button rules are the last
      // to be applied.
      if (deed.answered) forms.show(deed.answered, filled);
      forms.emptySecrets();
      forms.applyButtonRules();
    }
  }

  private async tellFailure(error: Error, deed: Deed): Promise<void> {
    // 409 means that the settings changed since they were read. With version 1 here and 2 on the
    // server, the save is refused, the settings are read again, and the next attempt carries
    // version 2.
    const isOvertaken = (error as RequestError).status === 409;
    this.forms.tell(error.message, true);
    // It may be in force all the same, or somebody else's is: the next attempt has to begin with what holds.
    if (isUnheard(error) || isOvertaken)
      deed.answered = await setupRequest<DataOf<'GET /api/zorim/site-setup'>>().catch(() => undefined);
    // Told only once the newer settings are in hand; otherwise the server's own message stays, as
    // saving again would be refused again.
    if (isOvertaken && deed.answered) this.forms.tell(OVERTAKEN, true);
  }
}

/**
 * Resolves to the message that reports success; a failure has to arrive as a rejection.
 */
type Steps = (deed: Deed) => Promise<string>;

/** Not what this page itself finds missing. */
function isUnheard(error: unknown): boolean {
  // `fetch` rejects with a TypeError when no reply came. An error with a status that is no refusal
  // leaves the outcome just as open.
  return error instanceof TypeError || ('status' in (error as object) && !isRefusal(error));
}
