import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { NanoEvent } from '@engine/base/nano-event'
import type { ScriptingSystemApi } from '@engine/types/scripting'
import type { VariableSystemApi } from '@engine/types/variables'
import { createDatabaseDocumentId } from './documents'
import { type DatabaseOverlayState, EMPTY_OVERLAY, isOverlayState } from './overlay'
import type { DatabaseRuntimePolicy } from './project-database'

const log = createLogger('[database]')

/** With a collection's key, the name of its variable in saves and in the shared profile. */
const VARIABLE_PREFIX = '__qev_database__.'

export interface DatabaseOverlayStore {
  get(key: string, policy: DatabaseRuntimePolicy): DatabaseOverlayState
  set(key: string, policy: DatabaseRuntimePolicy, overlay: DatabaseOverlayState): void
  /** Whether a change asked for now only repeats one that the overlay already holds. */
  isReplayingStoredChanges(policy: DatabaseRuntimePolicy): boolean
  /** The id for a row that the method inserts, or that it has inserted when a load runs it again. */
  idOfInsert(policy: DatabaseRuntimePolicy, method: string | undefined): string
  subscribe(key: string, listener: () => void): () => void
}

class MemoryOverlayStore implements DatabaseOverlayStore {
  private readonly overlays = new Map<string, DatabaseOverlayState>()
  private readonly changes = new NanoEvent<Record<string, []>>()

  get(key: string): DatabaseOverlayState {
    return this.overlays.get(key) ?? EMPTY_OVERLAY
  }

  set(key: string, _policy: DatabaseRuntimePolicy, overlay: DatabaseOverlayState): void {
    this.overlays.set(key, overlay)
    this.notify(key)
  }

  isReplayingStoredChanges(): boolean {
    return false
  }

  idOfInsert(): string {
    return createDatabaseDocumentId()
  }

  /** A listener's failure is logged: the change is stored by then, and must not look as if it had failed. */
  subscribe(key: string, listener: () => void): () => void {
    return this.changes.on(key, () => attempt(listener, (error) => log.error(`"${key}" 的 watch 回调抛错:`, error)))
  }

  notify(key: string): void {
    this.changes.emit(key)
  }
}

export function createMemoryDatabaseOverlayStore(): DatabaseOverlayStore {
  return new MemoryOverlayStore()
}

/** Keeps "archive" and "profile" overlays in engine variables, which carries them into saves and the profile. */
export function createVariableDatabaseOverlayStore(
  variables: VariableSystemApi,
  scripting: Pick<
    ScriptingSystemApi,
    'isRestoringSavedExecution' | 'getActiveSeekPurpose' | 'getCurrentRunningNode' | 'recallDecision' | 'recordDecision'
  >,
): DatabaseOverlayStore {
  const memory = new MemoryOverlayStore()
  variables.onChange(({ key }) => {
    if (key.startsWith(VARIABLE_PREFIX)) memory.notify(key.slice(VARIABLE_PREFIX.length))
  })

  /** The declaration is also what brings a waiting value in from the shared profile. */
  function declareVariable(key: string, policy: DatabaseRuntimePolicy): string {
    const name = VARIABLE_PREFIX + key
    variables.setPersistence(name, policy === 'profile' ? 'shared' : 'slot')
    return name
  }

  return {
    get(key, policy) {
      if (!livesInVariable(policy)) return memory.get(key)
      const stored = variables.getValue(declareVariable(key, policy))
      return isOverlayState(stored) ? stored : EMPTY_OVERLAY
    },
    set(key, policy, overlay) {
      if (livesInVariable(policy)) variables.setValue(declareVariable(key, policy), overlay)
      else memory.set(key, policy, overlay)
    },
    // A save brings its variables with it, whereas a snapshot is replayed in order to get them.
    isReplayingStoredChanges: (policy) =>
      livesInVariable(policy) &&
      scripting.isRestoringSavedExecution() &&
      scripting.getActiveSeekPurpose() !== 'snapshot-restore',
    idOfInsert(policy, method) {
      // Screens and registration hooks do not run again.
      if (!method || !livesInVariable(policy)) return memory.idOfInsert()
      // The block keeps two calls apart when an update of the game has moved one to the other's place.
      const question = `insertOne ${method} ${scripting.getCurrentRunningNode()?.blockSource?.blockId}`
      const inserted = scripting.recallDecision(question)
      if (typeof inserted === 'string') return inserted
      const id = memory.idOfInsert()
      scripting.recordDecision(question, id)
      return id
    },
    subscribe: (key, listener) => memory.subscribe(key, listener),
  }
}

function livesInVariable(policy: DatabaseRuntimePolicy): boolean {
  return policy !== 'session' && policy !== 'readonly'
}
