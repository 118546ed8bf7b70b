// The parameters of "show-image", as the studio's inspector offers them. The player reads only the defaults.
import type { ParamDeclaration, ParamSchema } from '@qev-studio/sdk'
import {
  IMAGE_OVERLAY_ANCHORS,
  IMAGE_OVERLAY_EFFECTS,
  IMAGE_OVERLAY_GALLERY_FIELDS,
  MAX_BACKDROP_OPACITY,
  type OverlayAnchor,
  type OverlayEffect,
  PARAM_DEFAULTS,
  SIZE_RANGE_PERCENT,
} from './options'

/**
 * The Record type makes the compiler demand both labels for each effect in IMAGE_OVERLAY_EFFECTS.
 */
const EFFECT_LABELS: Record<OverlayEffect, { enter: string; exit: string }> = {
  fade: { enter: '淡入', exit: '淡出' },
  scale: { enter: '缩放出现', exit: '缩放退出' },
  'from-top': { enter: '从上方滑入', exit: '向上方滑出' },
  'from-bottom': { enter: '从下方滑入', exit: '向下方滑出' },
  'from-left': { enter: '从左侧滑入', exit: '向左侧滑出' },
  'from-right': { enter: '从右侧滑入', exit: '向右侧滑出' },
  blur: { enter: '柔焦显现', exit: '柔焦消失' },
  none: { enter: '无动效', exit: '无动效' },
}

const ANCHOR_LABELS: Record<OverlayAnchor, string> = {
  'top-left': '左上',
  'top-center': '上方',
  'top-right': '右上',
  'center-left': '左侧',
  center: '居中',
  'center-right': '右侧',
  'bottom-left': '左下',
  'bottom-center': '下方',
  'bottom-right': '右下',
}

const IMAGE = { type: 'asset', assetType: 'image' }
/**
 * The `max` that the fields below add is not the final limit. A hold time has a `max` of 60 here,
 * yet the normalizer accepts up to 3600 seconds.
 */
const OPEN_ENDED_NUMBER = { type: 'number', min: 0, allowOverflowInput: true }
const WAIT = { ...OPEN_ENDED_NUMBER, max: 60, step: 0.1, unit: '秒' }
const MOTION_TIME = { ...OPEN_ENDED_NUMBER, max: 10, step: 0.05, unit: '秒' }
/**
 * The spread brings in the same `min` and `max` that the normalizer clamps to, so the two cannot
 * drift apart.
 */
const SIZE = { type: 'number', default: PARAM_DEFAULTS.size, ...SIZE_RANGE_PERCENT, step: 1, unit: '%' }

/**
 * Gives a fragment to spread into a declaration, which ties the field's visibility to the value of
 * a boolean field.
 */
const visibleWhen = (field: string, equals: boolean) => ({ visibleWhen: { field, equals } })

/**
 * Both phases offer the same values and differ only in their labels: 'from-top' slides in from
 * above on entering and out towards the top on leaving.
 */
function effectParam(label: string, phase: 'enter' | 'exit'): ParamDeclaration {
  const options = IMAGE_OVERLAY_EFFECTS.map((value) => ({ value, label: EFFECT_LABELS[value][phase] }))
  return { type: 'enum', label, default: PARAM_DEFAULTS.effect, options }
}

/**
 * The parameters are split into three parts because the layout at the end takes the fields of its
 * groups from their keys.
 */
const IMAGE_PARAMS: ParamSchema = {
  image: { ...IMAGE, label: '图片', required: true },
  gallery: { type: 'boolean', label: '图集模式', default: false },
}

/**
 * `image` is the first picture, so index 0 stands for image2 and is labelled with the number 2.
 */
const GALLERY_PARAMS: ParamSchema = Object.fromEntries(
  IMAGE_OVERLAY_GALLERY_FIELDS.map((field, index) => [
    field,
    { ...IMAGE, label: `第 ${index + 2} 张`, ...visibleWhen('gallery', true) },
  ]),
)

/**
 * The defaults must agree with what the normalizer makes of an absent value. It reads
 * `closeOnClick` as true unless it is exactly false, and `modal` as false unless it is exactly
 * true.
 */
const DISPLAY_PARAMS: ParamSchema = {
  enterEffect: effectParam('入场效果', 'enter'),
  exitEffect: effectParam('退场效果', 'exit'),
  position: { type: 'position', label: '画面位置', default: '(50%,50%)', previewKind: 'image', anchorField: 'anchor' },
  anchor: {
    type: 'enum',
    label: '位置锚点',
    default: PARAM_DEFAULTS.anchor,
    options: IMAGE_OVERLAY_ANCHORS.map((value) => ({ value, label: ANCHOR_LABELS[value] })),
  },
  delay: { ...WAIT, label: '延迟出现', default: PARAM_DEFAULTS.delay },
  enterDuration: { ...MOTION_TIME, label: '入场时间', default: PARAM_DEFAULTS.enterDuration },
  holdDuration: { ...WAIT, label: '停留时间（0=持续显示）', default: PARAM_DEFAULTS.holdDuration },
  exitDuration: { ...MOTION_TIME, label: '退场时间', default: PARAM_DEFAULTS.exitDuration },
  scale: { ...SIZE, label: '缩放', ...visibleWhen('separateSize', false), mirrorFields: ['maxWidth', 'maxHeight'] },
  // It has no default, because its absence marks an older block.
  separateSize: { type: 'boolean', label: '单独设置宽高' },
  maxWidth: { ...SIZE, label: '宽度', ...visibleWhen('separateSize', true) },
  maxHeight: { ...SIZE, label: '高度', ...visibleWhen('separateSize', true) },
  borderRadius: {
    ...OPEN_ENDED_NUMBER,
    label: '图片圆角',
    default: PARAM_DEFAULTS.borderRadius,
    max: 360,
    step: 1,
    unit: 'px',
  },
  closeOnClick: { type: 'boolean', label: '允许点击画面关闭', default: true },
  modal: { type: 'boolean', label: '模态显示（阻塞剧情和底层操作）', default: false },
  backdropOpacity: {
    type: 'number',
    label: '模态暗场强度（0-0.9）',
    default: PARAM_DEFAULTS.backdropOpacity,
    min: 0,
    max: MAX_BACKDROP_OPACITY,
    step: 0.05,
  },
}

/**
 * The three parts share no key, so no spread overwrites another.
 */
export const SHOW_IMAGE_SCHEMA: ParamSchema = { ...IMAGE_PARAMS, ...GALLERY_PARAMS, ...DISPLAY_PARAMS }

/**
 * A parameter added to one of the parts appears in its group without a change here.
 */
export const SHOW_IMAGE_LAYOUT = {
  groups: [
    { id: 'image', label: '图片', fields: Object.keys(IMAGE_PARAMS) },
    { id: 'gallery', label: '图集图片', collapsible: true, fields: Object.keys(GALLERY_PARAMS) },
    { id: 'display', label: '显示设置', fields: Object.keys(DISPLAY_PARAMS) },
  ],
}
