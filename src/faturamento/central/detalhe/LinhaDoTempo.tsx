/*
 * Draws the events from linhaDoTempoDaFatura as a list, in the order they come, each with a dot
 * coloured by its tom.
 */
import { ehDiaIso } from '@/data/calendario/dias'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { corDoPonto } from '@/data/ui/avisos/Selo'
import type { Fatura } from '../../tipos'
import { type EventoDaFatura, linhaDoTempoDaFatura } from './linhaDoTempoDaFatura'

/**
 * The Record type demands a colour for each tom, so a new one does not compile until it is added
 * here.
 */
const COR: Record<EventoDaFatura['tom'], string> = {
  marca: 'bg-marca-600',
  neutro: corDoPonto.neutro,
  perigo: corDoPonto.grave,
  atencao: corDoPonto.atencao,
  bom: corDoPonto.ok,
}

/**
 * An amount of zero is still shown; only null hides it. A plain day goes to diaBr, and anything
 * else is formatted with its time.
 */
export const LinhaDoTempo = ({ fatura }: { fatura: Fatura }) => (
  <ol aria-label="Linha do tempo" className="ml-1 flex flex-col gap-3 border-l border-slate-200 text-sm">
    {linhaDoTempoDaFatura(fatura).map(({ em, titulo, detalhe, quem, tom, centavos }, i) => (
      <li key={i} className="relative pl-4">
        <span aria-hidden className={`absolute top-1.5 -left-[4.5px] size-2 rounded-full ${COR[tom]}`} />
        <p className="flex justify-between gap-4 font-medium text-slate-900">
          {titulo}
          {centavos !== null && <span className="shrink-0 tabular-nums">{formatarCentavos(centavos)}</span>}
        </p>
        {detalhe && <p className="break-words text-slate-700">{detalhe}</p>}
        <p className="text-xs text-slate-600">
          {ehDiaIso(em) ? diaBr(em) : dataHoraBr(em)}
          {quem && ` · ${quem}`}
        </p>
      </li>
    ))}
  </ol>
)
