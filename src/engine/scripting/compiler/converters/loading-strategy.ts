/*
 * Compiles a loadingStrategy block into an operation that carries the resources to preload. The
 * authored selections are parsed from JSON and resolved one by one, as a scene or as a character's
 * expression, through the same converters and resolvers that display blocks use, so that the
 * preloaded files match what is later shown. The resolvers report a stale selection by throwing,
 * and the main loop logs the error and goes on.
 */
import { attempt, errorMessage } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { isRecord } from '@engine/base/records'
import { readJsonText } from '@engine/content/optional-fields'
import { readId, readList } from '@engine/content/read'
import type { BlockConverter, BlockProps, ChapterCompileContext } from '@engine/types/chapter'
import type { PreloadResource } from '@engine/types/operation'
import { portraitResources } from '../../operations/character/portrait-resources'
import { OPLoadingStrategy } from '../../operations/flow/loading-strategy'
import { normalizeLoadingStrategy } from '../../preload/loading-strategy'
import type { BlockType } from '../block-type'
import { refusedInSegments } from '../performance/part'
import { findCharacter } from './character/lookup'
import { resolveCharacterPresentation } from './character/presentation'
import { resolveBlockSkin } from './character/skins'
import { resolvePreloadableSpeakerPortrait } from './character/speaker-portrait'
import { convertScene } from './scene/scene'
import { findScene } from './scene/scene-record'

const log = createLogger('[blocks-to-ops]')

type Context = ChapterCompileContext | undefined

const convertLoadingStrategy: BlockConverter = ({ props = {} }, context) => {
  // Outside manual mode the list is not even parsed, and the strategy gets no resources.
  const selections = props.mode === 'manual' ? parseLoadingResourceSelections(props.resourcesJson) : []
  const resources: PreloadResource[] = []
  for (const selection of selections) {
    // Whatever is not marked as a scene is treated as a character, so an entry without a kind
    // still works. The resolver runs before the push, so one that throws adds nothing.
    const resourcesOf = selection.kind === 'scene' ? sceneResources : characterResources
    // A stale entry costs its own preload and no more: the game must still start.
    attempt(
      () => resources.push(...resourcesOf(selection, context)),
      (error) => log.error(errorMessage(error), selection),
    )
  }
  // The resolved list comes after the spread, so that a prop of the same name cannot replace it.
  return new OPLoadingStrategy(normalizeLoadingStrategy({ ...props, resources }))
}

function parseLoadingResourceSelections(authored: unknown): BlockProps[] {
  // Entries that are not records are dropped silently, which lets the resolvers read members
  // without a check.
  return readList(readJsonText(authored)).filter(isRecord)
}

function sceneResources({ sceneId }: BlockProps, context: Context): PreloadResource[] {
  // Checked up front so that a deleted scene is reported as such and does not reach the converter.
  if (!findScene(context, sceneId)) throw new Error('加载策略引用的场景不存在')
  // A made-up scene block with nothing but the id goes through the ordinary converter, whose
  // operation knows its own files.
  const uris = convertScene({ type: 'scene', props: { sceneId } }, context)?.getPreloadURIs() ?? []
  return uris.map((uri) => ({ kind: 'texture', uri }))
}

function characterResources(selection: BlockProps, context: Context): PreloadResource[] {
  const character = findCharacter(context, { id: readId(selection.characterId), name: '' })
  // Names must match exactly, so an expression renamed since the list was written counts as stale.
  const expression = character?.expressions.find(({ name }) => name === selection.expression)
  if (!character || !expression) throw new Error('加载策略引用的角色表情不存在')
  // The selection doubles as the props of a showCharacter block, so its expression and skin are
  // read as that block would read them.
  const presentation = resolveCharacterPresentation({ type: 'showCharacter', props: selection }, context)
  if (!presentation) throw new Error('加载策略引用的立绘资源不可用')

  const onStage = portraitResources(presentation.data)
  const skin = resolveBlockSkin(character, selection.skin)
  const portrait = resolvePreloadableSpeakerPortrait(character, expression, skin, context)
  // The box portrait is an extra: without one, the stage resources still count.
  return portrait ? [...onStage, { kind: 'dialogue-portrait', portrait }] : onStage
}

export const loadingStrategy: BlockType = {
  convert: convertLoadingStrategy,
  performance: refusedInSegments('loading-strategy'),
}
