import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { temPapel } from '@/sessao/permissoes/ator'
import { DINHEIRO } from '@/sessao/permissoes/conjuntos'
import { medirOperacao } from './medirOperacao'

/** Lê o ponto inteiro de dois meses: ninguém precisa disso a toda hora. */
const VEZES_EM_DEZ_MINUTOS = 5

export default funcao({
  entrada: z.object({}),
  quem: ator => temPapel(ator, ...DINHEIRO),
  porPessoa: VEZES_EM_DEZ_MINUTOS,
  async executar(_, { banco, ator }) {
    await medirOperacao(banco, ator.orgId)
    return {}
  },
})
