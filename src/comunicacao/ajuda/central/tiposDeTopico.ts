/*
 * Gives each kind of help topic its label and icon. The Record type makes the compiler demand an
 * entry for every TipoDeTopico, so lookups need no fallback.
 */
import { AppWindow, CircleHelp, ListChecks, type LucideIcon, MonitorPlay, Newspaper, TriangleAlert } from 'lucide-react'
import type { TipoDeTopico } from '../tipos'

export const TIPOS_DE_TOPICO: Record<TipoDeTopico, { rotulo: string; icone: LucideIcon }> = {
  artigo: { rotulo: 'Artigo', icone: Newspaper },
  tarefa: { rotulo: 'Passo a passo', icone: ListChecks },
  pergunta: { rotulo: 'Pergunta', icone: CircleHelp },
  problema: { rotulo: 'Problema', icone: TriangleAlert },
  aula: { rotulo: 'Aula', icone: MonitorPlay },
  tela: { rotulo: 'Tela', icone: AppWindow },
}
