import { almanac } from './almanac.mjs'
import { cameras } from './cameras.mjs'
import { curtain } from './curtain.mjs'
import { extensions } from './extensions.mjs'
import { film } from './film.mjs'
import { gallery } from './gallery.mjs'
import { grading } from './grading.mjs'
import { languages } from './languages.mjs'
import { layered } from './layered.mjs'
import { lenses } from './lenses.mjs'
import { live2d } from './live2d.mjs'
import { masks } from './masks.mjs'
import { pages } from './pages.mjs'
import { performances } from './performances.mjs'
import { screens } from './screens.mjs'
import { shell } from './shell.mjs'
import { speakers } from './speakers.mjs'
import { spine } from './spine.mjs'
import { steam } from './steam.mjs'
import { styles } from './styles.mjs'
import { themes } from './themes.mjs'
import { weather } from './weather.mjs'

/**
 * One chapter of the showcase, with what it adds to the project.
 * @typedef {object} Exhibit
 * @property {import('../story/blocks.mjs').Chapter} chapter Its name is its entry in the menu. It sets its own stage,
 * and leaves it as it found it.
 * @property {import('../story/blocks.mjs').Chapter} [sequel] Scheduled between the chapter and the return to the menu.
 * @property {import('@engine/types/project-meta').ProjectVariableDeclaration[]} [variables]
 * @property {(meta: ProjectMeta) => ProjectMeta} [extendMeta]
 * @property {Record<string, string | Uint8Array | object>} [files] By path in the project; a record is written as JSON.
 * @property {import('@engine/types/project').PlayerManifest['assets']} [assets] For the manifest.
 * @property {string[]} [extensionIds] Packages of `extensions/` that the showcase loads after the player's own.
 * @property {Record<string, string>} [systemBindings] By slot id, the screen that the slot opens in every chapter.
 */

/** @import { ProjectMeta } from '@engine/types/project-meta' */

/** @type {Exhibit[]} In the order of the menu. */
export const EXHIBITS = [
  shell,
  languages,
  screens,
  styles,
  themes,
  weather,
  film,
  curtain,
  masks,
  grading,
  cameras,
  speakers,
  pages,
  performances,
  lenses,
  layered,
  spine,
  live2d,
  extensions,
  steam,
  almanac,
  gallery,
]
