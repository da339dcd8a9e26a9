/*
 * Steps through the months one at a time between two bounds. The caller owns the current month:
 * each arrow hands the neighbouring month to mudar, and is disabled once its bound is reached.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react'
import { type Mes, mesAnterior, proximaCompetencia } from '@/data/calendario/dias'
import { competenciaPorExtenso } from '@/data/calendario/textos'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { BotaoIcone } from '@/data/ui/pagina/Botao'

interface Props {
  mes: Mes
  mudar: (mes: Mes) => void
  /**
   * Both bounds are inclusive and compared as text, which works because year-month strings sort by
   * date: with ate '2026-03', the month '2026-03' already stops the forward arrow.
   */
  de: Mes
  ate: Mes
}

export const MudarDeMes = ({ mes, mudar, de, ate }: Props) => (
  <fieldset aria-label="Mês" className="flex items-center justify-between gap-2">
    <BotaoIcone title="Mês anterior" className="size-11" disabled={mes <= de} onClick={() => mudar(mesAnterior(mes))}>
      <ChevronLeft aria-hidden size={22} />
    </BotaoIcone>
    <span role="status" className="text-base font-semibold text-slate-900">
      {comInicialMaiuscula(competenciaPorExtenso(mes))}
    </span>
    <BotaoIcone
      title="Próximo mês"
      className="size-11"
      disabled={mes >= ate}
      onClick={() => mudar(proximaCompetencia(mes))}
    >
      <ChevronRight aria-hidden size={22} />
    </BotaoIcone>
  </fieldset>
)
