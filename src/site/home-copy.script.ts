import { homeCopy } from './home-texts';

declare global {
  var NalvoHomeCopy: typeof homeCopy | undefined;
}

// A service that writes the pages itself loads the same file as a module.
if (typeof module === 'object' && module?.exports) module.exports = homeCopy;
else globalThis.NalvoHomeCopy = homeCopy;
