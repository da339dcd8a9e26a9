/*
 * Tells the caller how many other active postos share a contract and which lines they already
 * expect. It reads the contract, checks the caller's limits against it, then queries the postos
 * and flattens their lines.
 */
import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import { umId } from '@/data/servidor/umId'
import type { Contrato } from '@/faturamento/tipos'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { conferirLimites } from '@/sessao/servidor/limites'
import type { LinhaPrevista, Posto } from '../../tipos'

/** Quem só cuida de alguns postos sabe quanta gente do contrato os outros já esperam, e não quais são. */
export default funcao({
  entrada: z.object({ postoId: umId, contratoId: umId }),
  quem: quem => quem.role !== 'Dispositivo' && leColecaoInteira('postos', quem),
  async executar({ postoId, contratoId }, contexto): Promise<{ outros: number; previstos: LinhaPrevista[] }> {
    const raiz = `orgs/${contexto.ator.orgId}`
    const contrato = await contexto.banco.ler<Contrato>(`${raiz}/contratos/${contratoId}`)
    if (!contrato) throw recusa('Escolha o contrato.')
    // Runs after the contract is read because it needs its client and company, and before the
    // postos are queried.
    await conferirLimites(contexto, { posto: postoId, cliente: contrato.clienteId, empresa: contrato.empresaId })
    const postos = await contexto.banco.buscar<Posto>(`${raiz}/postos`, { filtros: [['contratoId', '==', contratoId]] })
    const outros = postos.filter(posto => posto.id !== postoId && postoAtivo(posto))
    // The lines leave without the id or name of their posto; one with no previstos still counts in
    // outros.
    return { outros: outros.length, previstos: outros.flatMap(({ previstos }) => previstos ?? []) }
  },
})
