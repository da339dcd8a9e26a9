/*
 * Supplies what the data layouts share: title sizing, a header height estimate, an empty-state
 * notice, initials and common CSS. The title's length picks a class, and that class sets the font
 * size twice: in TAMANHOS for the estimate and in estiloDosDados for the drawing. Change the
 * long-title sizes in both places, or the estimated height drifts from the drawn one.
 */
import { escaparHtml } from '@/data/papel/html'
import { alturaPorCaracteres, semNegrito } from './medidas'
import type { ContextoDoSlide, EstiloDoTitulo } from './tipos'

/* O que dividem os layouts que desenham os dados da proposta. */

export type ClasseDoTitulo = '' | 'dc-tl' | 'dc-tll'

/**
 * Both limits are exclusive: with the defaults, 58 characters give '', 59 give 'dc-tl' and 97 give
 * 'dc-tll'.
 */
export function classeDoTitulo(titulo: string, longo = 58, muitoLongo = 96): ClasseDoTitulo {
  if (titulo.length > muitoLongo) return 'dc-tll'
  return titulo.length > longo ? 'dc-tl' : ''
}

const TAMANHOS: Readonly<Record<ClasseDoTitulo, readonly [deitado: number, emPe: number]>> = {
  '': [60, 52],
  'dc-tl': [46, 42],
  'dc-tll': [38, 36],
}

const tamanhoDoTituloDeDados = (retrato: boolean, classe: ClasseDoTitulo): number => TAMANHOS[classe][retrato ? 1 : 0]

const EXTRA_DO_ESTILO: Partial<Record<EstiloDoTitulo, number>> = { sublinhado: 28, bloco: 26 }
const LARGURA_DO_ESTILO: Partial<Record<EstiloDoTitulo, number>> = { barraLateral: 30, bloco: 52 }

export const extraDoEstiloDoTitulo = ({ tema }: Pick<ContextoDoSlide, 'tema'>): number =>
  EXTRA_DO_ESTILO[tema.estiloTitulo] ?? 0

/**
 * Adds label, title, margin and style extra. For a landscape 'bloco' title with no class and a
 * width of 1000, the letters get 1000 - 52 = 948 at size 60, and 30 + 26 is added to their height,
 * plus 30 if there is a label. The fixed 30 after the title matches the margin-bottom of .tk-tit.
 * A blank title returns the label's height alone.
 */
export function alturaDoCabecalhoDeDados(contexto: ContextoDoSlide, largura: number, classe: ClasseDoTitulo): number {
  const { puro, tema, retrato } = contexto
  const titulo = puro('titulo')
  const rotulo = puro('rotulo').trim() ? 30 : 0
  if (!titulo.trim()) return rotulo
  const daLetra = largura - (LARGURA_DO_ESTILO[tema.estiloTitulo] ?? 0)
  const doTitulo = alturaPorCaracteres(titulo.length, tamanhoDoTituloDeDados(retrato, classe), daLetra, 1.08)
  return rotulo + doTitulo + 30 + extraDoEstiloDoTitulo(contexto)
}

export const avisoSemDados = (frase = 'Os números da proposta entram aqui, calculados.'): string =>
  `<div class="dc-vazio">${escaparHtml(frase)}</div>`

/** A primeira letra do nome e a da última palavra dele, seja ela qual for. */
export function iniciaisDoTitulo(texto: string): string {
  // Words without a letter drop out before the first and last are chosen, so 'Grupo Sol 24' gives
  // 'GS'. One remaining word gives one letter, and none gives an empty string.
  const palavras = semNegrito(texto)
    .split(/\s+/)
    .map(palavra => palavra.match(/\p{L}/u)?.[0])
    .filter(letra => letra !== undefined)
  const letras = palavras.length > 1 ? palavras[0]! + palavras.at(-1)! : (palavras[0] ?? '')
  return escaparHtml(letras.toLocaleUpperCase('pt-BR'))
}

/** As regras comuns, que entram no estilo de cada layout de dados. */
export function estiloDosDados(layout: string): string {
  const l = `.tk-l-${layout}`
  const emPe = `${l}.tk-f-a4Retrato`
  const escuro = `${l}.tk-escuro`
  return `
${l} .dc-raiz{display:flex;flex-direction:column;flex:1;min-height:0}
${l} .tk-tit{margin-bottom:30px}
${l} .dc-vazio{flex:1;display:flex;align-items:center;justify-content:center;text-align:center;font-size:26px;color:var(--texto2);border:2px dashed var(--borda);border-radius:var(--raio);padding:40px}
${escuro} .dc-vazio{color:rgba(255,255,255,.7);border-color:rgba(255,255,255,.25)}
${l} .dc-moeda{font-size:.4em;font-weight:700;position:relative;top:-.95em;margin-right:.18em}
${l} .dc-cent{font-size:.5em}
${l} .dc-tl .tk-tit{font-size:46px}
${l} .dc-tll .tk-tit{font-size:38px}
${emPe} .dc-tl .tk-tit{font-size:42px}
${emPe} .dc-tll .tk-tit{font-size:36px}
${l} .dc-t2{color:var(--texto2)}
${escuro} .dc-t2{color:rgba(255,255,255,.76)}`
}
