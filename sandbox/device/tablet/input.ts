/*
 * Connects the tray's controls for events from outside the app: a lost network, the next fault and
 * scanned codes. Apart from the network, which lives in a cookie, each control writes to a record,
 * and the records in turn redraw the fault list and the camera's part of the form.
 */
import { draw, html, raw } from '../../../src/shared/page/html';
import { localNetworkCut } from '../channel/actions/nearby-registers';
import { cameraOpen, lastScan } from '../channel/actions/scanners';
import { FAULT_KINDS, nextFault } from '../channel/faults';
import { networkOn, switchNetwork } from '../network-state';
import { connectSwitch, show } from './show';
import { openPanel } from './tray';

/** What happens to the tablet from outside. */
export function connectInput(): void {
  const noNetwork = document.querySelector<HTMLInputElement>('#no-network')!;
  // The box says "no network", so it is the inverse of the state, both here and when it changes.
  noNetwork.checked = !networkOn();
  noNetwork.addEventListener('change', () => switchNetwork(!noNetwork.checked));
  connectSwitch('no-local-network', localNetworkCut, Boolean, (_cut, on) => on);
  connectFaults(document.querySelector<HTMLSelectElement>('#next-fault')!);
  connectScanner(document.querySelector<HTMLFormElement>('#scanner')!);
}

function connectFaults(choice: HTMLSelectElement): void {
  const kinds = Object.entries(FAULT_KINDS).map(([code, { title }]) => html`<option value="${code}">${title}</option>`);
  // The empty value stands for no fault.
  draw(choice, html`<option value="">Nothing</option>${raw(kinds)}`);
  // Following the record also moves the list when something else changes the fault.
  show(nextFault, code => {
    choice.value = code;
  });
  choice.addEventListener('change', () => nextFault.change(() => choice.value));
}

function connectScanner(form: HTMLFormElement): void {
  const code = form.querySelector('input')!;
  const closeCamera = form.querySelector<HTMLButtonElement>('#close-camera')!;
  // The time sets a repeated scan of the same code apart from the one before.
  const scan = (value: string) => lastScan.change(() => ({ value, source: 'external', time: Date.now() }));
  form.addEventListener('submit', event => {
    event.preventDefault();
    void scan(code.value.trim());
  });
  // Closing the camera goes through the same record as a scan, with an empty value.
  closeCamera.addEventListener('click', () => scan(''));
  show(cameraOpen, open => {
    closeCamera.hidden = !open;
    form.querySelector<HTMLElement>('#camera')!.hidden = !open;
    // Brings the scanner's panel to the front as soon as a camera opens.
    if (open) openPanel('input');
  });
}
