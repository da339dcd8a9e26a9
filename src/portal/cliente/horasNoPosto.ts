import type { Dia } from '@/data/calendario/dias'
import { entrouNoPosto, saiuDoPosto } from '@/escalas/relatorios/livroDoPosto'
import type { MovimentoDoPosto } from '@/escalas/tipos'
import type { PeriodoEmMs, ServicoNoPosto } from '@/escalas/valendo/servicosNosPostos'
import { mesmoTipo } from '@/ponto/frequencia/tiposDeBatida'
import type { Batida } from '@/ponto/tipos'

/** O que sobra de um serviço fora destes trechos. */
export const semOsTrechos = <S extends PeriodoEmMs>(servico: S, trechos: readonly PeriodoEmMs[]): S[] =>
  trechos.reduce(
    (partes, { deMs, ateMs }) =>
      partes
        .flatMap(parte => [
          { ...parte, ateMs: Math.min(parte.ateMs, deMs) },
          { ...parte, deMs: Math.max(parte.deMs, ateMs) },
        ])
        .filter(parte => parte.deMs < parte.ateMs),
    [servico],
  )

/** O que só depois se registrou diz o dia, e vale por turnos inteiros: o da noite da véspera acabou onde começou. */
const quandoMudou = ({ em, desde }: MovimentoDoPosto, doTurno: Dia): number =>
  desde === undefined ? Date.parse(em) : desde > doTurno ? Number.POSITIVE_INFINITY : Number.NEGATIVE_INFINITY

/**
 * Quando a pessoa de um turno não era do posto, pelo livro dele, lido de trás para a frente: a lotação só diz onde ela está hoje, e
 * quem chegou ontem esteve antes no posto de outro cliente.
 */
export function foraDoPosto(
  { dia }: Pick<ServicoNoPosto, 'dia'>,
  movimentos: readonly MovimentoDoPosto[],
  lotacoesDeHoje: number,
): PeriodoEmMs[] {
  const fora: PeriodoEmMs[] = []
  let lotacoes = lotacoesDeHoje
  let ateMs = Number.POSITIVE_INFINITY
  for (const movimento of movimentos.toSorted((a, b) => (a.em < b.em ? 1 : -1))) {
    if (!entrouNoPosto(movimento) && !saiuDoPosto(movimento)) continue
    // O que se registrou por último é o que vale, ainda que com data de antes.
    const deMs = Math.min(ateMs, quandoMudou(movimento, dia))
    if (lotacoes <= 0) fora.push({ deMs, ateMs })
    lotacoes += entrouNoPosto(movimento) ? -1 : 1
    ateMs = deMs
  }
  return lotacoes <= 0 ? [...fora, { deMs: Number.NEGATIVE_INFINITY, ateMs }] : fora
}

/** Quem bateu a saída foi para casa, ainda que o turno só acabasse depois. */
export function depoisDaSaida({ deMs, ateMs }: PeriodoEmMs, batidas: readonly Batida[]): PeriodoEmMs[] {
  const batidasDe = (tipo: string) =>
    batidas
      .filter(batida => !batida.desconsiderada && mesmoTipo(batida.tipo, tipo))
      .map(({ data }) => Date.parse(data))
      .filter(ms => ms > deMs && ms < ateMs)
  const entradas = batidasDe('Entrada')
  return batidasDe('Saída').map(saida => ({
    deMs: saida,
    ateMs: Math.min(ateMs, ...entradas.filter(entrada => entrada > saida)),
  }))
}
