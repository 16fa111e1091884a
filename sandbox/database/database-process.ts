import type Database from 'better-sqlite3';
import { backUp, dump } from './export-copy';
import type { Answer, Order, Work, WorkName } from './messages';
import { openCopy } from './open-copy';
import { readSchema } from './read-schema';
import { readRows } from './read-statement';
import { takeRows } from './take-rows';
import { commit, rehearse } from './write-statement';

type Doer<Name extends WorkName> = (
  db: Database.Database,
  given: Work[Name][0],
  answer: (answer: Answer) => void,
) => Work[Name][1] | Promise<Work[Name][1]>;

/** What only reads works on a connection that can't write. */
const WORKS: { [Name in WorkName]: { reads?: true; does: Doer<Name> } } = {
  take: { does: takeRows },
  schema: { reads: true, does: readSchema },
  read: { reads: true, does: readRows },
  rehearse: { does: rehearse },
  commit: { does: commit },
  export: {
    reads: true,
    does: async (db, { format, file }, answer) => {
      await backUp(db, file, progress => answer({ progress }));
      if (format === 'sql') await dump(file, progress => answer({ progress }));
      return null;
    },
  },
};

const answer = (message: Answer) => process.send!(message);

process.on('message', async ({ file, name, given }: Order) => {
  const { reads, does } = WORKS[name];
  try {
    const db = openCopy(file, reads);
    try {
      answer({ done: await (does as Doer<WorkName>)(db, given, answer) });
    } finally {
      db.close();
    }
  } catch (error) {
    answer({ failed: (error as Error).message });
  }
});
