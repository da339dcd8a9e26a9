/*
 * Creates a document from a sender's request and answers with the outcome of delivering its links.
 * The limits are checked first, over the employees among the signers, so a refusal there leaves
 * nothing written. Delivery comes last because creation only marks the links as leaving.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { conferirLimites } from '@/sessao/servidor/limites'
import type { AssinaturaCriar } from '../contratos'
import { enviaDocumentos } from '../direitos'
import { criarDocumento } from './criarDocumento'
import { umIdLocal, umPedido } from './pedido'
import { entregarEResponder } from './resultadoDoEnvio'

export default funcao({
  entrada: z.object({ chave: umIdLocal, pedido: umPedido }),
  quem: enviaDocumentos,
  async executar({ chave, pedido }, contexto): Promise<AssinaturaCriar['responde']> {
    const { orgId: ambiente, uid, nome } = contexto.ator
    await conferirLimites(contexto, { pessoa: pedido.signatarios.map(({ funcionarioId }) => funcionarioId) })
    const id = await criarDocumento(contexto, { ambiente, uid, nome }, pedido, chave)
    return entregarEResponder(contexto, ambiente, id)
  },
})
