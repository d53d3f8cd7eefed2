/** The operators that the app is built for, by the setting `brandName`. */
export const brands = {
  PELBROOK: { name: 'Pelbrook', class: 'branding-red', colour: '#e21836' },
  FENMARCH: { name: 'Fenmarch', class: 'branding-grey', colour: '#666' },
  QUILLON: { name: 'Quillon', class: 'branding-quillon', colour: '#213368' },
} as const;
