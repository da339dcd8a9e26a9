/*
 * Draws the projection as monthly calendars in which each day is a button showing what enters and
 * leaves. Points are grouped by month, and each cell places itself under its weekday. The chosen
 * day lives in the parent: a click reports the day, or null when it was already chosen.
 */
import { type Dia, diaDaSemana } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { juntarClasses } from '@/data/texto/basico'
import { formatarCentavos, formatarCentavosMinimo } from '@/data/texto/dinheiro'
import { DiaNoBotao } from '@/data/ui/mes/DiaNoBotao'
import { mesCurto } from '../../plano/tela/mesCurto'
import type { DiaDaProjecao, ProjecaoDeCaixa } from '../projetarCaixa'

/**
 * Written as pairs because the letters repeat (S three times, Q twice) and can't serve as React
 * keys. The order has to match diaDaSemana, whose 0 falls in the first column, under D.
 */
const SEMANA = Object.entries({ dom: 'D', seg: 'S', ter: 'T', qua: 'Q', qui: 'Q', sex: 'S', sab: 'S' })
/**
 * Points from a third month on are not drawn.
 */
const MESES_DESENHADOS = 2

interface Props {
  projecao: ProjecaoDeCaixa
  hoje: Dia
  escolhido: Dia | null
  aoEscolher: (dia: Dia | null) => void
}

/**
 * A day without movement is disabled, since choosing it would list nothing. Setting just the
 * column is enough for the layout: the grid opens a new row when the next day's column comes
 * before the current one, and a month whose first point is a Friday starts in column 6. The red
 * ring marks the day the cash runs short.
 */
function Celula({ ponto, projecao, hoje, escolhido, aoEscolher }: Props & { ponto: DiaDaProjecao }) {
  const { data, entradasCentavos: entra, saidasCentavos: sai, saldoCentavos } = ponto
  const texto = `${diaBr(data)}: entra ${formatarCentavos(entra)}, sai ${formatarCentavos(sai)}, saldo ${formatarCentavos(saldoCentavos)}`
  return (
    <button
      type="button"
      title={texto}
      aria-pressed={data === escolhido}
      disabled={!entra && !sai}
      onClick={() => aoEscolher(data === escolhido ? null : data)}
      style={{ gridColumnStart: diaDaSemana(data) + 1 }}
      className={juntarClasses(
        'flex min-h-14 min-w-0 flex-col items-center overflow-hidden whitespace-nowrap rounded-md border py-1 text-[11px] leading-4 tabular-nums enabled:hover:border-slate-500 max-sm:text-[9px] max-sm:tracking-tighter',
        data === escolhido ? 'border-marca-600 bg-marca-50' : 'border-slate-200',
        data === projecao.diaDoAperto && 'ring-2 ring-red-600',
      )}
    >
      <span
        className={juntarClasses(
          'rounded-full px-1.5 text-xs',
          data === hoje ? 'bg-marca-600 font-bold text-white' : 'text-slate-600',
        )}
      >
        <DiaNoBotao dia={data} />
      </span>
      {entra > 0 && <span className="text-emerald-700">+{formatarCentavosMinimo(entra)}</span>}
      {sai > 0 && <span className="text-red-700">−{formatarCentavosMinimo(sai)}</span>}
    </button>
  )
}

export function CalendarioDoCaixa(props: Props) {
  // The first seven characters of an ISO day are its month: 2026-04-01 goes to 2026-04. The
  // projection's points are used as they come, so a month that starts midway shows only its
  // remaining days.
  const meses = [...agruparPor(props.projecao.pontos, ({ data }) => data.slice(0, 7))].slice(0, MESES_DESENHADOS)
  return (
    <div className="grid items-start gap-5 md:grid-cols-2">
      {meses.map(([mes, pontos]) => (
        <div key={mes} className="grid grid-cols-7 gap-1">
          <h3 className="col-span-7 text-sm font-semibold text-slate-900">{mesCurto(mes)}</h3>
          {SEMANA.map(([dia, letra]) => (
            <span key={dia} aria-hidden className="text-center text-xs text-slate-600">
              {letra}
            </span>
          ))}
          {pontos.map(ponto => (
            <Celula key={ponto.data} ponto={ponto} {...props} />
          ))}
        </div>
      ))}
    </div>
  )
}
