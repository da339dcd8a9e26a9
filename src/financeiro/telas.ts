/*
 * Builds a constant object that maps screen keys, and two smaller pieces, to modules of this area.
 * Each entry hands tela a function holding a dynamic import and, apart from it, a string with the
 * name to take from that module. Because the import sits inside a function, reading this map loads
 * none of the pages; a module is fetched when its function is first called.
 */
import { type Salas, tela } from '@/shell/inicio/salas'

/**
 * The string repeats the last part of the import path in every entry, so renaming a component
 * means changing both. The type is Partial, so a key of Salas left out here raises no type error.
 * Keys with a hyphen need quotes, and telas and pecas are kept as two separate groups.
 */
export const sala: Partial<Salas> = {
  telas: {
    despesas: tela(() => import('./pagar/AbasDoContasAPagar'), 'AbasDoContasAPagar'),
    'contas-fixas': tela(() => import('./recorrentes/ContasFixasPage'), 'ContasFixasPage'),
    compras: tela(() => import('./comprar/ComprasPage'), 'ComprasPage'),
    fornecedores: tela(() => import('./fornecedores/FornecedoresPage'), 'FornecedoresPage'),
    orcamento: tela(() => import('./orcamento/tela/OrcamentoPage'), 'OrcamentoPage'),
    'plano-contas': tela(() => import('./plano/tela/PlanoContasPage'), 'PlanoContasPage'),
    'painel-financeiro': tela(() => import('./fechamento/painel/PainelFinanceiroPage'), 'PainelFinanceiroPage'),
    'despesa-campo': tela(() => import('./reembolsar/DespesaCampoPage'), 'DespesaCampoPage'),
    'lancamentos-excluidos': tela(() => import('./lixeira/LancamentosExcluidosPage'), 'LancamentosExcluidosPage'),
    aprovacoes: tela(() => import('./aprovar/caixa/AprovacoesPage'), 'AprovacoesPage'),
    alcadas: tela(() => import('./aprovar/politica/AlcadasPage'), 'AlcadasPage'),
    'aprovacoes-historico': tela(
      () => import('./aprovar/historico/HistoricoAprovacoesPage'),
      'HistoricoAprovacoesPage',
    ),
    'contas-bancarias': tela(() => import('./contas/ContasBancariasPage'), 'ContasBancariasPage'),
    tesouraria: tela(() => import('./projecao/tela/FluxoCaixaPage'), 'FluxoCaixaPage'),
    dre: tela(() => import('./demonstrativos/dre/DrePage'), 'DrePage'),
    dfc: tela(() => import('./demonstrativos/dfc/DfcPage'), 'DfcPage'),
    relatorios: tela(() => import('./exportar/RelatoriosPage'), 'RelatoriosPage'),
    'relatorios-financeiros': tela(
      () => import('./relatorios/tela/RelatoriosFinanceirosPage'),
      'RelatoriosFinanceirosPage',
    ),
    'alertas-financeiro': tela(() => import('./alertas/AlertasFinanceiroPage'), 'AlertasFinanceiroPage'),
    mutuos: tela(() => import('./entreEmpresas/MutuoEntreEmpresasPage'), 'MutuoEntreEmpresasPage'),
    conciliacao: tela(() => import('./conciliacao/extratos/ConciliacaoPage'), 'ConciliacaoPage'),
  },
  pecas: {
    faixaDeExtratoAtrasado: tela(() => import('./alertas/FaixaDeExtratoAtrasado'), 'FaixaDeExtratoAtrasado'),
    contadorDaConciliacao: tela(() => import('./conciliacao/ContadorDaConciliacao'), 'ContadorDaConciliacao'),
  },
}
