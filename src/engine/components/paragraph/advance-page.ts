/*
 * Turns a paragraph controller into a page that input can read and move on. `advance` picks one
 * action from the controller's status and hidden flag, while `watch` reports changes of the store
 * those values come from. Nothing is cached here, so each call sees the state of that moment.
 */
import { createLogger } from '@engine/base/log'
import { ContentUIStatus } from '@engine/types/kinds'
import type { TypewriterMode } from '@engine/types/text-reveal'
import type { ReadText } from '../reading/read-text'
import type { QEVParagraphController } from './paragraph-controller'

const log = createLogger('[UIParagraph]')

/** One press does one thing: the first of these that is still to do. Skip mode advances in "instant" mode. */
async function takeNextStep(controller: QEVParagraphController, mode: TypewriterMode): Promise<void> {
  const { allParagraphStrings, currentDisplayingParagraphIndex } = controller.store.state
  const status = controller.getParagraphStatus()
  if (status === ContentUIStatus.Destroyed) return
  // A press on a hidden page is used up by showing it again, so no text moves on unseen.
  if (controller.isParagraphHidden()) return controller.showBackdrop(mode !== 'instant')
  if (status === ContentUIStatus.Typing) return controller.finishedParagraph(mode)
  if (status === ContentUIStatus.Wait) return controller.continueParagraph(mode)
  // The index moves on as a paragraph finishes. After the last of three it is 3, so 3 < 3 fails
  // and the story continues.
  if (currentDisplayingParagraphIndex < allParagraphStrings.length) return controller.triggerTyping(mode)
  return controller.application.continue()
}

/** The page on show, for the input and the modes that move it on. */
export function readPage(controller: QEVParagraphController): ReadText {
  const { store } = controller
  return {
    engine: controller.application,
    channel: 'paragraph',
    getStatus: () => controller.getParagraphStatus(),
    isHidden: () => controller.isParagraphHidden(),
    isAtRest: () => true,
    advance: (mode = 'normal') =>
      takeNextStep(controller, mode).catch((error: unknown) => log.error('推进段落失败:', error)),
    showAtOnce: () => controller.showBackdrop(false),
    watch(event, listener) {
      switch (event) {
        case 'status':
          return store.watch((state) => state.status, listener)
        case 'hidden':
          return store.watch((state) => state.isBackdropHidden, listener)
        case 'content':
          return store.watch((state) => state.allParagraphStrings, listener)
        case 'rest':
          // `isAtRest` is constant, so there is no change to report, but the caller still gets a
          // function to unsubscribe with.
          return () => {}
      }
    },
  }
}
