/*
 * Draws one person's month of attendance from an apuracao that was already worked out: a
 * seven-column calendar with one button per day, and the notices that explain the totals. Neither
 * component holds state; a click hands the day back to the caller. A day's status picks its
 * colour, while rotuloDoDia gives both its word and its entry in the legend of narrow screens.
 * When the month is not apuravel, the explanation gives the reason alone and skips the other
 * notices.
 */
import type { ComponentProps } from 'react'
import { type Dia, diaDaSemana } from '@/data/calendario/dias'
import { ROTULOS_DAS_SITUACOES, type SituacaoDoDia } from '@/data/calendario/situacaoDoDia'
import { DIAS_DA_SEMANA_CURTOS, duracaoEmHoras } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { DiaNoBotao } from '@/data/ui/mes/DiaNoBotao'
import { AvisoDoDebito } from './AvisoDoDebito'
import type { ApuracaoDoMes, DiaApurado } from './apurarMes'
import { rotuloDoDia } from './textos'

/**
 * Calendar cells and legend swatches share these classes. The Record type makes a new situation
 * fail to compile until it gets a colour.
 */
const CORES: Readonly<Record<SituacaoDoDia, string>> = {
  presente: 'border-emerald-200 bg-emerald-50 text-emerald-900',
  extra: 'border-violet-200 bg-violet-50 text-violet-900',
  externo: 'border-dashed border-emerald-400 bg-white text-emerald-900',
  atraso: 'border-amber-300 bg-amber-100 text-amber-950',
  falta: 'border-red-300 bg-red-100 text-red-900',
  atestado: 'border-sky-200 bg-sky-100 text-sky-900',
  abono: 'border-dashed border-sky-400 bg-sky-50 text-sky-900',
  folga: 'border-slate-200 bg-slate-100 text-slate-600',
  neutro: 'border-slate-200 bg-white text-slate-500',
}

/**
 * For neutro and folga, a zeroed schedule wins over a holiday, and a holiday over the day off: a
 * folga on a holiday reads 'Feriado' but keeps the folga colour. A plain neutro day gives an empty
 * string, which the calendar turns into a label for screen readers alone.
 */
function palavraDoDia(dia: DiaApurado): string {
  const { status, feriado, escalaZerada } = dia
  if (status !== 'neutro' && status !== 'folga') return rotuloDoDia(dia)
  if (escalaZerada) return 'Escala zerada'
  return feriado ? 'Feriado' : status === 'folga' ? ROTULOS_DAS_SITUACOES.folga : ''
}

interface PropsDoCalendario {
  apuracao: ApuracaoDoMes
  hoje?: Dia
  /**
   * Without it, the day buttons are rendered disabled.
   */
  aoClicar?: (dia: Dia) => void
}

export function CalendarioDaFrequencia({ apuracao, hoje, aoClicar }: PropsDoCalendario) {
  const { dias, diasComBatidaFaltando } = apuracao
  const incompletos = new Map(diasComBatidaFaltando.map(({ data, falta }) => [data, falta]))
  // Keyed by label, so a label repeated through the month shows once, at the place of its first
  // day. Neutro days stay out.
  const legenda = new Map(dias.flatMap(dia => (dia.status === 'neutro' ? [] : [[rotuloDoDia(dia), dia.status]])))
  return (
    <div>
      <div className="grid grid-cols-7 gap-0.5 sm:gap-1.5">
        {DIAS_DA_SEMANA_CURTOS.map(nome => (
          <span key={nome} aria-hidden className="text-center text-xs font-medium text-slate-500">
            {nome}
          </span>
        ))}
        {dias.map((dia, i) => {
          const { data, status, trabalhadoMin } = dia
          const falta = incompletos.get(data)
          // Zero minutes leave false here, which React renders as nothing.
          const horas = trabalhadoMin > 0 && duracaoEmHoras(trabalhadoMin)
          // A missing punch takes the place of the hours, even when some minutes were counted.
          const detalhe = falta ? `sem ${falta === 'saida' ? 'saída' : 'entrada'}` : horas
          const palavra = palavraDoDia(dia)
          // The first day alone gets a column, and the others flow after it: a diaDaSemana of 3
          // starts in column 4, since grid columns count from 1. This needs dias in date order,
          // without gaps.
          return (
            <button
              key={data}
              type="button"
              disabled={!aoClicar}
              aria-current={data === hoje ? 'date' : undefined}
              onClick={() => aoClicar?.(data)}
              style={i === 0 ? { gridColumnStart: diaDaSemana(data) + 1 } : undefined}
              className={juntarClasses(
                'flex min-h-13 min-w-0 flex-col justify-between rounded-md border p-1 text-left transition-shadow',
                'not-disabled:hover:shadow-md aria-[current]:ring-2 aria-[current]:ring-marca-600 sm:min-h-16 sm:px-2 sm:py-1.5',
                CORES[status],
              )}
            >
              <span className="text-sm font-semibold tabular-nums">
                <DiaNoBotao dia={data} />
              </span>
              <span className="flex w-full flex-wrap justify-between gap-x-1 text-[0.625rem] leading-3 sm:text-xs sm:leading-4">
                <span className={palavra ? 'truncate max-sm:sr-only' : 'sr-only'}>
                  {palavra || ROTULOS_DAS_SITUACOES.neutro}
                </span>
                <span className={falta ? 'font-semibold text-red-700' : 'tabular-nums'}>{detalhe}</span>
              </span>
            </button>
          )
        })}
      </div>
      <ul aria-hidden className="mt-2 flex flex-wrap gap-x-3 gap-y-1 text-xs text-slate-600 sm:hidden">
        {[...legenda].map(([rotulo, status]) => (
          <li key={rotulo} className="flex items-center gap-1">
            <span className={juntarClasses('size-3 rounded-sm border', CORES[status])} />
            {rotulo}
          </li>
        ))}
      </ul>
    </div>
  )
}

/** O que os números do mês não dizem sozinhos. */
export function ExplicacaoDoMes({ apuracao, aoCorrigir }: ComponentProps<typeof AvisoDoDebito>) {
  const { apuravel, motivoNaoApuravel, horasAbonadasPorHoraMin } = apuracao
  if (!apuravel) return <Aviso>{motivoNaoApuravel || 'O sistema não consegue apurar o mês desta pessoa.'}</Aviso>
  return (
    <>
      <AvisoDoDebito apuracao={apuracao} aoCorrigir={aoCorrigir} />
      {horasAbonadasPorHoraMin > 0 && (
        <Aviso gravidade="info">{duracaoEmHoras(horasAbonadasPorHoraMin)} abonadas por atestado de horas.</Aviso>
      )}
    </>
  )
}
