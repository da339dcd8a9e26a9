import type { AjusteDaApi, EnvioDaApi } from './acompanhar/api/envioPelaApi'
import type { ApuracaoBeneficio, ExtratoDaApuracao, LoteDaApuracao } from './contaCorrente/tipos'
import type { CabecalhoDoPedido } from './pedidos/tipos'

declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    beneficios_api: AjusteDaApi
    beneficios_apuracoes: ApuracaoBeneficio
    beneficios_apuracoes_lotes: LoteDaApuracao
    beneficios_envios: EnvioDaApi
    beneficios_extratos: ExtratoDaApuracao
    beneficios_pedidos: CabecalhoDoPedido
  }
}
