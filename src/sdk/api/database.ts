/** A row of a table: its fields and the `id` that names it. What you get is a copy; changing it changes nothing. */
export type DatabaseDocument<Fields extends object = Record<string, unknown>> = Fields & { id: string }

/** Tests of one field. All that are given must hold. Values are equal when their JSON texts are. */
export interface DatabaseFieldOperators {
  /** Whether the document has the field at all. */
  $exists?: boolean
  /** The field equals this value. */
  $eq?: unknown
  /** The field does not equal this value. */
  $ne?: unknown
  /** The field equals one of these values. */
  $in?: readonly unknown[]
  /** The field is a list that holds this value, or a text that contains this text. */
  $contains?: unknown
  /** The field is greater. Numbers are compared with numbers and texts with texts; any other pair fails. */
  $gt?: number | string
  /** The field is greater or equal. */
  $gte?: number | string
  /** The field is less. */
  $lt?: number | string
  /** The field is less or equal. */
  $lte?: number | string
}

type JsonLike = string | number | boolean | null | undefined | object

/** Selects documents, for example `{ kind: 'key', 'stats.level': { $gte: 3 } }`. The empty filter selects all. */
export interface DatabaseFilter {
  /** Every one of these filters must match. */
  $and?: readonly DatabaseFilter[]
  /** At least one of these filters must match. */
  $or?: readonly DatabaseFilter[]
  /** A field, or a dotted path into nested objects, with the value it must equal or the tests it must pass. */
  [path: string]: DatabaseFieldOperators | JsonLike
}

export interface DatabaseFindOptions {
  /** Field paths with 1 for ascending or -1 for descending. Later paths break ties. */
  sort?: Record<string, 1 | -1>
  /** How many documents to leave out at the start. */
  skip?: number
  /** How many documents to return at most. */
  limit?: number
}

/** Changes to one document, by field path, applied in the order below. The `id` cannot be changed. */
export interface DatabaseUpdate {
  /** Writes each value, creating the objects on its path. */
  $set?: Record<string, unknown>
  /** Removes these fields. */
  $unset?: readonly string[]
  /** Adds each number to its field; a missing field counts as 0. */
  $inc?: Record<string, number>
  /** Appends each value to its list; a missing field counts as an empty list. */
  $push?: Record<string, unknown>
  /** Removes from each list every element that equals the value. */
  $pull?: Record<string, unknown>
}

export interface DatabaseWriteResult {
  /** 1 when the filter selected a document. */
  matchedCount: 0 | 1
  /** 1 when that document was changed or deleted. */
  modifiedCount: 0 | 1
}

/**
 * One table of the project. The authored rows are never touched: changes lie over them and last as the table's
 * `runtimePolicy` says, which is this launch ("session"), each save ("archive") or across saves ("profile").
 *
 * Changes need `"access": "runtime-write"` in the manifest and a policy other than "readonly". Loading a save runs
 * parts of the story again. Their changes to "archive" and "profile" tables return the usual result but are not stored
 * a second time.
 */
export interface DatabaseCollection<Fields extends object = Record<string, unknown>> {
  /** Returns the document with this id, or null. */
  getById(id: string): Promise<DatabaseDocument<Fields> | null>
  /** Returns the documents that match. Unless sorted, the authored ones come first and the inserted ones after. */
  find(filter?: DatabaseFilter, options?: DatabaseFindOptions): Promise<DatabaseDocument<Fields>[]>
  /** Adds a document under a new id and returns it. Rejects when it does not fit the table's schema. */
  insertOne(document: Omit<Fields, 'id'>): Promise<DatabaseDocument<Fields>>
  /** Changes the first document that matches. Rejects, changing nothing, when the result does not fit the schema. */
  updateOne(filter: DatabaseFilter, update: DatabaseUpdate): Promise<DatabaseWriteResult>
  /** Deletes the first document that matches. */
  deleteOne(filter: DatabaseFilter): Promise<DatabaseWriteResult>
  /** Calls the listener after every change of the table, also by another extension or a load. Returns its remover. */
  watch(listener: () => void): () => void
}

/** The project's tables that this extension declares under `dataDependencies` in its manifest. */
export interface DatabaseAPI {
  /** Returns the table that the project bound to the alias. Throws when the alias is not declared or not bound. */
  collection<Fields extends object = Record<string, unknown>>(alias: string): DatabaseCollection<Fields>
}
