/*
 * Reads a stored chapter of any shape and returns texts about what in it is misnamed or misplaced.
 * checkChapter walks the fragments and gives the blocks that are not switched off to checkBlock,
 * which joins the lists of small checks of content, props, names and motion. The checks share no
 * state: what the project has comes in as ProjectNames, what the engine knows is imported.
 * checkName lets an empty name pass, so an absent prop needs no test of its own.
 */
import { isRecord, ownValue, type UnknownRecord } from '@engine/base/records'
import { getTextFromContent } from '@engine/content/block'
import { unlessEmpty } from '@engine/content/members'
import { readJsonText } from '@engine/content/optional-fields'
import { readBooleanProp, readId, readRecord, readText, readTrimmed } from '@engine/content/read'
import { convertSetver } from '@engine/scripting/compiler/converters/setver'
import { BLOCK_SOUND_TYPES } from '@engine/scripting/compiler/converters/sound'
import { blockTypes } from '@engine/scripting/compiler/converters/table'
import { SCENE_TRANSITION_MODES } from '@engine/types/scene'
import { INTERNAL_SYSTEM_SLOT_IDS } from '@engine/types/system-slots'
import { scanDialogueCameraTags, scanDialogueExpressionTags } from '@engine/ui/text/inline-tags'
import { checkMotion } from './check-motion'
import { type CharacterNames, checkName, type ProjectNames, unknownName } from './project-names'
import { describeFragment, storedBlocksOf } from './stored-blocks'

const BLOCK_TYPES = Object.keys(blockTypes)
/** The props that name a scene. */
const SCENE_PROPS = ['sceneId', 'placementSceneId']
/** What removes every scene or character, in place of an id. */
const EVERYTHING = 'all'

/** What the player passes over in a stored chapter, one text each. */
export function checkChapter(chapter: unknown, names: ProjectNames): string[] {
  const { fragments } = readRecord(chapter)
  if (!Array.isArray(fragments)) return ['没有 fragments 列表，整章不会播放']
  // Fragments without a list of blocks come first, then the blocks. The Set works on the texts of
  // one block, before the place is put in front: a line that tags the same wrong expression twice
  // is reported once, while the same mistake in two blocks keeps both texts.
  return [
    ...fragments.flatMap((fragment: unknown, position) =>
      Array.isArray(readRecord(fragment).blocks)
        ? []
        : [`${describeFragment(fragment, position)}：没有 blocks 列表，不会播放`],
    ),
    ...storedBlocksOf(chapter).flatMap(({ block, place, isSwitchedOff }) =>
      isSwitchedOff ? [] : [...new Set(checkBlock(block, names))].map((finding) => `${place}：${finding}`),
    ),
  ]
}

function checkBlock({ type, props, content }: Readonly<UnknownRecord>, names: ProjectNames): string[] {
  const settings = readRecord(props)
  if (type === 'comment') return []
  const typeName = readText(type)
  // An unknown type ends the check with a single finding, because several checks below choose
  // their rules by the type.
  if (!BLOCK_TYPES.includes(typeName)) return [unknownName('块类型（type）', typeName, BLOCK_TYPES)]
  const text = getTextFromContent(content)
  // A camera tag inside the text is checked as if it were a camera block with the tag's props, so
  // its easing is held to the same list.
  return [
    ...checkContent(typeName, settings, content),
    ...checkNeededProps(typeName, settings),
    ...checkSystemScreen(readText(settings.target)),
    ...checkScenes(settings, names),
    ...checkName('转场（transitionMode）', readText(settings.transitionMode), SCENE_TRANSITION_MODES),
    ...checkVoice(settings, names),
    ...checkName('声音类型（soundType）', readText(settings.soundType), BLOCK_SOUND_TYPES),
    ...checkMethodParams(typeName, settings),
    ...checkSkinVariable(typeName, settings, names),
    ...checkMotion(typeName, settings, names),
    ...scanDialogueCameraTags(text).flatMap(({ config }) => checkMotion('camera', readRecord(config?.props), names)),
    ...checkCharacter(typeName, settings, text, names),
  ]
}

/** Text that stands there as such, in a list without a record around it, or where an option has its text. */
function checkContent(type: string, props: Readonly<UnknownRecord>, content: unknown): string[] {
  const isUsable = content === undefined || (Array.isArray(content) && content.every(isRecord))
  const isMissing = ownValue(blockTypes, type)?.showsContent === true && getTextFromContent(content) === ''
  // A narration with props.text and no content is reported, since its text stands in the wrong
  // place; one with no text in either is not.
  const isInProps = isMissing && readText(props.text) !== ''
  return isUsable && !isInProps ? [] : ['content 必须写成 [{ "type": "text", "text": "…" }]，否则文字不会显示']
}

/** Finds a misspelt prop, and one that stands beside the `props` instead of inside. */
function checkNeededProps(type: string, props: Readonly<UnknownRecord>): string[] {
  const needed = ownValue(blockTypes, type)?.needsOneOf
  // One filled prop of the list is enough. Undefined, null and the empty text count as unfilled,
  // while 0 and false count as filled. For a scene with { sceneID: 'station' } nothing matches,
  // and the text names the first prop of the list, "sceneId".
  if (!needed || needed.some((name) => (props[name] ?? '') !== '')) return []
  return [`props 里没有 "${needed[0]}"，这个块不起作用`]
}

function checkSystemScreen(target: string): string[] {
  // 'slot:internal.system.titel' yields 'internal.system.titel'. A target of another form, such as
  // 'a/b', does not match, leaves the slot empty and so passes, which keeps the slots of
  // extensions out of this.
  const [, slot = ''] = /^slot:(internal\..*)/.exec(target) ?? []
  return checkName('系统界面', slot, INTERNAL_SYSTEM_SLOT_IDS)
}

function checkScenes(props: Readonly<UnknownRecord>, { scenes }: ProjectNames): string[] {
  // Scenes of older projects bring their picture themselves.
  if (readText(props.uri) !== '') return []
  return SCENE_PROPS.map((name) => readId(props[name]))
    .filter((id) => id !== EVERYTHING)
    .flatMap((id) => checkName('场景', id, [...scenes.keys()]))
}

function checkVoice(props: Readonly<UnknownRecord>, { voices }: ProjectNames): string[] {
  // The synthetic voice takes the place of the recorded one.
  if (readBooleanProp(props.voiceBlip) === true) return []
  return checkName('语音（voiceHash）', readText(props.voiceHash), voices)
}

function checkMethodParams(type: string, { params, paramsJson }: Readonly<UnknownRecord>): string[] {
  if (type !== 'callExtensionFunction' || readTrimmed(paramsJson) !== '') return []
  // An empty record loses nothing and passes. paramsJson is looked at again because it may hold a
  // record instead of text.
  const isElsewhere = [params, paramsJson].some((value) => unlessEmpty(readRecord(readJsonText(value))))
  return isElsewhere ? ['参数必须写成 "paramsJson": "{…}"（JSON 文本），否则不起作用'] : []
}

/** Finds a skin that does not exist among what is written into the variable that dresses a character. */
function checkSkinVariable(type: string, props: Readonly<UnknownRecord>, { skinsOfVariables }: ProjectNames): string[] {
  const change = type === 'setver' ? convertSetver({ props })?.data : undefined
  const skins = change && skinsOfVariables.get(change.key)
  // Only a plain assignment of a literal can be judged; a value that is taken from a variable or
  // calculated is not known before the game runs.
  if (!skins || change.op !== '=' || change.aKind !== 'lit' || change.bKind !== 'none') return []
  return checkName('皮肤', String(change.a).trim(), skins)
}

function checkCharacter(
  type: string,
  props: Readonly<UnknownRecord>,
  text: string,
  { characters }: ProjectNames,
): string[] {
  const id = readId(props.characterId)
  if (id === '' || id === EVERYTHING) return []
  const known = characters.get(id)
  if (!known) {
    // Somebody who is in no list may speak under a name of the line's own.
    const onlySpeaks = type === 'dialogue' && readText(props.characterName) !== ''
    return onlySpeaks ? [] : [unknownName('角色', id, [...characters.keys()])]
  }
  const named = [readText(props.expression), ...scanDialogueExpressionTags(text).map(({ name }) => name)]
  const findings = named
    .filter((name) => name !== '' && !known.expressions.includes(name))
    .map((name) => `角色 "${id}" ${unknownName('表情', name, known.expressions)}`)
  findings.push(...checkName('皮肤（skin）', readText(props.skin).trim(), known.skins))
  // A dialogue counts as showing its speaker only with showCharacter on, and the text "true" will
  // do. For an unseen speaker the place is not checked, but a named expression gets a finding of
  // its own.
  const isUnseen = type === 'dialogue' && readBooleanProp(props.showCharacter) !== true
  if (!isUnseen) return [...findings, ...checkPlace(props, known)]
  if (named.some(Boolean)) findings.push('表情需要 "showCharacter": true 才会显示')
  return findings
}

function checkPlace(props: Readonly<UnknownRecord>, { positions, distances }: CharacterNames): string[] {
  if (props.placementMode === 'custom') return []
  // With an empty list there is nothing to compare with, so the check is skipped instead of
  // rejecting whatever name is there.
  return [
    ...(positions.length > 0 ? checkName('位置（position）', readText(props.position), positions) : []),
    ...(distances.length > 0 ? checkName('远近（distance）', readText(props.distance), distances) : []),
  ]
}
