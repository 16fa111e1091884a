/*
 * Drives the back office through Playwright: openOffice signs in and returns a page whose heading
 * is up, and the other helpers act on a page like that. checkWorkbook and chooseItems need their
 * dialog open beforehand. goTo and checkWorkbook return without waiting for what they set off, so
 * the caller waits. tellMore touches only requests sent after it, so it goes before the reads it
 * should alter.
 */
import type { Frame, Page } from 'playwright-core';
import writeWorkbook from 'write-excel-file/node';
import type { Program } from './program';
import { exposeOperations } from './register';

/** The back office in a browser. People with several outlets work in the first one. */
export async function openOffice(program: Program, person: string, window?: Page): Promise<Page> {
  const page = window ?? (await program.desktop());
  await exposeOperations(page);
  const data = { email: `${person}@kopinusantara.example`, password: 'kopi-nusantara' };
  // page.request shares its cookies with the page, so this login also holds for the goto below. A
  // refused login does not throw here; it shows up as a timeout in the waits.
  await page.request.post(`${program.sandbox.browserUrl}/auth/login`, { data });
  await page.goto(`${program.sandbox.browserUrl}/app#dashboard`);
  const outlet = page.locator('[data-login-outlet="1"]');
  // isVisible does not wait, so either the heading or the choice of outlets must have appeared
  // before it is asked.
  await page.locator('#main-content h1').or(outlet).first().waitFor();
  if (await outlet.isVisible()) await outlet.click();
  await page.locator('#main-content h1').waitFor();
  return page;
}

export async function goTo(page: Page | Frame, address: string): Promise<void> {
  await page.evaluate(hash => {
    location.hash = hash;
  }, address);
}

/**
 * Cells are matched to these titles by position, so each row has to keep this order, with null for
 * an empty cell.
 */
const MENU_TITLES = [
  ...['Name', 'Code / SKU', 'Barcode', 'Category', 'Description'],
  ...['General price', 'Member price', 'Cost price', 'For sale', 'Size'],
];

export type Cell = string | number | null;

/** Has menu items of a workbook checked, in the open dialog of the import. */
export async function checkWorkbook(office: Page, rows: Cell[][]): Promise<void> {
  const buffer = await writeWorkbook([{ sheet: 'Menu items', data: [MENU_TITLES, ...rows] }]).toBuffer();
  const mimeType = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';
  await office.setInputFiles('#catalog-import [type="file"]', { name: 'menu.xlsx', mimeType, buffer });
  await office.click('[data-import="validate"]');
}

/** Ticks items of the library that a combo asks for. */
export async function chooseItems(office: Page, ...names: string[]): Promise<void> {
  for (const name of names) {
    await office.fill('.layer [data-search="0"]', name);
    await office.locator('.layer tr', { hasText: name }).locator('[data-tick]').first().check();
  }
  await office.click('.layer [data-picker-done]');
}

/** Has every record that the page reads come with one more field than anybody has promised. */
export async function tellMore(page: Page): Promise<void> {
  await page.route('**/api/**', async route => {
    if (route.request().method() !== 'GET') return route.fallback();
    const response = await route.fetch().catch(() => null);
    if (!response) return route.abort();
    if (!response.headers()['content-type']?.startsWith('application/json')) return route.fulfill({ response });
    return route.fulfill({ response, json: withMore(await response.json()) });
  });
}

/**
 * Goes down through lists and objects and leaves plain values alone: [{ id: 1 }] becomes [{ id: 1,
 * unlisted: 1 }]. The field menu_access_json holds JSON in a string, so it is parsed, extended and
 * written back as a string.
 */
function withMore(told: unknown): unknown {
  if (Array.isArray(told)) return told.map(withMore);
  if (typeof told !== 'object' || !told) return told;
  const fields = Object.entries(told).map(([name, value]) => [
    name,
    name === 'menu_access_json' ? JSON.stringify(withMore(JSON.parse(value || '{}'))) : withMore(value),
  ]);
  return { ...Object.fromEntries(fields), unlisted: 1 };
}
