import { readPage } from '@engine/components/paragraph/advance-page'
import { QEVParagraphSystem } from '@engine/components/paragraph/paragraph-system'
import { TextPacer } from '@engine/components/reading/text-pacer'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { ContentUIStatus } from '@engine/types/kinds'

/** Stands in for the view of paragraph pages: bare elements to type into, with auto and skip mode. Needs a document. */
export function attachBarePage(engine: QEVEngine) {
  const paragraphs = engine.getSubSystem(QEVEngineSubSystem.ParagraphSystem)
  if (!(paragraphs instanceof QEVParagraphSystem)) throw new Error('The paragraph system was replaced.')
  const { controller, store } = paragraphs
  const element = () => document.createElement('div')
  store.watch(
    (state) => state.allParagraphStrings,
    (texts) => {
      const rows = texts.map(() => ({ row: element(), text: element(), effects: null }))
      controller.notifyParagraphElementsCommitted(
        texts.length > 0 ? { backdrop: element(), content: element(), rows } : null,
      )
    },
  )
  const page = readPage(controller)
  const pacer = new TextPacer(page)
  engine.onDestroy(() => pacer.destroy())
  return {
    ...page,
    hasMoreParagraphs: () =>
      page.getStatus() !== ContentUIStatus.Destroyed &&
      store.state.currentDisplayingParagraphIndex < store.state.allParagraphStrings.length,
  }
}
