/*
 * Adds the fleet's collections and its settings document to the shared Colecoes and Documentos
 * interfaces by declaration merging, so code typed against those interfaces sees these record
 * shapes.
 */
import type { IdentidadeDaFrota } from './desenho/ilustracao/identidade'
import type {
  Abastecimento,
  AssinaturasDaFrota,
  CnhDoCondutor,
  ConfigDaFrota,
  EstadoConhecidoDoVeiculo,
  ManutencaoFrota,
  MultaDeTransito,
  VeiculoGuardado,
  VistoriaGuardada,
} from './tipos'

declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    veiculos: VeiculoGuardado
    vistorias: VistoriaGuardada
    abastecimentos: Abastecimento
    frota_assinaturas: AssinaturasDaFrota
    frota_condutores: CnhDoCondutor
    frota_estados: EstadoConhecidoDoVeiculo & { veiculoId: string }
    frota_manutencoes: ManutencaoFrota
    frota_multas: MultaDeTransito
  }
  interface Documentos {
    /**
     * Partial, because any setting may be absent; readers must cope with the gaps.
     */
    frota: Partial<ConfigDaFrota> & { identidade?: IdentidadeDaFrota }
  }
}
