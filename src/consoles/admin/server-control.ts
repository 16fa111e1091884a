/*
 * Draws a panel that shows the status of a server process and can ask for its restart, given a
 * password and a tick. mount keeps one controller per host element and refreshes it. A restart, or
 * a refresh that finds one in progress, goes on to waitForProcess, which polls until the outcome
 * is known or time runs out. They share the variables inside build: busy locks the controls, while
 * active and revision decide whether a late reply still counts.
 */
import { draw, html } from '../../shared/page/html';
import type { RequestError } from '../../shared/requests/module-request';
import type { SentTo } from '../../shared/requests/service';
import type { ServerRuntimeStatus } from '../../shared/requests/service/consoles/server';
import { newUuid } from '../../shared/uuid';
import { serverRequest } from './server-request';

interface ServerController {
  refresh(): void;
  clear(): void;
}

/**
 * The controller is kept on the element itself, so mounting the same host again reuses it instead
 * of drawing the form and adding its listeners twice.
 */
type Host = HTMLElement & { _serverControl?: ServerController };

const CHECK = 2000;
/**
 * Milliseconds, like CHECK: 90 seconds with a pause of 2 before each poll makes about 45 polls,
 * fewer when replies are slow.
 */
const PATIENCE = 90_000;
/** The restart's outcome isn't known yet. */
const UNCERTAIN = 'HOSTINGER_RESTART_UNCERTAIN';
/** A gateway lost the server on the way: the restart may have begun. */
const GATEWAY_FAILURES: unknown[] = [502, 503, 504];

/** Shows the process that serves all outlets, and replaces it when somebody confirms that. */
export function mount(host: Host): void {
  if (document.body.dataset['migrationTransferAllowed'] !== 'true') return;
  host._serverControl ??= build(host);
  host._serverControl.refresh();
}

function build(host: HTMLElement): ServerController {
  // Has to come before the lookups below, which happen once. Drawing the host again would leave
  // these variables pointing at removed elements.
  draw(host, VIEW);
  const part = <Found extends HTMLElement = HTMLElement>(selector: string) => host.querySelector<Found>(selector)!;
  const form = part<HTMLFormElement>('form');
  const password = part<HTMLInputElement>('[name="password"]');
  const understood = part<HTMLInputElement>('[name="understood"]');
  const refreshButton = part<HTMLButtonElement>('[data-refresh]');
  const restartButton = part<HTMLButtonElement>('[data-restart]');

  let current: ServerRuntimeStatus | null = null;
  let busy = false;
  let active = true;
  /** Whatever began under an older one has nothing to say any more. */
  let revision = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let request: AbortController | undefined;

  const tell = (message: string) => {
    part('[data-message]').textContent = message;
  };
  // `active` alone wouldn't do: a refresh after clear() turns it on again, while replies from
  // before still carry an older revision.
  const isLatest = (mine: number) => active && mine === revision;
  const mayRestart = () => !busy && !!current?.available && current.state === 'running';
  const forgetAnswers = () => {
    password.value = '';
    understood.checked = false;
  };
  // The restart button depends on `current` as well, so that has to be assigned first. show()
  // passes busy unchanged just to have the button worked out again.
  const setBusy = (is: boolean) => {
    busy = is;
    for (const control of [password, understood, refreshButton]) control.disabled = busy;
    restartButton.disabled = !mayRestart();
  };
  const show = (status: ServerRuntimeStatus) => {
    current = status;
    part('[data-runtime]').textContent = runtimeLine(status);
    setBusy(busy);
  };
  // Each request gets its own controller, and the latest is kept so that clear() can abort it.
  const ask = (body?: SentTo<'POST /api/zorim/server/restart'>) => {
    request = new AbortController();
    return serverRequest(request, body);
  };
  const begin = () => {
    clearTimeout(timer);
    setBusy(true);
    return ++revision;
  };
  const end = (message: string) => {
    setBusy(false);
    tell(message);
  };

  // Does nothing while busy, so mounting again during a wait leaves that wait running. `current`
  // is dropped first: if the read fails, the restart button stays disabled.
  const refresh = async () => {
    if (busy) return;
    active = true;
    current = null;
    const mine = begin();
    forgetAnswers();
    tell('Loading server status…');
    try {
      const status = await ask();
      if (!isLatest(mine)) return;
      show(status);
      if (status.state === 'scheduled' || status.state === 'restarting') {
        tell('A restart is already in progress. Waiting for the new process…');
        // The process that answered is the one to be replaced. end() isn't called on this path, so
        // the controls stay locked during the wait.
        waitForProcess(status.instance_id, mine, Date.now() + PATIENCE);
      } else end(troubleOf(status));
    } catch (error) {
      if (!isLatest(mine)) return;
      // An abort by clear() has already returned above, so an aborted signal here is taken to mean
      // that the time ran out.
      const isLate = request?.signal.aborted;
      end(isLate ? 'The server took too long to respond. Try refreshing status.' : (error as Error).message);
    }
  };

  const restart = async () => {
    if (!mayRestart() || !understood.checked || !password.value) return;
    // Kept before show() can replace `current`, because the wait has to compare with the process
    // that ran before the request.
    const previous = current!.instance_id;
    const mine = begin();
    const body: SentTo<'POST /api/zorim/server/restart'> = {
      instance_id: previous,
      request_id: newUuid(),
      confirmation: 'RESTART',
      password: password.value,
    };
    forgetAnswers();
    tell('Requesting server restart…');
    try {
      const status = await ask(body);
      if (!isLatest(mine)) return;
      show(status);
      tell('Restart accepted. Waiting for the new process…');
    } catch (error) {
      if (!isLatest(mine)) return;
      const { status, message } = error as RequestError;
      // A status outside the gateway list counts as an answer and ends the attempt. A gateway
      // failure, or no status at all, leaves open whether the restart began: 409 stops here, 504
      // goes on to the wait.
      if (status && !GATEWAY_FAILURES.includes(status)) return end(message);
      tell('The connection ended before confirmation. Checking whether the server restarted…');
    } finally {
      // Runs on the early returns above too, so the body doesn't keep the password however the
      // request ended.
      body.password = '';
    }
    waitForProcess(previous, mine, Date.now() + PATIENCE);
  };

  /** Neither the old process nor a new one that isn't ready yet is shown. */
  const waitForProcess = (previous: string, mine: number, deadline: number) => {
    // The next poll is scheduled after the reply to this one, so polls of one wait don't overlap.
    // If the previous process was A, a running A or a B that is still starting leads to another
    // round, and a running B ends the wait.
    timer = setTimeout(async () => {
      const outcome = await ask().then(
        status => ({ status, failure: undefined }),
        (failure: RequestError) => ({ status: undefined, failure }),
      );
      if (!isLatest(mine)) return;
      const { status, failure } = outcome;
      const trouble = status?.last_restart_error;
      if (status && status.instance_id !== previous && status.state === 'running') {
        show(status);
        end('Server restarted successfully. The new process is responding.');
      } else if (status && trouble && trouble.code !== UNCERTAIN) {
        show(status);
        end(trouble.message);
      } else if (failure?.status === 401) {
        setBusy(false);
      } else if (Date.now() > deadline) {
        // Checked after the outcomes above, so a success in the last poll still counts. Without
        // `current` no restart can be sent until a refresh has brought a new status.
        current = null;
        end(
          'The restart has not been confirmed. Refresh status to check again. If the server remains unreachable, use the hosting control panel.',
        );
      } else waitForProcess(previous, mine, deadline);
    }, CHECK);
  };

  refreshButton.addEventListener('click', refresh);
  form.addEventListener('submit', event => {
    event.preventDefault();
    restart();
  });

  // The revision is raised before the abort, so the failure that follows is ignored. The dropped
  // operation no longer unlocks anything; without setBusy(false) the next refresh would return at
  // its busy check.
  const clear = () => {
    active = false;
    revision++;
    clearTimeout(timer);
    request?.abort();
    forgetAnswers();
    current = null;
    setBusy(false);
  };
  return { refresh, clear };
}

function runtimeLine({ available, mode, pid, uptime_seconds }: ServerRuntimeStatus): string {
  const ready = mode === 'hostinger' ? 'Hostinger restart ready' : 'Managed restart ready';
  // Rounded down: 150 seconds read as 2 minutes, 59 as 0.
  const minutes = Math.floor(uptime_seconds / 60);
  return `${available ? ready : 'Managed restart unavailable'} · Process ${pid} · Running for ${minutes} minutes`;
}

/**
 * An error from the last restart comes first, even when another restart is possible.
 */
function troubleOf({ last_restart_error, available, unavailable_reason }: ServerRuntimeStatus): string {
  if (last_restart_error) return last_restart_error.message;
  if (available) return '';
  return (
    unavailable_reason ||
    'Managed restart is unavailable for this process. Start the app through src/server, or use the hosting control panel.'
  );
}

/**
 * build finds its elements by these data attributes and field names, so a change here needs the
 * same change there.
 */
const VIEW = html`<header class="view-head"><div><span class="eyebrow">Zorim only</span><h1>Server controls</h1>
      <p class="quiet">Restart Kuvo POS when server maintenance requires it.</p></div>
    <button class="button" type="button" data-refresh>Refresh status</button></header>
  <section class="card console-form"><h2>Application server</h2>
    <p data-runtime>Loading server status…</p>
    <p class="note warn">Restarting briefly disconnects every outlet. Connections can drop while the server and background workers restart.</p>
    <p class="quiet">If this console cannot connect, use the hosting control panel to recover the server.</p>
    <form>
      <label class="labelled-field"><span>Zorim password</span><span class="field"><input type="password" name="password"
        autocomplete="current-password" required></span></label>
      <label class="tick-line"><input type="checkbox" class="tick-box" name="understood" required>
        <span>I understand all outlets will briefly disconnect.</span></label>
      <button class="button danger" data-restart disabled>Restart server</button>
    </form>
    <p data-message role="status" aria-live="polite"></p></section>`;
