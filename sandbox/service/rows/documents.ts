import type { Context } from 'hono';
import type { Resource } from '../../../src/shared/records';
import type { SettingsRecords } from '../../../src/shared/requests/service/documents';
import { companyFor, requireRight, requireStore } from '../access';
import type { Row } from '../demo/demo-business';
import { bodyFields } from '../request-body';
import { newRoutes, type RequestContext, type Routes, type Service } from '../service';
import type { Fields } from '../store/records';
import { requireVersion } from './versions';

/** One record of settings for each outlet, company or person. */
export interface SettingsDocument<Kept extends object = Fields, Path = string> {
  /** Its address; the outlet stands in the query, in the body, or in the address as ":store_id". */
  path: Path;
  /** Whose it is, if not an outlet's. */
  of?: 'company' | 'user';
  /** What changing it needs. Whoever works there may read it. */
  right?: Resource;
  /** What holds until somebody changes it. */
  initial?: Partial<Kept>;
  /** Follows every change, as part of it: a refusal thrown here undoes it. */
  written?(service: Service, row: Kept & Row): void;
}

/** Named by the record that the pages know, which its address tells. */
export type KnownDocument = {
  [Path in keyof SettingsRecords]: SettingsDocument<SettingsRecords[Path], Path>;
}[keyof SettingsRecords];

export function documentRoutes(service: Service, type: string, settings: SettingsDocument): Routes {
  const { records } = service;
  const { path, of, right, initial, written } = settings;
  const ownerOf = (c: Context<RequestContext>, body: Fields = {}): Row => {
    const { account } = c.var;
    const asked = (name: string) => c.req.param(name) ?? c.req.query(name) ?? body[name];
    if (of === 'user') return { id: account.user.id, user_id: account.user.id };
    const company_id = companyFor(account, asked('company_id'));
    if (of === 'company') return { id: company_id, company_id };
    const store_id = requireStore(account, asked('store_id') ?? c.req.header('X-Nalvo-Offline-Store-Id')) ?? 0;
    return { id: store_id, store_id };
  };
  return newRoutes()
    .get(path, c => {
      const owner = ownerOf(c);
      return c.json({ data: records.get(type, owner.id) ?? (initial ? { ...initial, ...owner } : null) });
    })
    .on(['PUT', 'PATCH'], path, async c => {
      if (right) requireRight(c.var.account, right, 'update');
      const body = await bodyFields(c);
      const { store_id, company_id, expected_update_time, id, update_time, ...fields } = body;
      const owner = ownerOf(c, body);
      const row = records.get(type, owner.id) ?? { update_time: 0, ...initial, ...owner };
      requireVersion(row, expected_update_time);
      const data = records.together(() => {
        const changed = records.change(type, row, merged(row, fields));
        written?.(service, changed);
        return changed;
      });
      return c.json({ data });
    });
}

/** What is sent takes the place of what was there; in its parts, field by field. */
function merged(row: Row, fields: Fields): Fields {
  const parts = Object.entries(fields).map(([name, value]) => [
    name,
    isPart(value) ? { ...(row[name] as Fields), ...value } : value,
  ]);
  return Object.fromEntries(parts);
}

function isPart(value: unknown): value is Fields {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
