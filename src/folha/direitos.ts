import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { DP, FOLHA } from '@/sessao/permissoes/conjuntos'
import { veTodosOsLocais } from '@/sessao/permissoes/limites'

/** Quem só vê alguns postos, ou os de alguns clientes, não faz a conta dos outros: a que vê não é a da empresa. */
const mexeNaFolha = (quem: Ator, papeis: readonly string[]): boolean =>
  temPapel(quem, ...papeis) && atorPode(quem, 'editar') && veTodosOsLocais(quem)

/** Lança, confere postos, prepara o lote e publica. */
export const cuidaDaFolha = (quem: Ator): boolean => mexeNaFolha(quem, FOLHA)

/** Fecha e reabre o mês, o adiantamento e a complementar. */
export const fechaAFolha = (quem: Ator): boolean => mexeNaFolha(quem, DP)
