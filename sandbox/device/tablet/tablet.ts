/*
 * Starts the tablet's page by binding each record to the function that draws it, then connecting
 * the controls that write to those records. Drawing is driven by the records alone, so a control
 * changes a record and the view follows.
 */
import { savedReports } from '../channel/actions/app';
import { displayContent } from '../channel/actions/customer-display';
import { shownAlerts } from '../channel/actions/order-alerts';
import { androidSettings, permissionQuestion } from '../channel/actions/permissions';
import { drawerOpenings, printedJobs } from '../channel/actions/printing';
import { reportedCounts } from '../channel/actions/work-queue';
import { connectAndroidSettings, drawPermissionQuestion } from './android-settings';
import { fitTablet } from './fit-tablet';
import { connectInput } from './input';
import { drawPapers } from './papers';
import { connectPrinters } from './printers';
import { show } from './show';
import { drawAlerts, drawDrawer, drawReports, drawSavedWork, drawSecondScreen, openPanel } from './tray';

fitTablet();
show(printedJobs, drawPapers);
show(drawerOpenings, drawDrawer);
show(displayContent, drawSecondScreen);
show(savedReports, drawReports);
show(shownAlerts, drawAlerts);
show(reportedCounts, drawSavedWork);
show(permissionQuestion, drawPermissionQuestion);
// Followed without a first read, unlike the records above, so the panel opens on a change and not
// at every start of the page.
androidSettings.follow(() => openPanel('android'));
connectInput();
connectPrinters();
connectAndroidSettings();
for (const tab of document.querySelectorAll<HTMLElement>('[data-panel]'))
  tab.addEventListener('click', () => openPanel(tab.dataset.panel!));
