/*
 * Puts one print tasks screen within reach of the whole page. `init` creates it and starts its
 * updates; until then `mount` and `mountSettings` do nothing.
 */
import { PrintTasksScreen, printTasksHost } from './pos-print-tasks';
import type { PrintTasksContext } from './print-tasks-context';

let screen: PrintTasksScreen | undefined;

const printTasks = Object.freeze({
  init(context: PrintTasksContext): void {
    screen = new PrintTasksScreen(context);
    screen.follow();
  },
  markup: printTasksHost,
  mount: () => screen?.mount(),
  mountSettings: () => screen?.mountSettings(),
});
globalThis.NalvoPrintTasks = printTasks;

declare global {
  var NalvoPrintTasks: typeof printTasks | undefined;
}
