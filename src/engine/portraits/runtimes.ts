import type { AssetsServerSystemApi } from '@engine/types/assets'
import type { DifferentialPortraitConfig, Live2DPortraitConfig, SpinePortraitConfig } from '@engine/types/portrait'
import type { DifferentialPortraitHooks, PortraitDisplay } from '@engine/types/portrait-display'
import { fetchHanShapes } from './lip-sync/han-shapes'
import { portraitPreloadKey } from './portrait-keys'
import { takePreparedPortrait } from './prepared-portraits'

interface Live2DLoadOptions {
  /** Overrides the address of the Cubism Core. */
  coreUrl?: string
}

interface DifferentialPortraitRuntime {
  createDifferentialPortraitDisplay(
    config: DifferentialPortraitConfig,
    assets: AssetsServerSystemApi,
    hooks?: DifferentialPortraitHooks,
  ): Promise<PortraitDisplay>
}

interface Live2DPortraitRuntime {
  loadLive2DPortraitDisplay(
    config: Live2DPortraitConfig,
    assets: AssetsServerSystemApi,
    options?: Live2DLoadOptions,
  ): Promise<PortraitDisplay>
}

interface SpinePortraitRuntime {
  loadSpinePortraitDisplay(config: SpinePortraitConfig, assets: AssetsServerSystemApi): Promise<PortraitDisplay>
}

/**
 * The only way to a runtime. Each belongs behind a dynamic import here, so that a project without such portraits
 * never loads it. Tests spy on these to put their own displays in.
 */
export const portraitRuntimes = {
  differential: (): Promise<DifferentialPortraitRuntime> =>
    withMouthShapes(import('./differential/differential-portrait-runtime')),
  live2d: (): Promise<Live2DPortraitRuntime> => withMouthShapes(import('./live2d/live2d-portrait')),
  spine: (): Promise<SpinePortraitRuntime> => withMouthShapes(import('./spine/spine-portrait-runtime')),
}

async function withMouthShapes<Runtime>(runtime: Promise<Runtime>): Promise<Runtime> {
  const [fetched] = await Promise.all([runtime, fetchHanShapes()])
  return fetched
}

/** Always a new display: of a layered portrait only the textures are preloaded. */
export async function createDifferentialPortraitDisplay(
  config: DifferentialPortraitConfig,
  assets: AssetsServerSystemApi,
  hooks?: DifferentialPortraitHooks,
): Promise<PortraitDisplay> {
  return (await portraitRuntimes.differential()).createDifferentialPortraitDisplay(config, assets, hooks)
}

/** Always a new display. */
export async function loadLive2DPortraitDisplay(
  config: Live2DPortraitConfig,
  assets: AssetsServerSystemApi,
  options?: Live2DLoadOptions,
): Promise<PortraitDisplay> {
  return (await portraitRuntimes.live2d()).loadLive2DPortraitDisplay(config, assets, options)
}

/** Always a new display. */
export async function loadSpinePortraitDisplay(
  config: SpinePortraitConfig,
  assets: AssetsServerSystemApi,
): Promise<PortraitDisplay> {
  return (await portraitRuntimes.spine()).loadSpinePortraitDisplay(config, assets)
}

/** The display that was prepared for this model, else a new one. */
export function createLive2DPortraitDisplay(
  config: Live2DPortraitConfig,
  assets: AssetsServerSystemApi,
  options?: Live2DLoadOptions,
): Promise<PortraitDisplay> {
  return takePreparedPortrait(
    assets,
    portraitPreloadKey('live2d', config),
    () => loadLive2DPortraitDisplay(config, assets, options),
    (display) => display.updateLive2DPresentation?.(config) === true,
  )
}

/** The display that was prepared for this skeleton, else a new one. */
export function createSpinePortraitDisplay(
  config: SpinePortraitConfig,
  assets: AssetsServerSystemApi,
): Promise<PortraitDisplay> {
  return takePreparedPortrait(
    assets,
    portraitPreloadKey('spine', config),
    () => loadSpinePortraitDisplay(config, assets),
    (display) => display.updateSpinePresentation?.(config) === true,
  )
}
