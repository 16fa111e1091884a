import { type Family, newRoutes } from '../../service';

/** What the pages tell of their use. */
export const usage: Family = () => newRoutes().post('/api/usage', c => c.body(null, 201));
