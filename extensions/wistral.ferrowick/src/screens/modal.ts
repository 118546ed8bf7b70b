import type { EngineSDKContext, VisualUIHandle, VisualUIOpenOptions } from '@qev-studio/sdk'
import { createDeferred } from '../page/deferred'
import { onAbort } from '../page/signals'
import { 扩展界面名称 } from './documents'

interface ModalOptions extends Pick<VisualUIOpenOptions, 'closeOnContextMenu'> {
  /** The document is the project's own. */
  工程界面?: boolean
}

/**
 * Opens a modal document and resolves when it has closed. `configure` fills it before its first frame. A run that the
 * game abandons closes the document too, and is no error; a failure to open or to configure it rejects.
 */
export async function 等待可视化界面(
  context: EngineSDKContext,
  name: string,
  configure: (document: VisualUIHandle) => void,
  { 工程界面: isProjectDocument = false, ...openOptions }: ModalOptions = {},
): Promise<void> {
  const { signal } = context.flow
  if (signal.aborted) return
  const fullName = isProjectDocument ? name : 扩展界面名称(name)

  const closed = createDeferred()
  let failure: { error: unknown } | undefined

  const removers = [
    onAbort(signal, closed.resolve),
    context.visualUI.onOpen(fullName, (document) => {
      // From the first moment, because a document that has begun to close takes no listeners.
      removers.push(document.onClose(closed.resolve))
      try {
        if (!signal.aborted) configure(document)
      } catch (error) {
        // The host would log and swallow it.
        failure = { error }
      }
    }),
  ]
  let document: VisualUIHandle | undefined
  try {
    document = await context.visualUI.open(fullName, { ...openOptions, modal: true })
    if (failure) throw failure.error
    await closed.promise
  } catch (error) {
    if (!signal.aborted) throw error
  } finally {
    for (const remove of removers) remove()
    void document?.close()
  }
}
