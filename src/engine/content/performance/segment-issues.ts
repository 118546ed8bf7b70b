/*
 * Turns a finding about a performance segment into an issue record that can be shown to the
 * author. Severity is looked up by the issue code and the text by a separate message key, so one
 * code can go with several wordings. The text is passed on with its braces unfilled, beside the
 * params that belong in them.
 */
import type { ChapterBlock } from '@engine/types/chapter'
import { presentMembers } from '../members'

/**
 * The issue codes are the keys of this table, so a new code cannot be added without giving it a
 * severity.
 */
const PERFORMANCE_SEGMENT_ISSUE_SEVERITY = {
  'unclosed-segment': 'error',
  'nested-segment': 'error',
  'orphan-end-marker': 'error',
  'disabled-end-marker': 'warning',
  'disallowed-block': 'error',
  'modal-extension-ui': 'error',
  'text-lane-overlap': 'error',
  'untimed-wait-tag': 'error',
  'shared-variable-accumulate': 'error',
  'steam-stat-add': 'error',
  'hold-shorter-than-typing': 'warning',
  'inline-camera-tag': 'warning',
  'extension-call': 'warning',
  'steam-overlay': 'warning',
  'external-url': 'warning',
  'portrait-pose-interrupted': 'warning',
  'background-disallowed-block': 'error',
  'background-camera': 'warning',
  'background-scene': 'warning',
  'background-too-short': 'warning',
} as const
export type PerformanceSegmentIssueCode = keyof typeof PERFORMANCE_SEGMENT_ISSUE_SEVERITY

/** For the author. Names in braces stand for the issue's `params`. */
const PERFORMANCE_SEGMENT_ISSUE_MESSAGES = {
  unclosedSegment: '演出段缺少结束标记，请在段尾加上「演出结束」',
  nestedSegment: '演出段不能嵌套：请先结束上一段演出，再开始新的演出段',
  orphanEndMarker: '这个「演出结束」前面没有对应的演出段开头，可以删除',
  disabledEndMarker: '这个「演出结束」已被禁用，演出段不会在这里结束',
  disallowedFlow: '演出段内不能改变剧情流程，请把这条指令移到演出段之外',
  disallowedPlayerAction: '演出段内不能等待玩家操作，请把这条指令移到演出段之外',
  disallowedWait: '演出段内不需要等待指令，请改用开始时间安排后面的指令',
  disallowedAutoPlay: '演出段内不能进入或退出自动播放，请把这条指令移到演出段之外',
  disallowedLoadingStrategy: '加载策略需要放在演出段之前',
  disallowedStageAnimation: '演出段内不能使用舞台动画，请把它移到演出段之前',
  disallowedOther: '演出段内不能使用这条指令，请把它移到演出段之外',
  modalExtensionUI: '演出段内不能打开模态界面，演出会一直停住等玩家关闭它',
  textLaneOverlap: '与前面的文字重叠 {ms} 毫秒：对白、旁白、长文段落和关闭对话框不能同时进行',
  untimedWaitTag: '文字里的「等待玩家继续」在演出段内会让文字一直停住，请改成定时暂停',
  sharedVariableAccumulate: '演出段内不能累加读档时不会回滚的变量，中途读档后会重复累加',
  steamStatAdd: '演出段内不能增加 Steam 统计，中途读档后会重复累加',
  holdShorterThanTyping: '停留 {hold} 毫秒，比最慢文字速度打完这句所需的 {typing} 毫秒短，到点时文字会被直接补完',
  inlineCameraTag: '文字里的镜头标签随打字进度触发，时间不固定，可能与演出段里的镜头冲突',
  extensionCall: '调用扩展方法：如果它会等待玩家或跳转剧情，演出可能无法正常进行',
  steamOverlay: '打开 Steam 浮层会暂停演出，玩家可能错过画面',
  externalUrl: '打开外部链接会让玩家离开游戏，可能错过演出',
  portraitPoseInterrupted: '这个立绘动作还没结束，就会被后面的指令打断',
  backgroundDisallowedBlock: '后台循环的演出段内不能使用这条指令，请把它移到演出段之外',
  backgroundCamera: '后台循环里的镜头指令会与剧情中的镜头互相覆盖',
  backgroundScene: '后台循环里的场景切换会与剧情中的场景互相覆盖',
  backgroundTooShort: '后台循环的演出段太短，会非常频繁地重复',
} as const
/**
 * Derived from the table, so a finding that names a message without a text fails to compile.
 */
export type PerformanceSegmentMessageKey = keyof typeof PERFORMANCE_SEGMENT_ISSUE_MESSAGES

export interface PerformanceSegmentIssue {
  code: PerformanceSegmentIssueCode
  severity: 'error' | 'warning'
  /** Empty for a block without an id. */
  blockId: string
  /**
   * Undefined when the finding belongs to no segment, as with an end marker that has no start.
   */
  segmentStartBlockId?: string
  message: string
  /**
   * With { ms: 300 }, the {ms} in textLaneOverlap stands for 300.
   */
  params?: Readonly<Record<string, string | number>>
}

/**
 * The types accept any pairing of code and message key, so the caller has to keep the two in step,
 * as the resolver does with 'nested-segment' and 'nestedSegment'.
 */
export function createPerformanceSegmentIssue(finding: {
  code: PerformanceSegmentIssueCode
  block?: ChapterBlock
  message: PerformanceSegmentMessageKey
  segmentStartBlockId?: string
  params?: PerformanceSegmentIssue['params']
}): PerformanceSegmentIssue {
  // Optional members that are undefined are left off the result altogether, so an issue without
  // params has no such key.
  return presentMembers({
    code: finding.code,
    severity: PERFORMANCE_SEGMENT_ISSUE_SEVERITY[finding.code],
    blockId: finding.block?.id ?? '',
    segmentStartBlockId: finding.segmentStartBlockId,
    message: PERFORMANCE_SEGMENT_ISSUE_MESSAGES[finding.message],
    params: finding.params,
  })
}
