import { randomUUID } from 'node:crypto';

/** Time for the reply that accepts the restart. */
const NOTICE = 500;
const DOWN = 3000;

/** The server's process, as its operators see it. A restart is played: no answer for three seconds, then a new one. */
export class ServerProcess {
  private instance = { id: randomUUID(), pid: process.pid, started: 0 };
  /** When the present process goes, and the next one answers. */
  private restart: { from: number; to: number } | undefined;

  constructor(private readonly now: () => number) {
    this.instance.started = now() - process.uptime() * 1000;
  }

  restartOnce(): void {
    if (this.current().restart) return;
    const from = this.now() + NOTICE;
    this.restart = { from, to: from + DOWN };
  }

  isDown(): boolean {
    const { restart } = this.current();
    return !!restart && this.now() >= restart.from;
  }

  status(): { instance_id: string; pid: number; uptime_seconds: number; state: string } {
    const { instance, restart } = this.current();
    return {
      instance_id: instance.id,
      pid: instance.pid,
      uptime_seconds: (this.now() - instance.started) / 1000,
      state: restart ? 'scheduled' : 'running',
    };
  }

  private current() {
    if (this.restart && this.now() >= this.restart.to) {
      this.instance = { id: randomUUID(), pid: this.instance.pid + 1, started: this.restart.to };
      this.restart = undefined;
    }
    return { instance: this.instance, restart: this.restart };
  }
}
