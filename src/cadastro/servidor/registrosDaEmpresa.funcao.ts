import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { conferirLimites } from '@/sessao/servidor/limites'
import { podeMexerNasEmpresas } from '../empresas/direitos'
import { registrosLigados } from './registrosLigados'

/** O que já foi feito em nome da empresa. */
export default funcao({
  entrada: z.object({ empresaId: z.string().min(1).max(200) }),
  quem: ator => podeMexerNasEmpresas(ator, 'excluir'),
  async executar({ empresaId }, contexto) {
    await conferirLimites(contexto, { empresa: empresaId })
    return { resumo: await registrosLigados(contexto, 'empresaId', empresaId) }
  },
})
