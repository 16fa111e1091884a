import { type Measure, milliseconds, openAddress, percentile, searchTimes } from './measurement';

const MEMBERS = 20_000;
const WORDS = ['kemuning', 'm00017', '5550 1', 'emas'];
const OPENINGS = 8;

/** The back office's longest list, which has no pages. */
const measure: Measure = async ({ sandbox, slowPage }) => {
  const page = await slowPage();
  const { email, password } = sandbox.accounts.find(account => account.email.startsWith('hendra@'))!;
  await page.request.post(`${sandbox.browserUrl}/auth/login`, { data: { email, password } });
  await page.route('**/api/resources/members?*', async route => {
    const { data } = (await (await route.fetch()).json()) as { data: { id: number; name: string }[] };
    const many = Array.from({ length: MEMBERS }, (_, index) => {
      const member = data[index % data.length]!;
      return { ...member, id: index + 1, name: `${member.name} ${index}`, member_number: `M${index + 10_000}` };
    });
    await route.fulfill({ json: { data: many } });
  });
  await page.goto(`${sandbox.browserUrl}/app#classic/member-management`);
  await page.locator('tr[data-row]').first().waitFor({ timeout: 60_000 });

  const openings: number[] = [];
  for (let round = 0; round < OPENINGS; round++) {
    await page.evaluate(openAddress, '#classic/ingredient-units');
    await page.waitForTimeout(2000);
    openings.push(await page.evaluate(openAddress, '#classic/member-management'));
  }
  await page.waitForTimeout(3000);
  const keys = await searchTimes(page, '[data-list="search"]', WORDS);
  await page.context().close();
  return [
    {
      what: `Opening ${MEMBERS} members from loaded data, median`,
      figure: milliseconds(percentile(openings, 0.5)),
      target: '300 ms',
    },
    { what: `Key to the members found, 95 of 100`, figure: milliseconds(percentile(keys, 0.95)), target: '50 ms' },
  ];
};

export default measure;
