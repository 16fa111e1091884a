/*
 * Brings the register's members onto the screen: a read, begun here or handed over, ends in one
 * data object that is kept and then painted as tiles with a search field and a panel for the
 * selected member. When the read fails, the register goes offline and its saved members take over.
 * Two pieces of module state link one paint to the next: the array that the search has prepared,
 * and the data with the view now standing. Painting that same data object again moves just the
 * selection, while a new object redraws the frame and carries over the typed search, the number of
 * tiles and the scroll position.
 */
import { draw, html, nodesOf, raw } from '../../../shared/page/html';
import type { Member } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { growingList } from '../../../shared/screen/growing-list';
import { rowSearch } from '../../../shared/screen/row-search';
import { soughtPhone } from '../../../shared/texts/phone-search';
import { $ } from '../../../shell/dom';
import { resource } from '../../../shell/request/request-cache';
import { page, state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';
import { goOffline } from '../../views/opening/opening';
import { paintInFrame } from '../../views/view-painting';
import { followMorePortraits, mountCashierMemberPortraits, stopCashierMemberPortraits } from './member-portrait';
import { keepCashierMembers, type MemberViewData } from './member-view-data';
import { cashierMembers, memberPanel, memberSearchText, memberTile, selectedMember } from './members-content';

/** What a tablet shows at once. */
const TILES = 24;

/** Draws the register's members; `prepared` is a read of them that has begun already. */
export async function renderCashierMembers(
  force: boolean,
  current: () => boolean,
  prepared: Promise<Member[]> | null,
): Promise<void> {
  const storeId = Number(state.storeId);
  const userId = Number(state.boot?.user.id);
  // Outlet and user are taken before the first wait and compared after it, so a reply that comes
  // late for one outlet isn't painted into another.
  const isWanted = () => current() && storeId === Number(state.storeId) && userId === Number(state.boot?.user.id);
  let members: Member[];
  try {
    members = await readMembers(force, isWanted, prepared);
  } catch (failure) {
    // Without this, a read that nobody waits for any more would still take the register offline.
    if (!isWanted()) return;
    await goOffline(failure);
    members = await savedMembers();
  }
  // Asked again here, since going offline and reading the saved members take time as well.
  if (!isWanted()) return;
  // Saved members change in place, and the search would go on with their old texts.
  const data = { storeId, userId, members: isSaved() ? [...members] : members };
  keepCashierMembers(data);
  const painted = page.posViewDataContext;
  // The register's painted data takes these members too, but just while it is still the current
  // data of the same outlet and user. It gets the array as it was read, while the view may hold a
  // copy of it.
  if (painted && painted.storeId === storeId && painted.userId === userId && painted.data === state.posData)
    Object.assign(painted.data, { members, membersComplete: true });
  paintCashierMembers(data);
}

async function readMembers(
  force: boolean,
  isWanted: () => boolean,
  prepared: Promise<Member[]> | null,
): Promise<Member[]> {
  // Saved members go before a prepared read, which is then left unused.
  if (isSaved()) return savedMembers();
  const read = () => resource('members', force);
  if (!prepared) return read();
  try {
    return await prepared;
  } catch (failure) {
    // A prepared read may have gone out under a session that has ended since. A 401 is therefore
    // answered with one read of our own if the members are still wanted; another failure goes up
    // to the caller, who turns to the saved members.
    const signedInAnew = (failure as { status?: number }).status === 401 && isWanted();
    if (signedInAnew) return read();
    throw failure;
  }
}

function isSaved(): boolean {
  return state.offlineMode.active || offline.localFirstEnabled();
}

async function savedMembers(): Promise<Member[]> {
  return (await offline.offlinePosData()).members ?? [];
}

/** Its texts are made once for each load, however often the view is opened. */
const search = rowSearch(memberSearchText);
/**
 * The array that the search was last begun with, compared by identity: an array that changes in
 * place counts as the same one.
 */
let searched: readonly Member[] | null = null;

/** What stands on the screen: choosing another member only changes the panel and two tiles. */
let shown: { data: MemberViewData; view: Element } | null = null;

/** Draws the members anew in their place. */
export function paintCashierMembers(data: MemberViewData): void {
  // It is the data object that counts, not its contents. Whoever wants a full redraw has to hand
  // over a new object, as each load does.
  if (shown?.data === data && shown.view.isConnected) {
    globalThis.NalvoHtmlKeyboard?.dismissForBack();
    showSelected(shown.view, selectedMember(data.members));
    return;
  }
  const picking = state.memberPickerReturn;
  // Field, scroll position and tile count have to be read before the frame is painted, because
  // painting puts new elements in their place.
  const typed = $<HTMLInputElement>('#cashier-member-search')?.value ?? '';
  const top = $('.member-tiles')?.scrollTop ?? 0;
  const drawn = $('.member-tiles')?.childElementCount ?? 0;
  stopCashierMemberPortraits();
  const title = tr(picking ? 'Choose member' : 'Members');
  const back = html`${raw(!!picking && html`<a class="button" href="#pos/${picking}">${tr('Back')}</a>`)}`;
  paintInFrame('members', cashierMembers(), title, back);
  const view = $('.members-view')!;
  // Noted once the view stands, so that the next call with this data can take the short way above.
  shown = { data, view };
  globalThis.NalvoPosOperations?.mount({ view: 'members', data: state.posData ?? null });
  const field = $<HTMLInputElement>('#cashier-member-search', view)!;
  field.value = typed;
  // At least as many tiles as before, or the old scroll position might lie beyond the end: with 72
  // drawn, 72 come back at once, with 10 it is 24.
  const tiles = showTiles(view, data.members, field, Math.max(TILES, drawn));
  mountCashierMemberPortraits(view);
  // Asking for it costs a layout.
  if (top) tiles.scrollTop = top;
}

function showTiles(view: Element, members: Member[], field: HTMLInputElement, first: number): HTMLElement {
  const tiles = $<HTMLElement>('.member-tiles', view)!;
  // The search must know this array before the first find, which the first drawing below makes.
  if (searched !== members) search.begin(members);
  searched = members;
  let found: readonly Member[] = [];
  // The drawing function reads `found` when it is called, so one growing list serves each new
  // search. The selection is looked up anew as well, since it may have changed by the time further
  // tiles are drawn.
  const grow = growingList(
    () => tiles,
    (from, to) => {
      const selected = selectedMember(members);
      const nodes = nodesOf(html`${raw(found.slice(from, to).map(member => memberTile(member, member === selected)))}`);
      followMorePortraits(nodes);
      return nodes;
    },
  );
  const show = (count: number) => {
    // The texts are searched in lower case, after the typed text has passed through the phone
    // search.
    found = search.find(soughtPhone(field.value).toLowerCase());
    grow(found.length, count);
    const nothing = members.length ? 'Nothing found' : 'No members yet';
    if (!found.length) draw(tiles, html`<p class="empty quiet">${tr(nothing)}</p>`);
    const selected = selectedMember(members);
    // A selected member whom the search leaves out stays selected, but the panel is drawn as if
    // there were none; it returns once the search finds the member again.
    showPanel(view, selected && found.includes(selected) ? selected : undefined);
  };
  field.addEventListener('input', () => {
    // Before the tiles change, this costs nothing.
    tiles.scrollTop = 0;
    show(TILES);
  });
  show(first);
  return tiles;
}

/** What can be done for a member, such as "Top up", never stands beside a search that found others. */
function showPanel(view: Element, member: Member | undefined): void {
  const panel = $<HTMLElement>('.member-panel', view)!;
  const id = String(member?.id ?? 'none');
  // The panel remembers whom it shows, so typing on while the same member is found neither redraws
  // it nor loses its scroll position. New details under the same id don't get into a panel that
  // stays.
  if (panel.dataset['member'] === id) return;
  panel.dataset['member'] = id;
  draw(panel, memberPanel(member));
  panel.scrollTop = 0;
}

function showSelected(view: Element, member: Member | undefined): void {
  showPanel(view, member);
  for (const tile of view.querySelectorAll<HTMLElement>('.member-tile')) {
    // The tile carries its id as text, hence the loose comparison. Without a selected member, this
    // pass takes the mark off the old tile.
    const isSelected = sameId(tile.dataset['posMember'], member?.id);
    tile.classList.toggle('active', isSelected);
    tile.setAttribute('aria-pressed', String(isSelected));
  }
}
