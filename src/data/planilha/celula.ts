import { centavosDoTexto } from '../calendario/textos'
import { comVirgula } from '../texto/numeros'

/** Um número fica número: em texto, não se saberia mais se a vírgula de "510,416" separa milhares ou decimais. */
export type Celula = string | number

export const textoDaCelula = (celula: Celula): string => (typeof celula === 'number' ? comVirgula(celula) : celula)

function arredondar(reais: number): number {
  // Quinze algarismos, como a planilha: 1,005 × 100 daria 100,49999999999999.
  const centavos = Math.round(Number((Math.abs(reais) * 100).toPrecision(15)))
  return reais < 0 && centavos ? -centavos : centavos
}

/** Um CSV traz a conta com todas as casas: "1510,4164", "1.510,416". */
const COM_MAIS_CASAS = /^(-?[\d.,]*)[.,](\d{3,})$/
const SO_MILHARES = /^-?[1-9]\d{0,2}([.,])\d{3}(?:\1\d{3})*$/

/** A quantia de uma célula, arredondada como a planilha a mostra; 0 quando ela não diz uma. */
export function centavosDaCelula(celula: Celula): number {
  if (typeof celula === 'number') return arredondar(celula)
  const escrito = celula.replace(/[^\d.,-]/g, '')
  const [, inteiro = '', casas] = COM_MAIS_CASAS.exec(escrito) ?? []
  if (!casas || SO_MILHARES.test(escrito)) return centavosDoTexto(celula)
  return arredondar(Number(`${inteiro.replace(/[.,]/g, '')}.${casas}`))
}
