import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { CAMPO } from '@/sessao/permissoes/conjuntos'

export const cuidaDasOrdens = (quem: Ator): boolean => temPapel(quem, ...CAMPO)

export const abreOrdens = (quem: Ator): boolean => cuidaDasOrdens(quem) && atorPode(quem, 'inserir')
export const mudaOrdens = (quem: Ator): boolean => cuidaDasOrdens(quem) && atorPode(quem, 'editar')
