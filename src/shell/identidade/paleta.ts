/*
 * Builds a ten-step palette from a single colour, or returns the default one when the value is no
 * valid colour or is the default itself. The base, step 600, is settled first, by moving its
 * lightness until white text reads on it; the other steps are then derived from it and from the
 * default palette's curve. Working in OKLCh lets lightness change while hue and chroma are kept.
 * Each adjustment to the base leaves a sentence for the person who chose the colour.
 */
import { contrasteEntreCores, ehCorDaMarca, hexParaOklch, oklchParaHex } from '@/data/ui/cor'

/** A paleta da folha de estilo, que também dá a claridade e o croma de referência de cada passo. */
const ESCALA_PADRAO = {
  50: '#eef4ff',
  100: '#dce8fe',
  200: '#bdd3fd',
  300: '#90b4fa',
  400: '#5d8df3',
  500: '#3a6be6',
  600: '#2452c9',
  700: '#1e42a3',
  800: '#1c3982',
  900: '#1b3168',
} as const

export type PassoDaMarca = keyof typeof ESCALA_PADRAO
export type EscalaDaMarca = Readonly<Record<PassoDaMarca, string>>

export interface PaletaDaMarca {
  cor: string
  escala: EscalaDaMarca
  variaveis: Readonly<Record<string, string>>
  padrao: boolean
  /** O que foi preciso mudar na cor escolhida, em frases para quem escolheu. */
  ajustes: readonly string[]
}

/**
 * Integer keys are enumerated in ascending order, so this runs from 50 to 900; the scale below
 * depends on that order when it darkens step by step.
 */
export const PASSOS_DA_MARCA = Object.keys(ESCALA_PADRAO).map(Number) as PassoDaMarca[]
export const corPadraoDoSistema = ESCALA_PADRAO[600]

const REFERENCIA = Object.fromEntries(
  PASSOS_DA_MARCA.map(passo => [passo, hexParaOklch(ESCALA_PADRAO[passo])]),
) as Record<PassoDaMarca, [claridade: number, croma: number, matiz: number]>

const BRANCO = '#ffffff'
const CONTRASTE_DE_TEXTO = 4.5
const CROMA_DE_CINZA = 0.02
const CLARIDADE_MINIMA_DA_BASE = 0.3

const comVariaveis = (paleta: Omit<PaletaDaMarca, 'variaveis'>): PaletaDaMarca => ({
  ...paleta,
  variaveis: Object.fromEntries(PASSOS_DA_MARCA.map(passo => [`--marca-${passo}`, paleta.escala[passo]])),
})

/**
 * Every fallback returns this same object, so whoever receives it must not change it.
 */
const PADRAO = comVariaveis({ cor: corPadraoDoSistema, escala: ESCALA_PADRAO, padrao: true, ajustes: [] })

/** De uma cor só, a escala inteira, sempre legível com letra branca por cima da base. */
export function paletaDaMarca(valor: unknown): PaletaDaMarca {
  // Cleaned before the comparison, so the default colour typed in capitals or with spaces around
  // it is still recognised.
  const cor = typeof valor === 'string' ? valor.trim().toLowerCase() : ''
  if (!ehCorDaMarca(cor) || cor === corPadraoDoSistema) return PADRAO
  const { base, claridade, ajustes } = baseLegivel(cor)
  return comVariaveis({ cor, escala: escalaDaBase(cor, base, claridade), padrao: false, ajustes })
}

function baseLegivel(cor: string): { base: string; claridade: number; ajustes: string[] } {
  const [L, croma, matiz] = hexParaOklch(cor)
  const ajustes: string[] = []
  let base = cor
  let claridade = L
  if (contrasteEntreCores(cor, BRANCO) < CONTRASTE_DE_TEXTO) {
    claridade = claridadeQueSeLe(L, croma, matiz)
    base = oklchParaHex(claridade, croma, matiz)
    ajustes.push(
      `A sua cor (${cor}) não dá leitura com letra branca; nos botões e links ela sai um pouco mais escura (${base}).`,
    )
  }
  if (claridade < CLARIDADE_MINIMA_DA_BASE) {
    claridade = CLARIDADE_MINIMA_DA_BASE
    base = oklchParaHex(claridade, croma, matiz)
    ajustes.push(
      `A sua cor (${cor}) é quase preta: nos botões e destaques ela sai um pouco mais clara (${base}), senão o destaque some no meio do texto.`,
    )
  }
  if (croma < CROMA_DE_CINZA)
    ajustes.push(
      'A cor escolhida é um cinza: o sistema fica sem cor de destaque. Funciona, mas os botões perdem força.',
    )
  return { base, claridade, ajustes }
}

/**
 * Bisects between 0.2, taken as readable without a test, and L, which the caller has just found
 * unreadable. It returns the readable end, so the answer falls on the side that meets the
 * contrast; 30 halvings shrink even a gap of 0.8 to under a billionth.
 */
function claridadeQueSeLe(L: number, croma: number, matiz: number): number {
  let seLe = 0.2
  let naoSeLe = L
  for (let i = 0; i < 30; i++) {
    const meio = (seLe + naoSeLe) / 2
    if (contrasteEntreCores(oklchParaHex(meio, croma, matiz), BRANCO) >= CONTRASTE_DE_TEXTO) seLe = meio
    else naoSeLe = meio
  }
  return seLe
}

function escalaDaBase(cor: string, base: string, claridadeDaBase: number): EscalaDaMarca {
  // Hue and chroma come from the chosen colour, since converting the base to hex may have shifted
  // them slightly.
  const [, croma, matiz] = hexParaOklch(cor)
  const noPasso = (passo: PassoDaMarca, claridade: number) => {
    // A step with half the chroma of the default 600 gets half of the chosen colour's. Greys keep
    // theirs unchanged throughout.
    const proporcao = croma < CROMA_DE_CINZA ? 1 : REFERENCIA[passo][1] / REFERENCIA[600][1]
    return oklchParaHex(claridade, croma * proporcao, matiz)
  }

  const escala: Record<PassoDaMarca, string> = { ...ESCALA_PADRAO, 600: base }
  const deslocamento = claridadeDaBase - REFERENCIA[600][0]
  let anterior = claridadeDaBase
  for (const passo of PASSOS_DA_MARCA) {
    const [referencia] = REFERENCIA[passo]
    if (passo < 600) escala[passo] = noPasso(passo, referencia)
    if (passo > 600) {
      // Keeps the default distance from the base, but at least 0.03 below the previous step: with
      // 0.40 before it and 0.39 proposed, the step takes 0.37. Nothing goes below 0.1.
      anterior = Math.max(0.1, Math.min(referencia + deslocamento, anterior - 0.03))
      escala[passo] = noPasso(passo, anterior)
    }
  }

  // Com uma base clara, os passos logo acima dela sairiam iguais ou mais escuros que ela.
  for (const passo of [500, 400, 300] as const)
    if (hexParaOklch(escala[passo])[0] <= claridadeDaBase + 0.03)
      escala[passo] = noPasso(passo, Math.min(0.97, claridadeDaBase + (0.06 * (600 - passo)) / 100))

  // 700 é a letra dos destaques de fundo 50.
  let claridade700 = hexParaOklch(escala[700])[0]
  // The limit of 40 turns caps the darkening at 0.4 and guarantees that the loop ends.
  for (let i = 0; i < 40 && contrasteEntreCores(escala[700], escala[50]) < CONTRASTE_DE_TEXTO; i++) {
    claridade700 -= 0.01
    escala[700] = noPasso(700, claridade700)
  }
  return escala
}
