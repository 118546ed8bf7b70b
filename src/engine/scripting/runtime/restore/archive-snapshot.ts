/*
 * Checks a stored save and copies it, so that the restore can work on data of its own. The outer
 * fields are checked first, then the save is cloned, and last the clone's scripting record is run
 * through its normalizer.
 */
import { assertPersistableSaveValue } from '@engine/application/variable/persistable-value'
import { isRecord } from '@engine/base/records'
import type { ArchiveRecord } from '@engine/types/archive'
import { isCursorPosition } from './archived-cursor'
import { normalizeScriptingArchiveData } from './saved-execution'

const DECISION_RECORDS = {
  choiceDatas: isCursorPosition,
  ifStatmentDatas: (value: unknown) => typeof value === 'boolean',
  inputBoxDatas: (value: unknown) => typeof value === 'string',
}

const RECORD_FIELDS = [...Object.keys(DECISION_RECORDS), 'variableSystemDatas', 'internalSystemDatas']

/** A deep copy of a save, in its stored form. Whatever would fail the restore halfway fails here, before it begins. */
export function snapshotArchiveForRestore(stored: unknown): ArchiveRecord {
  assertRestorable(stored)
  const archive = structuredClone(stored)
  const savedScript = archive.internalSystemDatas?.scriptingSystem
  // Run only for the error it may throw. The result is dropped, so the copy keeps the form in
  // which it was stored.
  if (savedScript != null) normalizeScriptingArchiveData(savedScript)
  return archive
}

/** Old saves may lack any field but the cursor. */
function assertRestorable(stored: unknown): asserts stored is ArchiveRecord {
  if (!isRecord(stored)) throw new TypeError('Invalid archive data')
  if (!isCursorPosition(stored.cursorIndex)) throw new TypeError('Invalid archive cursorIndex')
  for (const field of RECORD_FIELDS) {
    // A missing or null field counts as empty.
    if (!isRecord(stored[field] ?? {})) throw new TypeError(`Invalid archive ${field}`)
  }
  for (const [field, isDecision] of Object.entries(DECISION_RECORDS)) {
    for (const [key, value] of Object.entries(stored[field] ?? {})) {
      // The key goes into the message: an answer of -1 for "door" is reported as choiceDatas.door.
      if (!isDecision(value)) throw new TypeError(`Invalid archive ${field}.${key}`)
    }
  }
  assertPersistableSaveValue(stored.variableSystemDatas ?? {}, 'Invalid archive variableSystemDatas')
}
