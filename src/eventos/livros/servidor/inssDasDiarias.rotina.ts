import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { mesAnterior } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { RemessaDeEvento } from '../../tiposDaNoite'
import { guiasDaRemessa, idDaGuia } from '../inssDasDiarias'

/** As remessas geradas antes de o INSS delas passar ao Contas a Pagar não mudam mais: as guias por vencer saem por aqui. */
export default rotinaPorAmbiente({
  quando: '45 5 * * *',
  async executar({ ambiente, marcada }, { banco }) {
    const { acertarGuia } = await import('./acertarGuia')
    const desde = `${mesAnterior(diaNoFuso(marcada.toISOString()).slice(0, 7))}-01`
    const remessas = await banco.buscar<RemessaDeEvento>(`orgs/${ambiente}/eventos_remessas`, {
      filtros: [['data', '>=', desde]],
    })
    const guias = remessas
      .filter(({ recibo }) => recibo?.resumo.descontoCentavos)
      .flatMap(guiasDaRemessa)
      .map(guia => ({ id: idDaGuia(guia), ...guia }))
    for (const guia of mapaPorId(guias).values()) await acertarGuia(banco, ambiente, guia)
  },
})
