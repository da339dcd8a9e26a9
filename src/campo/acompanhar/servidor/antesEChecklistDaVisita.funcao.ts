import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Cliente } from '@/cadastro/tipos'
import { umId } from '@/data/servidor/umId'
import { temPapel } from '@/sessao/permissoes/ator'
import { NA_RUA } from '@/sessao/permissoes/conjuntos'
import { visitaNaMesa } from './envioDaVisita'
import { type AntesEChecklist, lerAntesEChecklist } from './lerAntesEChecklist'

export interface DoRelatorioDaVisita extends AntesEChecklist {
  /** De quem era o posto nesse dia: a rota só diz o de agora. */
  cliente: Pick<Cliente, 'id' | 'nome'> | null
}

export default funcao({
  entrada: z.object({ execId: umId, postoId: umId }),
  quem: ator => temPapel(ator, ...NA_RUA),
  async executar({ execId, postoId }, contexto): Promise<DoRelatorioDaVisita> {
    const daRota = await visitaNaMesa(contexto, execId, postoId)
    const raiz = `orgs/${contexto.ator.orgId}`
    const { clienteId } = daRota
    const [cliente, antesEChecklist] = await Promise.all([
      clienteId ? contexto.banco.ler<Cliente>(`${raiz}/clientes/${clienteId}`) : null,
      lerAntesEChecklist(contexto, raiz, daRota, clienteId),
    ])
    // O que já se apagou do cadastro continua a ser o de então: sem ele, o papel diria o de agora.
    return { ...antesEChecklist, cliente: clienteId ? { id: clienteId, nome: cliente?.nome ?? '' } : null }
  },
})
