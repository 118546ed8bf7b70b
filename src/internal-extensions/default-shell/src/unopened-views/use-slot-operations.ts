/*
 * Gives a save screen its save, load and delete operations, with the questions, notices and error
 * handling around them. Saving and loading share one lock, so a second request is dropped, not
 * queued, while one runs. Questions have a lock of their own, and a refused or unanswered one ends
 * the operation quietly. Refs hold the locks because they change at once, while state waits for a
 * drawing.
 */
import { type EngineSDKContext, INTERNAL_SYSTEM_SLOT, type MessageInvocation, showToast } from '@qev-studio/sdk'
import { useEffect, useRef, useState } from 'react'
import { twoDigits } from './screen-chrome/two-digits'

/**
 * The caller supplies the wording, and askPlayer adds the mode and the callback.
 */
type Question = Omit<MessageInvocation, 'mode' | 'onResolve'>

const LOAD_QUESTION: Question = {
  copyKey: 'archive.load',
  title: '提示',
  message: '是否要读取当前存档？',
  description: '读档后，正在进行的进度可能会丢失。',
  confirmText: '是',
  cancelText: '否',
  tone: 'warning',
}

const deleteQuestion = (slot: string): Question => ({
  copyKey: 'archive.delete',
  copyValues: { slot },
  title: `删除存档 #${slot}`,
  message: '删除后无法恢复，是否继续？',
  confirmText: '删除',
  cancelText: '取消',
  tone: 'danger',
})

const FAILURE_NOTICES = { save: '保存失败', load: '读取失败', delete: '删除失败' }

function reportFailure(operation: keyof typeof FAILURE_NOTICES, error: unknown): void {
  console.error(`[save-screen] ${operation} failed`, error)
  showToast(FAILURE_NOTICES[operation], { type: 'error' })
}

/** The operations report their own failures and never reject. */
interface SlotOperations {
  /** A save or a load is running. */
  busy: boolean
  save(slot: number): Promise<void>
  load(slot: number): Promise<void>
  remove(slot: number): Promise<void>
}

export function useSlotOperations(
  { archive, system }: EngineSDKContext,
  { asksBeforeLoad }: { asksBeforeLoad: boolean },
): SlotOperations {
  const [busy, setBusy] = useState(false)
  // `busy` follows only with the next drawing, which a second click may come before.
  const isRunning = useRef(false)
  const isAsking = useRef(false)
  const isMounted = useRef(true)
  useEffect(() => {
    // Set again here because React's Strict Mode runs the cleanup and then the effect once more in
    // development, which would leave the ref false.
    isMounted.current = true
    return () => {
      isMounted.current = false
    }
  }, [])

  async function runAlone(operation: 'save' | 'load', run: () => Promise<void>): Promise<void> {
    if (isRunning.current) return
    isRunning.current = true
    setBusy(true)
    try {
      await run()
    } catch (error) {
      reportFailure(operation, error)
    }
    // Reached after a failure too, since the catch does not throw again, so the lock cannot stay
    // shut.
    isRunning.current = false
    setBusy(false)
  }

  /** Returns false when the screen has closed before the player answers. */
  async function askPlayer(question: Question): Promise<boolean> {
    // A second click while a question is open counts as a no, and opens no second dialog.
    if (isAsking.current) return false
    isAsking.current = true
    let answer: unknown
    const payload: MessageInvocation = {
      mode: 'confirm',
      ...question,
      onResolve(result) {
        answer = result
      },
    }
    try {
      await system.invoke(INTERNAL_SYSTEM_SLOT.Message, payload, { modal: true })
      // A dialog closed without an answer leaves `answer` undefined, which is also a no.
      return answer === true && isMounted.current
    } catch (error) {
      console.error('[save-screen] standard confirmation failed', error)
      return false
    } finally {
      isAsking.current = false
    }
  }

  return {
    busy,
    // The archive itself asks before it overwrites a save.
    save: (slot) =>
      runAlone('save', async () => {
        // False means that the player declined to overwrite, so there is neither a notice nor an
        // error.
        if (await archive.save(slot)) showToast(`已保存到 #${twoDigits(slot)}`, { type: 'success' })
      }),
    async load(slot) {
      // The question comes before the lock, so `busy` stays false until the player has agreed.
      if (asksBeforeLoad && !(await askPlayer(LOAD_QUESTION))) return
      await runAlone('load', () => archive.load(slot))
    },
    async remove(slot) {
      // Deleting does not use the lock or set `busy`; the archive runs changes in the order of
      // their calls.
      if (!(await askPlayer(deleteQuestion(twoDigits(slot))))) return
      try {
        await archive.delete(slot)
        showToast(`已删除 #${twoDigits(slot)}`)
      } catch (error) {
        reportFailure('delete', error)
      }
    },
  }
}
