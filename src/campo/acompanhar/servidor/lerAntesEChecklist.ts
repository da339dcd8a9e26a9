/*
 * Gathers the two things a visit report shows beyond the visit itself: the checklist run tied to
 * it and a history drawn from the sends recorded for the same post. The two reads run in parallel
 * under the root path the caller passes. The checklist side needs a second read, for the actions
 * of its run, while the sends are condensed by historicoDoPosto.
 */
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { lerAcao } from '../../checklists/acoes'
import type { ExecucaoChecklist } from '../../checklists/checklistMotor'
import type { ChecklistDoRelatorio } from '../relatorio/papelDaVisita'
import { checklistDaVisita, historicoDoPosto, tratativaDoRelatorio } from '../relatorio/visitaRelatorio'
import type { EnvioDoRelatorioDaVisita, ResumoDoRelatorio } from '../tipos'
import type { VisitaDaRota } from './envioDaVisita'

async function lerChecklist(
  { banco }: Pick<Meios, 'banco'>,
  raiz: string,
  { execucao: { id: execId }, postoId, visita }: VisitaDaRota,
): Promise<ChecklistDoRelatorio | null> {
  const id = visita.checklist?.execId
  const feito = id ? await banco.ler<ExecucaoChecklist>(`${raiz}/checklists_execucoes/${id}`) : null
  const execucao = checklistDaVisita(feito, execId, postoId)
  if (!execucao) return null
  // Runs only once checklistDaVisita has accepted the run, so a visit with no checklist, or with
  // one it turns down, ends in null without a query over the actions.
  const acoes = await banco.buscar(`${raiz}/checklists_acoes`, { filtros: [['execId', '==', id]] })
  return { execucao, tratativas: acoes.map(acao => tratativaDoRelatorio(lerAcao(acao))) }
}

export interface AntesEChecklist {
  checklist: ChecklistDoRelatorio | null
  historico: ResumoDoRelatorio[]
}

/** O mesmo relatório para quem quer que o monte: o supervisor só lê as visitas e as correções que são dele. */
export async function lerAntesEChecklist(
  meios: Pick<Meios, 'banco'>,
  raiz: string,
  daRota: VisitaDaRota,
  clienteId: string | null,
): Promise<AntesEChecklist> {
  const { execucao, postoId } = daRota
  const [checklist, envios] = await Promise.all([
    lerChecklist(meios, raiz, daRota),
    meios.banco.buscar<EnvioDoRelatorioDaVisita>(`${raiz}/visitas_envios`, { filtros: [['postoId', '==', postoId]] }),
  ])
  return { checklist, historico: historicoDoPosto(envios, { execId: execucao.id, data: execucao.data, clienteId }) }
}
