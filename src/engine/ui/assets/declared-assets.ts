import { isObject, isRecord, type UnknownRecord } from '@engine/base/records'
import { readLooseNumber, readTrimmed } from '@engine/content/read'
import type { VisualUIDocument } from '@engine/types/visual-ui'
import type { AssetUrlResolver } from '../text/paint/css-values'
import { containsDialogueVariableToken } from '../text/variable-references'
import { cssImageUrls } from './css-resources'
import { visualUIImageUrl } from './images'
import { glyphSample, MAX_SAMPLED_TEXT_LENGTH, sortedUnique, type VisualUIAssetNeeds } from './needs'

const IMAGE_FIELD = /^(?:asset|image(?:On|Off|Hover|Pressed|Checked|Unchecked)?)$|(?:Image|Asset)$/
/** Only the authoring preview shows it, so a game need not ship the file. */
const PREVIEW_IMAGE_FIELD = 'previewPortraitAsset'
const OTHER_MEDIA = /\.(?:mp3|ogg|wav|flac|m4a|aac|mp4|webm|json|atlas|ttf|otf|woff2?)(?:[?#].*)?$/i
const EMBEDDED_IMAGE = /^data:image\//i
const TEXT_FIELDS = new Set([
  'text',
  'title',
  'label',
  'toolbarLabel',
  'description',
  'placeholder',
  'confirmText',
  'cancelText',
])
/** Counters, dates and page numbers are filled in later. */
const DIGITS = '0123456789'

/** A wrong yes is costly: the value of `imageFit` would be requested as a file, and its failure cover the screen. */
function isVisualUIImageAssetPropKey(key: string): boolean {
  return key !== PREVIEW_IMAGE_FIELD && IMAGE_FIELD.test(key)
}

/** What a document names, whether shown or not. Without a resolver, images are listed by their asset references. */
export function collectVisualUIAssets(
  { elements }: Pick<VisualUIDocument, 'elements'>,
  resolveAssetUrl?: AssetUrlResolver,
): VisualUIAssetNeeds {
  const images: string[] = []
  const shorthands: string[] = []
  let texts = ''

  function readField(key: string, value: string): void {
    if (TEXT_FIELDS.has(key)) texts += value
    else if (key === 'customCss') images.push(...cssImageUrls(value).filter((url) => EMBEDDED_IMAGE.test(url)))
    else if (isVisualUIImageAssetPropKey(key) && !containsDialogueVariableToken(value) && !OTHER_MEDIA.test(value)) {
      images.push(resolveAssetUrl ? visualUIImageUrl(resolveAssetUrl(value)) : value)
    }
  }

  // An extension's patch of an element may contain a cycle.
  const visited = new Set<object>()
  function visit(container: object): void {
    if (visited.has(container)) return
    visited.add(container)
    if (isRecord(container) && readTrimmed(container.fontFamily)) shorthands.push(fontShorthand(container))
    for (const [key, value] of Object.entries(container)) {
      if (isObject(value)) visit(value)
      else if (readTrimmed(value)) readField(key, readTrimmed(value))
    }
  }

  visit(elements)
  const text = glyphSample(texts.slice(0, MAX_SAMPLED_TEXT_LENGTH) + DIGITS)
  return { images: sortedUnique(images), fonts: sortedUnique(shorthands).map((css) => ({ css, text })) }
}

function fontShorthand({ italic, fontWeight, fontSize, fontFamily }: UnknownRecord): string {
  const weight = readTrimmed(fontWeight) || readLooseNumber(fontWeight, 0) || 400
  const size = readLooseNumber(fontSize, 0) || 16
  return `${italic ? 'italic ' : ''}${weight} ${size}px ${readTrimmed(fontFamily)}`
}
