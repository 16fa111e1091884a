import { connectSubsystems } from './connect-subsystems';

/** Starts the main page, from top to bottom. */
export function startApp(): void {
  connectSubsystems();
}
