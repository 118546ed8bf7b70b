// What a performance segment has to know of each operation that it may hold.
import { isRecord, ownValue, type UnknownRecord } from '@engine/base/records'
import { readList, readRecord } from '@engine/content/read'
import type { OPNode, OPTypeId } from '@engine/types/operation'
import type { PerformanceChildPolicy } from './child-policy'
import type { PerformanceChildTraits } from './child-traits'

type Data = Readonly<UnknownRecord>

interface ChildPart {
  /**
   * Why a segment passes the operation over, if it does. The compiler leaves such blocks out, but an extension or an
   * older chapter may bring them.
   */
  refusal: string | undefined | ((data: Data) => string | undefined)
  /** Why a segment that repeats behind the story does. */
  loopRefusal: string | undefined
  /** The members of the data with which the operation holds nobody up. Undefined when it never waits. */
  withoutWait: ((data: Data) => UnknownRecord) | undefined
  /** What the order of the cues depends on. */
  traits: PerformanceChildTraits | ((data: Data) => PerformanceChildTraits)
  /** The text that it leaves on screen. Undefined when it leaves the text as it was. */
  textAfter?: 'dialogue' | 'paragraph' | 'closed'
  /** "await" unless given. */
  execution?: PerformanceChildPolicy['execution'] | ((data: Data) => PerformanceChildPolicy['execution'])
  /** A player who skips the segment has still got there, which a replay or a preview has not. */
  countsWhenSkipped?: true
  /** A preview finds its animations, and can move them to any of their moments. */
  canPreroll?: true
}

/** Done in a moment, whatever else plays. */
const MOMENTARY: ChildPart = { refusal: undefined, loopRefusal: undefined, withoutWait: undefined, traits: {} }

const refused = (refusal: string): ChildPart => ({ ...MOMENTARY, refusal })
const notInLoops = (loopRefusal: string): ChildPart => ({ ...MOMENTARY, loopRefusal })

const flow = refused('段内不允许改变剧情走向')
const playerAction = refused('段内不允许等待玩家操作')
const autoPlay = refused('段内不允许切换自动播放')
const nested = refused('演出段不能嵌套')

const text = notInLoops('后台循环不能占用文本')
const closesText: ChildPart = { ...text, traits: { text: true }, textAfter: 'closed' }
const turnsPage: ChildPart = { ...text, traits: { text: true }, textAfter: 'paragraph' }

const character = notInLoops('后台循环不能改变角色')
const sideEffect = notInLoops('后台循环会重复执行，不允许有副作用的指令')
const steam: ChildPart = { ...sideEffect, countsWhenSkipped: true }

const animation: ChildPart = { ...MOMENTARY, withoutWait: () => ({ waitForComplete: false }), canPreroll: true }
const camera: ChildPart = { ...animation, traits: { touchesAllCharacters: true } }
const mask: ChildPart = { ...MOMENTARY, canPreroll: true }

/** Lifetimes end through the removing operations, and camera blocks compile to stage animations: loops need those. */
const CHILD_PARTS: Readonly<Record<OPTypeId, ChildPart>> = {
  OP_Dialogue: {
    ...text,
    execution: 'dialogue',
    traits: ({ characterId, stageCharacterVisibility }) => ({
      typing: true,
      text: true,
      entranceCharacters: ids(characterId, readRecord(stageCharacterVisibility).id),
    }),
    textAfter: 'dialogue',
  },
  OP_DestroyDialogue: closesText,
  OP_ToggleDialogueVisibility: text,
  OP_ShowParagraph: {
    ...turnsPage,
    refusal: ({ timed }) => (timed === true ? undefined : '未定时的长文段落会停下等待点击'),
  },
  OP_AdvanceParagraph: turnsPage,
  OP_HideParagraph: closesText,
  OP_SwitchDialogueStyle: text,
  OP_SwitchParagraphStyle: text,

  OP_ShowCharacter: {
    ...character,
    withoutWait: (data) => withoutWait(data, 'entryMotion'),
    traits: ({ id }) => ({ entranceCharacters: ids(id) }),
    canPreroll: true,
  },
  OP_UpdateCharacter: {
    ...character,
    withoutWait: (data) => ({ ...withoutWait(data, 'entryMotion'), ...withoutWait(data, 'placementTransition') }),
    traits: ({ id }) => ({ touchedCharacters: ids(id), sortsCharacters: true }),
    canPreroll: true,
  },
  OP_DestroyCharacter: {
    ...character,
    // The default exit cannot be told not to wait.
    execution: (data) => (playsDefaultExit(data) ? 'background' : 'await'),
    withoutWait: (data) => ({
      ...withoutWait(data, 'exitMotion'),
      ...(Array.isArray(data.targets) && { targets: data.targets.map(withoutExitWait) }),
    }),
    traits({ id, targets }) {
      const removed = ids(id, ...readList(targets).map((target) => readRecord(target).id))
      return { entranceCharacters: removed, wrapUpCharacters: removed }
    },
    canPreroll: true,
  },
  OP_SetCharacterVisibility: {
    ...character,
    traits: ({ id }) => ({ touchedCharacters: ids(id), wrapUpCharacters: ids(id) }),
  },
  OP_SetCharacterStyle: {
    ...character,
    withoutWait: ({ transition }) => ({ transition: { ...readRecord(transition), blocking: false } }),
    traits: touchesListed,
  },
  OP_SetCharacterFocus: {
    ...character,
    withoutWait: ({ transition }) => ({
      transition: { ...readRecord(transition), blocking: false },
      blockUntilCharacterEntry: false,
    }),
    traits: (data) => ({ ...touchesListed(data), sortsCharacters: true }),
  },

  OP_ChangeScene: {
    ...MOMENTARY,
    withoutWait: () => ({ wait_for_complete: false }),
    traits: ({ reset_camera }) => (reset_camera ? { touchesAllCharacters: true } : {}),
    canPreroll: true,
  },
  OP_DestroyScene: { ...MOMENTARY, withoutWait: () => ({ wait_for_complete: false }), canPreroll: true },
  OP_DestroyAllScene: MOMENTARY,
  OP_AddScene: MOMENTARY,
  OP_HideScene: MOMENTARY,
  OP_AddHTMLWidget: MOMENTARY,

  OP_Camera: camera,
  OP_ShakeCamera: camera,
  OP_ResetCamera: camera,
  OP_RealCamera: { ...MOMENTARY, traits: { touchesAllCharacters: true } },
  OP_PanCameraAnimation: MOMENTARY,
  OP_SetStageBreath: MOMENTARY,
  OP_AnimateSprite: animation,
  OP_StageAnimation: animation,
  OP_AnimateFilter: { ...MOMENTARY, withoutWait: () => ({ waitForComplete: false }) },
  OP_AddFilter: MOMENTARY,
  OP_RemoveFilter: MOMENTARY,
  OP_RemoveAnimation: MOMENTARY,

  OP_Curtain: { ...notInLoops('后台循环不能使用幕布'), canPreroll: true },
  OP_AddVideo: { ...MOMENTARY, withoutWait: () => ({ waitForFinished: false }) },
  OP_RemoveVideo: MOMENTARY,
  OP_ShowStageMask: mask,
  OP_HideStageMask: mask,
  OP_ShowParticles: MOMENTARY,
  OP_DestroyParticles: MOMENTARY,
  OP_ShowFloatingText: { ...MOMENTARY, withoutWait: () => ({ blocking: false }), canPreroll: true },
  OP_HideFloatingText: MOMENTARY,
  OP_HideAllFloatingText: MOMENTARY,

  OP_PlaySound: MOMENTARY,
  OP_PauseSound: MOMENTARY,
  OP_StopSound: MOMENTARY,
  OP_AdjustVolume: notInLoops('后台循环不能改变音量'),

  OP_SetValue: sideEffect,
  OP_AddGallery: sideEffect,
  OP_UnlockSteamAchievement: steam,
  OP_SteamAction: steam,
  OP_OpenExternalUrl: sideEffect,
  OP_Custom: { ...sideEffect, execution: 'background' },
  OP_ExecuteClosure: sideEffect,
  OP_ShowUI: {
    ...sideEffect,
    refusal: ({ modal }) => (modal === true ? '段内不允许模态扩展界面（会让演出停下等待玩家）' : undefined),
  },
  OP_HideUI: sideEffect,

  OP_If: flow,
  OP_Branch: flow,
  OP_Block: flow,
  OP_Jump: flow,
  OP_Schedule: flow,
  OP_EndChapter: flow,
  OP_ReturnToEntry: flow,
  OP_Choices: playerAction,
  OP_InputBox: playerAction,
  OP_SystemMessage: playerAction,
  OP_SysAlert: playerAction,
  OP_Wait: refused('段内的时间由时间线决定，不需要等待指令'),
  OP_EnterAutoPlay: autoPlay,
  OP_ExitAutoPlay: autoPlay,
  OP_LoadingStrategy: refused('段内不允许更改加载策略'),
  OP_PerformanceSegment: nested,
  OP_PerformanceEndWait: nested,
  OP_StopBackgroundPerformance: notInLoops('后台循环不能停止后台演出'),
}

export function childPartOf(node: OPNode | undefined): ChildPart {
  return ownValue(CHILD_PARTS, node?.type ?? '') ?? MOMENTARY
}

function touchesListed({ characterIds }: Data): PerformanceChildTraits {
  return { touchedCharacters: ids(...readList(characterIds)) }
}

function ids(...values: readonly unknown[]): string[] {
  return [...new Set(values.filter((value): value is string => typeof value === 'string' && value !== ''))]
}

function withoutWait(data: Data, motion: string): UnknownRecord {
  const record = data[motion]
  return isRecord(record) ? { [motion]: { ...record, waitForComplete: false } } : {}
}

const withoutExitWait = (target: unknown) =>
  isRecord(target) ? { ...target, ...withoutWait(target, 'exitMotion') } : target

function playsDefaultExit(data: Data): boolean {
  if (isRecord(data.exitMotion)) return false
  const targets = readList(data.targets).map(readRecord)
  if (targets.length === 0) return data.animated !== false
  return targets.some(({ exitMotion, animated }) => {
    const isAnimated = typeof animated === 'boolean' ? animated : data.animated
    return !isRecord(exitMotion) && isAnimated !== false
  })
}
