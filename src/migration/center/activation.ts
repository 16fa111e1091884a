/*
 * Runs the dialog that takes one staged run from its first administrators to its activation.
 * Opening puts a new context object into state.migration.activation; a read of the run's readiness
 * fills its data, and the form is drawn from that. The actions take what is typed, send it through
 * press and read the readiness again, so that the screen follows the server. Replies compare their
 * context with the one in state, by identity, to find out whether their dialog is still the open
 * one. The details area has to exist before binding, because its two listeners also serve the
 * buttons and choices drawn later.
 */
import { $, $$ } from '../../consoles/shell/markup';
import { state } from '../../consoles/shell/state';
import { toast, toastFailure } from '../../consoles/shell/toast';
import { html } from '../../shared/page/html';
import type { DataOf } from '../../shared/requests/module-request';
import type { SentTo } from '../../shared/requests/service';
import type { ActivationReadiness, StatusDecision, TupleKind } from '../../shared/requests/service/migration/launch';
import { acceptedResults, activationMarkup } from './activation-markup';
import { drawArea, loadingNote, tell } from './areas';
import type { MigrationState } from './migration-state';
import { isUnanswered, read, runPath, send } from './requests';
import { failureNote } from './run-accounts';
import { refreshMigrationRuns } from './runs';
import { bindSheet, sheetOf, showSheet } from './sheets';

const SHEET = 'migration-activation';
/**
 * Names without the "activation-" that field puts before them. A new password or PIN input has to
 * be listed here, or clearing passes it by.
 */
const SECRETS = ['operator-password', 'operator-pin', 'test-password', 'test-pin'];

const field = (name: string) => $<HTMLInputElement>(`#activation-${name}`);
/**
 * An input that isn't drawn reads as an empty text, so a missing company choice becomes
 * Number(''), which is 0.
 */
const typed = (name: string) => field(name)?.value ?? '';

const DETAILS = 'migration-activation-details';

export async function openMigrationActivation(id: string): Promise<void> {
  // A new object at each opening, even for the same run: replies that still hold the former one no
  // longer match.
  state.migration.activation = { id, data: null };
  tell('migration-activation-title', `Staged activation · ${id}`);
  drawArea(DETAILS, loadingNote('Loading staged tenants and activation proofs…'));
  showSheet(SHEET);
  await refreshMigrationActivation();
}

/**
 * Leaves the state alone, so that each caller decides whether the reply still belongs anywhere.
 */
const readReadiness = (id: string) =>
  read<DataOf<'GET /api/zorim/migrations/runs/{id}/activation'>>(`${runPath(id)}/activation`);

async function refreshMigrationActivation(): Promise<void> {
  const { activation: context } = state.migration;
  if (!context) return;
  try {
    const data = await readReadiness(context.id);
    // The dialog may have been closed or opened for another run during the read. Its late reply,
    // or its late failure below, must not draw over that.
    if (context !== state.migration.activation) return;
    context.data = data;
    renderMigrationActivation();
  } catch (error) {
    if (context !== state.migration.activation) return;
    // Without data, rendering returns early. The failure note therefore stays, and neither
    // accepting nor activating can go on from old figures.
    context.data = null;
    drawArea(DETAILS, failureNote(error as Error, 'Activation readiness could not be loaded.'));
    toastFailure(error);
  }
}

function renderMigrationActivation(): void {
  const { data } = state.migration.activation ?? {};
  if (!data) return;
  const choices = () => $$<HTMLSelectElement>(`#${DETAILS} [data-keep]`);
  // What is typed, and decisions that aren't accepted yet, outlast a proof in between. A result that somebody else has
  // accepted meanwhile takes the place of the accepted one before. Once it is live, only what was recorded shows.
  const isDone = data.status === 'activated';
  // With "active" accepted, a chosen "inactive" is the operator's own and is kept. A choice still
  // at "active" is not, so it follows when the accepted result changes to "inactive".
  const own = isDone ? [] : choices().filter(({ value, dataset }) => value && value !== dataset['accepted']);
  const kept = new Map(own.map(({ dataset, value }) => [dataset['keep']!, value]));
  // Drawing nothing first makes the final form start from an empty area rather than from the
  // inputs that stood there.
  if (isDone) drawArea(DETAILS, html``);
  drawArea(DETAILS, activationMarkup(data));
  // The operator's own decision comes first, then the accepted one, then whatever the markup has
  // selected.
  for (const choice of choices())
    choice.value = kept.get(choice.dataset['keep']!) ?? choice.dataset['accepted'] ?? choice.value;
  // The order matters: the choices have to be set before they are compared, and updateExecution
  // may enable a button that showUnderWay then has to disable again.
  updateExecution();
  showUnderWay();
}

/** Requests on their way, as "run/button", with what the button says meanwhile. */
const underWay = new Map<string, string>();

function showUnderWay(): void {
  const { id } = state.migration.activation ?? {};
  for (const button of $$<HTMLButtonElement>(`#${DETAILS} button`)) {
    // For run "a" and the execute button the key is "a/activation-execute". The name given to
    // press must therefore be the button's id without "activation-". The same button stays free
    // for another run.
    const label = underWay.get(`${id}/${button.id}`);
    if (!label) continue;
    button.disabled = true;
    button.textContent = label;
  }
}

/** Only what was accepted is activated: it has to be what the screen says. */
function updateExecution(): void {
  const { status, acceptance } = state.migration.activation?.data ?? {};
  const choices = $$<HTMLSelectElement>(`#${DETAILS} [data-tuple-kind]`);
  // A tuple without an accepted decision doesn't count as differing; with "active" accepted,
  // "inactive" does.
  const differs = choices.some(({ value, dataset: { accepted } }) => accepted && value !== accepted);
  $<HTMLButtonElement>('#activation-execute')!.disabled =
    status !== 'ready' || acceptance?.status !== 'accepted' || differs;
  $('#activation-differs')!.hidden = !differs;
}

function clearMigrationActivationCredentials(): void {
  for (const name of SECRETS) {
    const input = field(name);
    if (input) input.value = '';
  }
}

/** One request at a press, however often its button is drawn meanwhile. */
async function press(name: string, label: string, work: () => Promise<void>): Promise<void> {
  const context = state.migration.activation!;
  const key = `${context.id}/activation-${name}`;
  // The map decides, not the button: updateExecution can set the execute button's disabled state
  // anew while its request is on its way.
  if (underWay.has(key)) return;
  underWay.set(key, label);
  showUnderWay();
  try {
    await work();
  } catch (error) {
    toastFailure(error);
    // It may have been done all the same: the dialog and the list say so.
    if (isUnanswered(error)) await Promise.all([readAgain(context), refreshMigrationRuns(false, true)]);
  } finally {
    // The entry has to go before the drawing, or showUnderWay would disable the button once more.
    // If the dialog is closed by now, rendering finds no data and does nothing.
    underWay.delete(key);
    renderMigrationActivation();
  }
}

/** What stands there stays as long as nothing newer can be read. */
async function readAgain(context: NonNullable<MigrationState['activation']>): Promise<void> {
  // A failure here is swallowed, since press has already shown the one that led to this read.
  const newest = await readReadiness(context.id).catch(() => null);
  if (newest) context.data = newest;
}

/** Passwords and PINs stay no longer than their request. */
async function sendSecrets(
  path: string,
  body: SentTo<'POST /api/zorim/migrations/runs/{id}/operators/{user}/test'>,
): Promise<void> {
  // The callers have copied the inputs into the body by now; emptying them any earlier would send
  // empty secrets.
  clearMigrationActivationCredentials();
  try {
    await send(path, body);
  } finally {
    // The caller's closure holds this same object, so overwriting its fields takes the secrets
    // from there too, after a failure as well.
    Object.assign(body, { password: '', pos_pin: '' });
  }
}

function provisionMigrationOperator(): Promise<void> {
  const context = state.migration.activation!;
  const { id } = context;
  // Kept untrimmed, as typed, to be compared with the inputs after the reply. If "Galih" was sent
  // and another name stands there by then, that name stays.
  const filled = ['operator-name', 'operator-email'].map(name => [name, typed(name)] as const);
  const body: SentTo<'POST /api/zorim/migrations/runs/{id}/operators'> = {
    target_company_id: Number(typed('operator-company')),
    name: typed('operator-name').trim(),
    email: typed('operator-email').trim(),
    password: typed('operator-password'),
    pos_pin: typed('operator-pin'),
  };
  return press('provision-operator', 'Provisioning…', async () => {
    await sendSecrets(`${runPath(id)}/operators`, body);
    // The next one may be typed already.
    const done = context === state.migration.activation ? filled.filter(([name, value]) => typed(name) === value) : [];
    for (const [name] of done) field(name)!.value = '';
    toast('Fresh staged administrator provisioned. Test its password and PIN next.');
    // Part of the work, so the button stays locked until the new readiness is drawn. A failed read
    // is reported in there and doesn't reach press as a failed provisioning.
    await refreshMigrationActivation();
  });
}

function testMigrationOperator(): Promise<void> {
  const { id } = state.migration.activation!;
  const operator = encodeURIComponent(typed('test-operator'));
  const body = { password: typed('test-password'), pos_pin: typed('test-pin') };
  return press('test-operator-button', 'Testing…', async () => {
    await sendSecrets(`${runPath(id)}/operators/${operator}/test`, body);
    toast('Administrator password and POS PIN verified.');
    await refreshMigrationActivation();
  });
}

/** Nothing while one of the tuples has no decision. */
function statusSemantics({
  observed_status_tuples,
}: ActivationReadiness): Record<TupleKind, StatusDecision[]> | undefined {
  const semantics: Record<TupleKind, StatusDecision[]> = { enterprise: [], shop: [] };
  for (const kind of ['enterprise', 'shop'] as const) {
    const choices = $$<HTMLSelectElement>(`#${DETAILS} [data-tuple-kind="${kind}"]`);
    // Tuples and choices are matched by their place, so the markup has to draw the choices of a
    // kind in the order of the observed tuples.
    for (const [place, { values }] of (observed_status_tuples?.[kind] ?? []).entries()) {
      const choice = choices[place]?.value;
      if (!choice) {
        toast(`Choose active or inactive for every ${kind} status tuple.`, 'error');
        return undefined;
      }
      semantics[kind].push({ values, active: choice === 'active' });
    }
  }
  return semantics;
}

async function acceptMigrationActivation(): Promise<void> {
  const { id, data } = state.migration.activation ?? {};
  const status_semantics = data && statusSemantics(data);
  // Stops before anything is sent, either without data or after statusSemantics has told which
  // kind lacks a decision.
  if (!status_semantics) return;
  const body: SentTo<'POST /api/zorim/migrations/runs/{id}/accept'> = {
    confirmation: typed('confirmation'),
    review_artifact: typed('review-artifact').trim(),
    status_semantics,
  };
  await press('accept', 'Recording acceptance…', async () => {
    await send(`${runPath(id!)}/accept`, body);
    const phrase = field('confirmation');
    // Emptied after success alone: a refused acceptance can be sent again without typing the
    // phrase anew.
    if (phrase) phrase.value = '';
    toast('Exact staged activation acceptance recorded.');
    await refreshMigrationActivation();
  });
}

/** The request carries no results: what is accepted now has to be what the screen says. */
async function executeMigrationActivation(): Promise<void> {
  const { activation } = state.migration;
  if (!activation?.data) return;
  const shown = acceptedResults(activation.data);
  await press('execute', 'Re-verifying source…', async () => {
    // Read again just before the activation, because the data on screen may be as old as the
    // dialog.
    const data = await readReadiness(activation.id);
    if (acceptedResults(data) !== shown) {
      activation.data = data;
      // press catches this, shows the message and draws the newer data, so the operator sees the
      // other results before pressing again.
      throw new Error('Other results were accepted meanwhile. Nothing was activated: review them first.');
    }
    await send(`${runPath(activation.id)}/activate`);
    toast('Staged companies and reviewed outlets activated atomically.');
    await Promise.all([refreshMigrationActivation(), refreshMigrationRuns(false, true)]);
  });
}

export function closeMigrationActivation(): void {
  // The inputs are emptied while they can still be found; the drawing below then takes them out of
  // the page.
  clearMigrationActivationCredentials();
  state.migration.activation = null;
  sheetOf(SHEET).close();
  drawArea(DETAILS, loadingNote('Loading staged tenants and activation proofs…'));
}

/**
 * Keyed by button id. The click listener ignores a button whose id isn't listed.
 */
const ACTIONS: Record<string, () => Promise<void>> = {
  'activation-provision-operator': provisionMigrationOperator,
  'activation-test-operator-button': testMigrationOperator,
  'activation-refresh': refreshMigrationActivation,
  'activation-accept': acceptMigrationActivation,
  'activation-execute': executeMigrationActivation,
};

export function bindMigrationActivation(): void {
  bindSheet(SHEET, closeMigrationActivation);
  $(`#${DETAILS}`)!.addEventListener('click', event => {
    // The click may land on an element inside the button, hence the search upwards.
    const pressed = (event.target as Element).closest('button');
    if (pressed) ACTIONS[pressed.id]?.();
  });
  $(`#${DETAILS}`)!.addEventListener('change', ({ target }) => {
    if ((target as Element).matches('[data-tuple-kind]')) updateExecution();
  });
  document.addEventListener('visibilitychange', () => document.hidden && clearMigrationActivationCredentials());
}
