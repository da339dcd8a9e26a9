import type { Transacao } from '@nuvem/servidor/banco'
import type { Funcionario } from '@/cadastro/tipos'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { postoDaPessoa } from '@/esocial/admissao/sindicatoPelaRegua'

/** Onde a pessoa trabalha: o posto da ficha, ou o da lotação dela. */
export async function lerPosto(
  banco: Pick<Transacao, 'ler' | 'buscar'>,
  ambiente: string,
  ficha: Funcionario,
): Promise<Posto | null> {
  const lotacoes = await banco.buscar<Lotacao>(`orgs/${ambiente}/escalas`, {
    filtros: [['funcionarioId', '==', ficha.id]],
  })
  const id = postoDaPessoa(ficha, lotacoes)
  return id ? banco.ler<Posto>(`orgs/${ambiente}/postos/${id}`) : null
}
