import type { BlockConverter } from '@engine/types/chapter'
import { OPLoadingStrategy } from '../../operations/flow/loading-strategy'
import { normalizeLoadingStrategy } from '../../preload/loading-strategy'

export const convertLoadingStrategy: BlockConverter = ({ props = {} }) =>
  new OPLoadingStrategy(normalizeLoadingStrategy({ ...props, resources: [] }))
