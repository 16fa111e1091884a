/*
 * Carries questions from a lite register to its main register through the /device/letters
 * endpoint, and types what goes out and comes back. Finding no main register is kept apart from a
 * main register that fails or refuses: askMain answers undefined for the first and throws for the
 * others. requireMain throws in all these cases.
 */
import type {
  EnqueuedMutation,
  EnqueuedOrder,
  LocalCopyHeader,
  LocalPosActions,
  SectionSizes,
} from '../../../../../src/bridge/bridge-records';
import type {
  LocalChange,
  LocalIdMappings,
  Order,
  QueuedMutation,
  QueuedOrder,
  StoredMutation,
} from '../../../../../src/shared/records';
import { DeviceFault } from '../../device-fault';
import { mainRegister } from '../nearby-registers';

/** The outlet as the main register has it. */
export interface WholeCopy {
  header: LocalCopyHeader;
  sections: SectionSizes;
  parts: { section: string; offset: number; rows: unknown[] }[];
}

export interface News {
  /**
   * The asker sends this number back as its next since.
   */
  revision: number;
  orders: Order[];
  changes: LocalChange[];
  mappings: LocalIdMappings;
}

/** What a lite register asks its main register, and what comes back. */
export interface Questions {
  order: [QueuedOrder, EnqueuedOrder];
  change: [QueuedMutation & Pick<StoredMutation, 'lan'>, EnqueuedMutation];
  news: [{ since: number }, News];
  copy: [object, WholeCopy];
  request: [LocalPosActions['lan-proxy'][0]['request'], { httpStatus: number; body: unknown }];
}

/**
 * Exactly one of the two members is there, and askMain tells them apart by whether fault is
 * present.
 */
export type Answer<Reply> = { reply: Reply } | { fault: string };

const UNREACHABLE = 'No main register answers on this network.';

/** Nothing when no main register got to know of it. */
export async function askMain<Question extends keyof Questions>(
  question: Question,
  content: Questions[Question][0],
): Promise<Questions[Question][1] | undefined> {
  const to = mainRegister()?.deviceId;
  if (!to) return undefined;
  const reply = await fetch('/device/letters', { method: 'POST', body: JSON.stringify({ to, question, content }) });
  // Counts as no main register, so handOverOrder and handOverChange leave the work to this device.
  // Any other failure throws, and so isn't mistaken for leave to keep it here.
  if (reply.status === 503) return undefined;
  if (!reply.ok) throw new DeviceFault('LOCAL_LAN_NO_ANSWER', 'The main register did not answer. Try again.');
  const answer = (await reply.json()) as Answer<Questions[Question][1]>;
  if ('fault' in answer) throw new DeviceFault('LOCAL_LAN_REFUSED', answer.fault);
  return answer.reply;
}

export async function requireMain<Question extends keyof Questions>(
  question: Question,
  content: Questions[Question][0],
): Promise<Questions[Question][1]> {
  const reply = await askMain(question, content);
  if (!reply) throw new DeviceFault('LOCAL_LAN_NO_MAIN', UNREACHABLE);
  return reply;
}
