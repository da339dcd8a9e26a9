/*
 * Exposes convidarContador to admins of the ambiente; the schema limits types and sizes, while the
 * meaning is checked by validarConvite further in.
 */
import { z } from 'zod'
import { ehAdminDoAmbiente } from '../../direitos'
import { funcaoDaCentral } from '../../servidor/funcaoDaCentral'
import { convidarContador } from './convidarContador'

export default funcaoDaCentral({
  entrada: z.object({
    email: z.string(),
    perfil: z.string(),
    empresas: z.array(z.string().max(150)).max(500),
    validade: z.string().max(20).optional(),
  }),
  quem: ehAdminDoAmbiente,
  executar: convidarContador,
})
