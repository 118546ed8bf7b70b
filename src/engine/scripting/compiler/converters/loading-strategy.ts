import { attempt, errorMessage } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { isRecord } from '@engine/base/records'
import { readList } from '@engine/content/read'
import { readJsonText } from '@engine/content/stage/optional-fields'
import type { BlockConverter, BlockProps, ChapterCompileContext } from '@engine/types/chapter'
import type { CharacterExpression, CharacterRecord } from '@engine/types/character-record'
import type { DialogueSpeakerPortrait } from '@engine/types/dialogue'
import type { OPNode, PreloadResource } from '@engine/types/operation'
import { OPChangeCharacter } from '../../operations/character/change-character'
import { OPLoadingStrategy } from '../../operations/flow/loading-strategy'
import { normalizeLoadingStrategy } from '../../preload/loading-strategy'

const log = createLogger('[blocks-to-ops]')

/** A selection preloads whatever a block with the same props would show, so it asks that block's converter. */
export interface LoadingResourceSources {
  scene: BlockConverter
  showCharacter: BlockConverter
  /** The dialogue box's portrait for the expression, in the skin that the selection locks. */
  speakerPortrait?(
    character: CharacterRecord,
    expression: CharacterExpression,
    selection: BlockProps,
    context: ChapterCompileContext | undefined,
  ): DialogueSpeakerPortrait | undefined
}

export function createLoadingStrategyConverter(sources: LoadingResourceSources): BlockConverter {
  return ({ props = {} }, context, _dialogueGroup, compile) => {
    const convert = (type: 'scene' | 'showCharacter', selection: BlockProps) =>
      [sources[type]({ type, props: selection }, context, {}, compile) ?? []].flat()

    function* sceneResources({ sceneId }: BlockProps): Generator<PreloadResource> {
      const exists = context?.dataSource?.getScenes?.().some((scene) => scene.id === sceneId)
      if (!exists) throw new Error('加载策略引用的场景不存在')
      yield* convert('scene', { sceneId }).flatMap(texturesOf)
    }

    function* characterResources(selection: BlockProps): Generator<PreloadResource> {
      const character = context?.dataSource?.getCharacters?.().find(({ id }) => id === selection.characterId)
      const expression = character?.expressions?.find(({ name }) => name === selection.expression)
      if (!character || !expression) throw new Error('加载策略引用的角色表情不存在')
      const shown = convert('showCharacter', selection).find((node) => node instanceof OPChangeCharacter)
      if (!shown) throw new Error('加载策略引用的立绘资源不可用')
      yield* stagePortraitResources(shown)

      const portrait = sources.speakerPortrait?.(character, expression, selection, context)
      if (portrait) yield { kind: 'dialogue-portrait', portrait }
    }

    const resources: PreloadResource[] = []
    const selections = props.mode === 'manual' ? parseLoadingResourceSelections(props.resourcesJson) : []
    for (const selection of selections) {
      const selected = selection.kind === 'scene' ? sceneResources(selection) : characterResources(selection)
      // A stale entry costs its own preload and no more: the game must still start.
      attempt(
        () => {
          for (const resource of selected) resources.push(resource)
        },
        (error) => log.error(errorMessage(error), selection),
      )
    }
    return new OPLoadingStrategy(normalizeLoadingStrategy({ ...props, resources }))
  }
}

function parseLoadingResourceSelections(authored: unknown): BlockProps[] {
  return readList(readJsonText(authored)).filter(isRecord)
}

function stagePortraitResources(node: OPChangeCharacter): PreloadResource[] {
  const { spine, live2d } = node.data
  if (spine) return [{ kind: 'spine', config: spine }]
  return live2d ? [{ kind: 'live2d', config: live2d }] : texturesOf(node)
}

function texturesOf(node: OPNode): PreloadResource[] {
  return node.getPreloadURIs().map((uri) => ({ kind: 'texture', uri }))
}
