import type { PedidoDeAprovacaoDoFaturamento } from './aprovar/tipos'
import type { AcessoAoPortalFinanceiro } from './central/andamentoDaCobranca'
import type { CobrancaAgrupada } from './cobrar/agrupada/tipos'
import type { AcompanhamentoDaCobranca } from './cobrar/pausaDaCobranca'
import type { EncerramentoDeContrato } from './contratos/contratoSituacao'
import type { DocumentoDoContrato } from './contratos/documentosDoContrato'
import type { LoteDeEmissao } from './fechamento/lotesDeEmissao'
import type { Medicao } from './medir/tipos'
import type { Contrato, Fatura, NotaFiscalServico } from './tipos'

declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    cobrancas_agrupadas: CobrancaAgrupada
    contratos: Contrato
    contratos_documentos: DocumentoDoContrato
    contratos_encerramentos: EncerramentoDeContrato & { id: string }
    faturamento_aprovacoes: PedidoDeAprovacaoDoFaturamento
    faturamento_lotes: LoteDeEmissao
    faturas: Fatura
    faturas_cobranca: AcompanhamentoDaCobranca
    medicoes: Medicao
    notas_fiscais: NotaFiscalServico
    portal_financeiro_acessos: AcessoAoPortalFinanceiro
  }
}
