import type { BlockProps } from '@engine/types/chapter'
import type { Dice } from './dice'
import type { Statement } from './writer'

const SECTION_CHOICES = ['keep', 'keep', 'set', 'custom', 'custom', 'off']

/** What the rule blocks take from the project when a section is "set". */
export const PERFORMANCE_SETTINGS = {
  portraitMotion: { enter: { preset: 'rise' }, exit: { preset: 'fade' } },
  portraitPerformance: {
    rule: { inactiveAlpha: 0.6, focusMotionStrength: 0.5, focusMotionCameraZoom: 1.2 },
    expressionTransition: { durationMs: 200 },
    cameraStagings: [
      {
        id: 'pair',
        slots: [
          { id: 'near', left: 25, top: 55, depth: 1 },
          { id: 'far', left: 70, top: 45, depth: 2 },
        ],
      },
    ],
  },
}

function styles(dice: Dice): BlockProps {
  return {
    speakingScale: dice.pick([1, 1.1]),
    inactiveAlpha: dice.pick([1, 0.6]),
    othersState: dice.pick(['inactive', 'listening']),
    narrationState: dice.pick(['listening', 'inactive', 'keep']),
    transitionDuration: dice.pick([0, 200]),
    transitionBlocking: dice.oneIn(4),
  }
}

function motions(dice: Dice): BlockProps {
  return {
    entryMotionPreset: dice.pick(['none', 'classic', 'slide']),
    entryMotionWait: dice.oneIn(2),
    exitMotionPreset: dice.pick(['none', 'classic', 'zoom']),
    exitMotionWait: dice.oneIn(2),
    expressionTransitionMode: dice.pick(['inherit', 'custom']),
  }
}

function camera(dice: Dice): BlockProps {
  return {
    focusMotionEnabled: !dice.oneIn(4),
    focusMotionCameraMode: dice.pick(['spatial', 'spatial', 'real']),
    focusMotionDefocusDistance: dice.pick([undefined, 1.5]),
    focusMotionCameraZoom: dice.pick([undefined, 1.3]),
    focusMotionNarrationCamera: dice.pick(['keep', 'center']),
    focusMotionNarrationCameraZoom: dice.pick([undefined, 1.1]),
    focusMotionBackgroundMode: dice.pick(['fixed', 'follow']),
    focusMotionCharacterZoomMode: dice.pick(['fixed', 'follow']),
    focusMotionCenterMode: dice.pick(['position', 'anchor']),
    focusMotionEntryMode: dice.pick(['direct', 'afterEnter']),
    focusMotionWaitPreviousExit: dice.oneIn(4),
    focusMotionFollowMode: dice.pick(['tween', 'follow']),
    focusMotionRealMotion: dice.pick(['cut', 'smooth', 'follow']),
    focusMotionRealNarration: dice.pick(['full', 'keep']),
  }
}

/** Plain rules and performance-state blocks. What they do shows at the lines that follow them. */
export function ruleStatements(cast: readonly string[]): Statement[] {
  return [
    {
      weight: 4,
      write: ({ dice, block }) => [
        block('portraitStyleRule', {
          portraitMotionSemanticsVersion: dice.pick([0, 2, 2]),
          enabled: !dice.oneIn(8),
          focusMotionBreathEnabled: dice.oneIn(3),
          ...styles(dice),
          ...motions(dice),
          ...camera(dice),
        }),
      ],
    },
    {
      weight: 7,
      write: ({ dice, block }) => [
        block('portraitStyleRule', {
          performanceStateVersion: 1,
          stateSpeaking: dice.pick(SECTION_CHOICES),
          stateMotion: dice.pick(SECTION_CHOICES),
          stateBreath: dice.pick(SECTION_CHOICES),
          stateCrossfade: dice.pick(SECTION_CHOICES),
          stateCamera: dice.pick(['keep', 'off', 'spatial', 'real']),
          stateStaging: dice.pick(['keep', 'keep', 'none', 'pair']),
          stateStagingCast: JSON.stringify({ near: dice.pick(cast), far: dice.pick(cast) }),
          ...styles(dice),
          ...motions(dice),
        }),
      ],
    },
  ]
}
