/*
 * Exposes typed e-mails as a callable function: zod checks the request, quem admits anyone with a
 * role or a super admin, and enviarPorTipo applies the rules of the chosen type.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { emailValido } from '@/data/texto/email'
import { enviarPorTipo } from './enviarPorTipo'
import type { TipoDeEmail } from './tipoDeEmail'

/**
 * The key is the bare file name: '/src/a/b/convite.email.ts' becomes 'convite'. Equal names in
 * different folders collide, and one loader remains.
 */
const TIPOS = Object.fromEntries(
  Object.entries(import.meta.glob<TipoDeEmail>('/src/*/**/*.email.ts', { import: 'default' })).map(
    ([caminho, carregar]) => [caminho.replace(/^.*\/|\.email\.ts$/g, ''), carregar],
  ),
)

export default funcao({
  entrada: z.object({
    tipo: z.string().max(60),
    para: z.string().trim().refine(emailValido, 'O endereço não é um e-mail.'),
    referencia: z.string().max(200),
    variaveis: z.record(z.string().max(60), z.string().max(5_000)),
  }),
  quem: ({ role, isSuperAdmin }) => role !== null || isSuperAdmin,
  executar: (pedido, contexto) => enviarPorTipo(TIPOS, pedido, contexto),
})
