/*
 * Cuts an absence short when the person returns to work before it ends. diasDepoisDaVolta finds,
 * inside the transaction, what the certificates still cover from the return day on;
 * encurtarAtestado then removes or shortens those entries in the same transaction and notes it in
 * the trail. Between them, comOsDoAtestado widens the zeroed period to take in the days the
 * certificate had beyond it.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import type { Transacao } from '@nuvem/servidor/banco'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import type { PeriodoNormalizado } from '@/escalas/jornada/escalaZerada'
import type { EscalaZerada } from '@/escalas/tipos'
import type { Ator } from '@/sessao/permissoes/ator'
import type { DetalheDaOcorrencia, Ocorrencia } from '../../tipos'
import { atestadoDepoisDaVolta, type DiasDepoisDaVolta } from '../atestadoDepoisDaVolta'

export async function diasDepoisDaVolta(t: Transacao, raiz: string, periodo: EscalaZerada, volta: Dia) {
  const filtros: Filtro[] = [['funcionarioId', '==', periodo.funcionarioId]]
  const detalhes = mapaPorId(await t.buscar<DetalheDaOcorrencia>(`${raiz}/ocorrencias_detalhe`, { filtros }))
  const fatos = await t.buscar<Ocorrencia>(`${raiz}/ocorrencias`, { filtros })
  // The absence is spread last, so its fields win over the detail's; an absence with no detail
  // goes in as it is.
  const ausencias = fatos.map(fato => ({ ...detalhes.get(fato.id), ...fato }))
  return atestadoDepoisDaVolta(periodo, volta, ausencias)
}

/** Os dias cujo pagamento muda: os do período, e os que o atestado tinha além dele. */
export const comOsDoAtestado = (
  doPeriodo: PeriodoNormalizado | null,
  { volta, ate }: DiasDepoisDaVolta,
): PeriodoNormalizado => ({
  inicio: doPeriodo && doPeriodo.inicio < volta ? doPeriodo.inicio : volta,
  fim: doPeriodo && (!doPeriodo.fim || doPeriodo.fim > ate) ? doPeriodo.fim : ate,
})

/** O que o atestado traz, com o CID e o anexo, fica com os dias de antes da volta. */
export function encurtarAtestado(t: Transacao, ator: Ator, raiz: string, dias: DiasDepoisDaVolta, alvo: string): void {
  const { volta, ate, saem, encurtam } = dias
  for (const { id } of saem) t.apagar(`${raiz}/ocorrencias/${id}`).apagar(`${raiz}/ocorrencias_detalhe/${id}`)
  // The return day is already a working day: with volta on 2025-04-10, the absence ends on
  // 2025-04-09.
  for (const { id } of encurtam) t.atualizar(`${raiz}/ocorrencias/${id}`, { dataFim: somarDias(volta, -1) })
  const resumo = `Ausência até ${diaBr(ate)}: tirados os dias a partir de ${diaBr(volta)}, o da volta ao trabalho`
  // One trail entry covers the whole change, filed under the first shortened absence or, failing
  // that, the first removed one. At least one of the two lists must have an item, or reading the
  // id throws.
  anotarAcaoNaTrilha(t, ator, { colecao: 'ocorrencias', docId: [...encurtam, ...saem][0]!.id, alvo, resumo })
}
