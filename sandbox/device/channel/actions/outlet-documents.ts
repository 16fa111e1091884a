import { jsonInSteps, ReadyJson } from '../../../../src/shared/ready-json';
import type { OfflineSnapshot } from '../../../../src/shared/records';
import { deviceRecord, readEntry, writeEntry } from '../../device-record';

/** Whose document it is: known without reading all of it, as a large outlet's is many megabytes. */
export interface DocumentOwner {
  storeId: number;
  userId: number;
  savedAt: number;
}

type DocumentName = 'outlet-copy' | 'pos-session';

const owners = deviceRecord<Partial<Record<DocumentName, DocumentOwner>>>('document-owners', {});

/** The saved copy of the outlet, and the session that the app opens at its start. */
export async function writeDocument(name: DocumentName, document: OfflineSnapshot | null): Promise<void> {
  // In the form in which the page writes it.
  const text = document && (await jsonInSteps(document)).readyJson.join('');
  await writeEntry(`${name}.json`, text);
  await owners.edit(known => {
    if (document) known[name] = ownerOf(document);
    else delete known[name];
  });
}

/** It goes back to the page as the text that was kept. */
export async function documentText(name: DocumentName): Promise<ReadyJson> {
  return new ReadyJson([(await readEntry<string>(`${name}.json`)) ?? 'null']);
}

export async function readDocument(name: DocumentName): Promise<OfflineSnapshot | null> {
  return (await documentText(name)).toJSON() as OfflineSnapshot | null;
}

export async function documentOwner(name: DocumentName): Promise<DocumentOwner | undefined> {
  return (await owners.read())[name];
}

export function ownerOf({
  storeId,
  savedAt,
  boot,
}: Pick<OfflineSnapshot, 'storeId' | 'savedAt' | 'boot'>): DocumentOwner {
  return { storeId: Number(storeId), userId: boot.user.id, savedAt };
}
