/*
 * Logs an accountant's entry into a client, or a denied attempt with its route, in that client's
 * access trail; the client, uid, name and companies come from the ator, not from the validated
 * input.
 */
import { z } from 'zod'
import { ehContadorAdmitido } from '../../direitos'
import { funcaoDaCentral } from '../../servidor/funcaoDaCentral'
import { anotarAcesso } from './clientes'

export default funcaoDaCentral({
  entrada: z.object({ tipo: z.enum(['entrada', 'negado']).default('entrada'), rota: z.string().optional() }),
  quem: ehContadorAdmitido,
  async executar({ tipo, rota }, { ator: { orgId, uid, nome, vinculo }, banco, origem }) {
    const { empresas } = vinculo!
    const lote = banco.lote()
    // A long rota is cut at 200 characters rather than refused.
    anotarAcesso(lote, orgId, { uid, nome, empresas, tipo, origem, ...(rota && { rota: rota.slice(0, 200) }) })
    await banco.escrever(lote)
  },
})
