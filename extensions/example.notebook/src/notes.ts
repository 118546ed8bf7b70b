import type { DatabaseDocument, EngineSDKContext } from '@qev-studio/sdk'

export type Note = DatabaseDocument<{ text: string }>

/** "notes" is the alias in extension.json. The project's meta.json binds it to one of its tables. */
export function notesOf(context: EngineSDKContext) {
  return context.database.collection<Note>('notes')
}
