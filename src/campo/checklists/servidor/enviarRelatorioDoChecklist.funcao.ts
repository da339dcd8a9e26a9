/*
 * Sends the report of one stored checklist to its client on request. The execution is read from
 * the caller's own organisation and checked against their reach, then mandarRelatorioAoCliente
 * does the sending, and only the masked recipients come back.
 */
import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import type { ExecucaoChecklist } from '../checklistMotor'
import { cuidaDosChecklists } from '../direitos'
import { mandarRelatorioAoCliente } from './relatorioAoCliente'

export default funcao({
  entrada: z.object({ execId: umId }),
  quem: cuidaDosChecklists,
  async executar({ execId }, contexto) {
    const { banco, ator } = contexto
    const execucao = await banco.ler<ExecucaoChecklist>(`orgs/${ator.orgId}/checklists_execucoes/${execId}`)
    // A missing execution and one out of reach get the same refusal, so the answer does not tell
    // them apart.
    if (!execucao || !estaAoAlcance('checklists_execucoes', ator, { id: execId, dados: { ...execucao } }))
      throw recusa('Este checklist não existe mais.')
    const { desfecho, paraMascarado } = await mandarRelatorioAoCliente(contexto, ator.orgId, execucao)
    if (!desfecho.ok) throw recusa(`O relatório não foi enviado: ${desfecho.motivo}`)
    return { paraMascarado }
  },
})
