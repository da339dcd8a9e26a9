/*
 * Answers whether a new client's code and e-mail can still be used; it reserves nothing, and
 * criarClienteSaas repeats the check when creating.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { cuidaDaPlataforma } from '@/sessao/permissoes/ator'
import { disponibilidadeDoNovoCliente } from './disponibilidade'

export default funcao({
  entrada: z.object({ orgId: z.string().max(60), criacaoId: z.string().max(60), email: z.string().max(250) }),
  quem: cuidaDaPlataforma,
  async executar(escolhidos, contexto) {
    return disponibilidadeDoNovoCliente(contexto, escolhidos)
  },
})
