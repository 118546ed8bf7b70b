/*
 * Replaces the engine's UI extension host with one that keeps opened documents in memory and plays
 * the part of the player. Opening a document runs the registered listeners, which fill in texts
 * and attach clicks, and then the topmost document with a known answer becomes an open question in
 * the scripted slots. Answering it clicks ids in that document or travels on the town map, and
 * closing a document removes it and asks again for what lies beneath. The map comes from the town
 * panel, which the real host still opens.
 */
import { getOrCreate } from '@engine/base/maps'
import { readRecord } from '@engine/content/read'
import { fake } from '@engine/testing/fakes/fake'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { UI_EXTENSION_HOST_KEY, type UIExtensionHostApi, type VisualUIHandle } from '@engine/types/extension'
import type { TownMap } from '../../../extensions/wistral.ferrowick/src/flow/map-round'
import { type Question, ScriptedSlots } from '../scripted-slots'

const PACKAGE = '@wistral.ferrowick/varnel-'
const DOCUMENT = 'ui:'
const PANEL = 'wistral.ferrowick/town-panel'
/** The job for the days when the money is gone. */
const PAID_JOB = 'job-3'

type Listener<Value = void> = (value: Value) => unknown

/** An open document that nobody draws. */
class ScriptedDocument implements VisualUIHandle {
  /**
   * The latest text by element id. The question joins them in the order in which the ids were
   * first set.
   */
  readonly texts: Record<string, string> = {}
  private readonly hidden = new Set<string>()
  private readonly clicks = new Map<string, Listener[]>()
  private readonly closeListeners = new Set<Listener>()

  constructor(
    readonly name: string,
    onClosed: () => void,
  ) {
    // Added first, so the document is off the list, and the next question asked, before other
    // close listeners run.
    this.closeListeners.add(onClosed)
  }

  get(id: string) {
    return {
      setProps: ({ text }: { text?: unknown }) => {
        // Props without a text leave the earlier one in place.
        if (text !== undefined) this.texts[id] = String(text)
      },
      setStyle() {},
      setHidden: (hidden: boolean) => void (hidden ? this.hidden.add(id) : this.hidden.delete(id)),
      on: (_event: string, listener: Listener) => {
        // The event's name is ignored: whatever is listened for on an id is run by a click.
        getOrCreate(this.clicks, id, () => []).push(listener)
        return () => {}
      },
    }
  }

  click(id: string): void {
    // A hidden element cannot be pressed, so an answer may try several ids in a row.
    if (this.hidden.has(id)) return
    for (const listener of this.clicks.get(id) ?? []) listener()
  }

  async close(): Promise<void> {
    const listeners = [...this.closeListeners]
    // Cleared before the listeners run, so closing again, even from within one of them, does
    // nothing more.
    this.closeListeners.clear()
    for (const listener of listeners) listener()
  }

  onClose(listener: Listener): () => void {
    this.closeListeners.add(listener)
    return () => void this.closeListeners.delete(listener)
  }
}

/** Stands where the town game's screens would be drawn, and asks the test what a player is asked there. */
export class ScriptedScreens {
  /** Documents that cannot be loaded, by the end of their name. */
  readonly missing = new Set<string>()
  /** In opening order. */
  private readonly documents = new Map<string, ScriptedDocument>()
  private readonly beforeOpen = new Map<string, Listener<object>[]>()
  private readonly opened = new Map<string, Listener<VisualUIHandle>[]>()
  private readonly slots
  private question?: Question
  private map?: TownMap

  constructor(private readonly engine: QEVEngine) {
    // The real host is fetched before its key is registered anew; afterwards it is reached only
    // through this constant, for references that are not documents.
    const real = engine.getExtension(UI_EXTENSION_HOST_KEY)
    const slots = engine.getInternalSystemSlotHost()
    if (!real || !(slots instanceof ScriptedSlots)) throw new Error('Wrong parts.')
    this.slots = slots
    engine.registerExtension(
      UI_EXTENSION_HOST_KEY,
      fake<UIExtensionHostApi>({
        // Opening a document this way lasts until it is closed, whereas openVisualUI returns once
        // it is open. The panel goes through the real host first, because showPanel reads the
        // container which that creates.
        open: async (reference, ...rest) => {
          if (!reference.startsWith(DOCUMENT)) await real.open(reference, ...rest)
          else await this.openModal(reference)
          if (reference === PANEL) this.showPanel()
        },
        openVisualUI: async (reference) => void (await this.openDocument(reference)),
        // Falls through to the real host only when no document of that name is open, since close()
        // on an open one returns a promise.
        close: async (reference, options) =>
          this.documents.get(reference.slice(DOCUMENT.length))?.close() ?? real.close(reference, options),
        runRestoreReplayLifecycle: (_isReplay, run) => run(),
        getVisualUIHandle: (name) => this.documents.get(name),
        onVisualUIBeforeOpen: (name, listener) => listen(this.beforeOpen, name, listener),
        onVisualUIOpen: (name, listener) => listen(this.opened, name, listener),
      }),
    )
  }

  /** As a chapter opens it, whose failure is logged. */
  private async openModal(reference: string): Promise<void> {
    // The error ends here, so the chapter goes on as if the screen had closed; tests count these
    // logged errors.
    try {
      const document = await this.openDocument(reference)
      await new Promise<void>((closed) => document.onClose(closed))
    } catch (error) {
      console.error(error)
    }
  }

  private async openDocument(reference: string): Promise<ScriptedDocument> {
    const name = reference.slice(DOCUMENT.length)
    if (this.missing.has(name.slice(PACKAGE.length))) throw new Error(`No document ${name}`)
    for (const listener of this.beforeOpen.get(name) ?? []) await listener({})
    const document = new ScriptedDocument(name, () => {
      this.documents.delete(name)
      this.ask()
    })
    // Listed before the open listeners run, so they can already get its handle by name. The
    // question waits until they are done, when the clicks are attached.
    this.documents.set(name, document)
    for (const listener of this.opened.get(name) ?? []) listener(document)
    this.ask()
    return document
  }

  /** Does what the panel's view does once it is drawn. */
  private showPanel(): void {
    // Keeps the map for travel, then reports it as ready if the map wants to know.
    const show = (map: TownMap) => {
      this.map = map
      map.地图就绪?.()
    }
    const panel = this.engine.getSubSystem(QEVEngineSubSystem.UISystem).getUIContainer(PANEL)
    const { view } = readRecord(panel?.ui.render().props)
    const { 地图, 启动 } = readRecord(readRecord(view).props)
    // The view either takes a callback through which the map arrives, or carries the map in its
    // props.
    if (typeof 启动 === 'function') 启动(show)
    else show(地图 as TownMap)
  }

  /** Only the topmost screen takes input. */
  private ask(): void {
    // Withdraws the earlier question first, so at most one from these screens is open.
    if (this.question) this.slots.open.delete(this.question)
    // A document without an answer is passed over, so one beneath it can still be asked.
    const document = [...this.documents.values()].findLast(({ name }) => this.answerTo(name))
    const answer = document && this.answerTo(document.name)
    if (!answer) return
    this.question = {
      // A getter, so texts that change while the question is open show up. The name is cut after
      // varnel-, which gives map-hud: or guide: at the front.
      get text() {
        return `${document.name.replace(/^.*varnel-/, '')}: ${Object.values(document.texts).join(' ')}`
      },
      answer: (option) => answer(document, option),
    }
    this.slots.open.add(this.question)
  }

  private answerTo(name: string): ((document: ScriptedDocument, option: number) => void) | undefined {
    const answers: Record<string, (document: ScriptedDocument, option: number) => void> = {
      [`${PACKAGE}map-hud`]: (hud, option) => this.travel(hud, option),
      [`${PACKAGE}workshop`](workshop, option) {
        // Each press has an effect only when those before it had none.
        for (const id of [`job-${option}`, PAID_JOB, 'end-day']) workshop.click(id)
      },
      [`${PACKAGE}work-result`]: (result) => result.click('continue'),
      [`${PACKAGE}playtest-report`]: (report) => report.click('report-close'),
      'varnel-guide': (guide) => guide.click('guide-close'),
    }
    return answers[name]
  }

  /** To an event while there is one, else to the studio. */
  private travel(hud: ScriptedDocument, option: number): void {
    const events = [...(this.map?.events?.values() ?? [])].filter(({ emptyVisit }) => !emptyVisit)
    // The option wraps round: with 7 events, option 9 picks index 2. With none left the remainder
    // is NaN, the lookup gives undefined, and the HUD's studio button is clicked.
    const event = events[option % events.length]
    if (event) this.map?.进入地点(event.location)
    else hud.click('go-studio')
  }
}

/**
 * Listeners are kept by document name and outlast the document, so one that is closed and opened
 * again meets them anew.
 */
function listen<Value>(listeners: Map<string, Listener<Value>[]>, name: string, listener: Listener<Value>) {
  const ofName = getOrCreate(listeners, name, () => [])
  ofName.push(listener)
  return () => void ofName.splice(ofName.indexOf(listener), 1)
}
