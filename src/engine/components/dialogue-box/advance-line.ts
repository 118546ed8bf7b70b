/*
 * Decides what a press does to the current dialogue line, and offers that line to input and
 * reading modes through a common interface. The object from readDialogue reads the controller at
 * each call, so it stays current, and its advance leads back to advanceDialogue.
 */
import { createLogger } from '@engine/base/log'
import { ContentUIStatus } from '@engine/types/kinds'
import type { TypewriterMode } from '@engine/types/text-reveal'
import type { ReadText } from '../reading/read-text'
import type { QEVDialogueBoxController } from './dialogue-box-controller'

const log = createLogger('[Dialogue]')

/** One press does one thing: the first of these that is still to do. Skip mode advances in "instant" mode. */
export function advanceDialogue(controller: QEVDialogueBoxController, mode: TypewriterMode = 'normal'): Promise<void> {
  // Because takeNextStep is async, even an error thrown directly by the controller ends up in this
  // log, and the returned promise still resolves.
  return takeNextStep(controller, mode).catch((error: unknown) => log.error('推进对话失败:', error))
}

async function takeNextStep(controller: QEVDialogueBoxController, mode: TypewriterMode): Promise<void> {
  const status = controller.getDialogueStatus()
  if (status === ContentUIStatus.Destroyed) {
    // Skipping does not sit through the box's exit.
    if (mode === 'instant') controller.finishDialogueMotion()
    return
  }
  if (controller.isDialogueHidden()) return controller.showDialogue(mode !== 'instant')
  // A truthy result uses up the press, so the order matters. For a box hidden while typing, one
  // press shows it, the next ends a motion still running, and another finishes the text.
  if (controller.finishDialogueMotion()) return
  if (status === ContentUIStatus.Typing) return controller.finishedDialogue(mode)
  if (status === ContentUIStatus.Wait) return controller.continueDialogue(mode)
  return controller.application.continue()
}

/** The line on show, for the input and the modes that move it on. */
export function readDialogue(controller: QEVDialogueBoxController): ReadText {
  const { store } = controller
  return {
    engine: controller.application,
    channel: 'dialogue',
    getStatus: () => controller.getDialogueStatus(),
    isHidden: () => controller.isDialogueHidden(),
    isAtRest: () =>
      store.state.playingVoiceId === '' &&
      (!controller.isCustomDialogueMotionEnabled() || controller.isDialogueMotionInteractive()),
    advance: (mode) => advanceDialogue(controller, mode),
    showAtOnce: () => void controller.showDialogue(false),
    watch(event, listener) {
      if (event === 'status') return store.watch((state) => state.status, listener)
      if (event === 'hidden') return store.watch((state) => state.hidden, listener)
      if (event === 'content') return controller.listen('line', listener)
      // Other events cover the voice that isAtRest reads and two controller signals. They share
      // one listener, so the remover has to detach all of them.
      const removers = [
        store.watch((state) => state.playingVoiceId, listener),
        controller.listen('inlineWait', listener),
        controller.listen('presentation', listener),
      ]
      return () => {
        for (const remove of removers) remove()
      }
    },
  }
}
