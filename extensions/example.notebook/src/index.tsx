// Every exported class that derives from Extension is a part of the extension.
import {
  defineSave,
  type EngineSDKContext,
  Extension,
  extension,
  INTERNAL_SYSTEM_SLOT,
  method,
  settings,
} from '@qev-studio/sdk'
import { NotebookPage } from './notebook-page'
import { notesOf } from './notes'

export { Label } from './label'

const SAVED = defineSave({
  // A "shared" field belongs to the player, not to one save: loading an older save does not lower it.
  everWritten: { type: 'number', persistence: 'shared', default: 0 },
})

@extension({ id: 'notebook', label: 'Notebook' })
export class Notebook extends Extension.withSave(SAVED)<{ noteId?: string }> {
  static override settings = settings((field) => ({
    title: field.string('Title').default('Notebook'),
    shortcut: field.shortcut('Opens the notebook').default('KeyN'),
    summary: field.string('A screen document whose text "notes" lists the notes').default('notebook-summary'),
  }))

  static override onRegister(context: EngineSDKContext) {
    const setting = (key: string) => String(context.settings.get(key))
    context.input.bindShortcut(setting('shortcut'), () =>
      context.ui.isVisible('notebook') ? context.ui.hide('notebook') : context.ui.show('notebook', {}, { modal: true }),
    )
    context.visualUI.onOpen(setting('summary'), (handle) => {
      notesOf(context)
        .find()
        .then((notes) => handle.get('notes')?.setProps({ text: notes.map(({ text }) => text).join('\n') }))
        .catch(console.error)
    })
  }

  // `Notebook.method` is `method` with a typed `this`.
  static write = Notebook.method({
    title: 'Write a note',
    schema: { text: { type: 'string', label: 'Text', default: '' } },
    async run(context, { text }) {
      // A load calls this again. The table does not store the note twice, but the count is ours to guard.
      if (!context.flow.isRestoring) this.save.set('everWritten', this.save.get('everWritten') + 1)
      await notesOf(context).insertOne({ text })
    },
  })

  static mentions = method({
    title: 'Whether a note mentions a word',
    schema: { word: { type: 'string', label: 'Word', default: '' } },
    returns: { type: 'boolean' },
    run: async (context, { word }) => (await notesOf(context).find({ text: { $contains: word } })).length > 0,
  })

  static review = method({
    title: 'Show each note in the screen of a system slot',
    schema: { slot: { type: 'string', label: 'Slot', default: 'notebook' } },
    async run(context, { slot }) {
      const notes = await notesOf(context).find()
      // Modal calls of one slot wait for each other, so the notes come one by one.
      await Promise.all(notes.map(({ id }) => context.system.invoke(slot, { noteId: id }, { modal: true })))
    },
    // Neither a load nor skip mode should wait for the player.
    runImmediately() {},
    skip() {},
  })

  static pick = method({
    title: 'Let the player pick a note',
    schema: {
      except: { type: 'string', label: 'Notes with this word cannot be picked', default: '' },
      variable: { type: 'string', label: 'The variable that takes the note', default: 'note' },
    },
    async run(context, { except, variable }) {
      const notes = await notesOf(context).find()
      const choices = notes.map(({ text }, originalIndex) => ({
        originalIndex,
        text,
        enabled: !except || !text.includes(except),
      }))
      if (!choices.some(({ enabled }) => enabled)) return
      const onSelect = (index: number) => context.variables.set(variable, notes[index]?.text)
      await context.system.invoke(
        INTERNAL_SYSTEM_SLOT.Choice,
        { branchId: 'notebook', choices, onSelect },
        { modal: true },
      )
    },
    // A load has restored the variable already.
    runImmediately() {},
  })

  static recite = method({
    title: 'Add lines to the history without showing them',
    schema: { lines: { type: 'string', label: 'Lines, one a row', default: '' } },
    run(context, { lines }) {
      context.history.appendBatch(lines.split('\n').map((text) => ({ text })))
    },
  })

  static clear = method({
    title: 'Tear out all notes',
    async run(context) {
      const table = notesOf(context)
      for (const { id } of await table.find()) await table.deleteOne({ id })
    },
  })

  override render() {
    const props = { noteId: this.data.noteId, everWritten: this.save.get('everWritten'), close: () => this.close() }
    return { component: NotebookPage, props }
  }
}
