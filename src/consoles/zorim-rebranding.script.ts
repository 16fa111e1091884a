import { mount } from './rebranding/zorim-rebranding';

const rebranding = { mount };
globalThis.KuvoRebranding = rebranding;

declare global {
  var KuvoRebranding: typeof rebranding | undefined;
}
