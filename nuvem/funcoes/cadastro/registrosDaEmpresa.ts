/*
 * Returns the summary that registrosLigados builds for one empresaId. It only reports, yet asks
 * for the 'excluir' right, as the deletion it informs would.
 */
import { z } from 'zod'
import { podeMexerNasEmpresas } from '../../../src/cadastro/empresas/direitos'
import { funcao } from '../../servidor/funcoes/funcao'
import { registrosLigados } from './apoio/registrosLigados'

/** O que já foi feito em nome da empresa. */
export default funcao({
  entrada: z.object({ empresaId: z.string().min(1).max(200) }),
  quem: ator => podeMexerNasEmpresas(ator, 'excluir'),
  executar: async ({ empresaId }, contexto) => ({ resumo: await registrosLigados(contexto, 'empresaId', empresaId) }),
})
