/*
 * Turns ".cube" text into a `LutTable` that `sampleLutTable` can read. Lines are gathered one by
 * one into a `CubeFile`, and the checks that need the whole file run after the last line, so
 * sizes, domains and colours may come in any order. A cube keeps its own size, while curves are
 * spread over a cube of 64 levels. Line numbers travel with the tokens and sizes so that errors
 * can name them.
 */
import { lerp } from '@engine/base/numbers'
import { LUT_GRID_LEVELS, LUT_GRID_TOP_LEVEL } from './lut-grid'
import { fillCube, LUT_MAX_LEVELS, LutParseError, type LutTable, type Rgb } from './lut-table'

const MAX_CURVE_SAMPLES = 65536

interface DeclaredSize {
  samples: number
  line: number
}

interface CubeFile {
  cube?: DeclaredSize
  curve?: DeclaredSize
  domainMin: Rgb
  domainMax: Rgb
  values: number[]
}

/** Reads the text of a ".cube" file, a cube or three curves. Throws a `LutParseError`. */
export function parseCubeLut(text: string): LutTable {
  const file: CubeFile = { domainMin: [0, 0, 0], domainMax: [1, 1, 1], values: [] }
  // CR LF is tried first: as two breaks it would add an empty line and shift the reported line
  // numbers.
  for (const [index, line] of text.split(/\r\n|\r|\n/).entries()) {
    // Trimming also takes off a byte-order mark.
    const content = line.replace(/#.*/s, '').trim()
    if (content) readLine(file, content.split(/\s+/), index + 1)
  }

  const { cube, curve, domainMin, domainMax, values } = file
  // A cube wins when both sizes are declared: sizes 2 and 8 then call for 2³ = 8 entries, not for
  // 8 samples.
  const declared = cube ?? curve
  if (!declared) {
    if (values.length === 0) throw new LutParseError('empty', '文件里没有颜色数据')
    throw new LutParseError('missing-size', '缺少 LUT_3D_SIZE 或 LUT_1D_SIZE')
  }
  // `levelOf` divides by max minus min, so equal limits are refused as well. NaN fails this
  // comparison too.
  if (!domainMin.every((min, channel) => (domainMax[channel] ?? min) > min)) {
    throw new LutParseError('invalid-domain', 'DOMAIN_MAX 必须大于 DOMAIN_MIN')
  }
  const { samples, line } = declared
  const count = values.length / 3
  if (count !== (cube ? samples ** 3 : samples)) {
    const message = `第 ${line} 行声明 ${samples}${cube ? '³' : ''} 个采样点，实际读到 ${count} 个`
    throw new LutParseError('data-count-mismatch', message)
  }
  if (cube) return { size: samples, data: Float32Array.from(values), domainMin, domainMax }
  return { size: LUT_GRID_LEVELS, data: expandCurveLut(values), domainMin, domainMax }
}

function readLine(file: CubeFile, tokens: string[], line: number): void {
  const [first = '', ...parameters] = tokens
  if (!/^[A-Z_]/i.test(first)) {
    // Numbers are read before the tokens are counted, so "0 0 red" names the bad token and "0 0 0
    // x" complains of the count.
    file.values.push(...readNumbers(tokens, 3, line))
    if (tokens.length !== 3) throw new LutParseError('invalid-number', `第 ${line} 行应当是三个颜色数值`)
    return
  }
  switch (first.toUpperCase()) {
    case 'LUT_3D_SIZE':
      file.cube = readSize(parameters, LUT_MAX_LEVELS, line)
      break
    case 'LUT_1D_SIZE':
      file.curve = readSize(parameters, MAX_CURVE_SAMPLES, line)
      break
    case 'DOMAIN_MIN':
      file.domainMin = readDomain(parameters, line)
      break
    case 'DOMAIN_MAX':
      file.domainMax = readDomain(parameters, line)
      break
    case 'LUT_3D_INPUT_RANGE':
    case 'LUT_1D_INPUT_RANGE': {
      // A missing limit becomes NaN and is refused by the domain check at the end of
      // `parseCubeLut`.
      const [low = Number.NaN, high = Number.NaN] = readNumbers(parameters, 2, line)
      file.domainMin = [low, low, low]
      file.domainMax = [high, high, high]
    }
  }
}

/** The first `count` tokens, or as many as there are. */
function readNumbers(tokens: string[], count: number, line: number): number[] {
  return tokens.slice(0, count).map((token) => {
    const value = Number(token)
    if (!Number.isFinite(value)) throw new LutParseError('invalid-number', `第 ${line} 行不是有效数字：${token}`)
    return value
  })
}

function readSize([token = '']: string[], largest: number, line: number): DeclaredSize {
  const samples = Number(token)
  // A missing token counts as 0 and is refused here. Two levels are the least that form a cell to
  // interpolate in.
  if (!Number.isInteger(samples) || samples < 2 || samples > largest) {
    throw new LutParseError('invalid-size', `第 ${line} 行的采样点数 ${token} 不受支持`)
  }
  return { samples, line }
}

function readDomain(tokens: string[], line: number): Rgb {
  const [red, green, blue] = readNumbers(tokens, 3, line)
  if (red === undefined || green === undefined || blue === undefined) {
    throw new LutParseError('invalid-domain', `第 ${line} 行的取值范围需要三个数`)
  }
  return [red, green, blue]
}

/** The cube in which every channel follows its own curve. */
function expandCurveLut(curves: readonly number[]): Float32Array {
  const lastSample = curves.length / 3 - 1
  return fillCube(LUT_GRID_LEVELS, (channel, red, green, blue) => {
    const level = channel === 0 ? red : channel === 1 ? green : blue
    // With 3 samples, level 21 gives 21 / 63 × 2 ≈ 0.67, two thirds of the way from sample 0 to
    // sample 1.
    const position = (level / LUT_GRID_TOP_LEVEL) * lastSample
    const index = Math.floor(position) * 3 + channel
    const lower = curves[index] ?? 0
    // At level 63 there is no next sample, so the last one stands in for it.
    return lerp(lower, curves[index + 3] ?? lower, position % 1)
  })
}
