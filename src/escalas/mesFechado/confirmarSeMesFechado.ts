/*
 * Decides whether a change to certain days may be saved when their payroll month could already be
 * closed. Dates become months, the months and companies become closing ids, and the closings still
 * standing are read in one batch. The user is asked about the earliest closed month only, and with
 * none closed the answer is true without a question.
 */
import type { Mes } from '@/data/calendario/dias'
import { lerDocumentoAtual } from '@/data/gravacao/leituraAnterior'
import type { PedidoDeConfirmacao } from '@/data/ui/janelas/perguntas'
import {
  estaFechadaEm,
  type IdDeEmpresa,
  idsDosFechamentos,
  perguntaDoMesFechado,
  type QuemPaga,
  quemPagou,
} from './mesFechado'

/** Os fechamentos que existem e não foram reabertos por inteiro. Uma leitura que falha derruba a conferência toda. */
export async function fechamentosVivos(
  competencias: readonly Mes[],
  empresaIds: readonly IdDeEmpresa[],
): Promise<Set<string>> {
  // lidos keeps the order of ids, which is what lets the filter pair them by index.
  const ids = idsDosFechamentos(competencias, empresaIds)
  const lidos = await Promise.all(ids.map(id => lerDocumentoAtual('meses_fechados', id)))
  return new Set(ids.filter((_, i) => lidos[i] && !lidos[i].reabertaEm))
}

export async function primeiraCompetenciaFechada(
  competencias: readonly Mes[],
  quem: readonly QuemPaga[],
): Promise<Mes | null> {
  // The null stands for the closing that covers all companies, so it is checked even when quem is
  // empty.
  const empresasEm = (mes: Mes) => [null, ...new Set(quem.map(um => quemPagou(um, mes)))]
  const vivos = await fechamentosVivos(competencias, [...new Set(competencias.flatMap(empresasEm))])
  return competencias.find(mes => empresasEm(mes).some(id => estaFechadaEm(vivos, mes, id))) ?? null
}

/** Antes de gravar o que muda o pagamento destes dias. Falso: a pessoa desistiu. */
export async function confirmarSeMesFechado(
  datas: readonly (string | null | undefined)[],
  quem: QuemPaga | readonly QuemPaga[],
  perguntar: (pergunta: PedidoDeConfirmacao) => Promise<boolean>,
): Promise<boolean> {
  // Only a full date counts: "2026-03-10T08:00" gives "2026-03", while "2026-03", "ontem" and null
  // give nothing. The set drops repeated months.
  const competencias = new Set(datas.flatMap(data => /^(\d{4}-\d{2})-\d{2}/.exec(data ?? '')?.[1] ?? []))
  // Year-first months sort by date as plain text, which makes the first match the oldest.
  const fechada = await primeiraCompetenciaFechada([...competencias].sort(), [quem].flat())
  return !fechada || perguntar(perguntaDoMesFechado(fechada))
}
