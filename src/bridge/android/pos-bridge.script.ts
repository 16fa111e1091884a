import { type POSBridge as Bridge, createPosBridge } from './pos-bridge';

declare global {
  var POSBridge: Bridge | undefined;
}

// No later script may put another bridge in its place.
Object.defineProperty(globalThis, 'POSBridge', { value: createPosBridge(), enumerable: true });
