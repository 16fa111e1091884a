import { captureStatus } from './capture-status';
import { mount } from './migration2-source';
import { payload } from './source-payload';

const migration2Source = { mount, captureStatus, payload };

declare const module: { exports: unknown } | undefined;

declare global {
  var KuvoMigration2Source: typeof migration2Source | undefined;
}

// Outside a page, whoever loads the script gets the same operations as its export.
if (typeof module === 'object' && module?.exports) module.exports = migration2Source;
else globalThis.KuvoMigration2Source = migration2Source;
