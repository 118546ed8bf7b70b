import { normalizeCharacterPosePatch } from '@engine/content/character/pose-patch'
import { readNumeric, readOneOf, readRecord, readText } from '@engine/content/read'
import {
  CAMERA_FIXED_PARAMETER_FIELDS,
  CAMERA_TWEEN_FIELDS,
  isCameraParameterAnimatable,
  isCameraTweenField,
} from '@engine/content/stage/camera'
import type { CameraPatch, CameraTweenField } from '@engine/types/camera'
import type { BlockProps } from '@engine/types/chapter'
import type { CharacterPosePatch } from '@engine/types/character'
import type { AssignOp, BinaryOp } from '../operations/state/arithmetic'
import type { OperandKind } from '../operations/state/setver'
import { readCommaList } from './converters/read-props'

export const ASSIGN_OPS: readonly AssignOp[] = ['=', '+=', '-=', '*=', '/=']
const OPERAND_KINDS: readonly OperandKind[] = ['lit', 'var']
const B_KINDS: readonly (OperandKind | 'none')[] = ['none', ...OPERAND_KINDS]
export const BIN_OPS: readonly BinaryOp[] = ['+', '-', '*', '/']

/** `key op a binOp b` as authored: each operand is a literal's text or a variable's name, as its kind says. */
export interface VarOp {
  key: string
  op: AssignOp
  aKind: OperandKind
  aLit: string
  aVar: string
  bKind: OperandKind | 'none'
  bLit: string
  bVar: string
  binOp: BinaryOp
  /** Only of the older form, a plain assignment of this value. */
  value?: unknown
}

export function normalizeVarOp(authored: unknown): VarOp {
  const raw = readRecord(authored)
  const varOp: VarOp = {
    key: readText(raw.key ?? raw.name),
    op: readOneOf(raw.op, ASSIGN_OPS, '='),
    aKind: readOneOf(raw.aKind, OPERAND_KINDS, 'lit'),
    aLit: readText(raw.aLit),
    aVar: readText(raw.aVar),
    bKind: readOneOf(raw.bKind, B_KINDS, 'none'),
    bLit: readText(raw.bLit),
    bVar: readText(raw.bVar),
    binOp: readOneOf(raw.binOp, BIN_OPS, '+'),
  }
  const isLegacy = Object.hasOwn(raw, 'value') && (raw.aKind ?? raw.aLit ?? raw.aVar) === undefined
  return isLegacy ? { ...varOp, aLit: legacyValueToLiteral(raw.value), value: raw.value } : varOp
}

function legacyValueToLiteral(value: unknown): string {
  if (value === undefined || value === null) return ''
  if (typeof value !== 'object') return String(value)
  try {
    return JSON.stringify(value)
  } catch {
    return String(value)
  }
}

/** Only the first option that is marked as the default keeps its mark. */
export function enforceSingleDefault<Option extends { isDefault?: boolean }>(options: readonly Option[]): Option[] {
  const first = options.findIndex((option) => option.isDefault)
  return options.map((option, index) => {
    if (!option.isDefault || index === first) return option
    const unmarked = { ...option }
    delete unmarked.isDefault
    return unmarked
  })
}

/** The block places its portrait by its own pose fields instead of a preset. */
export function isPortraitPoseCustom(props: BlockProps): boolean {
  return props.placementMode === 'custom'
}

function readPortraitPoseNumber(props: BlockProps, field: string): number | undefined {
  return readNumeric(props[field])
}

function readPortraitPoseFlip(props: BlockProps): 'normal' | 'flipped' | '' {
  return readOneOf(props.poseFlip, ['normal', 'flipped'], '')
}

/** The pose fields that the block sets, or undefined when it sets none. */
export function readPortraitPose(props: BlockProps): CharacterPosePatch | undefined {
  const readPercent = (field: string) => {
    const percent = readPortraitPoseNumber(props, field)
    return percent === undefined ? undefined : percent / 100
  }
  const flip = readPortraitPoseFlip(props)
  return normalizeCharacterPosePatch({
    x: readPortraitPoseNumber(props, 'poseX'),
    y: readPortraitPoseNumber(props, 'poseY'),
    depth: readPortraitPoseNumber(props, 'poseDepth'),
    layer: readPortraitPoseNumber(props, 'poseLayer'),
    rotation: readPortraitPoseNumber(props, 'poseRotation'),
    scale: readPercent('poseScale'),
    alpha: readPercent('poseAlpha'),
    flipX: flip ? flip === 'flipped' : undefined,
  })
}

/** The camera fields that glide, from a block's comma-separated list. Undefined means all, an empty list none. */
export function readCameraTweenFields(authored: unknown, patch: CameraPatch): CameraTweenField[] | undefined {
  if (typeof authored === 'string') {
    return readCommaList(authored).filter(isCameraTweenField).filter(isCameraParameterAnimatable)
  }
  const setsFixedParameter = CAMERA_FIXED_PARAMETER_FIELDS.some((field) => patch[field] !== undefined)
  return setsFixedParameter ? CAMERA_TWEEN_FIELDS.filter(isCameraParameterAnimatable) : undefined
}
