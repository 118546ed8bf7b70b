import { ownValue, type UnknownRecord } from '@engine/base/records'
import { readJsonText } from '@engine/content/optional-fields'
import { readId, readList, readRecord, readText, readTrimmed } from '@engine/content/read'
import { normalizeActionParams } from '@engine/scripting/expressions/extension-params'
import { DEFAULT_SHELL_EXTENSION_ID } from '@engine/types/extension'
import type { ManifestChapter } from '@engine/types/project'
import { checkName } from './project-names'
import { storedBlocksOf } from './stored-blocks'

/** Notes, drafts and ends, whose id nothing looks for. */
const TYPES_WITHOUT_ID = ['comment', 'paragraph', 'cmdDraft', 'choiceEnd', 'conditionEnd', 'performanceEnd']

const ADD_FRAGMENT_TO_GALLERY = `${DEFAULT_SHELL_EXTENSION_ID}/add-fragment-to-gallery`

export interface StoredChapter extends Pick<ManifestChapter, 'id' | 'sourceId' | 'file'> {
  content: unknown
}

interface Finding {
  file: string
  text: string
}

/** What only all chapters together can tell. */
export function checkStory(chapters: readonly StoredChapter[]): Finding[] {
  // Several chapters may be played from one file.
  const files = new Map(chapters.map(({ file, content }) => [file, content]))
  const placesOfIds = new Map<string, string>()
  return [...files].flatMap(([file, content]) =>
    storedBlocksOf(content).flatMap(({ block, place, isSwitchedOff }) => {
      if (isSwitchedOff) return []
      const findings = [...checkId(block, `${file} ${place}`, placesOfIds), ...checkGalleryFragment(block, chapters)]
      return findings.map((finding) => ({ file, text: `${place}：${finding}` }))
    }),
  )
}

/** Translations, saves and the answers of conditions are found by the id. */
function checkId({ id, type }: Readonly<UnknownRecord>, place: string, placesOfIds: Map<string, string>): string[] {
  const name = readId(id).trim()
  if (name === '' || TYPES_WITHOUT_ID.includes(readText(type))) return []
  const taken = placesOfIds.get(name)
  if (taken === undefined) placesOfIds.set(name, place)
  return taken === undefined ? [] : [`id 已经用于 ${taken}，翻译、条件和存档会弄错`]
}

function checkGalleryFragment({ props }: Readonly<UnknownRecord>, chapters: readonly StoredChapter[]): string[] {
  const { target, paramsJson } = readRecord(props)
  if (target !== ADD_FRAGMENT_TO_GALLERY) return []
  const params = normalizeActionParams(readJsonText(paramsJson))
  const read = (name: string) => {
    const param = ownValue(params, name)
    return param?.kind === 'lit' ? readTrimmed(param.value) : ''
  }
  const chapterId = read('chapterId')
  const idsOf = ({ id, sourceId = id, content }: StoredChapter) => [id, sourceId, readId(readRecord(content).id)]
  const unknownChapter = checkName('章节（chapterId）', chapterId, chapters.flatMap(idsOf))
  if (unknownChapter.length > 0) return unknownChapter
  const meant = chapterId ? chapters.filter((chapter) => idsOf(chapter).includes(chapterId)) : chapters
  return checkName('片段（fragment）', read('fragment'), meant.flatMap(fragmentIdsOf))
}

function fragmentIdsOf({ content }: StoredChapter): string[] {
  return readList(readRecord(content).fragments).map((fragment) => readId(readRecord(fragment).id))
}
