import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { RemessaDeEvento } from '../../tiposDaNoite'
import { guiasDaRemessa } from '../inssDasDiarias'

/** A remessa que nasce, muda ou se apaga muda o INSS que a empresa deve pelas diárias do mês. */
export default gatilho<RemessaDeEvento>({
  colecao: 'eventos_remessas',
  quando: ({ antes, depois }) => !!(depois ?? antes)?.recibo?.resumo.descontoCentavos,
  async executar({ ambiente, antes, depois }, { banco }) {
    const { acertarGuia } = await import('./acertarGuia')
    const nova = antes ? undefined : depois!
    for (const guia of guiasDaRemessa((depois ?? antes)!)) await acertarGuia(banco, ambiente, guia, nova)
  },
})
