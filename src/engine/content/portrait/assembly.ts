/*
 * Turns raw assembly data into packets of known shape and bounded size. A packet joins a catalogue
 * (poses, defaults, corrections and rectangle overrides) to a patch, a state and slot lists of its
 * own. The poses are read before the rest of the catalogue and the state, since those keep only
 * what refers to a surviving pose. A catalogue passed through shareAssemblyCatalogue is frozen and
 * remembered by its poses object, so a later packet holding the same members skips normalising
 * them. Bad entries are mostly dropped one by one, while a bad version, character or default pose
 * rejects the packet.
 */
import { isFiniteNumber } from '@engine/base/numbers'
import { deepFreeze, isRecord, keysOf, PROTOTYPE_KEYS, type UnknownRecord } from '@engine/base/records'
import type {
  DifferentialAssemblyCorrection,
  DifferentialAssemblyPacket,
  DifferentialAssemblyPatch,
  DifferentialAssemblySelections,
  DifferentialAssemblyState,
  DifferentialRectOverrides,
  PortraitRect,
} from '@engine/types/portrait'
import { presentMembers, readEntries } from '../members'
import { readList, readRecord } from '../read'
import { shareDifferentialLayer } from './differential-layer'
import { normalizeDifferentialPose } from './differential-pose'
import { MAX_PORTRAIT_CANVAS_SIDE } from './size'

/** As a slot's variant, gives the slot back to the pose's default. */
export const RESET_DIFFERENTIAL_VARIANT = '__default__'
/** As a pose, asks for the default pose. */
export const DIFFERENTIAL_DEFAULT = RESET_DIFFERENTIAL_VARIANT
export const DEFAULT_SLOT_KIND = 'appearance'

const MAX_KEY_LENGTH = 256
const MAX_POSES = 128
const MAX_MAP_ENTRIES = 512
const MAX_CORRECTIONS = 1024
/**
 * Bounds x and y on both sides of zero, so -65536 is still accepted.
 */
const MAX_RECT_OFFSET = 65536

/** The bulk of a packet, which is the same for every block that shows one expression. */
export type AssemblyCatalogue = Pick<
  DifferentialAssemblyPacket,
  'poses' | 'defaultSelections' | 'poseDefaultSelections' | 'corrections' | 'expressionRectOverrides'
>

/**
 * Keyed by the frozen poses object itself, so a catalogue is forgotten once nothing else holds its
 * poses.
 */
const cataloguesByPoses = new WeakMap<object, AssemblyCatalogue>()

/**
 * The length counts UTF-16 units: 256 pass and 257 do not. Prototype names are refused because
 * these strings become property names of plain objects.
 */
export function isValidKey(value: unknown): value is string {
  return typeof value === 'string' && value !== '' && value.length <= MAX_KEY_LENGTH && !PROTOTYPE_KEYS.has(value)
}

export function normalizeDifferentialAssemblyPacket(raw: unknown): DifferentialAssemblyPacket | undefined {
  if (!isRecord(raw) || raw.version !== 1 || !isRecord(raw.poses)) return undefined
  const { characterId, defaultPoseId } = raw
  if (!isValidKey(characterId) || !isValidKey(defaultPoseId)) return undefined
  // The default pose is looked up in the normalised poses, not the raw ones, so a default that was
  // malformed or beyond the pose limit costs the whole packet.
  const catalogue = findSharedCatalogue(raw) ?? normalizeCatalogue(raw)
  if (!Object.hasOwn(catalogue.poses, defaultPoseId)) return undefined
  return presentMembers<DifferentialAssemblyPacket>({
    version: 1,
    characterId,
    defaultPoseId,
    ...catalogue,
    patch: normalizeDifferentialAssemblyPatch(raw.patch),
    patchExplicitSlots: readSlotKeys(raw.patchExplicitSlots),
    state: normalizeState(readRecord(raw.state), catalogue),
    missingSlots: readSlotKeys(raw.missingSlots),
  })
}

/** Normalises and freezes a catalogue, so that the packets made from it hold it instead of a copy each. */
export function shareAssemblyCatalogue(raw: Record<keyof AssemblyCatalogue, unknown>): AssemblyCatalogue {
  // Freezing comes before registering: findSharedCatalogue compares identities only, which proves
  // nothing about contents that could still change.
  const catalogue = deepFreeze(normalizeCatalogue(raw))
  // The layers are registered one by one as well, so a pose normalised outside its catalogue still
  // gets the same layer objects back.
  for (const pose of Object.values(catalogue.poses)) pose.layers.forEach(shareDifferentialLayer)
  cataloguesByPoses.set(catalogue.poses, catalogue)
  return catalogue
}

function findSharedCatalogue(raw: UnknownRecord): AssemblyCatalogue | undefined {
  const shared = cataloguesByPoses.get(readRecord(raw.poses))
  // One replaced member is enough to miss. A packet that spreads a shared catalogue but brings its
  // own corrections array is normalised in full, even if the contents are equal.
  return shared && keysOf(shared).every((key) => shared[key] === raw[key]) ? shared : undefined
}

function normalizeCatalogue(raw: UnknownRecord): AssemblyCatalogue {
  // The cut is made before validation, so malformed poses use up places too: with 129 entries the
  // last is ignored even if the first is unusable.
  const examined = Object.fromEntries(Object.entries(readRecord(raw.poses)).slice(0, MAX_POSES))
  const poses = readEntries(examined, (pose, id) => (isValidKey(id) ? normalizeDifferentialPose(pose) : undefined))
  // Drops entries for poses that did not survive, which also bounds these maps by the number of
  // poses. It needs the finished poses, hence its place after them.
  const byPose = <Value>(map: unknown, read: (value: unknown) => Value) =>
    readEntries(map, (value, id) => (Object.hasOwn(poses, id) ? read(value) : undefined))
  return {
    poses,
    defaultSelections: normalizeDifferentialAssemblySelections(raw.defaultSelections),
    poseDefaultSelections: byPose(raw.poseDefaultSelections, normalizeDifferentialAssemblySelections),
    corrections: normalizeDifferentialAssemblyCorrections(raw.corrections),
    expressionRectOverrides: byPose(raw.expressionRectOverrides, normalizeDifferentialRectOverrides),
  }
}

export function normalizeDifferentialAssemblySelections(value: unknown): DifferentialAssemblySelections {
  // A null variant is a real choice and is kept, while undefined drops the entry: { hat: 3, hair:
  // null } becomes { hair: null }.
  return readEntries(
    value,
    (variant, slot) => (isValidKey(slot) && (variant === null || isValidKey(variant)) ? variant : undefined),
    MAX_MAP_ENTRIES,
  )
}

export function normalizeDifferentialAssemblyPatch(value: unknown): DifferentialAssemblyPatch {
  const { skinPoseId, poseId, selections } = readRecord(value)
  // Spreading false adds no key, so an unusable pose is absent rather than undefined. Merging
  // depends on this, as an undefined member would overwrite the earlier patch. A null skinPoseId
  // is kept and does overwrite. Pose ids are not checked against a catalogue here.
  return {
    ...((skinPoseId === null || isValidKey(skinPoseId)) && { skinPoseId }),
    ...(isValidKey(poseId) && { poseId }),
    selections: normalizeDifferentialAssemblySelections(selections),
  }
}

/** The later patch wins wherever both speak. */
export function mergeDifferentialAssemblyPatches(earlier: unknown, later: unknown): DifferentialAssemblyPatch {
  const below = normalizeDifferentialAssemblyPatch(earlier)
  const above = normalizeDifferentialAssemblyPatch(later)
  // Selections are merged slot by slot. Earlier { poseId: 'a', selections: { hat: 'x', hair: 'y' }
  // } with later { selections: { hat: null } } keeps pose 'a' and hair 'y', and sets hat to null.
  return { ...below, ...above, selections: { ...below.selections, ...above.selections } }
}

export function normalizeDifferentialAssemblyCorrections(value: unknown): DifferentialAssemblyCorrection[] {
  return readList(value)
    .slice(0, MAX_CORRECTIONS)
    .map(readRecord)
    .flatMap(({ id, poseId, selections, rectOverrides }) => {
      // An empty list makes flatMap drop the correction. Unusable selections do not; they only
      // leave the correction with fewer conditions.
      if (!isValidKey(id) || !isValidKey(poseId) || !isRecord(rectOverrides)) return []
      return {
        id,
        poseId,
        selections: normalizeDifferentialAssemblySelections(selections),
        rectOverrides: normalizeDifferentialRectOverrides(rectOverrides),
      }
    })
}

export function normalizeDifferentialRectOverrides(value: unknown): DifferentialRectOverrides {
  return readEntries(value, (rect, id) => (isValidKey(id) ? readOverrideRect(rect) : undefined), MAX_MAP_ENTRIES)
}

function readOverrideRect(value: unknown): PortraitRect | undefined {
  const { x, y, width, height } = readRecord(value)
  // A rectangle is taken whole or not at all: one member out of range drops it, and nothing is
  // clamped.
  return isOffset(x) && isOffset(y) && isSide(width) && isSide(height) ? { x, y, width, height } : undefined
}

function isOffset(value: unknown): value is number {
  return isFiniteNumber(value) && Math.abs(value) <= MAX_RECT_OFFSET
}

function isSide(value: unknown): value is number {
  return isFiniteNumber(value) && value > 0 && value <= MAX_PORTRAIT_CANVAS_SIDE
}

function normalizeState(
  raw: Readonly<UnknownRecord>,
  { poses }: AssemblyCatalogue,
): DifferentialAssemblyState | undefined {
  // Object.hasOwn keeps inherited names such as toString from counting as poses.
  const isPoseId = (id: unknown): id is string => isValidKey(id) && Object.hasOwn(poses, id)
  // Without a known pose the whole state goes, whereas an unknown skin pose costs only that
  // member.
  if (!isPoseId(raw.poseId)) return undefined
  return presentMembers({
    poseId: raw.poseId,
    skinPoseId: isPoseId(raw.skinPoseId) ? raw.skinPoseId : undefined,
    selections: normalizeDifferentialAssemblySelections(raw.selections),
    explicitSlots: readSlotKeys(raw.explicitSlots),
  })
}

function readSlotKeys(value: unknown): string[] | undefined {
  // No list and an empty list stay distinct: anything but an array gives undefined, which
  // presentMembers then leaves out. Duplicates are kept.
  return Array.isArray(value) ? value.filter(isValidKey) : undefined
}
