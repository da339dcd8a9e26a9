import type { EstadoDoMes } from '../../mes/estadoDoMes'

export const ESTADOS_DO_MES: Readonly<Record<EstadoDoMes['estado'], { rotulo: string; cor: string }>> = {
  pendencia: { rotulo: 'Com pendência', cor: 'border-red-600 bg-red-600' },
  reaberto: { rotulo: 'Reaberto', cor: 'border-amber-400 bg-amber-400' },
  andamento: { rotulo: 'Em andamento', cor: 'border-sky-300 bg-sky-200' },
  fechado_sem_conferencia: { rotulo: 'Fechado', cor: 'border-emerald-300 bg-emerald-200' },
  fechado_conferido: { rotulo: 'Fechado e conferido', cor: 'border-emerald-600 bg-emerald-600' },
  vazio: { rotulo: 'Sem nada', cor: 'border-slate-300 bg-slate-50' },
}
