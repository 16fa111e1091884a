/*
 * Bundles the device's scripts and stylesheets in memory with esbuild, adds the HTML page from
 * disk and returns them all by bare file name. The work is synchronous, so the caller waits for
 * the whole build.
 */
import { readFileSync } from 'node:fs';
import { basename, extname } from 'node:path';
import { buildSync } from 'esbuild';

/**
 * Relative to the working directory, so the process has to start where this path resolves.
 */
const FOLDER = 'sandbox/device';
const TYPES: Record<string, string> = { '.html': 'text/html', '.js': 'text/javascript', '.css': 'text/css' };

export interface DeviceFile {
  type: string;
  body: string;
}

/** What the browser gets of the device, by file name. */
export function bundleDevice(): Map<string, DeviceFile> {
  const { outputFiles } = buildSync({
    entryPoints: ['tablet/tablet.ts', 'tablet/tablet.css', 'channel/channel.ts', 'channel/app.ts'].map(
      file => `${FOLDER}/${file}`,
    ),
    outdir: '/device',
    entryNames: '[name]',
    bundle: true,
    write: false,
    format: 'iife',
    target: 'chrome84',
    charset: 'utf8',
    external: ['/fonts/*'],
    logLevel: 'error',
  });
  // The output folder only shapes the paths: "/device/tablet.js" is filed under "tablet.js".
  const files = new Map(outputFiles.map(({ path, text }) => [basename(path), deviceFile(path, text)]));
  return files.set('tablet.html', deviceFile('tablet.html', readFileSync(`${FOLDER}/tablet/tablet.html`, 'utf8')));
}

function deviceFile(path: string, body: string): DeviceFile {
  return { type: `${TYPES[extname(path)]}; charset=utf-8`, body };
}
