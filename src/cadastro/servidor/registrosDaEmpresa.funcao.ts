import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { conferirLimites } from '@/sessao/servidor/limites'
import { podeMexerNasEmpresas } from '../empresas/direitos'
import { oQueContinua } from './oQueContinua'
import { registrosLigados } from './registrosLigados'

/** O que já foi feito em nome da empresa, e o que continua. Procurar o que se fez demora: a quem só a desativa basta o resto. */
export default funcao({
  entrada: z.object({ empresaId: umId, soOQueContinua: z.boolean().default(false) }),
  quem: ator => podeMexerNasEmpresas(ator, 'excluir') || podeMexerNasEmpresas(ator, 'editar'),
  async executar({ empresaId, soOQueContinua }, contexto) {
    await conferirLimites(contexto, { empresa: empresaId })
    return {
      resumo: soOQueContinua ? '' : await registrosLigados(contexto, 'empresaId', empresaId),
      continua: await oQueContinua(contexto, empresaId),
    }
  },
})
