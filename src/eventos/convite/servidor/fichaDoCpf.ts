import type { Banco } from '@nuvem/servidor/banco'
import { formatarCpf } from '@/data/texto/documento'
import type { Prestador } from '../../tipos'

/** `cpf` só com algarismos; as fichas o guardam como alguém o digitou. */
export const fichaDoCpf = async (banco: Banco, orgId: string, cpf: string): Promise<Prestador | undefined> => {
  const fichas = await banco.buscar<Prestador>(`orgs/${orgId}/prestadores`, {
    filtros: [['cpf', 'in', [cpf, formatarCpf(cpf)]]],
  })
  // Com duas fichas da mesma pessoa, a que responde é a que tem o rosto.
  return fichas.filter(p => !p.juntadaEm).sort((a, b) => Number(!!b.temBiometria) - Number(!!a.temBiometria))[0]
}
