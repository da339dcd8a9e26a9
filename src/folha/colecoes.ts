/*
 * Gives the payroll's stored collections their types by adding them to the shared `Colecoes` and
 * `Documentos` interfaces, keyed by the stored name. It holds types only and leaves nothing at run
 * time. Advances, complementary payrolls and closed payrolls each keep a header in one collection
 * and one row per person in a sibling ending in `_linhas`.
 */
import type { Cabecalho, LinhaGuardada } from '@nuvem/comum/linhas'
import type { Dia, Mes } from '@/data/calendario/dias'
import type { MesPago } from '@/ponto/frequencia/folhasPagas'
import type { CabecalhoDoAdiantamento } from './adiantamento/adiantamentoGuardado'
import type { LinhaDoAdiantamento } from './adiantamento/tipos'
import type { PedidoDaFolha } from './contas/pedidoDaFolha'
import type { Contracheque, MarcaDoPortal } from './contracheques/contracheque'
import type { ContrachequeImportado, ImportacaoGuardada } from './contracheques/importacao/tipos'
import type { ConfigDeContracheques } from './contracheques/papel/configDeContracheques'
import type { PedidoDeRevisao } from './diferencas/servidor/pedirRevisao'
import type { CabecalhoDaComplementar, LinhaDaComplementar, RecadoDoMesFechado } from './diferencas/tipos'
import type { CabecalhoDaFolha, LinhaDaFolhaFechada, VersaoDaFolhaFechada } from './folhaFechada'
import type { LancamentoDaPrevia } from './lancamentos/tipos'
import type { LiberacaoGravada } from './previa/conferenciaDosPostos'

/** A linha de uma pessoa, com o que fica à vista para a achar. */
type LinhaDaPessoa<Linha> = LinhaGuardada<Linha> & {
  id: string
  funcionarioId: string
  competencia: Mes
  /**
   * May be `null`, so code that filters rows by company has to handle rows without one.
   */
  empresaId: string | null
}

/**
 * Interface merging adds to what the module already declares. A key declared elsewhere with a
 * different type stops the build.
 */
declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    adiantamentos_fechados: CabecalhoDoAdiantamento
    adiantamentos_fechados_linhas: LinhaDaPessoa<LinhaDoAdiantamento>
    contracheques: Contracheque
    contracheques_importacoes: ImportacaoGuardada
    contracheques_importados: ContrachequeImportado
    folha_liberacoes: LiberacaoGravada
    folha_pedidos: PedidoDaFolha & { id: string; empresaId?: string | null }
    folhas_complementares: CabecalhoDaComplementar
    folhas_complementares_linhas: LinhaDaPessoa<LinhaDaComplementar> & { pagamentoEm: Dia }
    folhas_fechadas: CabecalhoDaFolha
    /**
     * These flags sit beside the stored row rather than in the type of its content, so whoever
     * writes the row must fill them in as well.
     */
    folhas_fechadas_linhas: LinhaDaPessoa<LinhaDaFolhaFechada> & {
      deixouDesconto: boolean
      cobrouDecimo: boolean
      pagaComAAnterior: boolean
    }
    /**
     * The rows are left out of the version's header because they have a collection of their own,
     * just below.
     */
    folhas_fechadas_versoes: Omit<VersaoDaFolhaFechada, 'linhas'> & Cabecalho
    folhas_fechadas_versoes_linhas: LinhaDaPessoa<LinhaDaFolhaFechada>
    lancamentos_previa: LancamentoDaPrevia
    meses_fechados: MesPago
    meses_pagos_a_rever: PedidoDeRevisao & { id: string }
    portal_marcas: MarcaDoPortal
    recados_do_mes_fechado: RecadoDoMesFechado
  }
  // `contracheques` is also a collection name above. Here it types a single configuration
  // document, so the two entries are independent.
  interface Documentos {
    contracheques: ConfigDeContracheques
  }
}
