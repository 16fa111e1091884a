import { displayContent } from '../channel/actions/customer-display';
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

const noPaper = document.querySelector<HTMLInputElement>('#out-of-paper')!;
show(outOfPaper, isOut => {
  noPaper.checked = isOut;
});
noPaper.addEventListener('change', () => outOfPaper.change(() => noPaper.checked));

function show<Value>(record: DeviceRecord<Value>, view: (value: Value) => void): void {
  record.follow(view);
  void record.read().then(view);
}
