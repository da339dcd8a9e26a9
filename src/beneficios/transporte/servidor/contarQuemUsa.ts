import type { Banco } from '@nuvem/servidor/banco'
import type { Funcionario } from '@/cadastro/tipos'
import { usaATarifa } from '../usoDaTarifa'

/** No ambiente inteiro: quem só vê uma empresa não pode baixar o vale da gente de outra. */
export async function contarQuemUsa(banco: Banco, orgId: string, tarifaId: string): Promise<number> {
  let pessoas = 0
  for await (const fichas of banco.paginas<Funcionario>(`orgs/${orgId}/funcionarios`))
    pessoas += fichas.filter(ficha => usaATarifa(ficha, tarifaId)).length
  return pessoas
}
