import type { CharacterStage } from './character-stage'
import type { CharacterStyles } from './character-styles'
import type { CharacterFocusControl } from './focus/character-focus'
import type { CharacterMotion } from './motion/character-motion'
import type { CharacterPlacements } from './motion/character-placements'
import type { CharacterPoses } from './pose/character-poses'

/** The controller's collaborators, for the requests that need several of them. */
export interface CharacterParts {
  readonly stage: CharacterStage
  readonly motion: CharacterMotion
  readonly placements: CharacterPlacements
  readonly poses: CharacterPoses
  readonly styles: CharacterStyles
  readonly focus: CharacterFocusControl
}
