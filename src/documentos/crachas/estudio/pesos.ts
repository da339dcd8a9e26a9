/**
 * Gives each font weight from 300 to 900 its Portuguese name.
 */
export const PESOS = {
  300: 'Fina',
  400: 'Normal',
  500: 'Média',
  600: 'Seminegrito',
  700: 'Negrito',
  800: 'Extranegrito',
  900: 'Preta',
}
