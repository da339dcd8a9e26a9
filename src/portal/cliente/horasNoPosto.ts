import type { Dia } from '@/data/calendario/dias'
import { ANTES_DA_ENTRADA_MS, type BatidaDaPessoa, entradaDoTurno } from '@/escalas/agenda/entradaDoTurno'
import { fimDoTurno, horasDoTurno, MS_POR_HORA } from '@/escalas/agenda/turno'
import { ehEntrada, mesmoTipo } from '@/escalas/batidas/tiposDeBatida'
import { postoDaBatida } from '@/escalas/batidas/turnosDeBatidas'
import { entrouNoPosto, saiuDoPosto } from '@/escalas/relatorios/livroDoPosto'
import type { MovimentoDoPosto, Turno } from '@/escalas/tipos'
import type { PeriodoEmMs, ServicoNoPosto } from '@/escalas/valendo/servicosNosPostos'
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
  desde === undefined ? Date.parse(em) : desde > doTurno ? Infinity : -Infinity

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
  let ateMs = Infinity
  for (const movimento of movimentos.toSorted((a, b) => (a.em < b.em ? 1 : -1))) {
    if (!entrouNoPosto(movimento) && !saiuDoPosto(movimento)) continue
    // O que se registrou por último é o que vale, ainda que com data de antes.
    const deMs = Math.min(ateMs, quandoMudou(movimento, dia))
    if (lotacoes <= 0) fora.push({ deMs, ateMs })
    lotacoes += entrouNoPosto(movimento) ? -1 : 1
    ateMs = deMs
  }
  return lotacoes <= 0 ? [...fora, { deMs: -Infinity, ateMs }] : fora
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

const bateuEm = (batida: BatidaDaPessoa, postoId: string) => (postoDaBatida(batida) || postoId) === postoId

const SEM_SAIDA_MS = 12 * MS_POR_HORA

/**
 * Quem disse ao relógio de um posto que lá ia cobrir está nele desde essa batida, e nunca antes: ninguém o tinha escalado. Nulo sem ela.
 */
export function horasDeQuemCobre(turno: Turno, batidas: readonly BatidaDaPessoa[]): PeriodoEmMs | null {
  const { postoId, data, horario } = turno
  const emOrdem = batidas
    .filter(({ desconsiderada }) => !desconsiderada)
    .map(batida => ({ ...batida, ms: Date.parse(batida.data) }))
    .sort((a, b) => a.ms - b.ms)
  const chegou = emOrdem.findIndex(
    ({ cobertura, tipo }) => cobertura?.postoId === postoId && cobertura.dia === data && !mesmoTipo(tipo, 'Saída'),
  )
  if (chegou < 0) return null
  const deMs = emOrdem[chegou]!.ms
  const saiu = emOrdem
    .slice(chegou + 1)
    .find(batida => mesmoTipo(batida.tipo, 'Saída') || (ehEntrada(batida.tipo) && !bateuEm(batida, postoId)))
  const fim = horasDoTurno(horario).saida ? fimDoTurno(turno) : 0
  return { deMs, ateMs: Math.min(saiu?.ms ?? Infinity, fim > deMs ? fim : deMs + SEM_SAIDA_MS) }
}

/** Enquanto cobre outro posto não se espera ninguém no seu; e se foi logo para lá, só depois de bater aqui. */
export function enquantoCobre(
  { deMs, ateMs, postoId }: ServicoNoPosto,
  coberturas: readonly (PeriodoEmMs & Pick<Turno, 'postoId'>)[],
  batidas: readonly BatidaDaPessoa[],
): PeriodoEmMs[] {
  const noutro = coberturas.filter(outra => outra.postoId !== postoId && outra.deMs < ateMs && outra.ateMs > deMs)
  if (!noutro.length || entradaDoTurno(deMs, batidas) === null) return noutro
  const bateuAqui = batidas
    .filter(batida => !batida.desconsiderada && ehEntrada(batida.tipo) && bateuEm(batida, postoId))
    .map(({ data }) => Date.parse(data))
    .filter(ms => ms >= deMs - ANTES_DA_ENTRADA_MS)
  return [...noutro, { deMs: -Infinity, ateMs: Math.min(...bateuAqui) }]
}
