import { unlessFailing } from '@engine/base/errors'
import { isRecord } from '@engine/base/records'
import type { DatabaseCollection, DatabaseDocument, DatabaseWriteResult } from '../../../sdk/api/database'
import { copyAsJson, createDatabaseDocumentId, equalAsJson } from './documents'
import { type DatabaseOverlayState, findMergedDocument, mergeDocuments, withDocument, withoutDocument } from './overlay'
import type { DatabaseOverlayStore } from './overlay-store'
import type { DatabaseRuntimePolicy } from './project-database'
import { applyFindOptions, matchesFilter } from './query'
import { applyUpdate } from './update'

type Documents = readonly DatabaseDocument[]

export interface DatabaseCollectionBinding {
  key: string
  access: 'read' | 'runtime-write'
  runtimePolicy: DatabaseRuntimePolicy
  /** The list is indexed once, so changed documents must come as a new list. */
  readSource(): Documents | Promise<Documents>
  /** Throws for a document that does not fit. */
  validateDocument?(document: DatabaseDocument): void
}

interface Change<Answer> {
  answer: Answer
  /** Absent when nothing changed. */
  overlay?: DatabaseOverlayState
}

/** A copy of what was asked for: the caller may change the same object before the request has its turn. */
function asRequested<Argument>(argument: Argument): Argument {
  // One that cannot be copied, such as a function, is refused later with a message that says so.
  return unlessFailing(() => structuredClone(argument)) ?? argument
}

export function createCollectionAPI(
  binding: DatabaseCollectionBinding,
  store: DatabaseOverlayStore,
  method?: string,
): DatabaseCollection {
  const { key, runtimePolicy } = binding

  /** `decide` is synchronous: a wait between reading the overlay and storing it would lose concurrent changes. */
  async function change<Answer>(
    decide: (source: Documents, overlay: DatabaseOverlayState, isReplay: boolean) => Change<Answer>,
  ): Promise<Answer> {
    if (binding.access !== 'runtime-write') throw new Error('[database] 当前扩展只声明了只读访问')
    if (runtimePolicy === 'readonly') throw new Error('[database] 当前 collection 的运行时策略是 readonly')
    // Asked before the wait, during which a load may end.
    const isReplay = store.isReplayingStoredChanges(runtimePolicy)
    const source = await binding.readSource()
    const { answer, overlay } = decide(source, store.get(key, runtimePolicy), isReplay)
    if (overlay && !isReplay) store.set(key, runtimePolicy, overlay)
    return answer
  }

  function write(overlay: DatabaseOverlayState, document: DatabaseDocument): DatabaseOverlayState {
    binding.validateDocument?.(document)
    return withDocument(overlay, document)
  }

  return {
    async getById(id) {
      const source = await binding.readSource()
      return structuredClone(findMergedDocument(source, store.get(key, runtimePolicy), id) ?? null)
    },

    async find(filter = {}, options = {}) {
      const [wanted, page] = asRequested([filter, options] as const)
      const source = await binding.readSource()
      const matching = mergeDocuments(source, store.get(key, runtimePolicy)).filter(matchesFilter(wanted))
      return structuredClone(applyFindOptions(matching, page))
    },

    async insertOne(input) {
      // A copy too, but as JSON, because that is how the document is stored.
      const fields = copyAsJson(input)
      let id = store.idOfInsert(runtimePolicy, method)
      return change((source, overlay, isReplay) => {
        if (!isRecord(fields)) throw new Error('[database] 文档校验失败：$ 文档必须是对象')
        const inserted = isReplay && findMergedDocument(source, overlay, id)
        if (inserted) return { answer: structuredClone(inserted) }
        while (findMergedDocument(source, overlay, id)) id = createDatabaseDocumentId()
        const document = { ...fields, id }
        return { answer: structuredClone(document), overlay: write(overlay, document) }
      })
    },

    updateOne(filter, update) {
      const [wanted, changes] = asRequested([filter, update] as const)
      return change<DatabaseWriteResult>((source, overlay) => {
        const match = mergeDocuments(source, overlay).find(matchesFilter(wanted))
        if (!match) return { answer: { matchedCount: 0, modifiedCount: 0 } }
        const updated = applyUpdate(match, changes)
        if (equalAsJson(updated, match)) return { answer: { matchedCount: 1, modifiedCount: 0 } }
        return { answer: { matchedCount: 1, modifiedCount: 1 }, overlay: write(overlay, updated) }
      })
    },

    deleteOne(filter) {
      const wanted = asRequested(filter)
      return change<DatabaseWriteResult>((source, overlay) => {
        const match = mergeDocuments(source, overlay).find(matchesFilter(wanted))
        if (!match) return { answer: { matchedCount: 0, modifiedCount: 0 } }
        return { answer: { matchedCount: 1, modifiedCount: 1 }, overlay: withoutDocument(overlay, match.id) }
      })
    },

    watch: (listener) => store.subscribe(key, listener),
  }
}
