import { z } from 'zod'
import { CAMPOS_DIGITADOS } from '../dadosQueFaltam'

/** O que a pessoa preencheu a mais, em qualquer das páginas abertas por link. */
export const respostasDoPedido = {
  digitados: z.partialRecord(z.enum(CAMPOS_DIGITADOS), z.string().max(240)),
  extras: z.record(
    z.string().max(80),
    z.union([z.string().max(2000), z.number(), z.boolean(), z.array(z.string().max(200)).max(50)]),
  ),
}
