/*
 * Starts the complete engine in a div of its own and runs dialogue nodes in it. The nodes are
 * started without waiting for their end, so the test goes on while the lines are shown. It presses
 * or calls into the engine and then awaits `reaches`, which polls the short text made by `state`
 * until it matches. The engine and its div go away when the test finishes.
 */
import { createGameDataNamespace } from '@engine/application/datastore/game-data-location'
import { uuid } from '@engine/base/uuid'
import { setActiveDialogueBoxVisualUIStyle } from '@engine/components/dialogue-box/style/binding'
import { injectDialogueBoxToEngine } from '@engine/components/dialogue-box/style/injection'
import { createEngine } from '@engine/create-engine'
import { OPDialogue } from '@engine/scripting/operations/dialogue/dialogue'
import type { OPDialogue_NodeData } from '@engine/types/dialogue'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { ContentUIStatus } from '@engine/types/kinds'
import type { OPNode } from '@engine/types/operation'
import { expect, onTestFinished } from 'vitest'

/**
 * The words that `state` uses for each dialogue status.
 */
const STATUS_NAMES = {
  [ContentUIStatus.Destroyed]: 'closed',
  [ContentUIStatus.Typing]: 'typing',
  [ContentUIStatus.Wait]: 'paused',
  [ContentUIStatus.WaitingForInput]: 'complete',
}

/** A line that types so slowly that only a press gets it anywhere. */
export function slowLine(text: string, more?: Partial<OPDialogue_NodeData>): OPNode {
  // `more` is spread last, so it can replace the speed as well as add fields.
  return new OPDialogue({ text, speed: 600_000, ...more })
}

export function quickLine(text: string, more?: Partial<OPDialogue_NodeData>): OPNode {
  return new OPDialogue({ text, speed: 0, ...more })
}

/** The whole real engine in the page, playing these nodes. For browser tests. */
export async function playDialogue(nodes: OPNode[], styleDocument?: unknown) {
  const holder = document.body.appendChild(document.createElement('div'))
  holder.className = 'dialogue-game'
  // A store of its own, or the lines of earlier tests would count as read.
  const game_data_namespace = await createGameDataNamespace(uuid())
  // The holder must already be in the document and carry its class, since the engine is given a
  // selector and not the element.
  const engine = createEngine({
    holderSelector: '.dialogue-game',
    config: { title: 'Test', game_data_namespace, assets_server: '/', width: 384, height: 216 },
  })
  onTestFinished(() => {
    engine.destroy()
    holder.remove()
  })
  await engine.whenReady()
  const setStyle = (style: unknown) => {
    setActiveDialogueBoxVisualUIStyle(engine, { source: 'user', id: 'test' }, style)
    injectDialogueBoxToEngine(engine, null)
  }
  // Applied before the nodes run, so that the first line already appears in this style.
  if (styleDocument) setStyle(styleDocument)
  const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  const dialogue = engine.getSubSystem(QEVEngineSubSystem.DialogueSystem)
  void scripting.addOPNode(nodes).run(0)

  /** Such as "one typing" or "two complete hidden". */
  const state = () =>
    [
      dialogue.getCurrentLine()?.text,
      STATUS_NAMES[dialogue.getDialogueStatus()],
      dialogue.isDialogueHidden() && 'hidden',
    ]
      .filter(Boolean)
      .join(' ')
  const find = (selector: string) => {
    const element = holder.querySelector<HTMLElement>(selector)
    if (!element) throw new Error(`Nothing matches ${selector}`)
    return element
  }
  // Returns a promise that must be awaited. It looks every 10 ms and fails after 15 seconds, with
  // the last state in the message.
  const reaches = (expected: string) => expect.poll(state, { timeout: 15_000, interval: 10 }).toBe(expected)
  return { engine, scripting, dialogue, holder, state, find, reaches, setStyle }
}

export type DialogueGame = Awaited<ReturnType<typeof playDialogue>>
