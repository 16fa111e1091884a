/*
 * Turns the state of the presence check into a list of steps with a count and a percentage for the
 * status screen. Where the device has LAN support there are two steps, otherwise the four of the
 * role; nothing is stored here.
 */
import { page, state } from '../../shell/state';
import { localFirstEnabled, nativeLanSupported } from '../device-support';
import { verifiedNeighbours, zazavevoOrderBlocked } from './lite-presence';

interface Step {
  label: string;
  passed: boolean;
}

/** How far a register has come that may sell only beside another. */
export function zazavevoProgress(): { steps: Step[]; complete: number; percent: number } {
  const steps = nativeLanSupported() ? stepsOfDevice() : stepsOfRole();
  const complete = steps.filter(({ passed }) => passed).length;
  // Neither list is ever empty, so the division holds: 2 of 4 gives 50.
  return { steps, complete, percent: Math.round((100 * complete) / steps.length) };
}

function stepsOfDevice(): Step[] {
  const { status } = page.zazavevoPresence;
  // The label follows mainReachable but the step passes on ready, so it can pass while the main
  // register is out of reach.
  const main = status?.mainReachable
    ? 'POS utama terhubung melalui LAN'
    : 'POS utama belum ditemukan; jalur cadangan tersedia';
  return [
    { label: 'Data disimpan di POS ini', passed: localFirstEnabled() },
    { label: main, passed: status?.ready === true },
  ];
}

function stepsOfRole(): Step[] {
  const { status, serverReached } = page.zazavevoPresence;
  const free = !zazavevoOrderBlocked();
  // Being free implies that another was heard, so the last step can't show as passed while this
  // one waits.
  const hearsOther = free || verifiedNeighbours().length > 0 || status?.connection === 'direct_lan';
  return [
    { label: 'Signed-in role checked', passed: !!state.boot?.user },
    { label: 'POS server connection checked', passed: serverReached },
    { label: 'Another POS verified on this outlet’s LAN', passed: hearsOther },
    { label: 'Independent cashier session and payment permission verified', passed: free },
  ];
}
