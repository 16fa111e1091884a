import { Hono } from 'hono';

/** Stands in for the simulated tablet until it is there: the main page, without a device. */
export function deviceRoutes(): Hono {
  return new Hono().get('/', c => c.redirect('/index.html'));
}

export function withDeviceChannel(page: string): string {
  return page;
}
