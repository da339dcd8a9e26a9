/*
 * Tells the type checker what a document of each benefits collection holds, by adding entries to
 * the shared Colecoes interface. It has no effect at run time.
 */
import type { AjusteDaApi, EnvioDaApi } from './acompanhar/api/podeEnviarPelaApi'
import type { ApuracaoBeneficio, ExtratoDaApuracao, LoteDaApuracao } from './contaCorrente/tipos'
import type { Bloco, ListasDoPedido } from './pedidos/blocos'
import type { CabecalhoDoPedido, ContasDoPedido, LinhasDoPedido } from './pedidos/tipos'

/**
 * The imports above make this a module, so the block extends the existing interface instead of
 * declaring the module anew.
 */
declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    beneficios_api: AjusteDaApi
    beneficios_apuracoes: ApuracaoBeneficio
    beneficios_apuracoes_lotes: LoteDaApuracao
    beneficios_envios: EnvioDaApi
    beneficios_extratos: ExtratoDaApuracao
    beneficios_pedidos: CabecalhoDoPedido
    beneficios_pedidos_blocos: Bloco & ListasDoPedido & { id: string }
    beneficios_pedidos_contas: Bloco & ContasDoPedido & { id: string }
    /** Sem as listas, que vão nos blocos. */
    beneficios_pedidos_linhas: Required<Omit<LinhasDoPedido, keyof ListasDoPedido>> & { id: string; empresaId: string }
  }
}
