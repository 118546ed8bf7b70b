/** The galleries and the history list replace these exact colours with their own accent when they draw an item. */
export const TEMPLATE_AMBER = '#e3a64b'
export const TEMPLATE_TEAL = '#7fd4c8'

export const surfaceStyle = {
  fill: 'rgba(7, 12, 18, 0.54)',
  borderColor: 'rgba(150, 180, 210, 0.14)',
  borderWidth: 1,
  radius: 10,
}
export const mutedStyle = { fontSize: 12, color: 'rgba(232,237,242,0.52)', textAlign: 'left' }
export const titleStyle = { fontSize: 16, fontWeight: 650, color: '#e8edf2', textAlign: 'left' }
