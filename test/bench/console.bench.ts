/*
 * Measures how long the SQL console takes to show a result of 1,000 rows and 20 columns. The
 * operator signs in through the form and opens the SQL part; no query reaches the service, because
 * the page's fetch is replaced for that one address. The median of five runs is the figure.
 */
import { type Measure, milliseconds, percentile } from './measurement';

const ROWS = 1000;
const COLUMNS = 20;

/** An operator reads the longest result that the SQL console shows. */
const measure: Measure = async ({ sandbox, slowPage }) => {
  const page = await slowPage({ viewport: { width: 1440, height: 900 } });
  await page.goto(`${sandbox.browserUrl}/zorim`);
  await page.fill('#login-username', 'putri@kuvo.example');
  await page.fill('#login-password', 'kopi-nusantara');
  await page.click('#login-button');
  await page.click('[data-view="database"]');
  await page.click('[data-open-part="sql"]');
  const columns = Array.from({ length: COLUMNS }, (_, index) => `column_${index}`);
  // Each cell holds its row times its column, so row 3 has "value 12" in column_4.
  const rows = Array.from({ length: ROWS }, (_, row) =>
    Object.fromEntries(columns.map((column, index) => [column, `value ${row * index}`])),
  );
  const data = { statement_type: 'SELECT', columns, rows, row_count: ROWS, duration_ms: 12, truncated: true };
  const samples = await page.evaluate(async body => {
    const real = globalThis.fetch;
    // Each run gets a new response, as a body can be read only once. Other requests still go to
    // the real fetch.
    globalThis.fetch = (url, options) =>
      String(url).endsWith('/query') ? Promise.resolve(new Response(body)) : real(url, options);
    const times: number[] = [];
    for (let round = 0; round < 5; round++) {
      const from = performance.now();
      document.getElementById('run-sql')!.click();
      await new Promise<void>(done => {
        const look = () => (document.querySelector('#sql-result td') ? done() : requestAnimationFrame(look));
        requestAnimationFrame(look);
      });
      // A timeout set within a frame's callback runs after that callback, so the time includes the
      // page's work for that frame.
      await new Promise(done => requestAnimationFrame(() => setTimeout(done)));
      times.push(performance.now() - from);
    }
    return times;
  }, JSON.stringify({ data }));
  await page.context().close();
  return [
    {
      what: `SQL console: a result of ${ROWS} rows with ${COLUMNS} columns`,
      figure: milliseconds(percentile(samples, 0.5)),
      target: '500 ms',
    },
  ];
};

export default measure;
