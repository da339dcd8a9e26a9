import type { FaturamentoEventosConfig } from '@/eventos/faturas/pixDaFatura'
import type { PedidoDeAprovacaoDoFaturamento } from './aprovar/tipos'
import type { AcessoAoPortalFinanceiro } from './central/andamentoDaCobranca'
import type { CobrancaAgrupada } from './cobrar/agrupada/tipos'
import type { AcompanhamentoDaCobranca } from './cobrar/pausaDaCobranca'
import type { EncerramentoDeContrato } from './contratos/contratoSituacao'
import type { DocumentoDoContrato } from './contratos/documentosDoContrato'
import type { IndicesDeReajuste } from './contratos/reajusteContrato'
import type { ControleDoFaturamento } from './fechamento/controle'
import type { LoteDeEmissao } from './fechamento/lotesDeEmissao'
import type { ServicosFiscaisGuardados } from './fiscal/tipos'
import type { Medicao } from './medir/tipos'
import type { XmlsDaNota } from './notas/servidor/guardados'
import type { Contrato, Fatura, NotaFiscalServico } from './tipos'

/**
 * Declaration merging adds these entries to what the interfaces already have, so other modules can
 * declare their own in the same way. The same name declared twice with different types does not
 * compile.
 */
declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    /**
     * The key has to match the collection's name in the database paths, since it is that text
     * which leads to the type. Renaming a key here moves no data.
     */
    cobrancas_agrupadas: CobrancaAgrupada
    contratos: Contrato
    contratos_documentos: DocumentoDoContrato
    contratos_encerramentos: EncerramentoDeContrato & { id: string }
    faturamento_aprovacoes: PedidoDeAprovacaoDoFaturamento
    faturamento_contadores: { ultimo: number }
    faturamento_lotes: LoteDeEmissao
    faturas: Fatura
    faturas_cobranca: AcompanhamentoDaCobranca
    medicoes: Medicao
    notas_fiscais: NotaFiscalServico
    notas_fiscais_contadores: { ultimo: number }
    notas_fiscais_xml: XmlsDaNota
    portal_financeiro_acessos: AcessoAoPortalFinanceiro
  }
  interface Documentos {
    faturamento: ControleDoFaturamento & FaturamentoEventosConfig
    indices: IndicesDeReajuste
    servicos_fiscais: ServicosFiscaisGuardados
  }
}
