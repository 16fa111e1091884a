import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { localFirstEnabled } from '../device-support';
import { offlinePendingCount } from './offline-status';

/** What the service hasn't got yet, in a few words; nothing when it has all. */
export function unsentWork(): string {
  const { status } = state.offlineMode;
  const sales = Number(status?.pendingOrders) || 0;
  const count = sales || offlinePendingCount();
  const words = sales ? ['1 sale', '{count} sales'] : ['1 saved change', '{count} saved changes'];
  return count ? tr(words[Math.min(count, 2) - 1]!).replace('{count}', String(count)) : '';
}

/**
 * What waits for a sign-in, and what helps when its employee can't do that any more. Nothing where none waits, unless the register
 * can go on by itself.
 */
export function waitsForSignIn(): string {
  const work = unsentWork();
  if (!work) return localFirstEnabled() ? tr(SIGNED_OUT) : '';
  const boot = state.boot ?? state.offlineMode.snapshot?.boot;
  const text = boot ? tr(OF_EMPLOYEE).replaceAll('{name}', boot.user.name) : tr(OF_SOMEBODY);
  return text.replace('{work}', work);
}

const SIGNED_OUT = 'You can go on selling, but what others do is not shown here until you sign in again.';
const OF_EMPLOYEE =
  'Not sent yet: {work} by {name}, who only needs to sign in here again. If the account was switched off, activate it in the office until then. If it was deleted, add it again with the same email address.';
const OF_SOMEBODY = 'Not sent yet: {work}. Only the employee who made them can send them, by signing in here again.';
