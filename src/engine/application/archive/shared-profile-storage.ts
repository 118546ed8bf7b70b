/*
 * Stores the shared profile as one datastore row under a fixed id, so a save replaces what was
 * there. Loading hands back a handle on the row as it was read, and its decoding and copying both
 * work from that row without another read.
 */
import type { SharedProfileRecord } from '@engine/types/archive'
import { type DataStoreSystemApi, SHARED_PROFILE_TABLE } from '@engine/types/datastore'
import { createCorruptBackupPath } from '../datastore/record-files'

const SHARED_PROFILE_ROW_ID = 0

/** Reading and decoding are apart: a failed read may work next time, while damaged content stays damaged. */
export interface StoredProfile {
  decode(): unknown
  copyAside(): Promise<unknown>
}

export interface SharedProfileStorage {
  load(): Promise<StoredProfile | undefined>
  save(record: SharedProfileRecord): Promise<void>
  delete(): Promise<void>
}

export class DBSharedProfileStorage implements SharedProfileStorage {
  constructor(private readonly datastore: DataStoreSystemApi) {}

  async load(): Promise<StoredProfile | undefined> {
    const row = await this.datastore.get(SHARED_PROFILE_TABLE, SHARED_PROFILE_ROW_ID)
    if (!row) return undefined
    return {
      decode: () => row,
      // The new id comes after the spread and so replaces the row's own. The copy becomes a second
      // row, and the unusable one stays until a save overwrites it.
      copyAside: () => this.datastore.put(SHARED_PROFILE_TABLE, { ...row, id: createCorruptBackupPath(`${row.id}`) }),
    }
  }

  save(record: SharedProfileRecord): Promise<void> {
    return this.datastore.put(SHARED_PROFILE_TABLE, { id: SHARED_PROFILE_ROW_ID, ...record })
  }

  delete(): Promise<void> {
    return this.datastore.delete(SHARED_PROFILE_TABLE, SHARED_PROFILE_ROW_ID)
  }
}
