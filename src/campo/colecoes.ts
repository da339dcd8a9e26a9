import type { AcaoDoChecklist } from './checklists/acoes'
import type { AssinaturaDoChecklist, ExecucaoChecklist, ModeloChecklist } from './checklists/checklistMotor'
import type { ExecucaoVisita, RotaDeVisita } from './visitar/tipos'

declare module '@/data/leituras/colecoes' {
  interface Colecoes {
    checklists: ModeloChecklist
    checklists_execucoes: ExecucaoChecklist
    checklists_assinaturas: AssinaturaDoChecklist
    checklists_acoes: AcaoDoChecklist
    rotas_visitas: RotaDeVisita
    visitas_execucoes: ExecucaoVisita
  }
}
