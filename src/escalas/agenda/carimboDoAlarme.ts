import { paraISO } from '@/data/calendario/fuso'
import type { AjusteDeFrequencia } from '@/ponto/tipos'
import { periodoNaData } from '../jornada/escalaZerada'
import type { Lotacao, Turno } from '../tipos'
import { chaveDoDia } from './celulas'
import { type BatidaDaPessoa, entradaDoTurno } from './entradaDoTurno'
import { inicioDoTurno, MS_POR_MINUTO, turnoPublicado } from './turno'

export type Carimbos = Required<Pick<Turno, 'semComparecimento' | 'semFonteDePresenca'>>

export interface OQueSeSabe {
  agora: number
  faltaMin: number
  batidas: readonly BatidaDaPessoa[]
  /** Férias, ausência, escala zerada, um dia que o DP já acertou, ou um turno que já não vale. */
  dispensada: boolean
  temFonte: boolean
}

/** O DP disse do dia outra coisa que não a falta: já não se espera a batida. */
export function diasAcertados(
  ajustes: readonly AjusteDeFrequencia[],
  lotacoesDe: ReadonlyMap<string, readonly Lotacao[]>,
): (turno: Turno) => boolean {
  const aMao = new Set(ajustes.flatMap(a => (a.status === 'falta' ? [] : chaveDoDia(a.funcionarioId, a.data))))
  return ({ funcionarioId, data }) =>
    aMao.has(chaveDoDia(funcionarioId, data)) ||
    !!lotacoesDe.get(funcionarioId)?.some(({ registroExterno }) => periodoNaData(registroExterno, data))
}

export const esperaAlguem = (turno: Turno): boolean =>
  turnoPublicado(turno) && turno.estado !== 'recusado' && !turno.presencaManual

const LIMPO: Carimbos = { semComparecimento: null, semFonteDePresenca: null }

/** Uma batida que chega depois, de um relógio sem sinal, desfaz o alarme que não devia ter tocado. */
function carimbosDevidos(turno: Turno, sabido: OQueSeSabe): Carimbos {
  const inicio = inicioDoTurno(turno)
  if (inicio === null || sabido.dispensada) return LIMPO
  const prazo = inicio + sabido.faltaMin * MS_POR_MINUTO
  const entrada = entradaDoTurno(inicio, sabido.batidas, turno.postoId)
  if (sabido.agora < prazo || (entrada !== null && entrada < prazo)) return LIMPO
  const desde = (carimbo: { em: string } | null | undefined) => ({ em: carimbo?.em ?? paraISO(sabido.agora) })
  if (entrada === null && !sabido.temFonte) return { ...LIMPO, semFonteDePresenca: desde(turno.semFonteDePresenca) }
  const chegouEm = entrada === null ? null : paraISO(entrada)
  return { ...LIMPO, semComparecimento: { ...desde(turno.semComparecimento), chegouEm } }
}

const resumo = ({ semComparecimento: falta, semFonteDePresenca }: Partial<Carimbos>) =>
  [!!falta, falta?.chegouEm, !!semFonteDePresenca].join()

/** Nulo quando o turno já diz o que devia. */
export function carimboDoAlarme(turno: Turno, sabido: OQueSeSabe): Carimbos | null {
  if (!esperaAlguem(turno)) return null
  const devidos = carimbosDevidos(turno, sabido)
  return resumo(devidos) === resumo(turno) ? null : devidos
}
