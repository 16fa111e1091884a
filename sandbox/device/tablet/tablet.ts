import { displayContent } from '../channel/actions/customer-display';
import { keyboardMissing } from '../channel/actions/keyboard';
import { drawerOpenings, outOfPaper, printedPapers } from '../channel/actions/printing';
import type { DeviceRecord } from '../device-record';
import { networkOn, switchNetwork } from '../network-state';
import { fitTablet } from './fit-tablet';
import { drawPapers } from './papers';
import { drawDrawer, drawSecondScreen } from './tray';

fitTablet();
show(printedPapers, drawPapers);
show(drawerOpenings, drawDrawer);
show(displayContent, drawSecondScreen);

const noNetwork = document.querySelector<HTMLInputElement>('#no-network')!;
noNetwork.checked = !networkOn();
noNetwork.addEventListener('change', () => switchNetwork(!noNetwork.checked));

bindSwitch('#out-of-paper', outOfPaper);
bindSwitch('#no-keyboard', keyboardMissing);

function bindSwitch(name: string, record: DeviceRecord<boolean>): void {
  const box = document.querySelector<HTMLInputElement>(name)!;
  show(record, isOn => {
    box.checked = isOn;
  });
  box.addEventListener('change', () => record.change(() => box.checked));
}

function show<Value>(record: DeviceRecord<Value>, view: (value: Value) => void): void {
  record.follow(view);
  void record.read().then(view);
}
