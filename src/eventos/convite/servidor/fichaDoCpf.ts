import type { Banco } from '@nuvem/servidor/banco'
import { formatarCpf } from '@/data/texto/documento'
import type { Prestador } from '../../tipos'

/** `cpf` só com algarismos; as fichas o guardam como alguém o digitou. */
export const fichaDoCpf = async (banco: Banco, orgId: string, cpf: string): Promise<Prestador | undefined> => {
  const fichas = await banco.buscar<Prestador>(`orgs/${orgId}/prestadores`, {
    filtros: [['cpf', 'in', [cpf, formatarCpf(cpf)]]],
  })
  return fichas.find(p => !p.juntadaEm)
}
