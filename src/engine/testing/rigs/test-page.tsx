import type { UnknownRecord } from '@engine/base/records'
import { parseVisualUIDocument } from '@engine/ui/visual-ui/document/parse-document'
import { VISUAL_UI_TYPE_LABELS } from '@engine/ui/visual-ui/elements/catalogue'
import { VisualUIRuntimeController } from '@engine/ui/visual-ui/renderer/controller'
import { EditorPage } from '@engine/ui/visual-ui/renderer/editor/editor-page'
import { VisualUIRenderer } from '@engine/ui/visual-ui/renderer/renderer'
import { fetchWidgets } from '@engine/ui/visual-ui/widgets/table'
import { flushSync } from 'react-dom'
import type { VisualUIRendererProps } from '../../ui/visual-ui/renderer/renderer-props'
import { createFakeVisualUIServices, type FakeServicesOptions } from '../fakes/fake-visual-ui-services'
import { mount } from './mount'

// A game fetches the widgets of a page before it shows it. Tests mount pages at once.
await fetchWidgets(
  Object.keys(VISUAL_UI_TYPE_LABELS).map((type) => ({ id: type, type, rect: { x: 0, y: 0, w: 0, h: 0 } })),
)

/** Small, because the browser tests draw in software. */
const CANVAS = { width: 400, height: 200 }

interface TestPageOptions extends FakeServicesOptions {
  /** More fields of the document, as authored: `canvas`, `state`, `transition`, `stylePreset`… */
  document?: UnknownRecord
  renderer?: Partial<VisualUIRendererProps>
  /** The box that the page measures and fills. Only in the browser; without it the scale is 1. */
  size?: { width: number; height: number }
}

/** An element as an author writes it. Its id is its reference id too. */
export function element(id: string, type: string, fields: UnknownRecord = {}): UnknownRecord {
  return { id, refId: id, type, rect: { x: 0, y: 0, w: 200, h: 40 }, ...fields }
}

/** Parses a document of these elements and draws it with the real renderer, over fake services. */
export function mountTestPage(elements: readonly UnknownRecord[], options: TestPageOptions = {}) {
  const { host, services } = createFakeVisualUIServices(options)
  const { document } = parseVisualUIDocument({ version: 2, canvas: CANVAS, elements, ...options.document })
  const controller = new VisualUIRuntimeController(document.state)
  let exitHandler: (() => Promise<void>) | undefined
  const bindExitHandler = (handler: () => Promise<void>) => {
    exitHandler = handler
    return () => (exitHandler = undefined)
  }

  // The renderer fetches the editor's page on first use, and a test should not have to wait for that.
  const Renderer = services.mode === 'editor' ? EditorPage : VisualUIRenderer
  const view = (changed?: Partial<VisualUIRendererProps>) => (
    <div style={options.size ?? document.canvas}>
      <Renderer
        {...{ document, services, controller, bindExitHandler }}
        fixedScale={options.size ? undefined : 1}
        {...options.renderer}
        {...changed}
      />
    </div>
  )
  const { host: container, draw, find } = mount(view())
  const frameSelector = (id: string) => `[data-visual-ui-id="${id}"]`

  return {
    host,
    services,
    controller,
    document,
    container,
    root: find('[data-visual-ui-root]'),
    find,
    /** The frame of a top-level element, or the first match of `inner` in it. */
    frame: (id: string, inner = '') => find(`${frameSelector(id)} ${inner}`),
    mountedIds: () =>
      [...container.querySelectorAll<HTMLElement>('[data-visual-ui-id]')].map((frame) => frame.dataset.visualUiId),
    /** Runs something that changes the page, and returns when the page has been drawn again. */
    act: flushSync,
    click: (target: HTMLElement) => flushSync(() => target.click()),
    setVariable: (name: string, value: unknown) => flushSync(() => host.setVariable(name, value)),
    redraw: (changed: Partial<VisualUIRendererProps>) => draw(view(changed)),
    unmount: () => draw(null),
    playExit: () => flushSync(() => exitHandler?.()),
  }
}
