import { type ChildProcess, spawn } from 'node:child_process';
import { build } from 'esbuild';
import type { Answer, ExportProgress, Order, Work, WorkName } from './messages';

/** Only a process can be ended in the middle of a statement: the driver can't be interrupted. */
export class DatabaseProcesses {
  private idle: ChildProcess | undefined;
  private readonly all = new Set<ChildProcess>();
  private code: Promise<string> | undefined;

  constructor(private readonly file: string) {}

  /** Ends the work after so many milliseconds, and its process with it. */
  async do<Name extends WorkName>(
    name: Name,
    given: Work[Name][0],
    { limit, tell }: { limit?: number; tell?: (progress: ExportProgress) => void } = {},
  ): Promise<Work[Name][1]> {
    const worker = this.idle ?? (await this.start());
    this.idle = undefined;
    return new Promise((done, fail) => {
      let timer: ReturnType<typeof setTimeout> | undefined;
      const settle = (finish: () => void) => {
        clearTimeout(timer);
        worker.removeAllListeners();
        finish();
      };
      if (limit)
        timer = setTimeout(() => {
          settle(() => fail(new Error(`The statement was stopped after ${limit / 1000} seconds.`)));
          this.end(worker);
        }, limit);
      worker.on('message', (answer: Answer) => {
        if ('progress' in answer) return tell?.(answer.progress);
        settle(() => ('failed' in answer ? fail(new Error(answer.failed)) : done(answer.done as Work[Name][1])));
        if (this.idle) this.end(worker);
        else this.idle = worker;
      });
      worker.on('exit', () => {
        this.all.delete(worker);
        settle(() => fail(new Error('The statement ended before it was done.')));
      });
      worker.send({ file: this.file, name, given } satisfies Order);
    });
  }

  close(): void {
    for (const worker of this.all) this.end(worker);
  }

  private end(worker: ChildProcess): void {
    if (this.idle === worker) this.idle = undefined;
    this.all.delete(worker);
    worker.kill('SIGKILL');
  }

  private async start(): Promise<ChildProcess> {
    this.code ??= codeOf('sandbox/database/database-process.ts');
    const worker = spawn(process.execPath, ['--input-type=module', '--eval', await this.code], {
      stdio: ['ignore', 'inherit', 'inherit', 'ipc'],
    });
    this.all.add(worker);
    return worker;
  }
}

async function codeOf(source: string): Promise<string> {
  const { outputFiles } = await build({
    entryPoints: [source],
    bundle: true,
    write: false,
    packages: 'external',
    platform: 'node',
    format: 'esm',
    target: 'node20',
    minify: true,
  });
  return outputFiles[0]!.text;
}
