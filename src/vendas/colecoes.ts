/*
 * Registers the sales collections and their record types in the shared `Colecoes` and `Documentos`
 * interfaces, so code typed by those interfaces knows what each name holds. It exists only for the
 * type checker and produces no runtime code.
 */
import type { Oportunidade } from '@/cadastro/clientes/lead/tipos'
import type { ImagemDoEstudio } from './apresentacao/imagensGuardadas'
import type { ModeloDeApresentacao } from './apresentacao/resolverApresentacao'
import type { RegraDeComissao } from './comissoes/tipos'
import type { ConfigComercial } from './leads/numeros'
import type { VersaoDosTextos } from './modelos/salvarTextos'
import type { PlanilhaDeCusto } from './planilhas/tipos'
import type { ModeloDeTextos } from './propostas/camadas'
import type { LeituraDaProposta, MesMedido, Proposta, PropostaEmLista } from './propostas/tipos'

/**
 * Declaration merging adds to the interfaces instead of replacing them. The imports above matter:
 * without them this would declare the module anew rather than extend it.
 */
declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    apresentacoes_imagens: ImagemDoEstudio
    comissoes_regras: RegraDeComissao
    indicadores_operacao: MesMedido
    oportunidades: Oportunidade
    planilhas_custo: PlanilhaDeCusto
    propostas: Proposta
    propostas_em_lista: PropostaEmLista
    propostas_apresentacoes: ModeloDeApresentacao
    propostas_numeracao: { ultimo: number }
    propostas_textos: ModeloDeTextos
    propostas_textos_historico: VersaoDosTextos
    propostas_leituras: LeituraDaProposta
  }
  // Entries here are single documents known by name, not collections of records.
  interface Documentos {
    comercial: ConfigComercial
  }
}
