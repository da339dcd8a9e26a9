/*
 * Tells the shared database types which document type each accounting collection holds. It
 * consists of type imports and a module augmentation, so it adds nothing at run time.
 */
import type { ValorDoContador } from '@/data/contador/valorDoContador'
import type { ObrigacaoDaEmpresa } from './agenda/obrigacoes'
import type { AtualizacaoDaLei } from './atualizacoes/atualizacao'
import type { FechamentoDoContador } from './exportar/mesFechado'
import type { LoteDeExportacao } from './exportar/tipos'
import type { VisaoSalva } from './pecas/VisoesSalvas'
import type { SolicitacaoDeAjuste } from './pedidos/solicitacao'
import type { AcessoDoContador, ConfigDaCentral, RegistroDeAcesso, TrilhaDaCentral } from './tipos'
import type { DivergenciaDaCentral, LoteDoContador } from './valores/tipos'

declare module '@nuvem/comum/colecoes' {
  // Declaration merging adds these keys to the existing interface instead of replacing it.
  interface Colecoes {
    contabil_acessos: RegistroDeAcesso
    contabil_agenda: ObrigacaoDaEmpresa
    /**
     * ATUALIZACOES holds this same name and builds the document path, so the key and the constant
     * must change together.
     */
    contabil_atualizacoes: AtualizacaoDaLei
    contabil_config: ConfigDaCentral
    contabil_divergencias: DivergenciaDaCentral
    contabil_exportacoes: LoteDeExportacao
    contabil_fechamentos: FechamentoDoContador
    contabil_lotes: LoteDoContador
    contabil_solicitacoes: SolicitacaoDeAjuste
    contabil_trilha: TrilhaDaCentral
    contabil_valores: ValorDoContador
    contabil_vinculos: AcessoDoContador
    contabil_visoes: VisaoSalva
  }
}
