import { paraISO, paraMs } from '@/data/calendario/fuso'
import type { Turno } from '../tipos'
import { type Prova, provasQueValem, type TipoDeProva } from '../valendo/presenca'
import { cobrePorDiaria, inicioDoTurno, MS_POR_HORA, MS_POR_MINUTO, turnoPublicado } from './turno'

export type Carimbos = Required<Pick<Turno, 'semComparecimento' | 'semFonteDePresenca'>>

export interface OQueSeSabe {
  agora: number
  faltaMin: number
  provas: readonly Prova[]
  /** Quando entrou, se foi noutro posto. */
  noutroPosto?: number | null
  /** Férias, ausência, escala zerada, ou um turno que já não vale. */
  dispensada: boolean
  temFonte: boolean
}

export const esperaAlguem = (turno: Turno): boolean =>
  turnoPublicado(turno) && turno.estado !== 'recusado' && !turno.presencaManual

const LIMPO: Carimbos = { semComparecimento: null, semFonteDePresenca: null }

/** As outras provas dizem que a pessoa veio, e não quando. */
const DIZEM_A_QUE_HORAS: readonly TipoDeProva[] = ['entrada', 'ronda']

/** A quem se chama com o turno já a correr dá-se tempo de chegar. */
const CAMINHO_MS = MS_POR_HORA

function prazoDaChegada({ origem, publicadoEm }: Turno, inicio: number, faltaMin: number): number {
  const prazo = inicio + faltaMin * MS_POR_MINUTO
  const chamado = origem === 'avulso' ? paraMs(publicadoEm) : null
  return chamado !== null && chamado > inicio ? Math.max(prazo, chamado + CAMINHO_MS) : prazo
}

interface SemProva {
  temFonte: boolean
  noutroPosto?: number | null
  em: string
}

/**
 * Os de quem nada prova que veio. Onde nada no posto o podia dizer, só se sabe que lá não está quem àquela hora entrou noutro: quem
 * entrou nele mais tarde pode ter feito este antes. A diária paga-se pelo que a central diz, e não pelo relógio.
 */
export function carimbosSemProva(turno: Turno, { temFonte, noutroPosto, em }: SemProva): Carimbos {
  const noutro = noutroPosto ? { noutroPostoEm: paraISO(noutroPosto) } : {}
  const aEstaHora = !!noutroPosto && Math.abs(noutroPosto - (inicioDoTurno(turno) ?? 0)) < MS_POR_HORA
  const foiParaOutro = aEstaHora && !cobrePorDiaria(turno)
  return {
    semComparecimento: temFonte || foiParaOutro ? { em, chegouEm: null, ...noutro } : null,
    semFonteDePresenca: temFonte ? null : { em },
  }
}

/** A prova que chega depois, de um aparelho sem sinal, desfaz o alarme que não devia ter tocado. */
function carimbosDevidos(turno: Turno, sabido: OQueSeSabe): Carimbos {
  const inicio = inicioDoTurno(turno)
  if (inicio === null || sabido.dispensada) return LIMPO
  const prazo = prazoDaChegada(turno, inicio, sabido.faltaMin)
  const provas = provasQueValem('alarme', sabido.provas)
  const chegadas = provas.flatMap(({ prova, ms }) => (DIZEM_A_QUE_HORAS.includes(prova) ? (ms ?? []) : []))
  const chegada = chegadas.length ? Math.min(...chegadas) : null
  if (sabido.agora < prazo || chegadas.length < provas.length || (chegada !== null && chegada < prazo)) return LIMPO
  const em = (turno.semComparecimento ?? turno.semFonteDePresenca)?.em ?? paraISO(sabido.agora)
  return chegada === null
    ? carimbosSemProva(turno, { ...sabido, em })
    : { ...LIMPO, semComparecimento: { em, chegouEm: paraISO(chegada) } }
}

const resumo = ({ semComparecimento: falta, semFonteDePresenca }: Partial<Carimbos>) =>
  [!!falta, falta?.chegouEm, falta?.noutroPostoEm, !!semFonteDePresenca].join()

export const dizemOMesmo = (uns: Partial<Carimbos>, outros: Partial<Carimbos>): boolean =>
  resumo(uns) === resumo(outros)

/** Nulo quando o turno já diz o que devia. */
export function carimboDoAlarme(turno: Turno, sabido: OQueSeSabe): Carimbos | null {
  if (!esperaAlguem(turno)) return null
  const devidos = carimbosDevidos(turno, sabido)
  return dizemOMesmo(devidos, turno) ? null : devidos
}
