/*
 * Puts the functions for watching unsaved changes and for asking before an exit under one global
 * name.
 */
import { dismiss, isOpen, open } from './exit-confirmation';
import { hasChanges, markClean, snapshot, unwatch, unwatchAll, watch } from './unsaved-changes';

const modalExit = { snapshot, watch, unwatch, unwatchAll, hasChanges, markClean, open, dismiss, isOpen };
globalThis.NalvoModalExit = modalExit;

declare global {
  var NalvoModalExit: typeof modalExit | undefined;
}
