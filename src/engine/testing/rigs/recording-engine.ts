/*
 * Builds a test engine in which calls to its systems end up in one list, in the order they were
 * made, so a test can compare what an operation told the engine. `recorder` is a proxy that makes
 * up a member for whatever name is asked for. That member notes its call unless the name looks
 * like a question, and returns the prepared answer if there is one.
 */
import { DEFAULT_CAMERA } from '@engine/content/stage/camera'
import { fake } from '../fakes/fake'
import { createTestEngine } from '../test-engine'

export type RecordedCall = [member: string, ...args: unknown[]]

/** What members such as "scene.changeScene" return: a value, or a function of their arguments. */
export type Answers = Record<string, unknown>

/**
 * The first words match as prefixes, but `destroy` and `dispose` only as whole names:
 * "destroyDialogue" is noted, "destroy" is not.
 */
const QUERY = /^(get|is|has|should|destroy$|dispose$)/

/** A test engine whose sub-systems, hosts and adapters only note what they are told. Questions are not noted. */
export function createRecordingEngine(answers: Answers = {}) {
  const calls: RecordedCall[] = []
  const run = new AbortController()
  const stop = new AbortController()
  // Aborting the run also ends it, but `stopRun` leaves the run signal untouched.
  run.signal.addEventListener('abort', () => stop.abort())
  const known: Answers = {
    'director.getArrivingCamera': DEFAULT_CAMERA,
    'script.getRunSignal': run.signal,
    'script.getRunOverSignal': stop.signal,
    ...answers,
  }

  function member(name: string, key: string) {
    return (...args: unknown[]) => {
      // Trailing undefined arguments are dropped, so `play('a', undefined)` is noted like
      // `play('a')`. One between other arguments stays.
      while (args.length > 0 && args.at(-1) === undefined) args.pop()
      if (!QUERY.test(key)) calls.push([`${name}.${key}`, ...args])
      const answer = known[`${name}.${key}`]
      return typeof answer === 'function' ? answer(...args) : answer
    }
  }

  function recorder<Api extends object>(name: string): Api {
    return new Proxy(fake<Api>(), {
      get(_, key) {
        // Without this, `then` would be a function, and awaiting a recorder would never finish.
        if (typeof key === 'symbol' || key === 'then') return undefined
        // These two are objects, not methods. Their calls are noted under the system's own name,
        // as in "dialogue.setSpeakerPortrait".
        return key === 'controller' || key === 'camera' ? recorder(name) : member(name, key)
      },
    })
  }

  const { engine } = createTestEngine({
    parts: {
      ScriptingSystem: () => recorder('script'),
      SceneSystem: () => recorder('scene'),
      StageDirector: () => recorder('director'),
      CharacterSystem: () => recorder('character'),
      AnimationSystem: () => recorder('animation'),
      DialogueSystem: () => recorder('dialogue'),
      ParagraphSystem: () => recorder('paragraph'),
      SoundSystem: () => recorder('sound'),
      EffectSystem: () => recorder('effect'),
      CurtainSystem: () => recorder('curtain'),
      StageMaskSystem: () => recorder('mask'),
      VariableSystem: () => recorder('variable'),
      HistorySystem: () => recorder('history'),
      DeviceInputSystem: () => recorder('input'),
      UISystem: () => recorder('ui'),
      systemSlotHost: () => recorder('slots'),
      floatingTexts: () => recorder('texts'),
      realCamera: () => recorder('realCamera'),
      stageBreath: () => recorder('breath'),
    },
  })
  engine.registerExtension('ui-extension-host', recorder('screens'))
  engine.registerExtension('extension-block-host', recorder('methods'))
  engine.setAdapter('Steam', recorder('steam'))
  engine.setAdapter('ExternalUrl', recorder('browser'))
  // Drops what was noted during set-up. The array is emptied in place because the members keep
  // pushing to it.
  calls.length = 0
  return { engine, calls, stopRun: () => stop.abort(), abortRun: () => run.abort() }
}
