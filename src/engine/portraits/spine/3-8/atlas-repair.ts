/** A line with a colon. */
interface Field {
  lineIndex: number
  /**
   * Kept beside the numbers because a rotate of true parses to NaN.
   */
  text: string
  numbers: number[]
}

type Fields = Map<string, Field>

/** Exports of version 3.8 can hold regions that run a few pixels past their page. This cuts them to fit. */
export function repairSpine38AtlasRegions(atlasText: string): string {
  const lines = atlasText.split(/\r\n|\r|\n/)
  const regions: { page: Fields; region: Fields }[] = []
  let page: Fields | undefined
  let current: Fields = new Map()

  for (const [lineIndex, line] of lines.entries()) {
    const colon = line.indexOf(':')
    if (!line.trim()) {
      page = undefined
    } else if (!page) {
      // The first line of text, or the first after a blank one, names a page. Its fields fill the
      // page's own map until a line without a colon starts a region.
      page = current = new Map()
    } else if (colon < 0) {
      current = new Map()
      regions.push({ page, region: current })
    } else {
      const text = line.slice(colon + 1).trim()
      const numbers = text.split(',').map((value) => Number.parseInt(value, 10))
      current.set(line.slice(0, colon).trim(), { lineIndex, text, numbers })
    }
  }

  for (const { page, region } of regions) {
    const repair = fitRegion(page, region)
    if (!repair) continue
    const indentation = lines[repair.lineIndex]?.match(/^\s*/)?.[0] ?? ''
    lines[repair.lineIndex] = indentation + repair.text
  }
  return lines.join('\n')
}

/** The line to rewrite, when the region does not fit. */
function fitRegion(page: Fields, region: Fields): { lineIndex: number; text: string } | undefined {
  const [pageWidth = 0, pageHeight = 0] = page.get('size')?.numbers ?? []
  const bounds = region.get('bounds')
  const sizeField = bounds ?? region.get('size')
  const [x = NaN, y = NaN] = (bounds ?? region.get('xy'))?.numbers ?? []
  const [width = NaN, height = NaN] = sizeField?.numbers.slice(bounds ? 2 : 0) ?? []
  // A missing or unreadable number makes the sum NaN, and such a region is left as it is.
  if (!sizeField || !(pageWidth > 0 && pageHeight > 0) || Number.isNaN(x + y + width + height)) return undefined

  const rotate = region.get('rotate')?.text ?? ''
  const isRotated = rotate.toLowerCase() === 'true' || Math.abs(Number(rotate) % 180) === 90
  // A region that starts beyond the page gets a size of 0, not a negative one.
  const across = Math.max(0, pageWidth - x)
  const down = Math.max(0, pageHeight - y)
  // The size is that of the upright picture, so a rotated one's width runs down the page. At 0, 40
  // on a page of 100 by 60, a rotated 30 by 70 has 20 left below and becomes 20 by 70.
  const fittedWidth = Math.min(width, isRotated ? down : across)
  const fittedHeight = Math.min(height, isRotated ? across : down)
  if (fittedWidth === width && fittedHeight === height) return undefined
  const size = `${fittedWidth}, ${fittedHeight}`
  return { lineIndex: sizeField.lineIndex, text: bounds ? `bounds: ${x}, ${y}, ${size}` : `size: ${size}` }
}
