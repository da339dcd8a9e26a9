import { type Ator, temPapel } from '@/sessao/permissoes/ator'
import { CAMPO } from '@/sessao/permissoes/conjuntos'

/** Um modelo antigo não diz quem o criou: só o Admin mexe nele. */
export const podeEditarModelo = (quem: Ator, { criadoPorUid }: { criadoPorUid?: unknown }): boolean =>
  temPapel(quem, 'Admin') || (!!criadoPorUid && criadoPorUid === quem.uid)

/** Quem distribui as correções e manda relatórios. */
export const cuidaDosChecklists = (quem: Ator): boolean => temPapel(quem, ...CAMPO)
