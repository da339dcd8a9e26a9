/*
 * Draws a month label between two arrow buttons and holds no state: the caller owns mes, and each
 * click hands aoMudar the neighbouring month.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react'
import { type Mes, mesAnterior, proximaCompetencia } from '@/data/calendario/dias'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { rotuloDaCompetencia } from '@/ponto/folhaManual/periodo'

/**
 * No limit is set on either side. The label is aria-live, so a screen reader announces the new
 * month after a click.
 */
export const EscolhaDaCompetencia = ({ mes, aoMudar }: { mes: Mes; aoMudar: (mes: Mes) => void }) => (
  <div className="flex items-center rounded-md border border-slate-200 bg-white">
    <BotaoIcone title="Mês anterior" onClick={() => aoMudar(mesAnterior(mes))}>
      <ChevronLeft size={16} />
    </BotaoIcone>
    <span aria-live="polite" className="w-36 text-center text-sm font-semibold">
      {rotuloDaCompetencia(mes)}
    </span>
    <BotaoIcone title="Próximo mês" onClick={() => aoMudar(proximaCompetencia(mes))}>
      <ChevronRight size={16} />
    </BotaoIcone>
  </div>
)
