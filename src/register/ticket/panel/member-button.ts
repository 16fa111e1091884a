/*
 * Builds the ticket's member button from the member passed in, or an invitation to choose when
 * there is none. Where the members view isn't allowed, the button is disabled but still shows the
 * member's name. That name is marked to be left untranslated.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { Member } from '../../../shared/records';
import { tr } from '../../../shell/texts/language';
import { controlIcon } from '../../frame/control-icons';
import { cashierViewAllowed } from '../../frame/register-views';

/** Shows whose ticket it is, and leads to the members to choose another. */
export function cashierMemberButton(member?: Pick<Member, 'name'> | null): Markup {
  const choose = tr('Choose member');
  const label = member ? `${tr('Member')}: ${member.name}` : choose;
  const caption = member ? html`<span data-no-translate>${member.name}</span>` : html`<span>${choose}</span>`;
  const closed = !cashierViewAllowed('members') && html` disabled`;
  return html`<button type="button" class="button cashier-member-button" data-pos-member-picker aria-label="${label}" title="${label}"${raw(closed)}>${raw(controlIcon(member ? 'person' : 'member'))}${raw(caption)}</button>`;
}
