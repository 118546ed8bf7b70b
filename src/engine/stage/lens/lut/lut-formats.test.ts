/*
 * Checks the LUT formats on plain numbers, without a renderer. Cube texts and image pixels are
 * parsed to tables and sampled at a colour whose channels differ, so that mixed-up axes show.
 * Recipes are baked to the grid and compared by bytes. Refused input is checked by its message,
 * and for cube texts by its code too.
 */
import { expect, test } from 'vitest'
import { parseCubeLut } from './cube-file'
import { bakeLutGrid, bakeLutTableToGrid } from './lut-grid'
import { lutTableFromImagePixels } from './lut-image'
import { presetById } from './lut-presets'
import { bakeLutRecipe } from './lut-recipe'
import { sampleLutTable } from './lut-table'

/** Red and blue change places. */
const SWAP = '0 0 0\n0 0 1\n0 1 0\n0 1 1\n1 0 0\n1 0 1\n1 1 0\n1 1 1'
/**
 * Two digits allow a difference below 0.005.
 */
const near = (color: number[]) => color.map((value) => expect.closeTo(value, 2))

// The input is (0.2, 0.5, 0.9). In the domain case it becomes (0.1, 1, 0.8), since 0.5 lies above
// the green maximum of 0.25, and the swap then gives (0.8, 1, 0.1). For the curves, red 0.2 is
// position 0.4 between 1 and 0.5, hence 0.8.
test.each([
  ['a bare cube', `LUT_3D_SIZE 2\n${SWAP}`, [0.9, 0.5, 0.2]],
  [
    'one with a mark, a title, comments and CR LF',
    `\uFEFFTITLE "x"\r\n# about\r\n\r\nlut_3d_size 2 # two\r${SWAP.replaceAll('\n', '\r\n')}`,
    [0.9, 0.5, 0.2],
  ],
  ['a domain', `LUT_3D_SIZE 2\nDOMAIN_MIN 0 0 0.5\nDOMAIN_MAX 2 0.25 1 9\n${SWAP}`, [0.8, 1, 0.1]],
  ['an input range', `LUT_3D_SIZE 2\nLUT_3D_INPUT_RANGE 0 2\n${SWAP}`, [0.45, 0.25, 0.1]],
  ['a cube that names a curve too', `LUT_3D_SIZE 2\nLUT_1D_SIZE 8\n${SWAP}`, [0.9, 0.5, 0.2]],
  ['curves', 'LUT_1D_SIZE 3\n1 0 0\n.5 .2 1\n0 .4 1', [0.8, 0.2, 1]],
])('%s', (_, text, expected) => {
  expect(sampleLutTable(parseCubeLut(text), 0.2, 0.5, 0.9, [0, 0, 0])).toEqual(near(expected))
})

// Blank lines count in the reported numbers. `SWAP.slice(6)` cuts off the first row with its line
// break and leaves 7 entries of 8.
test.each([
  ['# nothing', 'empty', '文件里没有颜色数据'],
  ['0 0 0', 'missing-size', '缺少 LUT_3D_SIZE 或 LUT_1D_SIZE'],
  ['LUT_3D_SIZE 257', 'invalid-size', '第 1 行的采样点数 257 不受支持'],
  ['LUT_3D_SIZE 2.5', 'invalid-size', '第 1 行的采样点数 2.5 不受支持'],
  ['\nLUT_1D_SIZE 1', 'invalid-size', '第 2 行的采样点数 1 不受支持'],
  ['0 0', 'invalid-number', '第 1 行应当是三个颜色数值'],
  ['0 0 0 x', 'invalid-number', '第 1 行应当是三个颜色数值'],
  ['0 0 red', 'invalid-number', '第 1 行不是有效数字：red'],
  ['DOMAIN_MIN 0 0', 'invalid-domain', '第 1 行的取值范围需要三个数'],
  ['LUT_3D_SIZE 2\nDOMAIN_MAX 1 0 1', 'invalid-domain', 'DOMAIN_MAX 必须大于 DOMAIN_MIN'],
  ['LUT_3D_SIZE 2\nLUT_3D_INPUT_RANGE 0', 'invalid-domain', 'DOMAIN_MAX 必须大于 DOMAIN_MIN'],
  [`LUT_3D_SIZE 2\n${SWAP.slice(6)}`, 'data-count-mismatch', '第 1 行声明 2³ 个采样点，实际读到 7 个'],
  ['LUT_1D_SIZE 4096\n0 0 0', 'data-count-mismatch', '第 1 行声明 4096 个采样点，实际读到 1 个'],
])('%j is refused', (text, code, message) => {
  expect(() => parseCubeLut(text)).toThrow(expect.objectContaining({ name: 'LutParseError', code, message }))
})

test('an identity curve and the empty recipe bake to the identity grid', () => {
  // `splice` overwrites the three values in place, as the baker reads the same array after the
  // call. Level × 255 / 63 never ends in exactly one half, so tiny errors from the powers cannot
  // change a byte.
  const identity = bakeLutGrid((red, green, blue, out) => void out.splice(0, 3, red / 63, green / 63, blue / 63))
  const curve = bakeLutTableToGrid(parseCubeLut('LUT_1D_SIZE 2\n0 0 0\n1 1 1'))
  expect([curve, bakeLutRecipe({})].map((grid) => Buffer.compare(grid, identity))).toEqual([0, 0])
})

test.each([
  ['a grid', 64, 64, 16, 4],
  ['a horizontal strip', 64, 8, 8, 8],
  ['a vertical strip', 8, 64, 8, 1],
])('an image is read as %s', (_, width, height, levels, tiles) => {
  // Red and blue are swapped here too, so blue 1 comes back as red 1. Alpha is 0 to show that it
  // plays no part.
  const pixels = Array.from({ length: width * height }, (_, index) => {
    const [x, y] = [index % width, Math.floor(index / width)]
    const blue = Math.floor(y / levels) * tiles + Math.floor(x / levels)
    return [blue, y % levels, x % levels, 0].map((level) => (level / (levels - 1)) * 255)
  }).flat()
  const table = lutTableFromImagePixels(pixels, width, height)
  expect(sampleLutTable(table, 0.2, 0.5, 1, [0, 0, 0])).toEqual(near([1, 0.5, 0.2]))
})

// 100 is no cube number, 1 × 1 has fewer than two levels, and 16² is not 64. The last size is a
// valid grid, so there it is the pixel count that fails.
test.each([
  [100, 100, '图片尺寸 100×100 不是可识别的 LUT 排布'],
  [1, 1, '图片尺寸 1×1 不是可识别的 LUT 排布'],
  [64, 16, '图片尺寸 64×16 不是可识别的 LUT 排布'],
  [64, 64, '像素数据长度与图片尺寸不符'],
])('an image of %i × %i without pixels is refused', (width, height, message) => {
  expect(() => lutTableFromImagePixels([], width, height)).toThrow(message)
})

test.each([
  ['mono', [63, 0, 0], [54, 54, 54]],
  ['faded', [0, 0, 0], [31, 31, 31]],
  ['neon', [20, 12, 30], [66, 33, 172]],
  ['golden-hour', [40, 50, 45], [198, 204, 126]],
  ['airy', [10, 30, 55], [73, 136, 210]],
  ['sepia', [50, 30, 9], [135, 117, 93]],
])('the preset "%s" takes the levels %j to %j', (id, [red = 0, green = 0, blue = 0], expected) => {
  // The same layout as in `bakeLutGrid`: blue 30 lies in tile row 3, column 6.
  const index = (((blue >> 3) * 64 + green) * 512 + (blue % 8) * 64 + red) * 4
  expect([...bakeLutRecipe(presetById(id) ?? {}).subarray(index, index + 3)]).toEqual(expected)
})
