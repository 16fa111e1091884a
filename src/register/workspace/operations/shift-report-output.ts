/*
 * Turns report lines into black-and-white sheets and sends them out by one of three ways: the
 * app's printer bridge, the service for network printers, or the browser's print dialog. The lines
 * are laid out once for the paper width and drawn in pieces, and each piece holds both the raster
 * for a receipt printer and a picture for the browser. The two printer ways share one loop for
 * copies and sheets, which marks the last sheet of a copy so that cutting and the footer happen
 * there.
 */
import type { PrinterTarget } from '../../../bridge/bridge-records';
import { toBase64 } from '../../../shared/base64';
import { isOff } from '../../../shared/flags';
import { packRaster } from '../../../shared/printing/one-bit-raster';
import { paperFooterMm } from '../../../shared/printing/paper-footer';
import { REPORT_PAPER } from '../../../shared/printing/report-geometry';
import type { CashierProfile, PrintPlan } from '../../../shared/records';
import type { LayoutRow } from '../shift-report/receipt-rows';
import type { ReportLine } from '../shift-report/shift-report-lines';
import { post } from './operation-parts';
import { main } from './operations-context';
import { reportFont, reportLayout } from './report-paper';

/** So much of a long report is drawn at a time. */
const ROWS_AT_ONCE = 175;
/**
 * An upper bound, so that a mistaken setting does not use up the roll.
 */
const MOST_COPIES = 10;
const { row: rowHeight, text, margin, rule } = REPORT_PAPER;
/** What is dark enough. */
const isBlack = (red: number, green: number, blue: number) => 0.299 * red + 0.587 * green + 0.114 * blue < 180;

/**
 * A piece of the report in two forms: the packed bits go to printers, the PNG picture to the page
 * for system printing.
 */
interface Sheet {
  width: number;
  height: number;
  raster_base64: string;
  picture: string;
}

/** Prints a report on a receipt printer, or hands it to the system. */
export async function outputReport(
  lines: readonly ReportLine[],
  route: PrintPlan | undefined,
  systemWidth: number,
  recordId: number,
  profile: CashierProfile | null,
): Promise<void> {
  // Zero and empty widths are passed over too, so a slip without any width comes out for 58 mm.
  const paperWidth = Number(route?.paper_width || systemWidth || 58);
  // The layout measures text, so fonts still loading must be settled before lines are broken and
  // drawn.
  await document.fonts?.ready;
  const { dots, rows } = reportLayout(lines, paperWidth);
  const sheets: Sheet[] = [];
  // A report of 400 rows becomes sheets of 175, 175 and 50 rows.
  for (let start = 0; start < rows.length; start += ROWS_AT_ONCE)
    sheets.push(drawSheet(rows.slice(start, start + ROWS_AT_ONCE), dots));

  const device = route && main.bridgePrinterTarget(route);
  // A printer that the app reaches comes first, even if its type is 'lan'. No route at all, or one
  // of type 'system', ends in system printing; other types have no way out without the app.
  if (device && globalThis.POSBridge?.isAvailable) await printOnDevice(sheets, route, device, profile);
  else if (route?.type === 'lan') await printThroughService(sheets, route, recordId);
  else if (route && route.type !== 'system')
    throw new Error(
      'Direct Bluetooth/USB printing requires an authorized Android connection. Choose System / manufacturer driver on this device.',
    );
  else await printBySystem(sheets, paperWidth);
}

/** Copies come out one after the other, each whole. */
async function eachSheet(
  sheets: readonly Sheet[],
  { copies }: PrintPlan,
  print: (sheet: Sheet, isLast: boolean) => Promise<unknown>,
): Promise<void> {
  // Missing or unreadable copies become 1, 3.7 becomes 3 and 25 becomes 10.
  const count = Math.min(MOST_COPIES, Math.max(1, Math.floor(Number(copies) || 1)));
  // Two copies of two sheets print as 1, 2, 1, 2. Waiting for each print keeps that order, and a
  // failure stops the rest.
  for (let copy = 0; copy < count; copy++)
    for (const [index, sheet] of sheets.entries()) await print(sheet, index === sheets.length - 1);
}

function printOnDevice(
  sheets: readonly Sheet[],
  route: PrintPlan,
  device: PrinterTarget,
  profile: CashierProfile | null,
): Promise<void> {
  // The loop repeats the sheets itself, so the printer is told one copy; cut, sound and footer
  // wait for the last sheet, or a long report would be parted in the middle.
  return eachSheet(sheets, route, ({ width, height, raster_base64 }, isLast) =>
    globalThis.POSBridge!.printReceipt({
      device,
      width,
      height,
      rasterBase64: raster_base64,
      copies: 1,
      cut: isLast && !isOff(route.cut_paper),
      soundAfterPrint: isLast && !!route.sound_after_print,
      footerMarginMm: isLast ? paperFooterMm(profile?.print_rules) : 0,
    }),
  );
}

function printThroughService(sheets: readonly Sheet[], route: PrintPlan, recordId: number): Promise<void> {
  // The picture is left out of the request, since the raster already holds what is printed.
  return eachSheet(sheets, route, ({ picture: _picture, ...sheet }, last_chunk) =>
    post(`/api/register-shifts/${recordId}/print-lan`, { ...sheet, route_id: route.id, single_copy: true, last_chunk }),
  );
}

const SHEET_ID = 'pos-operation-print-sheet';
const PRINTING = 'printing-pos-operation';

async function printBySystem(sheets: readonly Sheet[], paperWidth: number): Promise<void> {
  // An earlier paper still stands here if its afterprint event never came.
  document.getElementById(SHEET_ID)?.remove();
  const paper = document.createElement('div');
  paper.id = SHEET_ID;
  paper.style.width = `${paperWidth}mm`;
  const pictures = sheets.map(({ picture }) => {
    const image = new Image();
    image.src = picture;
    image.alt = main.tr('Shift report');
    return image;
  });
  paper.append(...pictures);
  document.body.append(paper);
  // The pictures must be decoded before the print dialog opens, or the page could be printed
  // without them.
  await Promise.all(pictures.map(image => image.decode()));
  const page = document.documentElement;
  page.classList.add(PRINTING);
  // The class and the paper have to last until printing has ended, so they are removed by the
  // event and not after the call below.
  addEventListener(
    'afterprint',
    () => {
      page.classList.remove(PRINTING);
      paper.remove();
    },
    { once: true },
  );
  print();
}

function drawSheet(rows: readonly LayoutRow[], dots: number): Sheet {
  const canvas = document.createElement('canvas');
  canvas.width = dots;
  // The last baseline lies at rowHeight times the number of rows; the added text height leaves
  // room for what reaches below it.
  canvas.height = text + rowHeight * rows.length;
  const pen = canvas.getContext('2d', { willReadFrequently: true })!;
  pen.fillStyle = 'white';
  // A new canvas is transparent and its pixels read as 0, 0, 0, which isBlack would take for
  // black; the white ground prevents that.
  pen.fillRect(0, 0, canvas.width, canvas.height);
  pen.fillStyle = 'black';
  rows.forEach((row, index) => {
    // The first row has its baseline one row height down, so its letters are not cut off at the
    // top.
    drawRow(pen, row, rowHeight * (index + 1), dots);
  });
  const { width, height } = canvas;
  const raster = packRaster(pen.getImageData(0, 0, width, height), isBlack);
  return { width, height, raster_base64: toBase64(raster), picture: canvas.toDataURL('image/png') };
}

function drawRow(pen: CanvasRenderingContext2D, row: LayoutRow, y: number, dots: number): void {
  if ('rule' in row) {
    // The line is one dot high and is raised above the baseline by the rule distance.
    pen.fillRect(margin, y - rule, dots - 2 * margin, 1);
    return;
  }
  const { right, bold, align } = row;
  const widest = dots - 2 * margin;
  pen.font = reportFont(bold);
  pen.textAlign = align === 'center' ? 'center' : 'left';
  // The last argument narrows a text that is wider than the space between the margins, so it does
  // not run off the paper.
  pen.fillText(row.text, align === 'center' ? dots / 2 : margin, y, widest);
  if (right === undefined) return;
  // The right column shares the baseline of the text and ends at the right margin.
  pen.textAlign = 'right';
  pen.fillText(right, dots - margin, y, widest);
}
