import type { Size } from '@engine/base/coordinates'
import type { TweenGroup } from '@engine/base/tweens'
import { isOneOf } from '@engine/content/read'
import {
  ADVANCED_SCENE_TRANSITION_MODES,
  type AdvancedSceneTransitionMode,
  type SceneTransitionOptions,
} from '@engine/types/scene'
import type { Container, Texture } from 'pixi.js'

export function isAdvancedSceneTransitionMode(mode: unknown): mode is AdvancedSceneTransitionMode {
  return isOneOf(mode, ADVANCED_SCENE_TRANSITION_MODES)
}

/** All that a transition needs of a stage sprite. */
export interface TransitionSprite {
  readonly rawSprite: Container
}

/** Where and for how long a transition plays. The size is the stage's, measured inside the container. */
export interface TransitionStage extends Size {
  container: Container | undefined
  tweenGroup: TweenGroup
  duration: number
}

export interface SceneTransitionRequest extends TransitionStage {
  mode: AdvancedSceneTransitionMode
  options?: SceneTransitionOptions
  renderResolution: number
  oldSprites: readonly TransitionSprite[]
  newSprites: readonly TransitionSprite[]
  ruleTexture?: Texture
  /** Runs while a fade hides the whole stage. */
  onMidpoint?: () => Promise<void>
}
