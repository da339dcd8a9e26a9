import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Dia } from '@/data/calendario/dias'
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
  const raiz = `orgs/${orgId}`
  const [registros, ajustes] = await Promise.all([
    lerRegistrosDosEventos((colecao, filtros) => leitor.buscar(`${raiz}/${colecao}`, { filtros }), pedido),
    leitor.ler<{ empresaEmissoraId?: string }>(`${raiz}/config/eventos`),
  ])
  if (!registros) throw new ErroDaNuvem('invalid-argument', 'O período está ilegível.')
  return titulosDosEventos({ ...registros, empresaEmissoraId: ajustes?.empresaEmissoraId }, hoje)
}
