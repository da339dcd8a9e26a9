/*
 * Adds the collections of field work to the shared `Colecoes` interface, pairing each collection
 * name with the type of its documents. Nothing here runs: the imports bring in types alone, and
 * TypeScript merges the declaration into the module's own interface during type checking.
 */
import type { VisitaSemTrilha } from './acompanhar/periodo/visitaSemTrilha'
import type { EnvioDoRelatorioDaVisita, QuemAbre } from './acompanhar/tipos'
import type { Chamado } from './chamados/chamado'
import type { AcaoDoChecklist } from './checklists/acoes'
import type { AssinaturaDoChecklist, ExecucaoChecklist, ModeloChecklist } from './checklists/checklistMotor'
import type { EnviosDoChecklist } from './checklists/servidor/relatorioAoCliente'
import type { ContadorDeOrdens, OrdemServico } from './ordens/ordemDeServico'
import type { MudancaDeModelo } from './plano/modelosDeOrdem'
import type { ExecucaoVisita, RotaDeVisita } from './visitar/tipos'

declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    checklists: ModeloChecklist
    checklists_execucoes: ExecucaoChecklist
    checklists_envios: EnviosDoChecklist & { id: string }
    checklists_assinaturas: AssinaturaDoChecklist
    checklists_acoes: AcaoDoChecklist
    rotas_visitas: RotaDeVisita
    visitas_execucoes: ExecucaoVisita
    visitas_sem_trilha: VisitaSemTrilha
    visitas_envios: EnvioDoRelatorioDaVisita
    /**
     * `Partial` lets a document lack the fields of `QuemAbre`, so code that reads it can count on
     * `id` alone.
     */
    visitas_leitores: Partial<QuemAbre> & { id: string }
    ordens_servico: OrdemServico
    ordens_servico_numeros: ContadorDeOrdens
    ordens_servico_modelos: MudancaDeModelo
    chamados: Chamado
  }
}
