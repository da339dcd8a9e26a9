/*
 * Issues the token with which a client opens the financial portal without signing in. The actor's
 * reach over the client is checked first, then that the client exists, and only then is the link
 * created.
 */
import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { limitesDaPessoa } from '@/sessao/permissoes/limites'
import { conferirLimites } from '@/sessao/servidor/limites'
import { cuidaDoFaturamento } from '../../direitos'
import { type AlvoDoPortal, DIAS_DO_LINK, FINALIDADE_DO_PORTAL } from './linkDoPortal'

export default funcao({
  entrada: z.object({ clienteId: umId }),
  quem: cuidaDoFaturamento,
  async executar({ clienteId }, contexto) {
    const { banco, links, ator } = contexto
    await conferirLimites(contexto, { cliente: clienteId })
    if (!(await banco.ler(`orgs/${ator.orgId}/clientes/${clienteId}`))) throw recusa('O cliente não existe mais.')
    // The limits are stored inside the link as they are now, so it carries the reach of its
    // creator.
    const alvo: AlvoDoPortal = { clienteId, limites: limitesDaPessoa('faturas', ator) }
    const destino = { ambiente: ator.orgId, finalidade: FINALIDADE_DO_PORTAL, alvo: JSON.stringify(alvo) }
    return { token: await links.criar(destino, DIAS_DO_LINK) }
  },
})
