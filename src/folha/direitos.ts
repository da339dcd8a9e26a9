import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { DP, FOLHA } from '@/sessao/permissoes/conjuntos'

/** Quem só vê alguns postos não enxerga as lotações dos outros: a conta que vê não é a da empresa. */
export const veTodosOsPostos = (quem: Ator): boolean => !quem.permissoes?.postosPermitidos?.length

const mexeNaFolha = (quem: Ator, papeis: readonly string[]): boolean =>
  temPapel(quem, ...papeis) && atorPode(quem, 'editar') && veTodosOsPostos(quem)

/** Lança, confere postos, prepara o lote e publica. */
export const cuidaDaFolha = (quem: Ator): boolean => mexeNaFolha(quem, FOLHA)

/** Fecha e reabre o mês, o adiantamento e a complementar. */
export const fechaAFolha = (quem: Ator): boolean => mexeNaFolha(quem, DP)
