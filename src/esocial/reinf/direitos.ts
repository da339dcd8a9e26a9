/*
 * Decides who may follow the Reinf, edit it, declare to the Receita and switch sending on. Each
 * check includes the one before it, so a change to acompanhaAReinf reaches all the others.
 */
import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { FOLHA } from '@/sessao/permissoes/conjuntos'

export const AVISO_DO_ENVIO_A_RECEITA =
  'Só um Admin da própria empresa liga o envio à Receita. Em Modo Suporte dá para ver, preparar e testar na produção restrita.'

export const acompanhaAReinf = (quem: Ator): boolean => temPapel(quem, ...FOLHA)

export const cuidaDaReinf = (quem: Ator): boolean => acompanhaAReinf(quem) && atorPode(quem, 'editar')

/** A equipe da plataforma não tem perfil no ambiente de um cliente. */
export const declaraAReceita = (quem: Ator): boolean => cuidaDaReinf(quem) && quem.perfil !== null

export const ligaOEnvioAReceita = (quem: Ator): boolean => declaraAReceita(quem) && quem.role === 'Admin'
