/** At least two digits: "07", "12", "100". */
export const twoDigits = (value: number): string => String(value).padStart(2, '0')
