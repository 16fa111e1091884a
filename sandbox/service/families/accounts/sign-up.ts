/*
 * Opens a company together with its first user, who still has to confirm the email address. All
 * checks and the slow hashing come first, then both records are written as one step, and only then
 * do the mails go out. The reply names the address that the code went to; no session begins here.
 */
import { randomUUID } from 'node:crypto';
import type { UserRow } from '../../accounts';
import { newCompany } from '../../new-outlet';
import { bodyFields } from '../../request-body';
import { hashSecret } from '../../secrets';
import { type Family, newRoutes } from '../../service';
import { ServiceError } from '../../service-error';
import { tellOfNewCompany } from '../consoles/site-setup';
import { checkedPassword } from './passwords';
import { sendSignInCode } from './sign-in';

/** A new company, whose first account manages all of it. */
export const signUp: Family = service =>
  newRoutes().post('/auth/signup', async c => {
    const { records, accounts } = service;
    const fields = await bodyFields(c);
    // Trimmed before the test, so a field of spaces counts as missing.
    const [name, company_name, email, phone] = (['name', 'company_name', 'email', 'phone'] as const).map(field => {
      const value = String(fields[field] ?? '').trim();
      if (!value)
        throw new ServiceError(400, 'MISSING_FIELD', 'Fill in your name, your company, an email and a phone.');
      return value;
    }) as [string, string, string, string];
    // Who mistyped their address never gets its code, and begins anew with the right one.
    const holder = accounts.find(phone);
    // An email blocks whether it is confirmed or not, a telephone number only when its holder has
    // confirmed.
    if (accounts.find(email) || (holder && !holder.email_unverified))
      throw new ServiceError(409, 'ACCOUNT_EXISTS', 'There is already an account with this email or phone number.');
    // Hashed beforehand, because the callback below is synchronous and cannot wait for it.
    const password_hash = await hashSecret(checkedPassword(fields.password));

    // The user needs the id of the company, so the company is created first.
    const user = records.together(() => {
      const company = records.create('companies', newCompany(company_name, fields.brand_name, fields.business_type));
      return records.create('users', {
        company_id: company.id,
        public_id: randomUUID(),
        name,
        email: email.toLowerCase(),
        phone,
        role: 'admin_store',
        active: true,
        password_hash,
        pos_pin_hash: null,
        email_unverified: true,
      }) as UserRow;
    });
    sendSignInCode(service, c, user);
    tellOfNewCompany(service, { company: company_name, name, email, phone });
    c.status(201);
    return { email: user.email };
  });
