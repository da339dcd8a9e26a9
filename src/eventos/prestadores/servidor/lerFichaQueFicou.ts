import type { Transacao } from '@nuvem/servidor/banco'
import type { Prestador } from '@/cadastro/prestador'

/** A ficha da pessoa, ou a que ficou com a história dela: um tablet sem rede ainda a conhece pelo id de antes. */
export async function lerFichaQueFicou(t: Transacao, raiz: string, prestadorId: string): Promise<Prestador | null> {
  const ficha = await t.ler<Prestador>(`${raiz}/prestadores/${prestadorId}`)
  return ficha?.juntadaEm ? t.ler<Prestador>(`${raiz}/prestadores/${ficha.juntadaEm}`) : ficha
}
