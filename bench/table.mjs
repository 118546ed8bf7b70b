/** @typedef {import('./figures').Figure} Figure */

/** Three significant digits, but every digit of a whole number. @param {number} value */
const format = (value) =>
  value.toLocaleString('en', value < 100 ? { maximumSignificantDigits: 3 } : { maximumFractionDigits: 0 })

/** @param {number} now @param {number} before */
function change(now, before) {
  if (before === 0) return ''
  return (now / before - 1).toLocaleString('en', { style: 'percent', signDisplay: 'exceptZero' })
}

/**
 * @param {Figure[]} figures
 * @param {Figure[]} [earlier] Shown beside the figures of the same name and unit.
 */
export function formatTable(figures, earlier) {
  const header = ['figure', 'unit', 'now', ...(earlier ? ['earlier', 'change'] : [])]
  const rows = figures.map(({ name, unit, value }) => {
    const before = earlier?.find((figure) => figure.name === name && figure.unit === unit)
    return [name, unit, format(value), ...(before ? [format(before.value), change(value, before.value)] : [])]
  })
  const widths = header.map((title, column) => Math.max(title.length, ...rows.map((row) => row[column]?.length ?? 0)))
  /** @param {string[]} cells */
  const line = (cells) =>
    cells.map((cell, column) => cell[column < 2 ? 'padEnd' : 'padStart'](widths[column] ?? 0)).join('  ')
  return [header, widths.map((width) => '-'.repeat(width)), ...rows].map(line).join('\n')
}
