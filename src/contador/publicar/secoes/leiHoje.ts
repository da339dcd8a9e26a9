/*
 * Reduces the base lines of a key to a short phrase for one day: the value when a single line is
 * in force, or the dimensions it varies by when there are several.
 */
import { type LinhaDeCalculo, vigenteNoDia } from '@/data/base/linhas'
import type { Dia } from '@/data/calendario/dias'
import { valorEmTexto } from '../../valores/textosDoValor'
import { rotuloDaDimensao } from './formDoValor'

const nomeDaDimensao = (dimensao: string): string => rotuloDaDimensao(dimensao).split(' (')[0]!.toLowerCase()

export interface PerguntaALei {
  linhas: readonly LinhaDeCalculo[]
  unidade: string
  dia: Dia
  daBase: boolean
}

/** A linha só vem quando é uma, e é dela que se mostram o selo e a norma. */
export function leiHoje({ linhas, unidade, dia, daBase }: PerguntaALei): { texto: string; linha?: LinhaDeCalculo } {
  if (!daBase) return { texto: 'É do cliente (não vem da lei)' }
  const [linha, ...outras] = linhas.filter(uma => vigenteNoDia(uma, dia))
  // The dash means the key has no lines at all; the other phrase means lines exist but none covers
  // the day.
  if (!linha) return { texto: linhas.length ? 'Sem linha que valha hoje' : '—' }
  if (!outras.length) return { texto: valorEmTexto(linha.valor, unidade), linha }
  const dimensoes = Object.keys(linha.dimensoes ?? {}).map(nomeDaDimensao)
  return { texto: `Varia por ${dimensoes.join(' e ') || 'linha'} (${outras.length + 1} linhas)` }
}
