import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { TAMANHO_DO_DESCRITOR } from '@/data/rosto/descritor'
import { leiturasNecessarias } from '@/data/rosto/faceLimiar'
import { umId } from '@/data/servidor/umId'
import { identificarRosto, temRostoCadastrado } from '@/ponto/rosto/servidor/identificarRosto'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { alcancarPessoa } from '../../servidor/alcancarPessoa'

/**
 * Para quem entrega material sem poder ler os rostos: diz só se é aquela pessoa. Uma distância exata, perguntada muitas
 * vezes, daria os números do rosto dela, e com eles abre-se o relógio.
 */
export default funcao({
  entrada: z.object({
    funcionarioId: umId,
    /** Nulo pergunta apenas se a pessoa tem rosto cadastrado. */
    descriptor: z.array(z.number()).length(TAMANHO_DO_DESCRITOR).nullable(),
  }),
  quem: ({ role, permissoes, isSuperAdmin }) =>
    ['almoxarifado', 'equipamentos', 'ler-codigo'].some(tela => podeAbrir(role, tela, permissoes, isSuperAdmin)),
  porPessoa: 200,
  async executar({ funcionarioId, descriptor }, contexto) {
    await alcancarPessoa(contexto, funcionarioId)
    const { orgId } = contexto.ator
    const cadastrado = await temRostoCadastrado(contexto, orgId, 'biometria', new Set([funcionarioId]))
    const achado = cadastrado && descriptor ? await identificarRosto(contexto, orgId, 'biometria', descriptor) : null
    const confere = achado?.candidate.funcionarioId === funcionarioId
    return {
      cadastrado,
      confere,
      ehDeOutraPessoa: !!achado && !confere,
      necessarias: leiturasNecessarias(confere ? achado.distance : Infinity),
    }
  },
})
