// What a person would see and hear, gathered inside the page.
import type { QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { ContentUIStatus } from '@engine/types/kinds'

export interface Sight {
  /** The line in the box, also while it is being typed. */
  line: string
  state: 'no line' | 'typing' | 'whole' | 'hidden'
  /** Every line that has stood whole on the screen in this tab, reloads included. */
  transcript: string[]
  showsTitle: boolean
  options: string[]
  asksForText: boolean
  isSpeaking: boolean
  /** The boot screen's message. */
  failure: string | undefined
}

export interface Senses {
  look(): Sight
  /** The highest sample, 0 to 1, that has reached the speakers since the last call. */
  listen(): number
  audioStates(): AudioContextState[]
}

export interface EngineKeys {
  systems: typeof QEVEngineSubSystem
  statuses: typeof ContentUIStatus
}

/** Runs in the page before the player does, so it can use nothing from outside itself. */
export function installSenses({ systems, statuses }: EngineKeys): void {
  const TRANSCRIPT_KEY = 'test-transcript'
  const wholeLine = () => document.querySelector('.dialogue-text-content[data-typewriter-complete]')?.textContent
  const transcript = (): string[] => JSON.parse(sessionStorage.getItem(TRANSCRIPT_KEY) ?? '[]')

  let lastSeen: string | undefined
  new MutationObserver(() => {
    const line = wholeLine()
    if (line && line !== lastSeen) sessionStorage.setItem(TRANSCRIPT_KEY, JSON.stringify([...transcript(), line]))
    lastSeen = line
  }).observe(document, { subtree: true, childList: true, attributeFilter: ['data-typewriter-complete'] })

  function look(): Sight {
    const engine: QEVEngine | undefined = Reflect.get(globalThis, 'qev')
    const box = engine?.getSubSystem(systems.DialogueSystem)
    const line = box?.getCurrentLine()?.text ?? ''
    const isWhole = box?.getDialogueStatus() === statuses.WaitingForInput && wholeLine()
    const shown = isWhole ? 'whole' : 'typing'
    const asksForText = document.querySelector('[role="dialog"] input') !== null
    const options = document.querySelectorAll('[role="menuitem"]')
    return {
      line,
      state: line ? (box?.isDialogueHidden() ? 'hidden' : shown) : 'no line',
      transcript: transcript(),
      showsTitle: [...document.querySelectorAll('[role="button"], button')].some(
        (button) => button.textContent === '开始游戏' && !button.closest('[inert]'),
      ),
      options: [...options].map((option) => option.ariaLabel ?? ''),
      asksForText,
      isSpeaking: Boolean(box?.getPlayingVoiceId()),
      failure: document.querySelector('main [role="alert"]')?.textContent,
    }
  }

  const meters = new Map<BaseAudioContext, AnalyserNode>()
  AudioNode.prototype.connect = new Proxy(AudioNode.prototype.connect, {
    apply(connect, node: AudioNode, args) {
      if (args[0] instanceof AudioDestinationNode) {
        const meter = meters.get(node.context) ?? new AnalyserNode(node.context, { fftSize: 16_384 })
        meters.set(node.context, meter)
        Reflect.apply(connect, node, [meter])
      }
      return Reflect.apply(connect, node, args)
    },
  })

  let peak = 0
  function measure(): void {
    for (const [context, meter] of meters) {
      const samples = new Float32Array(meter.fftSize)
      if (context.state === 'running') meter.getFloatTimeDomainData(samples)
      peak = samples.reduce((highest, sample) => Math.max(highest, sample), peak)
    }
  }
  setInterval(measure, 100)

  function listen(): number {
    measure()
    const heard = peak
    peak = 0
    return heard
  }

  const senses: Senses = { look, listen, audioStates: () => [...meters.keys()].map(({ state }) => state) }
  Object.assign(globalThis, { senses })
}
