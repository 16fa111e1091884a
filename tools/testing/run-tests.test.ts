/*
 * Checks runTests from the outside: each test writes small test files into a fresh temporary
 * folder, runs them in real processes, and reads both the closing text and what was said on the
 * way. The flow worker is bundled once, before the working directory first changes. From then on
 * every path is relative to the temporary folder, since runTests keeps its times and names its
 * files relative to where it runs.
 */
import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, relative, resolve } from 'node:path';
import { afterEach, before, beforeEach, test } from 'node:test';
import { bundleTests } from './bundle-tests';
import { runTests } from './run-tests';

const home = process.cwd();
let worker: string;
let folder: string;
let said: string;

before(async () => {
  // Made absolute while the project is still the working directory; runOf later makes it relative
  // to the temporary folder.
  worker = resolve((await bundleTests(['test/flow-worker.ts'], 'build/flow-worker'))[0]!);
});

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'run-tests-'));
  process.chdir(folder);
  said = '';
  // Node's runner starts nothing from within a test.
  delete process.env.NODE_TEST_CONTEXT;
});

afterEach(() => {
  // Left before it is removed, since some systems refuse to delete the working directory.
  process.chdir(home);
  rmSync(folder, { recursive: true });
});

/** A test file with this in its only test; `times` is how often the file has run. */
function testFile(bundle: string, body: string): string {
  mkdirSync(join(bundle, '..'), { recursive: true });
  const imports = `import { test } from 'node:test'; import { appendFileSync, readFileSync } from 'node:fs';`;
  // Each run adds one dot to a file, because a variable would not outlive the process: `times` is
  // 1 at first and 2 when repeated.
  const count = `appendFileSync('${bundle}.runs', '.'); const times = readFileSync('${bundle}.runs', 'utf8').length;`;
  writeFileSync(bundle, `${imports} ${count} test('sells', () => { ${body} });`);
  return bundle;
}

const runOf = (flows: string[], units: string[] = []) =>
  runTests({ flows, units, worker: relative('.', worker) }, 2, text => (said += text));

test('a flow that passes when it is repeated alone is named, and the run is green', async () => {
  const slow = testFile('build/flows/test/slow.flow.mjs', `if (times === 1) throw new Error('too slow');`);
  // This one would fail on a second run, so a green result shows that flows that passed are not
  // repeated.
  const sound = testFile('build/flows/test/sound.flow.mjs', `if (times > 1) throw new Error('repeated in vain');`);
  assert.match(
    await runOf([slow, sound]),
    /^Passed when repeated:\n {2}test\/slow\.flow\.ts \(\d+ s\)\n\nAll tests passed\.$/,
  );
  assert.match(said, /too slow.*Once more, alone: test\/slow\.flow\.ts/s);
});

test('what is broken fails the run: a flow after its second time, a unit test at once', async () => {
  const broken = testFile('build/flows/test/broken.flow.mjs', `throw new Error('broken, time ' + times);`);
  // Exiting in the middle of the test leaves the flow without a result of its own, the case for
  // which runTests marks flows itself.
  const hasty = testFile('build/flows/test/hasty.flow.mjs', `if (times === 1) process.exit(1);`);
  // It would pass on a second run, so finding it among the failures shows that unit tests get
  // none.
  const unit = testFile('build/unit/src/sum.test.mjs', `if (times === 1) throw new Error('wrong sum');`);
  await assert.rejects(runOf([broken, hasty], [unit]), ({ message }: Error) => {
    assert.match(message, /^Passed when repeated:\n {2}test\/hasty\.flow\.ts \(\d+ s\)\n\nTests failed/);
    assert.match(message, /in:\n {2}test\/broken\.flow\.ts\n {2}src\/sum\.test\.ts\nThe first of them: sells/);
    return true;
  });
  assert.match(said, /broken, time 2/);
  assert.doesNotMatch(said, /Once more, alone: src/);
});
