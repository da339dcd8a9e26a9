/*
 * Sends an order through the API for whoever movePedidos accepts, leaving the whole flow to
 * enviarPelaApi and supplying a rehearsal connector that contacts nobody. In homologação it
 * answers with a random six-digit code, 100000 to 999999 as randomInt excludes its upper bound;
 * elsewhere it refuses, which chamar records as 'falhou'.
 */
import { randomInt } from 'node:crypto'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { AMBIENTE_DE_DEMONSTRACAO } from '@/data/demonstracao/quemEntra'
import { umId } from '@/data/servidor/umId'
import { movePedidos } from '../../../pedidos/quemPode'
import { provedorDaApi } from '../podeEnviarPelaApi'
import { type Conector, enviarPelaApi } from './enviar'

/** O único conector que há: nenhuma fornecedora de verdade tem `envioReal`. */
const ensaio: Conector = async ({ ambiente }) =>
  ambiente === 'homologacao'
    ? { codigo: `ENSAIO-${randomInt(100_000, 1_000_000)}` }
    : { recusa: 'o ensaio só responde em homologação.' }

export default funcao({
  entrada: z.object({
    pedidoId: umId,
    confirmouQueNaoSubiu: z.boolean().optional(),
    motivoConfirmacao: z.string().max(300).optional(),
  }),
  quem: movePedidos,
  executar: (tentativa, contexto) =>
    enviarPelaApi(contexto, tentativa, {
      provedorDe: fornecedora => provedorDaApi(fornecedora, contexto.ator.orgId === AMBIENTE_DE_DEMONSTRACAO),
      conector: ensaio,
    }),
})
