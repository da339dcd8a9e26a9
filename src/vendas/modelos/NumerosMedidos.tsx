/*
 * Shows the three measured numbers of the operation, the period they cover and when they were
 * calculated, with a button to measure again. A percentage appears only for an indicator present
 * in indicadores; otherwise the box counts how much volume the months already have against the
 * minimum base. Measuring and its busy flag belong to the parent.
 */
import { RefreshCw } from 'lucide-react'
import { dataHoraBr, diaBr, mesBr } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { formatarPercentual, inteiroPositivo } from '@/data/texto/numeros'
import { Botao } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { BASE_MINIMA, type IndicadorDaOperacao, mesesDeIndicadores } from '../propostas/indicadores'
import type { IndicadoresMedidos, MesMedido } from '../propostas/tipos'

/**
 * The indicador key reads the same item in indicadores, in each month and in BASE_MINIMA, so one
 * row here is enough to draw a box. medidos agrees in gender with unidade: "voltas medidas", but
 * "turnos medidos".
 */
const QUADROS: readonly { indicador: IndicadorDaOperacao; nome: string; unidade: string; medidos: string }[] = [
  { indicador: 'pontualidade', nome: 'Entradas no horário', unidade: 'entradas', medidos: 'medidas' },
  { indicador: 'rondas', nome: 'Rondas cumpridas', unidade: 'voltas', medidos: 'medidas' },
  { indicador: 'cobertura', nome: 'Turnos cobertos', unidade: 'turnos', medidos: 'medidos' },
]

interface Props {
  /**
   * When null, the period is left out of the text and the three boxes fall to the volume count.
   */
  indicadores: IndicadoresMedidos | null
  /** Do mais novo para o mais velho. */
  meses: readonly MesMedido[]
  /**
   * Locks the button, so a second measurement cannot be started from here, and spins its icon.
   */
  atualizando: boolean
  aoAtualizar: () => void
}

export function NumerosMedidos({ indicadores, meses, atualizando, aoAtualizar }: Props) {
  // The newest month comes first, so its calculation time is the latest one. With no months this
  // is undefined and the text gives only the daily schedule.
  const calculadoEm = meses[0]?.calculadoEm
  const numero = (n: number) => n.toLocaleString('pt-BR')
  const periodo = indicadores ? ` Período: ${mesBr(indicadores.de)} a ${diaBr(indicadores.ate)}.` : ''
  // The year is cut from the date to shorten the line: 07/03/2031 becomes 07/03, and the time
  // after it stays.
  const quando = calculadoEm
    ? ` Atualizado em ${dataHoraBr(calculadoEm).replace(/\/\d{4}/, '')} (todo dia às 4h30).`
    : ' Calculados todo dia às 4h30.'
  return (
    <SecaoDaPagina>
      <div className="mb-4 flex flex-wrap items-start justify-between gap-3">
        <div className="min-w-0 flex-1 basis-80">
          <h3 className="font-semibold text-slate-900">Números medidos da operação</h3>
          <p className="text-sm text-slate-600">
            {`O slide "Não é promessa: é o que medimos" usa estes números — medidos pelo sistema nos últimos ${mesesDeIndicadores} meses, ninguém digita.${periodo}${quando}`}
          </p>
        </div>
        <Botao
          variante="secundario"
          disabled={atualizando}
          icone={<RefreshCw aria-hidden size={16} className={juntarClasses(atualizando && 'animate-spin')} />}
          onClick={aoAtualizar}
        >
          Atualizar agora
        </Botao>
      </div>
      <dl className="grid gap-3 sm:grid-cols-3">
        {QUADROS.map(({ indicador, nome, unidade, medidos }) => {
          // Undefined or null both when there are no indicators at all and when just this one is
          // missing; the box treats the two cases alike.
          const medida = indicadores?.[indicador]
          // Adds up the totals of the months received: 40, 25 and 10 give 75, shown as "75 de" the
          // minimum base. A month without this indicator goes into inteiroPositivo as undefined.
          // Only the box without a percentage shows the sum.
          const soma = meses.reduce((total, mes) => total + inteiroPositivo(mes[indicador]?.total), 0)
          return (
            <div key={indicador} className="rounded-lg border border-slate-200 p-4">
              <dt className="text-sm text-slate-600">{nome}</dt>
              {medida ? (
                <dd>
                  <span className="text-2xl font-semibold text-slate-900 tabular-nums">
                    {formatarPercentual(medida.pct, 1)}
                  </span>
                  <span className="block text-sm text-slate-600">{`em ${numero(medida.base)} ${unidade}`}</span>
                </dd>
              ) : (
                <dd className="mt-1 text-sm text-slate-700">
                  {`Ainda sem volume: ${numero(soma)} de ${numero(BASE_MINIMA[indicador])} ${unidade} ${medidos}. Não sai no slide até lá.`}
                </dd>
              )}
            </div>
          )
        })}
      </dl>
    </SecaoDaPagina>
  )
}
