/*
 * Keeps the shared profile in one encrypted file, queueing writes through `lastWrite` so that they
 * land in call order.
 */
import type { SharedProfileRecord } from '@engine/types/archive'
import type { FileSystemAdapter } from '@engine/types/host'
import { pathJoin } from '../datastore/game-data-location'
import { qevDecrypt, qevEncrypt } from '../datastore/record-encryption'
import { copyCorruptFileAside, writeRecordFile } from '../datastore/record-files'
import type { SharedProfileStorage, StoredProfile } from './shared-profile-storage'

const SHARED_PROFILE_FILE = 'shared.save'

/** The profile as an encrypted file, for the desktop shell. */
export class FileSharedProfileStorage implements SharedProfileStorage {
  private readonly path: string
  private lastWrite: Promise<unknown> = Promise.resolve()

  constructor(
    private readonly fileSystem: FileSystemAdapter,
    private readonly folder: string,
  ) {
    this.path = pathJoin(folder, SHARED_PROFILE_FILE)
  }

  async load(): Promise<StoredProfile | undefined> {
    const text = await this.fileSystem.readFile(this.path)
    if (!text) return undefined
    // Decoding is left to the caller, so unreadable text does not fail the load and can still be
    // copied aside as it was read.
    return {
      decode: () => qevDecrypt(text),
      copyAside: () => copyCorruptFileAside(this.fileSystem, this.path, text),
    }
  }

  /** Of two writes at once, the older one could end last. */
  save(record: SharedProfileRecord): Promise<void> {
    // The record is encrypted only when its write begins, so it must stay unchanged until then.
    const write = this.lastWrite.then(async () => {
      await this.fileSystem.mkdir(this.folder, { recursive: true })
      await writeRecordFile(this.fileSystem, this.path, qevEncrypt(record))
    })
    // Settles even after a failed write, so the next one still runs, while the caller sees the
    // failure through `write`.
    this.lastWrite = Promise.allSettled([write])
    return write
  }

  delete(): Promise<void> {
    return this.fileSystem.deleteFile(this.path)
  }
}
