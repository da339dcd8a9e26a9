import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { cuidaDaPlataforma } from '@/sessao/permissoes/ator'

/** Se o modelo de linguagem está ligado neste servidor; a chave não sai daqui. */
export default funcao({
  entrada: z.object({}),
  quem: cuidaDaPlataforma,
  async executar(_, { ajustes: { variaveis } }) {
    const { IA_CHAVE, IA_MODELO = '' } = variaveis
    return { ligado: !!(IA_CHAVE && IA_MODELO), modelo: IA_MODELO }
  },
})
