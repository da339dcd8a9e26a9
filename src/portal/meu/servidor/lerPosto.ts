import type { Lotacao, Posto } from '@/escalas/tipos'
import { postoDaPessoa } from '@/esocial/admissao/sindicatoPelaRegua'
import type { QuemPedeNoPortal } from './quemPede'

/** Onde a pessoa trabalha: o posto da ficha, ou o da lotação dela. */
export async function lerPosto({ contexto: { banco }, ambiente, ficha }: QuemPedeNoPortal): Promise<Posto | null> {
  const lotacoes = await banco.buscar<Lotacao>(`orgs/${ambiente}/escalas`, {
    filtros: [['funcionarioId', '==', ficha.id]],
  })
  const id = postoDaPessoa(ficha, lotacoes)
  return id ? banco.ler<Posto>(`orgs/${ambiente}/postos/${id}`) : null
}
