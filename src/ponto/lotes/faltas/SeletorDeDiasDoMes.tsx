/*
 * Draws one month as a seven-column grid of day buttons under the short weekday names. The
 * component keeps no selection of its own: the pressed state comes from the set it receives, and a
 * click goes back through the callback. Each button is put in the column of its weekday, so the
 * 1st can start in the middle of a row.
 */
import { type Dia, diaDaSemana, ehMes, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { DIAS_DA_SEMANA_CURTOS } from '@/data/calendario/textos'
import { DiaNoBotao } from '@/data/ui/mes/DiaNoBotao'
import { diasDoPeriodo } from '../../folhaManual/periodo'

interface Props {
  mes: Mes
  hoje: Dia
  marcados: ReadonlySet<Dia>
  alternar: (dia: Dia) => void
}

/**
 * When `mes` is not a valid month this yields false, which React draws as nothing, and no date is
 * built from it. Days after `hoje` are disabled.
 */
export const SeletorDeDiasDoMes = ({ mes, hoje, marcados, alternar }: Props) =>
  ehMes(mes) && (
    <div className="grid grid-cols-7 gap-1 text-center text-sm">
      {DIAS_DA_SEMANA_CURTOS.map(nome => (
        <span key={nome} className="text-xs text-slate-600">
          {nome}
        </span>
      ))}
      {diasDoPeriodo(`${mes}-01`, ultimoDiaDoMes(mes)).map(dia => (
        <button
          key={dia}
          type="button"
          aria-pressed={marcados.has(dia)}
          disabled={dia > hoje}
          onClick={() => alternar(dia)}
          style={{ gridColumnStart: diaDaSemana(dia) + 1 }}
          className="h-10 rounded-md border border-slate-200 tabular-nums disabled:opacity-40 aria-pressed:border-red-600 aria-pressed:bg-red-600 aria-pressed:text-white"
        >
          <DiaNoBotao dia={dia} />
        </button>
      ))}
    </div>
  )
