/*
 * Shows a month between two arrows and passes the neighbouring month to aoMudar; it keeps no
 * state, so the caller must hand the new mes back.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react'
import { type Mes, mesAnterior, proximaCompetencia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { BotaoIcone } from '@/data/ui/pagina/Botao'

/**
 * Year-month strings compare in date order: in December 2026, '2026-12' >= '2026-12' holds and the
 * next arrow is disabled.
 */
export const EscolhaDoMes = ({ mes, aoMudar }: { mes: Mes; aoMudar: (mes: Mes) => void }) => (
  <div className="flex w-fit items-center rounded-md border border-slate-300 bg-white">
    <BotaoIcone title="Mês anterior" onClick={() => aoMudar(mesAnterior(mes))}>
      <ChevronLeft aria-hidden size={18} />
    </BotaoIcone>
    <span aria-live="polite" className="px-2 text-sm font-semibold tabular-nums">
      {mesBr(mes)}
    </span>
    <BotaoIcone
      title="Próximo mês"
      disabled={mes >= hoje().slice(0, 7)}
      onClick={() => aoMudar(proximaCompetencia(mes))}
    >
      <ChevronRight aria-hidden size={18} />
    </BotaoIcone>
  </div>
)
