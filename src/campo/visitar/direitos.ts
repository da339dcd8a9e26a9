import { type Ator, temPapel } from '@/sessao/permissoes/ator'
import { CAMPO } from '@/sessao/permissoes/conjuntos'
import type { ExecucaoVisita } from './tipos'

/** A ficha de quem entrou: é por ela que uma rota é de alguém. */
export const fichaDe = ({ perfil }: Pick<Ator, 'perfil'>): string => perfil?.funcionarioId ?? ''

/** A base, mas nunca quem pediu nem quem fez a rota: os supervisores também são do Operacional. */
export const decideEncerramento = (
  quem: Ator,
  { supervisorId, encerramento }: Pick<ExecucaoVisita, 'supervisorId' | 'encerramento'>,
): boolean =>
  temPapel(quem, ...CAMPO) &&
  // Quem fez a rota pode já ter saído do sistema, e muitos da base não têm ficha: vazio não é a mesma pessoa.
  !(supervisorId && fichaDe(quem) === supervisorId) &&
  encerramento?.porUid !== quem.uid
