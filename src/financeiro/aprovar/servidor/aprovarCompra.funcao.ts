import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { decidirPelaAlcada, decisaoPedida, idDoAlvo, podeVirADecidir } from './decidirPelaAlcada'
import { compras } from './fontesComAlcada'

export default funcao({
  entrada: decisaoPedida.extend({ compraId: idDoAlvo }),
  quem: podeVirADecidir,
  executar: ({ compraId, ...decisao }, contexto) => decidirPelaAlcada(compras, compraId, decisao, contexto),
})
