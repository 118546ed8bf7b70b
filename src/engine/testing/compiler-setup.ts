import { segmentCompiler } from '../scripting/compiler/needed-code'
import { expressionLanguage } from '../scripting/expressions/language'
import { stageClipCode } from '../stage/animation/stage-clip-code'

// Tests compile and play blocks at once, without the wait that goes before it in a game.
await Promise.all([expressionLanguage.fetch(), segmentCompiler.fetch(), stageClipCode.fetch()])
