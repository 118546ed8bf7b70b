/*
 * Chooses the image for each state of an option and draws each chosen asset once, marked with the
 * states that it serves. A load error travels back through `onError` into the list of failed
 * assets. That causes a new render, in which the failed asset has no URL and the next candidate of
 * the state is taken. The list's background shares this bookkeeping but has no substitute.
 */
import { readOneOf, readTrimmed } from '@engine/content/read'
import type { VisualUIProps } from '@engine/types/visual-ui'
import { type ReactNode, useState } from 'react'
import { type AssetUrlResolver, cssUrl, resolveSafeAssetUrl } from '../../../text/paint/css-values'
import { Picture } from '../controls'
import { CHOICE_STATES, type ChoiceState } from './entries'

/** For each state, the props whose image serves it, the best first. */
const IMAGE_PROPS: Readonly<Record<ChoiceState, readonly string[]>> = {
  normal: ['itemImage'],
  hover: ['itemHoverImage', 'itemImage'],
  pressed: ['itemPressedImage', 'itemHoverImage', 'itemImage'],
  disabled: ['itemDisabledImage', 'itemImage'],
}

interface ChoiceImageLayer {
  asset: string
  url: string
  states: ChoiceState[]
}

/** The list's background and the image layers of an option. An image that fails to load gives way to the next best. */
export function useChoiceImages(
  listProps: VisualUIProps,
  itemProps: VisualUIProps,
  resolveAssetUrl: AssetUrlResolver,
): { background: ReactNode; optionImages: ReactNode } {
  const backgroundAsset = readTrimmed(listProps.bgImage)
  const candidates = (state: ChoiceState) => IMAGE_PROPS[state].map((prop) => readTrimmed(itemProps[prop]))
  // The signature holds the background and the candidates of every state, so a change to one of
  // these names clears the failures and lets the images be tried again.
  const { failed, markFailed } = useFailedAssets([backgroundAsset, ...CHOICE_STATES.flatMap(candidates)].join('\n'))
  const urlOf = (asset: string) => (failed.includes(asset) ? undefined : resolveSafeAssetUrl(asset, resolveAssetUrl))

  const layers = new Map<string, ChoiceImageLayer>()
  for (const state of CHOICE_STATES) {
    // `urlOf` serves as the test, so an asset that failed or has no usable URL is passed over.
    const asset = candidates(state).find(urlOf)
    const url = asset && urlOf(asset)
    // States with the same asset share a layer. If just `itemImage` is set, the four states end up
    // in one layer rather than in four copies of the picture.
    if (asset && url) layers.set(asset, { asset, url, states: [...(layers.get(asset)?.states ?? []), state] })
  }

  return {
    background: (
      <Picture
        src={urlOf(backgroundAsset)}
        data-visual-ui-choice-list-background=""
        onError={() => markFailed(backgroundAsset)}
      />
    ),
    optionImages: [...layers.values()].map((layer) => (
      <ChoiceItemImage
        key={layer.asset}
        layer={layer}
        asBackground={listProps.itemImageAsBackground === true}
        fit={readOneOf(listProps.itemImageFit, ['contain', 'cover'], 'fill')}
        onError={() => markFailed(layer.asset)}
      />
    )),
  }
}

/** Forgets the failures when the list names other assets. */
function useFailedAssets(signature: string) {
  const [state, setState] = useState<{ signature: string; failed: readonly string[] }>({ signature, failed: [] })
  // Setting state during render makes React render again before it goes on to the children, so
  // they never see stale failures. The comparison ends the loop, as the new state carries the
  // current signature.
  if (state.signature !== signature) setState({ signature, failed: [] })
  // The updater form keeps both failures when two images fail before the next render.
  const markFailed = (asset: string) => setState((last) => ({ ...last, failed: [...last.failed, asset] }))
  return { failed: state.failed, markFailed }
}

interface ImageProps {
  layer: ChoiceImageLayer
  asBackground: boolean
  fit: 'fill' | 'contain' | 'cover'
  onError(): void
}

function ChoiceItemImage({ layer, asBackground, fit, onError }: ImageProps) {
  const marks = {
    className: 'vui-picture vui-choice-item-image',
    'data-choice-image-states': layer.states.join(' '),
    'aria-hidden': true,
  }
  if (!asBackground) return <Picture {...marks} src={layer.url} style={{ objectFit: fit }} onError={onError} />
  // `fill` is a value of `object-fit` but not of `background-size`, where 100% 100% stretches the
  // picture in the same way.
  const background = `${cssUrl(layer.url)} center / ${fit === 'fill' ? '100% 100%' : fit} no-repeat`
  return (
    <span {...marks} style={{ background }}>
      {/* A background reports no load error. */}
      <Picture src={layer.url} style={{ opacity: 0 }} onError={onError} />
    </span>
  )
}
