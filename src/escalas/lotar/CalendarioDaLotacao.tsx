/*
 * Draws a month of a person's schedule as a grid of buttons, each marked as work, day off or
 * holiday. The colour and word of a day come from three layers: the pattern in force on that date,
 * then a swap for that single day, then holidays, which win over both. Touches are passed to the
 * caller, which owns the schedule; the only state here is the month in view.
 */
import { useState } from 'react'
import { type Dia, diaDaSemana, ultimoDiaDoMes } from '@/data/calendario/dias'
import { DIAS_DA_SEMANA_CURTOS } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { DiaNoBotao } from '@/data/ui/mes/DiaNoBotao'
import { diasSeguidos } from '../agenda/quadro'
import { type FeriasConferidas, feriasNoDia } from '../conferir/ausencias'
import { folgasDoPadrao, tipoDeDistribuicao } from '../jornada/escala'
import { type JornadaComHistorico, jornadaNaData } from '../jornada/jornadaPorData'
import type { DiaAjustado } from '../tipos'
import { trabalhaPeloPadrao } from './diasAjustados'

interface Props {
  jornada: JornadaComHistorico
  diasAjustados?: readonly DiaAjustado[]
  ferias: readonly FeriasConferidas[]
  hoje: Dia
  /** Um toque troca só aquele dia, em vez de mover a escala. */
  umDiaSo?: boolean
  aoTocar?: (dia: Dia) => void
}

const CORES = {
  trabalha: 'border-marca-200 bg-marca-50 text-marca-800',
  folga: 'border-slate-200 bg-white text-slate-600',
  férias: 'border-amber-200 bg-amber-50 text-amber-900',
}

function DiaDoCalendario({ dia, jornada, diasAjustados, ferias, hoje, umDiaSo, aoTocar }: Props & { dia: Dia }) {
  // The schedule is looked up for this date, so days before a change keep showing the one they
  // had.
  const peloPadrao = trabalhaPeloPadrao(jornadaNaData(jornada, dia), dia)
  const trocado = diasAjustados?.find(({ data }) => data === dia)
  const deFerias = !!feriasNoDia(ferias, dia)
  // A swap to a day off has trabalha false, and ?? keeps that false; with || the pattern would win
  // and the swap would vanish.
  const lado = (trocado?.trabalha ?? peloPadrao) ? 'trabalha' : 'folga'
  const palavra = deFerias ? 'férias' : lado
  const distribuicao = tipoDeDistribuicao(jornada.tipoJornada)
  // Marks the days that define the pattern: the base date itself in a cycle, the fixed weekdays
  // off otherwise. It reads the current schedule, not the one of the date, because that is what a
  // touch would move.
  const ancora =
    distribuicao === 'plantao' ? dia === jornada.diaBase : folgasDoPadrao(jornada).includes(diaDaSemana(dia))
  const dica = trocado && `Trocado: ${lado} só neste dia (pela escala, ${peloPadrao ? 'trabalharia' : 'folgaria'})`
  return (
    <button
      type="button"
      disabled={!aoTocar || dia < hoje || (umDiaSo ? deFerias : distribuicao === 'nenhum')}
      title={deFerias ? 'Férias' : dica}
      onClick={() => aoTocar?.(dia)}
      style={dia.endsWith('-01') ? { gridColumnStart: diaDaSemana(dia) + 1 } : undefined}
      className={juntarClasses(
        'relative flex min-h-11 min-w-0 flex-col items-center justify-center rounded-md border text-sm leading-4 tabular-nums enabled:hover:border-marca-600',
        CORES[palavra],
        dia < hoje && 'opacity-45',
        dia === hoje && 'ring-2 ring-marca-600',
        ancora && !umDiaSo && dia >= hoje && 'font-bold',
      )}
    >
      <DiaNoBotao dia={dia} />
      <span className="text-[0.625rem] tracking-tight sm:text-xs sm:tracking-normal">{palavra}</span>
      <span className="sr-only">
        {trocado && ' (trocado só neste dia)'}
        {dia === hoje && ' (hoje)'}
      </span>
      {trocado && <span className="absolute top-1 right-1 size-1.5 rounded-full bg-amber-600" />}
    </button>
  )
}

export function CalendarioDaLotacao(props: Props) {
  // The current month is both the starting view and the lower limit given to the month field, so
  // past days appear only in it.
  const deHoje = props.hoje.slice(0, 7)
  const [mes, setMes] = useState(deHoje)
  // The day part of the month's last date is the number of cells: "2027-02-28" gives 28. Only the
  // 1st is given a column, Sunday being 1, and the others flow after it; a month starting on a
  // Friday begins in column 6.
  const dias = diasSeguidos(`${mes}-01`, Number(ultimoDiaDoMes(mes).slice(8)))
  return (
    <div className="flex flex-col gap-1">
      <CampoMes setas de={deHoje} valor={mes} aoMudar={setMes} />
      <div className="grid grid-cols-7 gap-0.5 sm:gap-1">
        {DIAS_DA_SEMANA_CURTOS.map(nome => (
          <span key={nome} aria-hidden className="text-center text-xs text-slate-600">
            {nome}
          </span>
        ))}
        {dias.map(dia => (
          <DiaDoCalendario key={dia} dia={dia} {...props} />
        ))}
      </div>
    </div>
  )
}
