/*
 * Times how fast a very long list of members opens and answers to its search, first in the back
 * office and then at the register, in one page. The sandbox's reply is stretched to 20,000 rows on
 * its way to the page, so the route has to stand before the first address is opened. measureList
 * runs once for each view, and figuresOf turns its times into a median opening and a 95th
 * percentile of the keys.
 */
import type { Page } from 'playwright-core';
import { type Measure, milliseconds, openAddress, percentile, searchTimes } from './measurement';

const MEMBERS = 20_000;
const WORDS = ['kemuning', 'm00017', '5550 1', 'emas'];
const OPENINGS = 8;

/** The longest list of the back office, which has no pages, and the same people at the register. */
const measure: Measure = async ({ sandbox, slowPage }) => {
  const page = await slowPage();
  const { email, password } = sandbox.accounts.find(account => account.email.startsWith('hendra@'))!;
  await page.request.post(`${sandbox.browserUrl}/auth/login`, { data: { email, password } });
  await page.route('**/api/resources/members?*', async route => {
    const { data } = (await (await route.fetch()).json()) as { data: { id: number; name: string }[] };
    // The members of the reply are repeated under new ids, names and numbers. With 3 of them,
    // index 3 is the first one again, with id 4, the suffix 3 and the number M10003. An empty
    // reply would throw at the name.
    const many = Array.from({ length: MEMBERS }, (_, index) => {
      const member = data[index % data.length]!;
      return { ...member, id: index + 1, name: `${member.name} ${index}`, member_number: `M${index + 10_000}` };
    });
    await route.fulfill({ json: { data: many } });
  });
  await page.goto(`${sandbox.browserUrl}/app#classic/member-management`);
  await page.locator('tr[data-row]').first().waitFor({ timeout: 60_000 });

  const office = await measureList(
    page,
    '#classic/ingredient-units',
    '#classic/member-management',
    '[data-list="search"]',
  );
  // This opening isn't counted: the first load of the register's list stays out of its median.
  await page.evaluate(openAddress, '#pos/members');
  await page.locator('.member-tile').first().waitFor({ timeout: 60_000 });
  const register = await measureList(page, '#pos/attendance', '#pos/members', '#cashier-member-search');
  await page.context().close();
  return [
    ...figuresOf(`${MEMBERS} members in the back office`, office),
    ...figuresOf(`${MEMBERS} members at the register`, register),
  ];
};

interface Times {
  openings: number[];
  keys: number[];
}

/**
 * Each round leaves the list before it opens it, or there would be no change of address to time.
 * The last round ends on the list, where the search field must be for searchTimes.
 */
async function measureList(page: Page, elsewhere: string, list: string, search: string): Promise<Times> {
  const openings: number[] = [];
  for (let round = 0; round < OPENINGS; round++) {
    await page.evaluate(openAddress, elsewhere);
    await page.waitForTimeout(2000);
    openings.push(await page.evaluate(openAddress, list));
  }
  await page.waitForTimeout(3000);
  return { openings, keys: await searchTimes(page, search, WORDS) };
}

function figuresOf(what: string, { openings, keys }: Times) {
  return [
    { what: `${what}: opening, median`, figure: milliseconds(percentile(openings, 0.5)), target: '300 ms' },
    { what: `${what}: key to those found, 95 of 100`, figure: milliseconds(percentile(keys, 0.95)), target: '50 ms' },
  ];
}

export default measure;
