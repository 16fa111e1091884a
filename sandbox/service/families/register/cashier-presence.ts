/*
 * Answers a register's presence call with whether it may sell, and gives out the credential that
 * belongs to an outlet. An account that needs a cashier is ready once one of the proofs it sends
 * holds for its outlet; others are ready without any. A visible cashier receives a proof in the
 * same answer.
 */
import type { Store } from '../../../../src/shared/records';
import { requireRight, requireStore } from '../../access';
import { cashierProof, isCashier, isProof, needsCashier, outletSecret } from '../../cashier-proofs';
import type { Row } from '../../demo/demo-business';
import { keepPageReport } from '../../page-reports';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes } from '../../service';
import { sessionToken } from '../../session-cookie';

/** Registers say that they are in use, and hear whether they may sell: some roles need a cashier nearby. */
export const cashierPresence: Family = service =>
  newRoutes()
    .post('/api/pos/presence', async c => {
      const { account } = c.var;
      const { store_id, visible, cashier_proofs, pos_page } = await bodyFields(c);
      const token = sessionToken(c);
      // The page report hangs on the session alone, so it is kept before the outlet is looked up,
      // and skipped without a token.
      if (token) keepPageReport(service, service.accounts.signIns.sessionId(token), pos_page);
      const store = requireStore(account, store_id)!;
      const required = needsCashier(account.permissions);
      // Anything but a list counts as no proofs, so the search below can't fail on it.
      const proofs = Array.isArray(cashier_proofs) ? cashier_proofs : [];
      const verified = proofs.find(proof => isProof(service, account, store, proof));
      // Only a literal true counts as visible; a register in the background vouches for nobody.
      const vouches = visible === true && isCashier(account);
      return {
        data: {
          required,
          ready: !required || !!verified,
          enabled: true,
          ...(vouches && { cashier_proof: cashierProof(service, account, store) }),
          ...(verified && { verified_cashier_proof: verified }),
        },
      };
    })
    .get('/api/pos-peer-credential', c => {
      requireRight(c.var.account, 'pos', 'read');
      const store = requireStore(c.var.account, c.req.query('store_id'))!;
      const outlet_name = service.records.get<Store & Row>('stores', store)!.name;
      return {
        data: { store_id: store, outlet_tag: `outlet-${store}`, secret: outletSecret(service, store), outlet_name },
      };
    });
