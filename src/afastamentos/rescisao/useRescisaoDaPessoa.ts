/*
 * Reads one person's terminations live and gives as `atual` the confirmed one that the employee
 * record points to; with no such match it is null, and `todas` still holds the rest.
 */
import { onde } from '@nuvem/cliente/banco'
import type { Funcionario } from '@/cadastro/tipos'
import { useCollection } from '@/data/leituras/ganchos'
import { COLECAO_RESCISOES, type Rescisao } from '@/folha/rescisao/rescisaoConfirmada'

export function useRescisaoDaPessoa({ id, rescisaoId }: Funcionario) {
  const { data, carregando, erro, semAcesso } = useCollection<Rescisao>(
    COLECAO_RESCISOES,
    onde('funcionarioId', '==', id),
  )
  const atual = data.find(rescisao => rescisao.id === rescisaoId && rescisao.situacao === 'confirmada') ?? null
  return { pode: !semAcesso, atual, todas: data, carregando, erro }
}
