/*
 * Declares the type of the records in each of the financeiro's collections and single documents,
 * by adding entries to the interfaces of the shared module. It has types alone and leaves nothing
 * to run.
 */
import type { Despesa } from '@/data/lancamentos/despesa'
import type { RegistroDeApagamento } from '@/data/lancamentos/trilhas'
import type { FechamentoDoFaturamentoNoMes } from '@/faturamento/fechamento/controle'
import type { AlertasFinanceiroConfig } from './alertas/outrosAlertas'
import type { PedidoNaCaixa } from './aprovar/caixa/caixa'
import type { DecisaoDeAprovacao } from './aprovar/historico/tipos'
import type { SubstituicaoDeAprovador } from './aprovar/substituir/substituicao'
import type { MovimentoDeCaixa } from './caixa/tipos'
import type { Compra } from './comprar/tipos'
import type { LoteDaConciliacao, SessaoDeConciliacao } from './conciliacao/casar/tipos'
import type { AtividadeDoExtrato } from './conciliacao/extratos/atividades'
import type { ExtratoImportado } from './conciliacao/tipos'
import type { ConexaoBancaria, TransacaoSincronizada } from './conectar/tipos'
import type { ContaFinanceira, Transferencia } from './contas/tipos'
import type { ContratoDeMutuo } from './entreEmpresas/contratoDeMutuo'
import type { FechamentoFinanceiro } from './fechamento/fechamentoDoMes'
import type { Fornecedor } from './fornecedores/tipos'
import type { DocumentoDosLimites } from './limites/tipos'
import type { Orcamento } from './orcamento/orcamento'
import type { CentroDeCusto } from './plano/centrosDeCusto'
import type { AjustesDoCaixa } from './projecao/ajustesDoCaixa'
import type { ContaFixa } from './recorrentes/tipos'
import type { DespesaDeCampo, FotoDaDespesaDeCampo } from './reembolsar/tipos'
import type { ArquivoGuardado } from './remessa/servidor/arquivoGuardado'
import type { RemessaConfig } from './remessa/tipos'

/**
 * This merges with the module's own interfaces instead of replacing them, and it does so because
 * the imports above make this a module. A key declared elsewhere with a different type is a
 * compile error.
 */
declare module '@nuvem/comum/colecoes' {
  // The key is the name of the collection as the readings write it, such as 'conciliacoes' or
  // 'compras', so renaming one here does not move the stored records.
  interface Colecoes {
    aprovacoes: PedidoNaCaixa
    aprovacoes_decisoes: DecisaoDeAprovacao
    aprovacoes_substituicoes: SubstituicaoDeAprovador
    bancos_conexoes: ConexaoBancaria
    bancos_transacoes: TransacaoSincronizada
    caixa_movimentos: MovimentoDeCaixa
    centros_custo: CentroDeCusto
    compras: Compra
    compras_numeros: { ultimo: number }
    conciliacoes: SessaoDeConciliacao
    /**
     * Both extra fields are required on each lote, and a lote without an empresa must say so with
     * null.
     */
    conciliacoes_lotes: LoteDaConciliacao & { empresaId: string | null; temPendente: boolean }
    contas_financeiras: ContaFinanceira
    contas_fixas: ContaFixa
    despesas: Despesa
    despesas_campo: DespesaDeCampo
    despesas_campo_fotos: FotoDaDespesaDeCampo
    extratos_atividades: AtividadeDoExtrato
    extratos_importados: ExtratoImportado
    financeiro_apagados: RegistroDeApagamento & { empresaId: string }
    /**
     * Two kinds of document share this collection, so whoever reads one must find out which it is
     * before using fields that belong to a single kind.
     */
    financeiro_config: AjustesDoCaixa | DocumentoDosLimites
    /**
     * The faturamento part may be absent, so a reader cannot take a fechamento as proof that it
     * exists.
     */
    financeiro_fechamentos: FechamentoFinanceiro & { faturamento?: FechamentoDoFaturamentoNoMes }
    fornecedores: Fornecedor
    mutuos_contratos: ContratoDeMutuo
    orcamentos: Orcamento
    remessas_arquivos: ArquivoGuardado
    remessas_nsa: { ultimo: number }
    transferencias: Transferencia
  }
  // Here the key names one document instead of a collection of records.
  interface Documentos {
    alertasFinanceiro: AlertasFinanceiroConfig
    remessa: RemessaConfig
  }
}
