/*
 * Reads the event records of a period along with the issuing company from the settings, and turns
 * them into invoices and expenses for server code.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Dia } from '@/data/calendario/dias'
import { leitorDeUmaVez } from '@/data/servidor/leitorDoAmbiente'
import type { PedidoDeTitulos } from '@/financeiro/periodo/buscasDoPeriodo'
import { lerRegistrosDosEventos } from '../lerRegistrosDosEventos'
import { type TitulosDosEventos, titulosDosEventos } from '../titulosDosEventos'

/** Do ambiente inteiro: quem responde a uma pessoa limitada recorta antes. */
export async function lerTitulosDosEventos(
  leitor: Pick<Transacao, 'buscar' | 'ler'>,
  orgId: string,
  pedido: PedidoDeTitulos,
  hoje: Dia,
): Promise<TitulosDosEventos> {
  // The two reads don't depend on each other, so they run together.
  const [registros, ajustes] = await Promise.all([
    lerRegistrosDosEventos(leitorDeUmaVez(leitor, orgId), pedido),
    leitor.ler<{ empresaEmissoraId?: string }>(`orgs/${orgId}/config/eventos`),
  ])
  // An unreadable period fails loudly; empty lists would pass for a month without movement.
  if (!registros) throw new ErroDaNuvem('invalid-argument', 'O período está ilegível.')
  return titulosDosEventos({ ...registros, empresaEmissoraId: ajustes?.empresaEmissoraId }, hoje)
}
