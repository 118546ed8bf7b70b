import { isRecord, type UnknownRecord } from '@engine/base/records'
import { readList, readRecord } from '@engine/content/read'
import { type OPNode, OPType, type OPTypeId } from '@engine/types/operation'

/** How a child of a segment runs. A segment never waits for the player, whatever its children would do alone. */
export interface PerformanceChildPolicy {
  /** "dialogue": as a line without the wait for the player. "await": the cue waits for it. "background": nobody does. */
  execution: 'skip' | 'dialogue' | 'await' | 'background'
  /** Why the child is skipped. */
  reason?: string
}

const FLOW = '段内不允许改变剧情走向'
const PLAYER_ACTION = '段内不允许等待玩家操作'
const AUTO_PLAY = '段内不允许切换自动播放'
const NESTED = '演出段不能嵌套'

/** Guards against operations that the compiler leaves out, in case an extension or an older chapter brings them. */
const DISALLOWED_CHILD_TYPES: Partial<Record<OPTypeId, string>> = {
  [OPType.OP_If]: FLOW,
  [OPType.OP_Branch]: FLOW,
  [OPType.OP_Block]: FLOW,
  [OPType.OP_Jump]: FLOW,
  [OPType.OP_Schedule]: FLOW,
  [OPType.OP_EndChapter]: FLOW,
  [OPType.OP_ReturnToEntry]: FLOW,
  [OPType.OP_Choices]: PLAYER_ACTION,
  [OPType.OP_InputBox]: PLAYER_ACTION,
  [OPType.OP_SystemMessage]: PLAYER_ACTION,
  [OPType.OP_SysAlert]: PLAYER_ACTION,
  [OPType.OP_Wait]: '段内的时间由时间线决定，不需要等待指令',
  [OPType.OP_EnterAutoPlay]: AUTO_PLAY,
  [OPType.OP_ExitAutoPlay]: AUTO_PLAY,
  [OPType.OP_LoadingStrategy]: '段内不允许更改加载策略',
  [OPType.OP_PerformanceSegment]: NESTED,
  [OPType.OP_PerformanceEndWait]: NESTED,
}

const TEXT = '后台循环不能占用文本'
const CHARACTER = '后台循环不能改变角色'
const SIDE_EFFECT = '后台循环会重复执行，不允许有副作用的指令'

/** Lifetimes end through the removing operations, and camera blocks compile to stage animations: those must run. */
const BACKGROUND_DISALLOWED_CHILD_TYPES: Partial<Record<OPTypeId, string>> = {
  [OPType.OP_Dialogue]: TEXT,
  [OPType.OP_DestroyDialogue]: TEXT,
  [OPType.OP_ToggleDialogueVisibility]: TEXT,
  [OPType.OP_ShowParagraph]: TEXT,
  [OPType.OP_AdvanceParagraph]: TEXT,
  [OPType.OP_HideParagraph]: TEXT,
  OP_SwitchDialogueStyle: TEXT,
  OP_SwitchParagraphStyle: TEXT,
  [OPType.OP_ShowCharacter]: CHARACTER,
  [OPType.OP_UpdateCharacter]: CHARACTER,
  [OPType.OP_DestroyCharacter]: CHARACTER,
  [OPType.OP_SetCharacterVisibility]: CHARACTER,
  [OPType.OP_SetCharacterStyle]: CHARACTER,
  [OPType.OP_SetCharacterFocus]: CHARACTER,
  [OPType.OP_Curtain]: '后台循环不能使用幕布',
  [OPType.OP_SetValue]: SIDE_EFFECT,
  [OPType.OP_AddGallery]: SIDE_EFFECT,
  [OPType.OP_UnlockSteamAchievement]: SIDE_EFFECT,
  [OPType.OP_SteamAction]: SIDE_EFFECT,
  [OPType.OP_OpenExternalUrl]: SIDE_EFFECT,
  [OPType.OP_Custom]: SIDE_EFFECT,
  [OPType.OP_ExecuteClosure]: SIDE_EFFECT,
  [OPType.OP_ShowUI]: SIDE_EFFECT,
  [OPType.OP_HideUI]: SIDE_EFFECT,
  [OPType.OP_AdjustVolume]: '后台循环不能改变音量',
  [OPType.OP_StopBackgroundPerformance]: '后台循环不能停止后台演出',
}

const skip = (reason: string): PerformanceChildPolicy => ({ execution: 'skip', reason })

/** Returns how the child may run. A child that would hold the timeline up gets a copy of its data that does not. */
export function preparePerformanceChildOp(node: OPNode, isInBackgroundLoop = false): PerformanceChildPolicy {
  const refusal = DISALLOWED_CHILD_TYPES[node.type]
  if (refusal !== undefined) return skip(refusal)
  const data = readRecord(node.data)
  if (node.type === OPType.OP_ShowUI && data.modal === true) {
    return skip('段内不允许模态扩展界面（会让演出停下等待玩家）')
  }
  if (node.type === OPType.OP_ShowParagraph && data.timed !== true) return skip('未定时的长文段落会停下等待点击')
  const backgroundRefusal = isInBackgroundLoop ? BACKGROUND_DISALLOWED_CHILD_TYPES[node.type] : undefined
  if (backgroundRefusal !== undefined) return skip(backgroundRefusal)

  if (node.type === OPType.OP_Dialogue) return { execution: 'dialogue' }
  if (node.type === OPType.OP_Custom) return { execution: 'background' }
  // The default exit cannot be told not to wait.
  if (node.type === OPType.OP_DestroyCharacter && playsDefaultExit(data)) return { execution: 'background' }
  const patch = nonBlockingPatch(node.type, data)
  if (patch) node.data = { ...data, ...patch }
  return { execution: 'await' }
}

function nonBlockingPatch(type: OPTypeId, data: Readonly<UnknownRecord>): UnknownRecord | undefined {
  switch (type) {
    case OPType.OP_ShowCharacter:
      return withoutWait(data, 'entryMotion')
    case OPType.OP_UpdateCharacter:
      return { ...withoutWait(data, 'entryMotion'), ...withoutWait(data, 'placementTransition') }
    case OPType.OP_DestroyCharacter: {
      const targets = Array.isArray(data.targets) && { targets: data.targets.map(withoutExitWait) }
      return { ...withoutWait(data, 'exitMotion'), ...targets }
    }
    case OPType.OP_SetCharacterStyle:
      return { transition: { ...readRecord(data.transition), blocking: false } }
    case OPType.OP_SetCharacterFocus:
      return { transition: { ...readRecord(data.transition), blocking: false }, blockUntilCharacterEntry: false }
    case OPType.OP_ChangeScene:
    case OPType.OP_DestroyScene:
      return { wait_for_complete: false }
    case OPType.OP_AddVideo:
      return { waitForFinished: false }
    case OPType.OP_ShowFloatingText:
      return { blocking: false }
    case OPType.OP_Camera:
    case OPType.OP_ShakeCamera:
    case OPType.OP_ResetCamera:
    case OPType.OP_AnimateSprite:
    case OPType.OP_AnimateFilter:
    case OPType.OP_StageAnimation:
      return { waitForComplete: false }
    default:
      return undefined
  }
}

function withoutWait(data: Readonly<UnknownRecord>, motion: string): UnknownRecord {
  const record = data[motion]
  return isRecord(record) ? { [motion]: { ...record, waitForComplete: false } } : {}
}

const withoutExitWait = (target: unknown) =>
  isRecord(target) ? { ...target, ...withoutWait(target, 'exitMotion') } : target

function playsDefaultExit(data: Readonly<UnknownRecord>): boolean {
  if (isRecord(data.exitMotion)) return false
  const targets = readList(data.targets).map(readRecord)
  if (targets.length === 0) return data.animated !== false
  return targets.some(({ exitMotion, animated }) => {
    const isAnimated = typeof animated === 'boolean' ? animated : data.animated
    return !isRecord(exitMotion) && isAnimated !== false
  })
}
