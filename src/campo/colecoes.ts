import type { AcaoDoChecklist } from './checklists/acoes'
import type { AssinaturaDoChecklist, ExecucaoChecklist, ModeloChecklist } from './checklists/checklistMotor'

declare module '@/data/leituras/colecoes' {
  interface Colecoes {
    checklists: ModeloChecklist
    checklists_execucoes: ExecucaoChecklist
    checklists_assinaturas: AssinaturaDoChecklist
    checklists_acoes: AcaoDoChecklist
  }
}
