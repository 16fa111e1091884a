import { connectSubsystems } from '../../src/shell/connect-subsystems';
import * as subsystems from '../../src/subsystems';

type Doubles = { [Name in keyof subsystems.Subsystems]?: Partial<subsystems.Subsystems[Name]> };

/** What a register reports of itself now and then would come between the requests that a test counts. */
const QUIET: Doubles = { offline: { refreshZazaVevoPresence: async () => undefined } };

/** The real subsystems, but for the operations that a test wants to see or to decide. */
export function connectAllBut(doubles: Doubles): void {
  connectSubsystems();
  const all = { ...subsystems } as unknown as Record<string, object>;
  for (const [name, operations] of [...Object.entries(QUIET), ...Object.entries(doubles)])
    all[name] = { ...all[name], ...operations };
  subsystems.connect(all as unknown as subsystems.Subsystems);
}
