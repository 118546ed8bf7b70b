// Screen documents reach all of this by name: "db:example.almanac/entries" is the table, "ext:example.almanac.read" the
// list of read entries, and an item's click calls "example.almanac/note".
import { defineSave, Extension, extension } from '@qev-studio/sdk'

const NO_IDS: string[] = []

// The player's, whichever save is loaded.
const SAVED = defineSave({
  read: { type: 'list', persistence: 'shared', default: NO_IDS },
  theme: { type: 'string', persistence: 'shared', default: '' },
  noted: { type: 'string', persistence: 'slot', default: '' },
})

@extension({ id: 'almanac', label: 'Almanac' })
export class Almanac extends Extension.withSave(SAVED) {
  static unlock = Almanac.method({
    title: 'Unlock all entries of a category',
    schema: { category: { type: 'string', label: 'Category', default: '' } },
    async run(context, { category }) {
      const table = context.database.collection('entries')
      for (const { id } of await table.find({ category, unlocked: false })) {
        await table.updateOne({ id }, { $set: { unlocked: true } })
      }
    },
  })

  static markRead = Almanac.method({
    title: 'Remember that an entry was read',
    schema: { entryId: { type: 'string', label: 'Entry', default: '' } },
    run(_context, { entryId }) {
      const read = this.save.get('read')
      if (!read.includes(entryId)) this.save.set('read', [...read, entryId])
    },
  })

  static note = Almanac.method({
    title: 'Note an entry down',
    schema: {
      title: { type: 'string', label: 'Title', default: '' },
      remark: { type: 'string', label: 'Remark', default: '' },
    },
    run(_context, { title, remark }) {
      this.save.set('noted', [title, remark].filter(Boolean).join(' · '))
    },
  })
}
