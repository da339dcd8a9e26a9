/*
 * Turns position readings into the rows of a route timeline: start, movement, stops and end.
 * Readings are filtered and sorted first, stops are derived from that ordered list, and a moving
 * start instant then walks from stop to stop so that each gap becomes a movement row only if
 * enough ground was covered. The ordering and stop helpers are shared with the map and the report,
 * which keeps stop numbers the same in all of them.
 */
import { diaNoFuso, horaDoInstante, paraMs } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { FALHA_DE_POSICAO_MS } from '@/data/mapa/lugar'
import type { LeituraDePosicao, Posicao } from '@/data/mapa/posicao'
import {
  formatarDistancia,
  formatarMinutosDoRastro,
  type LeituraDoRastro,
  metrosAndados,
  resumoDoRastro,
  semSaltos,
} from '@/data/mapa/rastro'
import { juntarParadasDaArea, leituraValida, type ParadaDaArea } from './paradas'

/** Menos do que isto é o GPS a tremer, ou a pessoa a atravessar a rua. */
const DESLOCAMENTO_MINIMO_M = 60

export interface LinhaDoTrajeto {
  hora: string
  titulo: string
  detalhe: string
  tipo: 'inicio' | 'deslocamento' | 'parada' | 'fim'
  /** Onde, menos num deslocamento. */
  onde?: Posicao
  /** De uma parada, a partir de 1. */
  numero?: number
}

/**
 * An empty time from horaDoInstante shows as a dash instead of a blank cell.
 */
export const hora = (instante: string): string => horaDoInstante(instante) || '—'
export const intervalo = (de: string, ate: string): string => `${hora(de)}–${hora(ate)}`

/**
 * The filter drops readings whose instant does not parse, which is what makes the non-null
 * assertions on paraMs hold here and in the functions below. toSorted copies, so the caller's
 * array keeps its order.
 */
export const leiturasEmOrdem = <L extends LeituraDePosicao>(pontos: readonly L[]): (L & LeituraDoRastro)[] =>
  pontos.filter(leituraValida).toSorted((a, b) => paraMs(a.em)! - paraMs(b.em)!)

export const paradasDoTrajeto = (pontos: readonly LeituraDoRastro[]): ParadaDaArea[] =>
  juntarParadasDaArea(resumoDoRastro(pontos).paradas)

/**
 * Both ends are inclusive: the reading at the edge of a stop counts for the stop and for the
 * movement beside it.
 */
const entreInstantes = (pontos: readonly LeituraDoRastro[], de: string, ate: string): LeituraDoRastro[] => {
  const [inicio, fim] = [paraMs(de)!, paraMs(ate)!]
  return pontos.filter(({ em }) => paraMs(em)! >= inicio && paraMs(em)! <= fim)
}

/** Quem estava no lugar antes e depois de o celular se calar pode ter saído entretanto. */
function semNoticia(pontos: readonly LeituraDoRastro[], { deISO, ateISO }: ParadaDaArea): string {
  const instantes = entreInstantes(pontos, deISO, ateISO).map(({ em }) => paraMs(em)!)
  // Pairs each instant with the one before it. Readings at minutes 0, 2 and 40 give gaps of 2 and
  // 38; a gap over the limit is then added whole.
  const silencios = instantes.slice(1).map((ms, i) => ms - instantes[i]!)
  const caladoMs = somaDe(silencios, silencio => (silencio > FALHA_DE_POSICAO_MS ? silencio : 0))
  return caladoMs ? ` — sem notícia do celular em ${formatarMinutosDoRastro(caladoMs / 60_000)} deste tempo` : ''
}

function detalheDaParada({ paradas, minutosParado, maiorDeslocamentoM }: ParadaDaArea): string {
  if (paradas === 1) return 'parado no mesmo local (raio de 40 m)'
  return `${paradas} registros de permanência nesta área — ${formatarMinutosDoRastro(minutosParado)} parado, com deslocamentos de até ${maiorDeslocamentoM} m dentro dela`
}

/** O que a pessoa fez, do primeiro ao último sinal: andou, parou, andou. */
export function linhaDoTempoDoRastro(leituras: readonly LeituraDePosicao[]): LinhaDoTrajeto[] {
  const pontos = leiturasEmOrdem(leituras)
  const primeiro = pontos[0]
  const ultimo = pontos.at(-1)
  if (!primeiro || !ultimo) return []

  // Num trajeto de vários dias, a hora sozinha não diz de qual.
  const umDia = diaNoFuso(primeiro.em) === diaNoFuso(ultimo.em)
  const quando = (em: string) => (umDia ? hora(em) : `${diaEMes(em)} ${hora(em)}`)
  // The end repeats the date only when it falls on another day than the start.
  const entre = (de: string, ate: string) =>
    `${quando(de)}–${diaNoFuso(de) === diaNoFuso(ate) ? hora(ate) : quando(ate)}`

  const linhas: LinhaDoTrajeto[] = [
    {
      hora: quando(primeiro.em),
      titulo: 'Início do rastro',
      detalhe: 'primeira posição registrada',
      tipo: 'inicio',
      onde: primeiro,
    },
  ]
  const caminho = semSaltos(pontos)
  let desde = primeiro.em
  // Reads desde at call time, so it must run before desde advances. A stretch of 60 m or less adds
  // no row.
  const andar = (ate: string) => {
    const metros = metrosAndados(entreInstantes(caminho, desde, ate))
    if (metros <= DESLOCAMENTO_MINIMO_M) return
    const detalhe = `${formatarDistancia(metros)} percorridos`
    linhas.push({ hora: entre(desde, ate), titulo: 'Em deslocamento', detalhe, tipo: 'deslocamento' })
  }
  paradasDoTrajeto(pontos).forEach((parada, i) => {
    andar(parada.deISO)
    linhas.push({
      hora: entre(parada.deISO, parada.ateISO),
      titulo: `Parada ${i + 1} — ficou ${formatarMinutosDoRastro(parada.minutosNaArea)}`,
      detalhe: detalheDaParada(parada) + semNoticia(pontos, parada),
      tipo: 'parada',
      onde: parada,
      numero: i + 1,
    })
    // The next movement is measured from the end of this stop.
    desde = parada.ateISO
  })
  andar(ultimo.em)
  linhas.push({
    hora: quando(ultimo.em),
    titulo: 'Fim do rastro',
    detalhe: 'última posição registrada',
    tipo: 'fim',
    onde: ultimo,
  })
  return linhas
}
