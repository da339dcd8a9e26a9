import { diaNoFuso, horaDoInstante, paraMs } from '@/data/calendario/fuso'
import type { Lotacao } from '@/escalas/tipos'
import type { NomesDosBotoes } from '../aparencia/nomesDosBotoes'
import { tetoDoTurno } from '../frequencia/apurarMes'
import { nomeDaBatida } from '../frequencia/nomesDasBatidas'
import { ehEntrada } from '../frequencia/tiposDeBatida'
import { type EstadoDoTurno, turnoAberto } from '../frequencia/turnoAberto'
import { instanteDaBatida, TETO_TURNO_PADRAO_MIN } from '../frequencia/turnosDeBatidas'
import type { Ponto, TipoDeBatida } from '../tipos'

export interface TurnoDeQuemBate extends EstadoDoTurno {
  /** A que abriu o turno: ele acaba no posto em que começou, ainda que a pessoa já seja de outro. */
  entrada?: Ponto
  /** Como a empresa chama esta batida, a esta hora. */
  nomeDe: (tipo: TipoDeBatida) => string
}

/** Até onde o relógio de outro aparelho pode estar adiantado. */
const ADIANTAMENTO_MS = 15 * 60_000

/** `lotacoes`: as ativas da pessoa. Vale o teto da mais longa, para que um plantão de 24 horas não perca a saída. */
export function turnoDeQuemBate(
  batidas: readonly Ponto[],
  lotacoes: readonly Lotacao[],
  agora: number,
  nomes?: NomesDosBotoes,
): TurnoDeQuemBate {
  const mes = diaNoFuso(agora).slice(0, 7)
  const teto = Math.max(TETO_TURNO_PADRAO_MIN, ...(mes ? lotacoes.map(lotacao => tetoDoTurno(lotacao, mes)) : []))
  // Uma batida com data no futuro passaria pelo último turno, e a pessoa não bateria até esse dia chegar.
  const feitas = batidas.filter(batida => instanteDaBatida(batida) <= agora + ADIANTAMENTO_MS)
  const turno = turnoAberto(feitas, agora, teto)
  const desde = turno.feitos.get('Entrada')
  const entrada = desde ? feitas.find(({ tipo, data }) => data === desde && ehEntrada(tipo)) : undefined
  return {
    ...turno,
    entrada,
    nomeDe: tipo => nomeDaBatida(tipo, agora, paraMs(turno.feitos.get('Saída Almoço')), nomes),
  }
}

/** A recusa de quem repete uma batida do turno; nula se ainda não a fez. */
export const jaRegistrada = ({ feitos, nomeDe }: TurnoDeQuemBate, tipo: TipoDeBatida): string | null =>
  feitos.has(tipo) ? `${nomeDe(tipo)} deste turno já foi registrada às ${horaDoInstante(feitos.get(tipo))}.` : null
