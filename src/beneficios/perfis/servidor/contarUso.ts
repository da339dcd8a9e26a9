import type { Banco } from '@nuvem/servidor/banco'
import type { Funcionario } from '@/cadastro/tipos'
import { perfisAnterioresValidos } from '../perfis'
import type { UsoDoPerfil } from '../remocao'

/** No ambiente inteiro: quem só vê uma empresa não pode tirar o vale da gente de outra. Perfil sem uso não aparece. */
export async function contarUso(banco: Banco, orgId: string): Promise<Map<string, UsoDoPerfil>> {
  const usos = new Map<string, UsoDoPerfil>()
  function contar(id: string, quando: keyof UsoDoPerfil) {
    const uso = usos.get(id) ?? { hoje: 0, antes: 0 }
    uso[quando]++
    usos.set(id, uso)
  }
  for await (const fichas of banco.paginas<Funcionario>(`orgs/${orgId}/funcionarios`))
    for (const { perfilBeneficioId, perfisAnteriores } of fichas) {
      if (perfilBeneficioId) contar(perfilBeneficioId, 'hoje')
      for (const id of new Set(perfisAnterioresValidos(perfisAnteriores).map(({ perfilId }) => perfilId)))
        if (id && id !== perfilBeneficioId) contar(id, 'antes')
    }
  return usos
}
