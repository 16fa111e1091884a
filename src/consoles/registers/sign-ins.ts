/*
 * Lets the user choose a company, see its signed-in POS accounts and sign them out, or ask a
 * device for a sync or an app update. The class keeps the loaded sessions with their company, and
 * a click in the table is matched against them before anything is sent. Loading empties the list
 * first, and only the newest answer fills it again. Changes run one at a time under a busy flag,
 * which is applied to the buttons after each redraw.
 */
import { drawChoices } from '../../shared/page/draw-choices';
import { draw, html, raw } from '../../shared/page/html';
import { failureSentence } from '../../shared/requests/failure-sentence';
import { type DataOf, moduleRequest } from '../../shared/requests/module-request';
import { isRefusal } from '../../shared/requests/refusal';
import type { SentTo } from '../../shared/requests/service';
import type { RegisterSession } from '../../shared/requests/service/consoles/registers';
import { maySync, mayUpdate, syncText, tableMarkup, updateText, VIEW } from './sign-ins-table';

/**
 * Joined with a path such as '/release', this names the endpoint whose body and reply types are
 * wanted.
 */
type Post = 'POST /api/zorim/pos-sessions';
type Host = HTMLElement & { _posSessions?: SignIns };

const AT_ONCE = 200;
/**
 * This text and the next begin with a space because they are added to a finished sentence.
 */
const MAY_HAVE_ENDED = ' Accounts that are no longer listed were signed out all the same.';
const UNKNOWN = ' Refresh sessions to see who is still signed in.';
const SYNC_QUEUED =
  'Request queued. The POS needs to be open and able to reach KuvoPOS. Refresh sessions to check the result.';
const UPDATE_QUEUED =
  'Update requested. The tablet checks for a verified update when idle and may need Android approval. Refresh sessions to check the result.';
const request = moduleRequest('/api/zorim/pos-sessions', 'Unable to manage POS sessions.');

/** Which accounts sell where, with what can be asked of their registers. */
export function mount(host: Host): void {
  // Built once per host, so its listeners are attached once; each mount then reads afresh.
  host._posSessions ??= new SignIns(host);
  host._posSessions.refresh();
}

class SignIns {
  private readonly choice: HTMLSelectElement;
  private sessions: RegisterSession[] = [];
  /**
   * Set and emptied together with the sessions. While it is null no action starts.
   */
  private company: DataOf<'GET /api/zorim/pos-sessions'>['company'] | null = null;
  private busy = false;
  private isReading = false;
  /** Only the newest read is shown. */
  private revision = 0;

  constructor(private readonly host: HTMLElement) {
    draw(host, VIEW);
    this.choice = host.querySelector('select')!;
    this.choice.addEventListener('change', () => this.readSessions());
    this.part('refresh').addEventListener('click', () => this.refresh());
    this.part('release-all').addEventListener('click', () => this.signOut([...this.sessions]));
    // One listener on the container serves all rows, since the buttons are replaced at each
    // redraw.
    this.part('sessions').addEventListener('click', event => this.press(event));
  }

  /**
   * The company list loads alongside; whoever awaits this waits for the sessions only.
   */
  refresh(): Promise<void> {
    void this.readCompanies();
    return this.readSessions();
  }

  private async readSessions(): Promise<void> {
    const mine = ++this.revision;
    // Emptied before the request, so that no row of the former company can be pressed while the
    // new ones load.
    this.sessions = [];
    this.company = null;
    this.show();
    // Comes after the counter was raised, so a late answer for the former company is dropped even
    // when none is chosen now.
    if (!this.choice.value) return;
    this.tell('Loading POS sessions…');
    try {
      const reply = await request<DataOf<'GET /api/zorim/pos-sessions'>>(
        `?company_id=${encodeURIComponent(this.choice.value)}`,
      );
      if (mine !== this.revision) return;
      this.company = reply.company;
      this.sessions = reply.sessions;
      this.tell('');
      this.show();
    } catch (error) {
      if (mine === this.revision) this.tell((error as Error).message);
    }
  }

  /** Companies come and go while the console stands open; the one chosen stays. */
  private async readCompanies(): Promise<void> {
    if (this.isReading) return;
    this.isReading = true;
    try {
      const companies = await request<DataOf<'GET /api/zorim/pos-sessions/companies'>>('/companies');
      const options = companies.map(({ id, name }) => html`<option value="${id}">${name}</option>`);
      drawChoices(this.choice, html`<option value="">Choose a company</option>${raw(options)}`);
      // Without a company the line may still hold an earlier failure, which a successful read
      // removes.
      if (!this.choice.value) this.tell('');
    } catch (error) {
      // With a company chosen the status line is left to its sessions.
      if (!this.choice.value) this.tell((error as Error).message);
    } finally {
      this.isReading = false;
    }
  }

  private press(event: Event): void {
    const button = (event.target as Element).closest<HTMLElement>('[data-action]');
    // A click beside the buttons gives NaN, which equals no session id, so the check below ends
    // it.
    const id = Number(button?.dataset['session']);
    const session = this.sessions.find(({ session_id }) => session_id === id);
    if (!button || !session || this.busy || !this.company) return;
    const { action } = button.dataset;
    // Takes each row with this session id, in case several accounts share it.
    if (action === 'release') this.signOut(this.sessions.filter(({ session_id }) => session_id === id));
    // Asked again of the session itself, because data-off only tells how things stood when the row
    // was drawn.
    if (action === 'sync' && maySync(session)) this.requestSync(session);
    if (action === 'update' && mayUpdate(session)) this.requestAppUpdate(session);
  }

  private async signOut(rows: readonly RegisterSession[]): Promise<void> {
    if (this.busy || !rows.length || !this.company) return;
    const { id: company_id, name } = this.company;
    // Keeps the id pairs for all batches, whatever happens to the rows meanwhile.
    const chosen = rows.map(({ user_id, session_id }) => ({ user_id, session_id }));
    const question = `Sign out ${accounts(chosen.length)} for ${name}? They can sign in again with their existing passwords.`;
    if (!confirm(question)) return;
    this.setBusy(true);
    this.tell('Signing out selected POS accounts…');
    // Counted across batches, so that a failure in a later one can still tell how many were signed
    // out before it.
    let ended = 0;
    try {
      // The batches go one after another: 450 sessions make requests of 200, 200 and 50.
      for (let from = 0; from < chosen.length; from += AT_ONCE) {
        const batch: SentTo<`${Post}/release`> = { company_id, sessions: chosen.slice(from, from + AT_ONCE) };
        ended += (await request<DataOf<`${Post}/release`>>('/release', batch)).revoked_session_count;
      }
      // Has to finish before the message, as reading the sessions writes to the same status line.
      await this.refresh();
      this.tell(`Signed out ${accounts(ended)}. Passwords are unchanged.`);
    } catch (error) {
      const before = ended ? `Signed out ${ended} accounts. ` : '';
      // Anything but a refusal leaves open whether the failed batch was carried out.
      const isOpen = !isRefusal(error);
      // A refusal of the first batch has changed nothing, so the list can stay as it is.
      if (isOpen || ended) await this.refresh();
      // After the refresh a company is set only if the read succeeded. Then the new list shows who
      // is left; otherwise the user is told to refresh.
      this.tell(before + failureSentence(error) + (isOpen ? (this.company ? MAY_HAVE_ENDED : UNKNOWN) : ''));
    } finally {
      this.setBusy(false);
    }
  }

  private requestSync(session: RegisterSession): Promise<void> {
    return this.ask(session, '/sync', 'Requesting sync…', reply => {
      // Written into the listed session itself, so the redraw in ask shows the new status and
      // switches the button off if it is queued.
      session.sync_request = reply;
      return reply.status === 'queued' ? SYNC_QUEUED : syncText(reply);
    });
  }

  private requestAppUpdate(session: RegisterSession): Promise<void> {
    return this.ask(session, '/app-update', 'Requesting app update…', reply => {
      session.app_update_request = reply;
      return reply.status === 'queued' ? UPDATE_QUEUED : updateText(reply);
    });
  }

  /** Asks something of a register; `take` answers what to say of the reply. */
  private async ask<Path extends '/sync' | '/app-update'>(
    { selected_store_id: store_id, user_id, session_id }: RegisterSession,
    path: Path,
    begin: string,
    take: (reply: DataOf<`${Post}${Path}`>) => string,
  ): Promise<void> {
    // Set before the first wait, so a second click finds it. The company is known to be set here,
    // because press has checked it.
    this.setBusy(true);
    this.tell(begin);
    try {
      this.tell(
        take(
          await request<DataOf<`${Post}${Path}`>>(path, {
            company_id: this.company!.id,
            store_id,
            user_id,
            session_id,
          } satisfies SentTo<`${Post}/sync`>),
        ),
      );
      // Redraws the table but leaves the status line alone, so the answer just told stays
      // readable.
      this.show();
    } catch (error) {
      this.tell((error as Error).message);
    } finally {
      this.setBusy(false);
    }
  }

  /**
   * Three cases: no company gives a hint in place of the count, a company without sessions gives a
   * message, and anything else the table.
   */
  private show(): void {
    const { company, sessions } = this;
    this.part('count').textContent = company
      ? `${accounts(sessions.length)} · ${company.name}`
      : 'Choose a company to view its POS logins.';
    const none = company && html`<div class="empty">No POS accounts are signed in for this company.</div>`;
    draw(this.part('sessions'), sessions.length ? tableMarkup(sessions) : html`${raw(none)}`);
    // The new buttons know nothing of a change under way, so the present flag is applied to them.
    this.setBusy(this.busy);
  }

  /**
   * Also called with an unchanged flag, to bring freshly drawn buttons into line.
   */
  private setBusy(busy: boolean): void {
    this.busy = busy;
    this.choice.disabled = busy;
    this.part<HTMLButtonElement>('refresh').disabled = busy;
    this.part<HTMLButtonElement>('release-all').disabled = busy || !this.sessions.length;
    // A button marked off stays disabled when the work is over.
    for (const button of this.part('sessions').querySelectorAll('button'))
      button.disabled = busy || button.dataset['off'] === 'true';
  }

  private tell(message: string): void {
    this.part('status').textContent = message;
  }

  /**
   * The name must occur as a data attribute in VIEW: 'release-all' looks for [data-release-all].
   */
  private part<Found extends HTMLElement = HTMLElement>(name: string): Found {
    return this.host.querySelector<Found>(`[data-${name}]`)!;
  }
}

function accounts(count: number): string {
  return `${count} POS account${count === 1 ? '' : 's'}`;
}
