/*
 * Lists the notes of the table, or one note when an id is given, with the count and a close button
 * below. An effect reads the table at once and again whenever the table's watch calls back, so the
 * list follows changes while the page is open.
 */
import { useExtensionContext } from '@qev-studio/sdk'
import { useEffect, useState } from 'react'
import sheet from './notebook-page.css?inline'
import { type Note, notesOf } from './notes'

interface Props {
  /** Shows this note alone. */
  noteId?: string
  everWritten: number
  close(): void
}

/** The player translates common Chinese labels, such as that of the button below. The game's own words stay. */
const GAME_WORDS = { 'data-studio-user-content': '' }

export function NotebookPage({ noteId, everWritten, close }: Props) {
  const context = useExtensionContext()
  const [notes, setNotes] = useState<Note[]>([])
  useEffect(() => {
    const table = notesOf(context)
    // A failed read is logged, and the list stays as it was.
    const read = () => void table.find(noteId ? { id: noteId } : {}).then(setNotes, console.error)
    read()
    // React calls what `watch` returns before the effect runs again and on unmount.
    return table.watch(read)
  }, [context, noteId])

  const title = String(context.settings.get('title'))
  return (
    <section className="example-notebook" aria-label={title} data-studio-user-content-aria-label="">
      <style>{sheet}</style>
      <h1 {...GAME_WORDS}>{title}</h1>
      <ul>
        {notes.map(({ id, text }) => (
          <li key={id}>
            <span {...GAME_WORDS}>{text}</span>
          </li>
        ))}
      </ul>
      <footer>
        <output title="Notes ever written">✎ {everWritten}</output>
        <button type="button" onClick={close}>
          关闭
        </button>
      </footer>
    </section>
  )
}
