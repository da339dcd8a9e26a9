/*
 * Tells the shared database typing which document type each collection of this area holds. It
 * contains types only and leaves nothing at run time.
 */
import type { EstoqueAntigo } from './saldos/estoqueAntigo'
import type { PosseGuardada } from './saldos/posseGuardada'
import type {
  AnexoDoBem,
  Ativo,
  AuditoriaDePosto,
  ConfigDoPatrimonio,
  EventoDoAtivo,
  OrdemDeManutencao,
  PapelDeDesmobilizacao,
  PromessaDeFalta,
} from './tipos'
import type {
  ContagemDoAlmoxarifado,
  DesenhoDaAssinatura,
  DocumentoDoAlmoxarifado,
  DocumentoPorLancar,
  ItemDoAlmoxarifado,
  LocalDoAlmoxarifado,
  MovimentoDoAlmoxarifado,
  RequisicaoDoAlmoxarifado,
  SaldoDoAlmoxarifado,
  TamanhosDaPessoa,
} from './tiposDoMaterial'

/**
 * Declaration merging adds these entries to the interfaces of the common module. The name must
 * match that module's path exactly, and this file must stay a module for it to extend rather than
 * replace.
 */
declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    almox_assinaturas: DesenhoDaAssinatura
    almox_contagens: ContagemDoAlmoxarifado
    almox_documentos: DocumentoDoAlmoxarifado
    almox_itens: ItemDoAlmoxarifado
    almox_locais: LocalDoAlmoxarifado
    almox_movimentos: MovimentoDoAlmoxarifado
    /**
     * The only entry typed in place, with a single numeric field.
     */
    almox_numeros: { ultimo: number }
    almox_pessoas: TamanhosDaPessoa
    almox_por_lancar: DocumentoPorLancar
    almox_posses: PosseGuardada
    almox_requisicoes: RequisicaoDoAlmoxarifado
    almox_saldos: SaldoDoAlmoxarifado
    ativos: Ativo
    ativos_eventos: EventoDoAtivo
    ativos_faltas: PromessaDeFalta
    estoque: EstoqueAntigo
    patrimonio_anexos: AnexoDoBem
    patrimonio_auditorias: AuditoriaDePosto
    patrimonio_os: OrdemDeManutencao
    patrimonio_papeis: PapelDeDesmobilizacao
  }
  // Partial means that any setting may be absent, so readers have to handle undefined.
  interface Documentos {
    patrimonio: Partial<ConfigDoPatrimonio>
  }
}
