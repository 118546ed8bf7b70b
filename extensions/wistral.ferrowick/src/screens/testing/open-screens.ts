import { yieldToEventLoop } from '@engine/base/signals'
import { fake } from '@engine/testing/fakes/fake'
import { createScreenHost } from '@engine/testing/rigs/screen-host'
import { UI_EXTENSION_HOST_KEY } from '@engine/types/extension'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { visualUIContainerId } from '@engine/ui/visual-ui/document/names'
import { VisualUIView } from '@engine/ui/visual-ui/visual-ui-view'
import type { EngineSDKContext, FlowAPI } from '@qev-studio/sdk'
import { expect, vi } from 'vitest'
import { 扩展界面名称 } from '../documents'

const FOLDER = '../../../ui'
const documents = import.meta.glob<unknown>('../../../ui/*.json', { eager: true, import: 'default' })

export const readScreenDocument = (name: string) => documents[`${FOLDER}/${name}.json`]

const withInner = (element: VisualUIElement): VisualUIElement[] => [
  element,
  ...(element.children ?? []).flatMap(withInner),
]

/** The real screen host with the package's own documents. */
export async function openScreens({ isRestoring = false } = {}) {
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      disconnect() {}
    },
  )
  const visualUILoader = vi.fn(async (name: string) => readScreenDocument(name.replace(/^@.*\//, '')))
  const { host, engine, ui, context: engineContext } = await createScreenHost({ visualUILoader })
  engine.registerExtension(UI_EXTENSION_HOST_KEY, host)
  const run = new AbortController()
  const context: EngineSDKContext = {
    ...engineContext,
    flow: fake<FlowAPI>({ signal: run.signal, isRestoring }),
  }

  /** An open document of the package as the player finds it. */
  function screen(name: string) {
    const view = ui.getUIContainer(visualUIContainerId(扩展界面名称(name)))?.ui
    if (!(view instanceof VisualUIView) || !view.data.controller) throw new Error(`${name} is not open`)
    const { controller, document } = view.data
    const find = (id: string) => {
      const element = controller
        .apply(document)
        .elements.flatMap(withInner)
        .find(({ refId }) => refId === id)
      if (!element) throw new Error(`${name} has no ${id}`)
      return element
    }
    return {
      text: (id: string) => find(id).props?.text,
      image: (id: string) => find(id).props?.asset,
      style: (id: string) => find(id).style,
      isHidden: (id: string) => find(id).hidden === true,
      async click(id: string) {
        find(id)
        controller.emitClick(id)
        await yieldToEventLoop()
      },
    }
  }

  return {
    context,
    host,
    screen,
    abandonRun: () => run.abort(),
    isOpen: (name: string) => host.isVisualUIOpened(扩展界面名称(name)),
    /** Starts a screen, and returns once its document shows. */
    async show<Result>(start: (context: EngineSDKContext) => Promise<Result>) {
      const ended = start(context)
      const settled = vi.fn()
      void ended.then(settled, settled)
      await expect.poll(() => settled.mock.calls.length > 0 || ui.getTopModalUI() !== null).toBe(true)
      await yieldToEventLoop()
      return { ended, settled }
    },
  }
}
