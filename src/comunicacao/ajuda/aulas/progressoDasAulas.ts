/*
 * Keeps in localStorage how far this browser got through the lessons, and derives from it
 * percentages, resume points and the order of trails. Steps are written as they are shown; the
 * calculations take an already read record as an argument, so one reading can serve a whole
 * screen. A part counts as finished only while the step count stored with it equals the current
 * one, so a part that gained steps becomes unfinished again.
 */
import { ehMapa } from '@nuvem/comum/valores'
import type { Aula, MidiaDaAula, Trilha } from '../tipos'
import { midiaDaAula } from './midiaDaAula'

const CHAVE = 'tarvo-aulas.v1'

export interface ProgressoDaParte {
  /** Quantos passos se viram. */
  passo?: number
  feita?: boolean
  /** Quantos passos a parte tinha quando se acabou. */
  de?: number
  em?: string
}

/** Pela pasta da aula e pela chave da parte. */
export type ProgressoDasAulas = Readonly<Record<string, Readonly<Record<string, ProgressoDaParte>>>>

export interface ProgressoDaAula {
  pct: number
  comecou: boolean
  concluida: boolean
  /** De onde continuar. */
  chave: string
  passo: number
  em: string
}

/** O que este navegador guarda; o que não se lê conta como nada visto. */
export function lerProgressoDasAulas(texto?: string | null): ProgressoDasAulas {
  // The try also covers access to localStorage, which a browser may refuse, as well as malformed
  // JSON.
  try {
    const lido: unknown = JSON.parse(texto ?? localStorage.getItem(CHAVE) ?? '{}')
    return ehMapa(lido) ? (lido as ProgressoDasAulas) : {}
  } catch {
    return {}
  }
}

const contagem = (valor: unknown): number =>
  typeof valor === 'number' && Number.isFinite(valor) && valor > 0 ? Math.floor(valor) : 0

/** Guarda até que passo se viu: rever um do começo não desfaz os outros. */
export function anotarPasso(pasta: string, parte: { chave: string; passos: number }, passo: number): void {
  const progresso = lerProgressoDasAulas()
  const daAula = ehMapa(progresso[pasta]) ? progresso[pasta] : {}
  const antes = daAula[parte.chave]
  // A finished part stays finished when reviewed from step 1, unless its length changed: finished
  // at 5 steps and now having 6, it keeps passo 5 but loses feita until step 6 is seen.
  const jaFeita = antes?.feita === true && antes.de === parte.passos
  const agora: ProgressoDaParte = {
    passo: Math.min(parte.passos, Math.max(passo, contagem(antes?.passo))),
    em: new Date().toISOString(),
    ...((jaFeita || passo >= parte.passos) && { feita: true, de: parte.passos }),
  }
  try {
    // The spreads carry over the other lessons and parts, since the whole record is rewritten
    // under one key.
    localStorage.setItem(CHAVE, JSON.stringify({ ...progresso, [pasta]: { ...daAula, [parte.chave]: agora } }))
  } catch (erro) {
    console.warn('[aulas] este navegador não guardou o progresso', erro)
  }
}

export function progressoDaAula({ pasta, partes }: MidiaDaAula, progresso: ProgressoDasAulas): ProgressoDaAula {
  const daAula = ehMapa(progresso[pasta]) ? progresso[pasta] : {}
  const vistas = partes.map(({ chave, passos }) => {
    const { passo, feita, de, em } = ehMapa(daAula[chave]) ? daAula[chave] : ({} as ProgressoDaParte)
    const acabou = feita === true && de === passos
    // Stored values are capped at the current length, so a part cut from 8 steps to 5 cannot push
    // the percentage above 100.
    const vistos = Math.min(passos, contagem(passo))
    return { chave, passos, acabou, vistos, em: typeof em === 'string' ? em : '' }
  })
  const total = vistas.reduce((soma, { passos }) => soma + passos, 0)
  // With parts of 4 and 6 steps, the first finished and the second at step 1, this gives 5 of 10,
  // so pct is 50.
  const vistos = vistas.reduce((soma, parte) => soma + (parte.acabou ? parte.passos : parte.vistos), 0)
  const porAcabar = vistas.filter(({ acabou }) => !acabou)
  // Quem pulou para uma parte do meio continua nela, e não na primeira que falta.
  const naMetade = porAcabar.filter(parte => parte.vistos > 0)
  // ISO dates compare correctly as text, so this picks the unfinished part seen most recently; on
  // a tie the earlier part stays.
  const ultima = naMetade.reduce<(typeof vistas)[number] | undefined>(
    (maisNova, parte) => (maisNova && maisNova.em >= parte.em ? maisNova : parte),
    undefined,
  )
  // Without a half-seen part, the lesson resumes at the first unfinished one; when nothing is
  // left, chave falls back to the first part and passo to 1.
  const ponto = ultima ?? porAcabar[0]
  return {
    pct: total ? Math.round((vistos / total) * 100) : 0,
    comecou: vistas.some(parte => parte.acabou || parte.vistos > 0),
    concluida: total > 0 && porAcabar.length === 0,
    chave: ponto?.chave ?? partes[0]?.chave ?? '',
    passo: Math.max(1, ponto?.vistos ?? 1),
    em:
      vistas
        .map(({ em }) => em)
        .sort()
        .at(-1) ?? '',
  }
}

export interface TrilhaComAulas {
  trilha: Trilha
  aulas: readonly Aula[]
  /** Ao menos metade das aulas fala de telas que esta pessoa abre. */
  daPessoa: boolean
}

export const segundosDaAula = (aula: Aula): number =>
  midiaDaAula(aula).partes.reduce((soma, { segundos }) => soma + segundos, 0)

/**
 * The percentage is the plain mean of the lessons, whatever their length: one at 100 and one at 0
 * give 50.
 */
export function progressoDaTrilha({ aulas }: Pick<TrilhaComAulas, 'aulas'>, progresso: ProgressoDasAulas) {
  const dasAulas = aulas.map(aula => progressoDaAula(midiaDaAula(aula), progresso))
  return {
    segundos: aulas.reduce((soma, aula) => soma + segundosDaAula(aula), 0),
    feitas: dasAulas.filter(({ concluida }) => concluida).length,
    comecou: dasAulas.some(({ comecou }) => comecou),
    total: aulas.length,
    pct: aulas.length ? Math.round(dasAulas.reduce((soma, { pct }) => soma + pct, 0) / aulas.length) : 0,
  }
}

/** As que se começaram primeiro, depois as que são para esta pessoa. */
export function ordenarTrilhas(
  trilhas: readonly Trilha[],
  aulasDaPessoa: readonly Aula[],
  todasAsAulas: readonly Aula[],
  progresso: ProgressoDasAulas,
): TrilhaComAulas[] {
  const porId = new Map(todasAsAulas.map(aula => [aula.id, aula]))
  const dela = new Set(aulasDaPessoa.map(({ id }) => id))
  return trilhas
    .map(trilha => {
      // Ids without a lesson are dropped here, yet they still count in the denominator of daPessoa
      // below.
      const aulas = trilha.aulas.flatMap(id => porId.get(id) ?? [])
      const daPessoa = trilha.aulas.filter(id => dela.has(id)).length / Math.max(1, trilha.aulas.length) >= 0.5
      const { comecou, feitas, total } = progressoDaTrilha({ aulas }, progresso)
      // Lower comes first: 0 is under way and for this person, 1 under way only, 2 for this
      // person, 3 the rest. A finished trail goes back to 2 or 3, and ties keep the incoming
      // order.
      return { trilha, aulas, daPessoa, ordem: (comecou && feitas < total ? 0 : 2) + (daPessoa ? 0 : 1) }
    })
    .filter(({ aulas }) => aulas.length > 0)
    .sort((a, b) => a.ordem - b.ordem)
    .map(({ ordem: _ordem, ...resto }) => resto)
}

export const aulasEmAndamento = (aulas: readonly Aula[], progresso: ProgressoDasAulas, n = 3): Aula[] =>
  aulas
    .map(aula => ({ aula, ...progressoDaAula(midiaDaAula(aula), progresso) }))
    .filter(({ comecou, concluida }) => comecou && !concluida)
    .sort((a, b) => (a.em < b.em ? 1 : Number(a.em > b.em) * -1))
    .slice(0, n)
    .map(({ aula }) => aula)

export function duracaoEmTexto(segundos: number): string {
  // Rounds up and shows at least one minute: 3700 seconds become 62 minutes, written "1 h 02 min",
  // and 7200 become "2 h".
  const minutos = Math.max(1, Math.ceil(segundos / 60))
  const sobra = minutos % 60
  if (minutos < 60) return `${minutos} min`
  return `${Math.floor(minutos / 60)} h${sobra ? ` ${String(sobra).padStart(2, '0')} min` : ''}`
}
