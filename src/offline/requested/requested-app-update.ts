/*
 * Takes an app update that the service asked for a short way further with each call: it reads how
 * the app stands, then may tell the service a stage, have the app look for a version, or claim and
 * start the installation. It doesn't wait for a look to finish; a later call finds the outcome in
 * a new status. What has to last between calls lies in `check.appUpdate`, which belongs to one
 * request id. Idleness is asked again after the waits on the way to an installation, because
 * somebody may have come meanwhile.
 */
import type { AppUpdateStatus } from '../../bridge/bridge-records';
import type { RequestedWork } from '../../shared/records';
import type { AppUpdateRequest, UpdateResult } from '../../shared/requests/service/registers';
import { bridge as updates } from '../../subsystems';
import { sendableCount } from '../status/offline-status';
import type { ServiceLine } from './service-line';

type Stage = UpdateResult['status'];
type Work = NonNullable<RequestedWork['appUpdate']>;

const STAGES = ['queued', 'waiting_for_approval', 'applying'];
const CHANNELS = ['release', 'legacy'];
/**
 * The first look, and one more after an error.
 */
const MOST_CHECKS = 2;

/** A request, and what its steps ask and say. */
interface Step {
  request: AppUpdateRequest;
  work: Work;
  /** The version that the service wants; 0 when any newer one will do. */
  pinned: number;
  /** The request still holds, and nobody needs the register. */
  isActive: () => boolean;
  /** And an installation would disturb nobody. */
  isIdle: () => boolean;
  /** False when it no longer matters. */
  tell: (stage: Stage, installed: number, target?: number) => Promise<boolean>;
}

/** Brings the app's update that the service asked for one step on, and tells how it stands. */
export async function checkRequestedRegisterAppUpdate(
  request: AppUpdateRequest,
  check: RequestedWork,
  isReady: () => boolean,
  line: Pick<ServiceLine, 'report'>,
): Promise<void> {
  const isActive = () => isReady() && Date.now() < request.expires_at;
  const pinned = versionOf(request.target_version_code);
  // Past `queued` a version must be named: a request that is `waiting_for_approval` without a
  // target gets no step and no answer.
  if (!isSound(request) || !isActive() || !canUpdate() || (request.status !== 'queued' && !pinned)) return;
  if (check.appUpdate?.requestId !== request.request_id)
    check.appUpdate = { requestId: request.request_id, checks: 0, claimed: false };

  // True means that the service has noted it, because `report` throws otherwise. A version of 0 is
  // unknown and goes out as null.
  const tell: Step['tell'] = async (status, installed, target = 0) => {
    if (!isActive()) return false;
    await line.report({
      store_id: check.storeId,
      kind: 'app_update',
      request_id: request.request_id,
      status,
      installed_version_code: installed || null,
      target_version_code: target || null,
    });
    return true;
  };
  const isIdle = () => isActive() && updates.nativeAppUpdateIdle();
  const app = await globalThis.POSBridge!.getAppUpdateStatus();
  const isKnown = versionOf(app.installedVersionCode) > 0 && CHANNELS.includes(app.channel ?? '');
  if (isKnown && isActive()) await advance(app, { request, work: check.appUpdate, pinned, isActive, isIdle, tell });
}

function isSound({ request_id, expires_at, status }: AppUpdateRequest): boolean {
  return typeof request_id === 'string' && !!request_id && Number.isSafeInteger(expires_at) && STAGES.includes(status);
}

function canUpdate(): boolean {
  const bridge = globalThis.POSBridge;
  const needed = ['getAppUpdateStatus', 'checkAppUpdate', 'installAppUpdate'];
  return !!bridge?.isAvailable && needed.every(name => name in bridge);
}

/**
 * 0 stands for unknown, so callers can test it as false; the text '190' gives 0 as well.
 */
function versionOf(code: unknown): number {
  return Number.isSafeInteger(code) && (code as number) > 0 ? (code as number) : 0;
}

/** A downloaded version that is newer, and the one that was asked for. */
function candidateOf(app: AppUpdateStatus, pinned: number): number {
  // With 190 installed and 200 downloaded, a pinned 0 or 200 gives 200, and a pinned 210 gives 0.
  const candidate = app.ready === true ? versionOf(app.availableVersionCode) : 0;
  const isWanted = candidate > versionOf(app.installedVersionCode) && (!pinned || pinned === candidate);
  return isWanted ? candidate : 0;
}

/**
 * The order counts: a version already reached and what the app is doing now are settled before a
 * look or an installation is started. Comparing with `stage` keeps a report that the service
 * already has from going out again.
 */
async function advance(app: AppUpdateStatus, step: Step): Promise<unknown> {
  const { request, pinned, tell, work } = step;
  const { status: stage } = request;
  const { state = '', canRequestInstall } = app;
  const installed = versionOf(app.installedVersionCode);
  const candidate = candidateOf(app, pinned);

  if (pinned && installed >= pinned) return tell('applied', installed, pinned);
  if (state === 'confirmation-required')
    return candidate && stage !== 'waiting_for_approval' && tell('waiting_for_approval', installed, candidate);
  if (state === 'installing') return candidate && stage === 'queued' && tell('applying', installed, candidate);
  if (isChecking(app)) return adoptCheck(app, work);
  if (candidate && updates.nativeAppInstallerNeedsAttention(app))
    return tell('needs_attention', installed, pinned || candidate);
  // `pinned` is set here, since stages past `queued` need it. Each path returns, so a request that
  // is being applied doesn't start another look.
  if (stage === 'applying') {
    if (candidate && canRequestInstall === false) return tell('waiting_for_approval', installed, pinned);
    // Somebody needed the register before the app was asked: the update waits until they leave it.
    if (work.claimed && !work.asked && candidate && state === 'ready') return install(app, candidate, step);
    return work.claimed && tell('needs_attention', installed, pinned);
  }

  // A look counts once `lastCheckTime` has passed the mark: with a mark of 1, a time of 2 is
  // fresh. Without a time the comparison is false, and the step waits.
  const isFresh = work.checks > 0 && Number(app.lastCheckTime) > Number(work.checkAfter);
  const failedOnce = isFresh && state === 'error' && work.checks < MOST_CHECKS;
  if (!work.checks || failedOnce) return askToCheck(app, step);
  if (!isFresh) return undefined;
  if (stage === 'queued' && state === 'up-to-date' && !versionOf(app.ready ? app.availableVersionCode : 0))
    return tell('up_to_date', installed);
  // Also reached when the second look failed, or when the app has 200 but 210 was wanted.
  if (!candidate || state !== 'ready') return tell('needs_attention', installed, pinned);
  if (canRequestInstall === false)
    return stage !== 'waiting_for_approval' && tell('waiting_for_approval', installed, candidate);
  return canRequestInstall === true && install(app, candidate, step);
}

function isChecking({ checking, state = '' }: AppUpdateStatus): boolean {
  return checking === true || state === 'checking' || state === 'downloading';
}

/** The app was already looking when the request came: that will do. */
function adoptCheck({ state = '', lastCheckTime }: AppUpdateStatus, work: Work): void {
  const isUnderWay = state === 'checking' || state === 'downloading';
  if (work.checks || lastCheckTime === undefined || !isUnderWay) return;
  // One less, so that a time which the app has already set for this look counts as fresh: 5 gives
  // a mark of 4.
  Object.assign(work, { checkAfter: lastCheckTime - 1, checks: 1 });
}

async function askToCheck({ lastCheckTime = 0 }: AppUpdateStatus, { isIdle, work }: Step): Promise<void> {
  if (!isIdle()) return;
  // Counted only after the app took the call: if it fails, the next step asks again. The mark is
  // the time from before the call.
  await globalThis.POSBridge!.checkAppUpdate();
  work.checkAfter = lastCheckTime;
  work.checks += 1;
}

/** Only where nothing waits that the tablet alone has, and after the service knows. */
async function install(before: AppUpdateStatus, candidate: number, step: Step): Promise<unknown> {
  const { tell, isIdle, isActive, work } = step;
  const bridge = globalThis.POSBridge!;
  if (!isIdle() || !('getOfflineModeStatus' in bridge)) return undefined;
  const { networkAvailable, lanPending, storageError, ...counts } = await bridge.getOfflineModeStatus();
  const allSent = networkAvailable === true && sendableCount(counts) === 0 && !lanPending && !storageError;
  if (!allSent || !isIdle()) return undefined;
  // A claim that stands skips the report, so `applying` isn't told twice; a failed report leaves
  // it unset.
  work.claimed ||= await tell('applying', versionOf(before.installedVersionCode), candidate);
  if (!work.claimed || !isIdle()) return undefined;

  // The waits above took time, so the app is read again and must still offer the same version on
  // the same channel.
  const app = await bridge.getAppUpdateStatus();
  const installed = versionOf(app.installedVersionCode);
  if (!installed || app.channel !== before.channel || !isActive()) return undefined;
  if (installed >= candidate) return tell('applied', installed, candidate);
  const isSame = app.ready === true && versionOf(app.availableVersionCode) === candidate;
  if (!isSame || isChecking(app) || app.state === 'installing') return undefined;
  if (app.state === 'confirmation-required' || app.canRequestInstall === false)
    return tell('waiting_for_approval', installed, candidate);
  const mayInstall = app.state === 'ready' && app.canRequestInstall === true;
  // Nothing is awaited between this last look at idleness and the installation.
  if (!mayInstall || updates.nativeAppInstallerNeedsAttention(app) || !isIdle()) return undefined;
  // Set before the call, so that even a failed one isn't repeated for this request.
  work.asked = true;
  return bridge.installAppUpdate();
}
