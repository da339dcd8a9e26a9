/*
 * Reports the saved schedule switch and ceilings, false and null when nothing is stored, and
 * whether both model variables are filled in, without returning their values.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { cuidaDaPlataforma } from '@/sessao/permissoes/ator'
import { AJUSTES_DO_AGENTE, type AjustesDoAgente } from './lerAsFontes'

export default funcao({
  entrada: z.object({}),
  quem: cuidaDaPlataforma,
  async executar(_, { banco, ajustes: { variaveis } }) {
    const { agendamentoLigado = false, tetos = null } = (await banco.ler<AjustesDoAgente>(AJUSTES_DO_AGENTE)) ?? {}
    return { agendamentoLigado, tetos, comModelo: Boolean(variaveis.IA_CHAVE && variaveis.IA_MODELO) }
  },
})
