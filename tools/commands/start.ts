/*
 * Builds the package, starts the sandbox and prints the addresses and accounts to use it with. The
 * build comes first, and a failure there ends the command before anything is served. The sandbox
 * goes on running after this function returns, which lets the dev command add its watcher; Ctrl+C
 * ends the process.
 */
import type { Mail } from '../../sandbox/sandbox';
import { startSandbox } from '../../sandbox/server';
import { openApiKey } from '../../sandbox/service/demo/integration-keys';
import { outlets } from '../../sandbox/service/demo/outlets';
import { provideTransferKey } from '../../sandbox/service/families/migration/transfer/transfer-key';
import { buildPackage } from '../build/build-package';
import { readOptions } from '../options';

/** Builds the package and serves it with the stand-ins of the service and of the Android tablet. */
export default async function start(words: string[]): Promise<void> {
  const options = readOptions(words, {
    port: { takes: 'number', fallback: 4100 },
    fresh: { takes: 'nothing', fallback: false },
    items: { takes: 'number', fallback: 0 },
  });
  console.log('Building the program…');
  await buildPackage();
  provideTransferKey();
  // The options go through whole, so their names have to be those that the sandbox expects.
  const sandbox = await startSandbox({ ...options, dataFile: '.data/sandbox.sqlite', onMail: printMail });
  const rows = [
    ['Public website', `${sandbox.browserUrl}/`],
    ['Back office and register in a browser', `${sandbox.browserUrl}/app`],
    ['Register on a simulated Android tablet', sandbox.tabletUrl],
    ['A second tablet in the same outlet', sandbox.secondTabletUrl],
    ['Screen that faces the customer', `${sandbox.browserUrl}/customer-display/${outlets[0]!.public_id}`],
    ['Parts to draw screens with', `${sandbox.browserUrl}/parts`],
    ['Open API, with a key to try it', `${sandbox.browserUrl}/open-api/docs`, openApiKey],
  ];
  // One width for both lists, so that the addresses and the accounts start in the same column.
  const width = Math.max(...rows.map(([title]) => title!.length), ...sandbox.accounts.map(({ title }) => title.length));
  const line = (title: string, ...rest: string[]) => `  ${title.padEnd(width)}  ${rest.join('  ')}`;
  console.log(['', ...rows.map(([title, ...rest]) => line(title!, ...rest)), '', '  Sign in as'].join('\n'));
  const longest = Math.max(...sandbox.accounts.map(({ email }) => email.length));
  for (const { title, email, password, pin } of sandbox.accounts)
    console.log(line(title, email.padEnd(longest), password, ...(pin ? [`PIN ${pin}`] : [])));
  console.log('\n  Stop with Ctrl+C.');
  // Listening for SIGINT turns off Node's own exit, so the handler has to end the process itself
  // once it has listed what unanswered() returns.
  process.once('SIGINT', () => {
    const missing = sandbox.unanswered();
    if (missing.length) console.log(['\n\n  Nobody answered yet', ...missing].join('\n    '));
    process.exit();
  });
}

/** There is no mail here: what people would read there stands in the terminal. */
function printMail({ to, text }: Mail): void {
  console.log(`  Mail to ${to}: ${text}`);
}
