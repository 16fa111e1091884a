/*
 * Lets the main register answer the letters of the lite ones. An endless loop fetches a letter,
 * runs the answer for its question and posts the result under the letter's id. Orders and changes
 * go into this register's own queue, while news and copies are read from its database. A thrown
 * error travels back as a fault.
 */
import type { Letter } from '../../../local-network';
import { ASKED_FOR } from '../../../network-state';
import { sendEvent } from '../../connected-pages';
import { localNetworkCut } from '../nearby-registers';
import { deviceId } from '../offline-mode';
import { readWork } from '../register-work';
import { savedWork } from '../saved-work';
import { ORDERS } from './database';
import type { Answer, News, Questions, WholeCopy } from './lan-letters';
import { localLanClaim } from './lan-role';
import { savedCopy } from './saved-copy';
import { serviceState } from './service-state';

const LOOK_AGAIN_MS = 1000;

type Answers = {
  [Question in keyof Questions]: (content: Questions[Question][0], letter: string) => Promise<Questions[Question][1]>;
};

/** What the outlet's main register does for the lite ones. */
const answers: Answers = {
  // Queued as if sold here; the page is told only once that has succeeded.
  order: queued => thenShow(savedWork.enqueueOfflineOrder(queued)),
  change: queued => thenShow(savedWork.enqueueOfflineMutation(queued)),
  news: ({ since }) =>
    readWork(async ({ state, orders, changes }): Promise<News> => {
      // The lower end is open: since 7 brings what was written from 8 on, and since -1 brings
      // number 0 as well.
      const written = IDBKeyRange.bound([state.generation, since], [state.generation, Infinity], true);
      return {
        revision: state.watermark,
        orders: (await orders.index('written').getAll(written)).map(({ order }) => order),
        changes: await changes.index('written').getAll(IDBKeyRange.lowerBound(since, true)),
        mappings: state.mappings,
      };
    }),
  copy: wholeCopy,
  async request({ method, path, body, headers }, letter) {
    // Spreading false adds nothing, so a GET goes out without a body, which fetch would refuse.
    const write = method !== 'GET' && { body: JSON.stringify(body) };
    const reply = await fetch(path, {
      method,
      headers: { ...headers, 'Content-Type': 'application/json', [ASKED_FOR]: letter },
      ...write,
    });
    // A 204 has no body to parse. Error statuses go back as replies, not as faults.
    return { httpStatus: reply.status, body: reply.status === 204 ? null : await reply.json() };
  },
};

/** The register's page learns of what came from elsewhere. */
async function thenShow<Reply>(work: Promise<Reply>): Promise<Reply> {
  const reply = await work;
  sendEvent('local-register-changed', {});
  return reply;
}

async function wholeCopy(): Promise<WholeCopy> {
  const { header, sections } = await savedCopy.manifest();
  if (!header || !sections) throw new Error('The main register has no copy of the outlet yet.');
  const parts: WholeCopy['parts'] = [];
  for (const [section, size] of Object.entries(sections)) {
    // Orders are left out of the parts, because takeCopy asks for the news from -1 on right after
    // its commit and gets them there.
    if (section === ORDERS) continue;
    for (let offset = 0; offset < size; ) {
      const { rows } = await savedCopy.page({ section, offset, limit: size });
      parts.push({ section, offset, rows });
      // Moves on by what came, not by what was asked: with 500 rows and pages of 200, the offsets
      // are 0, 200 and 400. An empty page ends the section instead of repeating forever.
      offset += rows.length || size;
    }
  }
  // With its news, a copy stands where this register does.
  const { revision } = await serviceState['remote-revision']({});
  return { header: { ...header, _server_revision: revision }, sections, parts };
}

/** Answers the lite registers, as long as this one is the main one. */
export async function serveLiteRegisters(): Promise<never> {
  for (;;) {
    // The role and the network are looked at before each letter, so a change of either counts from
    // the next round. A failed fetch is treated as no letter and keeps the loop alive.
    const letter = (await mayServe()) ? await nextLetter().catch(() => undefined) : undefined;
    // Not awaited, so a slow answer doesn't hold up the next letter.
    if (letter) void reply(letter);
    else await new Promise(done => setTimeout(done, LOOK_AGAIN_MS));
  }
}

async function mayServe(): Promise<boolean> {
  return (await localLanClaim()) !== undefined && !(await localNetworkCut.read());
}

async function nextLetter(): Promise<Letter | undefined> {
  const reply = await fetch(`/device/letters?device=${await deviceId()}`);
  return reply.status === 200 ? ((await reply.json()) as Letter) : undefined;
}

async function reply({ id, question, content }: Letter): Promise<void> {
  // The network may have been cut since the letter was fetched; then the question is not even
  // carried out.
  if (await localNetworkCut.read()) return;
  const answer = await (answers[question as keyof Answers] as (content: unknown, letter: string) => Promise<unknown>)(
    content,
    id,
  ).then(
    (given): Answer<unknown> => ({ reply: given }),
    ({ message }: Error): Answer<unknown> => ({ fault: message }),
  );
  await fetch('/device/answers', { method: 'POST', body: JSON.stringify({ id, answer }) });
}
