import type { AcaoDoChecklist } from '../../checklists/acoes'
import { type ExecucaoChecklist, type ExecucaoLida, lerExecucao } from '../../checklists/checklistMotor'
import { type ExecucaoVisita, tempoSabido, type VisitaAoPosto } from '../../visitar/visitaEstado'
import type { EnvioDoRelatorioDaVisita, ResumoDoRelatorio } from '../tipos'
import type { TratativaDoRelatorio } from './papelDaVisita'

const VISITAS_NO_HISTORICO = 5

/** O que os relatórios seguintes do mesmo posto contam desta visita. */
export const resumoParaOHistorico = (
  { data, supervisorNome }: Pick<ExecucaoVisita, 'data' | 'supervisorNome'>,
  visita: VisitaAoPosto,
): ResumoDoRelatorio => ({
  data,
  supervisorNome,
  minutos: tempoSabido(visita)?.minutos ?? null,
  pct: visita.checklist?.pct ?? null,
  ocorrencias: visita.observacoes?.length ?? 0,
  texto: visita.resumo ?? '',
})

/** O que o cliente lê de uma correção: quem cuida dela, e o que se escreveu por dentro, é assunto da casa. */
export const tratativaDoRelatorio = ({ itemId, status, prazo, resolucao }: AcaoDoChecklist): TratativaDoRelatorio => ({
  itemId,
  status,
  prazo,
  resolucao,
})

/**
 * Um registro copiado podia citar o checklist de outra rota, ou de outro posto. De quem é a visita, di-lo o relatório: o nome
 * que veio no checklist é o que o telefone conhecia.
 */
export const checklistDaVisita = (
  feito: (ExecucaoChecklist & { id: string }) | null | undefined,
  execId: string,
  postoId: string,
): ExecucaoLida | null =>
  feito?.visitaExecId === execId && feito.visitaPostoId === postoId
    ? lerExecucao({ ...feito, clienteNome: null }, feito.id)
    : null

interface DaVisita {
  execId: string
  data: string
  clienteId: string | null
}

/** As visitas de antes ao mesmo posto de que o mesmo cliente recebeu o relatório, da mais nova à mais antiga. */
export const historicoDoPosto = (
  envios: readonly EnvioDoRelatorioDaVisita[],
  { execId, data, clienteId }: DaVisita,
): ResumoDoRelatorio[] =>
  envios
    .filter(envio => envio.execId !== execId && (!clienteId || envio.clienteId === clienteId))
    .flatMap(({ resumo }) => (resumo && resumo.data <= data ? resumo : []))
    .sort((a, b) => b.data.localeCompare(a.data))
    .slice(0, VISITAS_NO_HISTORICO)
