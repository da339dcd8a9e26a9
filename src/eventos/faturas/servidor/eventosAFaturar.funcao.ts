/*
 * Answers what is still to be billed and how much was billed per month since a given day. Nights
 * and invoices are read together, each within the person's limits, and then reduced to the two
 * results.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { veValores } from '@/sessao/permissoes/direitos'
import { limitesDaPessoa } from '@/sessao/permissoes/limites'
import type { EventoEmLista } from '../../tipos'
import type { FaturaDeEvento } from '../../tiposDaNoite'
import { type EventosAFaturar, faturadoPorMes } from '../eventosAFaturar'
import { noitesPorCobrar } from './noitesPorCobrar'

/** O faturamento olha dois anos: daqui sai a conta, e não as noites deles. */
export default funcao({
  entrada: z.object({ desde: z.iso.date(), empresaId: z.string().max(128).nullable() }),
  quem: veValores,
  async executar({ desde, empresaId }, { banco, ator }): Promise<EventosAFaturar> {
    const raiz = `orgs/${ator.orgId}`
    const [noites, faturas] = await Promise.all([
      banco.buscar<EventoEmLista>(`${raiz}/eventos_em_lista`, {
        filtros: [['data', '>=', desde], ...limitesDaPessoa('eventos_em_lista', ator)],
      }),
      banco.buscar<FaturaDeEvento>(`${raiz}/eventos_faturas`, {
        filtros: [['periodoAte', '>=', desde], ...limitesDaPessoa('eventos_faturas', ator)],
      }),
    ])
    // Without a company, every invoice read counts. The company narrows only this monthly sum: the
    // pending nights below are worked out from the unfiltered invoices.
    const faturado = faturadoPorMes(faturas.filter(({ emissor }) => !empresaId || emissor.id === empresaId))
    return { pendentes: await noitesPorCobrar(banco, raiz, noites, faturas), faturadoPorMes: faturado }
  },
})
