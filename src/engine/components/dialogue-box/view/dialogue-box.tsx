/*
 * Draws the dialogue box from the controller's store and style, and moves the story on while it is
 * mounted. Two effects connect the controller to the player's input and to a TextPacer, and both
 * are undone on unmount or when the controller changes. What the author's style says becomes layer
 * placements and one style sheet whose rules are tied to this box by a scope. The elements from
 * useBoxElements go to the layers as refs, so they have to be rendered even while no style is
 * there.
 */
import { useStore } from '@engine/base/reactive-store'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { BuiltinInputAction } from '@engine/types/input'
import { ContentUIStatus } from '@engine/types/kinds'
import { useDialogueImageReadiness } from '@engine/ui/assets/use-dialogue-image-readiness'
import { DEFAULT_DIALOGUE_BOX_V2_CONFIG } from '@engine/ui/built-in/default-styles'
import { useCssScope } from '@engine/ui/text/authored-css'
import { resolveSafeAssetUrl } from '@engine/ui/text/paint/css-values'
import { dialogueLayerRectStyle } from '@engine/ui/text/paint/layer-geometry'
import { useEffect, useMemo } from 'react'
import { listenForTextInput } from '../../reading/text-input'
import { TextPacer } from '../../reading/text-pacer'
import { readDialogue } from '../advance-line'
import type { QEVDialogueBoxController } from '../dialogue-box-controller'
import { dialogueBoxCss } from './box-css'
import { BoxWaitCursor } from './box-wait-cursor'
import { NameCard } from './name-card'
import { TextLayer } from './text-layer'
import { useBoxElements } from './use-box-elements'
import { type BoxPartProps, layerPlacement, useAssetUrlResolver, useBoxStyle } from './use-box-state'
import './dialogue-box.css'

/** Backdrop, frame, name card, text and wait cursor of the line on show, and the input that moves it on. */
export function UIDialogueBox({ controller }: { controller: QEVDialogueBoxController }) {
  const style = useBoxStyle(controller)
  // The layers exist before the first line has brought a style, so that the controller has somewhere to type.
  const box = { controller, style: style ?? DEFAULT_DIALOGUE_BOX_V2_CONFIG }
  const pos = useStore(controller.store, (state) => state.pos)
  const size = useStore(controller.store, (state) => state.size)
  const elements = useBoxElements(controller)
  // The attributes go on the outermost element and the selector into the style sheet. Both must
  // come from the same scope, or the rules match nothing.
  const scope = useCssScope()
  const readiness = useBackgroundReadiness(box)

  useEffect(() => listenForDialogueInput(controller), [controller])
  useEffect(() => {
    // Without destroy, a pacer left from an earlier mount would go on working on the same
    // controller beside the new one.
    const pacer = new TextPacer(readDialogue(controller))
    return () => pacer.destroy()
  }, [controller])

  return (
    <div {...scope.attributes} dir="ltr" data-dialogue-assets={readiness}>
      <BoxStyleSheet {...box} root={scope.selector} />
      <div ref={elements.backdrop} className="dialogue-box-container" style={layerPlacement(box, 'backdrop')} />
      <div ref={elements.frame} className="dialog-bg" style={layerPlacement(box, 'frame')}>
        <div data-visual-ui-dialogue-layer="frame" aria-hidden="true" />
      </div>
      <div ref={elements.box} className="dialogue-box" style={dialogueLayerRectStyle({ ...pos, ...size })} />
      <NameCard {...box} elements={elements} />
      <TextLayer {...box} elements={elements}>
        {style && <BoxWaitCursor {...box} inline />}
      </TextLayer>
      {style && <BoxWaitCursor {...box} />}
    </div>
  )
}

function BoxStyleSheet({ controller, style, root }: BoxPartProps & { root: string }) {
  const { application, store } = controller
  // Not passed to the builder. It is a dependency so that the CSS is built anew when the box
  // closes or opens.
  const isClosed = useStore(store, (state) => state.status === ContentUIStatus.Destroyed)
  // Taken apart into two numbers, so that a new viewport object of the same size does not rebuild
  // the CSS.
  const { width, height } = application.getUIViewport()
  // biome-ignore lint/correctness/useExhaustiveDependencies: the builders read the status and the viewport from the engine
  const css = useMemo(
    () => dialogueBoxCss(root, style, application),
    [root, style, application, isClosed, width, height],
  )
  return <style>{css}</style>
}

/**
 * Watches two pictures, the box's background and the name card's. A surface without an image still
 * has its place in the list, with an undefined asset id.
 */
function useBackgroundReadiness({ controller, style: { appearance } }: BoxPartProps) {
  const resolveUrl = useAssetUrlResolver(controller.application)
  const surfaces = [appearance.box, appearance.name_card]
  return useDialogueImageReadiness(
    surfaces.map(({ background }) => resolveSafeAssetUrl(background.image?.asset_id, resolveUrl)),
  )
}

/** Opens the dialogue's input channel and answers it. Returns the remover. */
function listenForDialogueInput(controller: QEVDialogueBoxController): () => void {
  // The channel is registered before the listener is attached. Ordinary reading input goes through
  // readDialogue, and the table adds hiding the box and replaying the voice.
  const { application } = controller
  application.getSubSystem(QEVEngineSubSystem.DeviceInputSystem).registerDialogueChannel()
  return listenForTextInput(readDialogue(controller), {
    [BuiltinInputAction.HideDialogue]: () =>
      void application.getSubSystem(QEVEngineSubSystem.DialogueSystem).hideDialogueIfNeeded(),
    [BuiltinInputAction.ReplayVoice]: () =>
      application.getSubSystem(QEVEngineSubSystem.SoundSystem).replayRecentVoice(),
  })
}
