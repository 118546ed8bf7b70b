/*
 * Restyles up to five elements of a dialogue page as paper: backdrop, frame, nameplate, text and
 * wait cursor. The patches are built on each call because three of them name images in the given
 * asset folder, and applyElementPatches lays them over the elements with matching ids. Nothing is
 * added, removed or reordered, so an element that the page lacks stays absent.
 */
import type { VisualUIDocument } from '@engine/types/visual-ui'
import { applyElementPatches, type ElementPatches } from './elements'
import { PAPER_SERIF } from './fonts'

/**
 * Props are merged one level deep, so this object replaces a stored linearGradient whole, and a
 * field left out here would be lost. Frame and nameplate share the one object, so nothing may
 * write to it.
 */
const NO_GRADIENT = { enabled: false, angle: 0, startColor: 'transparent', endColor: 'transparent' }
/**
 * The radius is added at each use and repeats the border-radius in the customCss of the same
 * element, so the two must change together.
 */
const NO_BORDERS = { borderTop: '', borderRight: '', borderBottom: '', borderLeft: '', boxShadow: '' }
const TRANSPARENT = { fill: 'transparent', borderColor: 'transparent', borderWidth: 0, opacity: 100 }

function patchesFor(assetFolder: string): ElementPatches {
  // The rects are page coordinates that depend on each other. The nameplate ends at y 719 + 84 =
  // 803 and so overlaps the frame, which starts at 782, by 21. The text ends at 958, and the
  // cursor sits below it from 983 to 1010, still inside the frame, which ends at 1050.
  return {
    'dialogue-backdrop': {
      style: {
        fill: 'transparent',
        opacity: 0,
        backdropBlur: 0,
        customCss:
          'background: radial-gradient(circle at 50% 36%, transparent 49%, rgba(27,36,41,.13) 112%); pointer-events: none;',
      },
    },
    'dialogue-frame': {
      rect: { x: 28, y: 782, w: 1864, h: 268 },
      style: {
        ...TRANSPARENT,
        radius: 30,
        backdropBlur: 8,
        fontFamily: PAPER_SERIF,
        customCss:
          'overflow: hidden; border-radius: 32px 30px 26px 26px; box-shadow: 0 17px 28px rgba(42,51,55,.17), inset 0 1px rgba(255,255,255,.98), inset 0 -1px rgba(177,155,128,.18);',
      },
      props: {
        backgroundImage: `${assetFolder}/dialogue-paper-panel.svg`,
        backgroundImageFit: 'cover',
        backgroundImagePosition: 'center',
        backgroundImageRepeat: 'no-repeat',
        linearGradient: NO_GRADIENT,
        frameDecoration: { ...NO_BORDERS, borderRadius: '32px 30px 26px 26px' },
      },
    },
    'dialogue-name': {
      rect: { x: 68, y: 719, w: 302, h: 84 },
      style: {
        ...TRANSPARENT,
        color: '#303a3f',
        radius: 12,
        fontSize: 34,
        fontFamily: PAPER_SERIF,
        fontWeight: 500,
        letterSpacing: 10,
        textAlign: 'center',
        customCss:
          'overflow: hidden; border-radius: 9px 60px 12px 12px; box-shadow: 0 8px 18px rgba(62,77,85,.13), inset 0 1px rgba(255,255,255,.92);',
      },
      props: {
        backgroundImage: `${assetFolder}/dialogue-nameplate.svg`,
        backgroundImageFit: 'stretch',
        backgroundImagePosition: 'center',
        backgroundImageRepeat: 'no-repeat',
        linearGradient: NO_GRADIENT,
        frameDecoration: { ...NO_BORDERS, borderRadius: '9px 60px 12px 12px' },
        lineHeight: 1.5,
        textShadows: [],
        hideBackgroundWhenEmpty: true,
        textStroke: { width: 0, color: '#000000' },
      },
    },
    'dialogue-text': {
      rect: { x: 187, y: 824, w: 1542, h: 134 },
      style: {
        ...TRANSPARENT,
        fontSize: 30,
        color: '#3d4448',
        radius: 0,
        fontFamily: PAPER_SERIF,
        fontWeight: 500,
        letterSpacing: 4,
        textAlign: 'left',
      },
      props: { lineHeight: 1.75, textShadows: [] },
    },
    'dialogue-wait-cursor': {
      rect: { x: 1704, y: 983, w: 45, h: 27 },
      style: { color: '#e77c69', opacity: 100 },
      props: {
        source: 'image',
        imageAsset: `${assetFolder}/dialogue-wait-petal.svg`,
        shape: 'diamond',
        accentColor: '#f5b0a5',
        animation: 'sway',
        durationMs: 1650,
      },
    },
  }
}

export function springBookDialogue(document: VisualUIDocument, assetFolder: string): VisualUIDocument {
  return { ...document, elements: applyElementPatches(document.elements, patchesFor(assetFolder)) }
}
