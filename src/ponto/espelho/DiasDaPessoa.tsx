/*
 * Draws one person's month as a table, with one row for each shift found in the punches and one
 * row for a day that counts as present without any punch. diasDoEspelho turns the params into days
 * with their shifts, and DiasDaPessoa maps these to Turno or SemBatidas rows, or shows a message
 * when no row is left. If aoCorrigir is given, a row can be opened and hands its day to that
 * callback; without it the same rows are read-only.
 */
import { useId } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { horaDoInstante } from '@/data/calendario/fuso'
import type { SituacaoDoDia } from '@/data/calendario/situacaoDoDia'
import { diaBr, duracaoEmHoras } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { LinhaDoDia } from '@/data/ui/graficos/LinhaDoDia'
import { gestosDeAbrir } from '@/data/ui/listas/gestosDeAbrir'
import { NomeQueAbre } from '@/data/ui/listas/NomeQueAbre'
import { estilosDaTabela } from '@/data/ui/listas/tabela'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import type { ResumoDoDia } from '@/escalas/batidas/turnosDeBatidas'
import { jornadaComHorario } from '@/escalas/jornada/jornadaParaFrequencia'
import { minutoDoDia, trechoPrevisto } from '../conferir/barraDoDia'
import { OndeDigitarBatidas } from '../corrigir/OndeDigitarBatidas'
import type { DiaApurado } from '../frequencia/apurarMes'
import { emOutroDia } from '../frequencia/textos'
import { diasDoEspelho, faltaDoTurno, HORARIOS_DO_TURNO, presencaSemBatida, trechosDoDia } from './diasDoEspelho'
import type { ParametrosDoEspelho } from './papel/parametros'

const { td, th, numero } = estilosDaTabela
const NUMERO = juntarClasses(td, numero)
const CLICAVEL = 'cursor-pointer hover:bg-slate-50'
const BARRA = 'w-1/3 max-md:hidden'
/**
 * Turno draws the planned stretch for these statuses only; on a day with another status the bar
 * gets null and shows the worked stretches alone.
 */
const COM_HORARIO_PREVISTO: ReadonlySet<SituacaoDoDia> = new Set(['presente', 'atraso', 'falta'])

function Horario({ turno, qual }: { turno: ResumoDoDia; qual: (typeof HORARIOS_DO_TURNO)[number] }) {
  const instante = turno[qual]
  // Only the two lunch fields end in 'Almoco', so an incomplete break turns their dashes amber
  // while a missing entry or exit keeps the grey dash.
  const fazFalta = turno.intervaloIncompleto && qual.endsWith('Almoco')
  if (instante === undefined) return <span className={fazFalta ? 'font-bold text-amber-700' : 'text-slate-500'}>—</span>
  return (
    <>
      {horaDoInstante(instante)} <small className="text-slate-600">{emOutroDia(instante, turno.data)}</small>
    </>
  )
}

type AoCorrigir = ((dia: Dia) => void) | undefined

/**
 * useId runs before the test because hooks must be called on every render. Without aoCorrigir the
 * result is undefined, and spreading that into the row adds no id, gesture or title.
 */
function useLinhaDoDia(dia: Dia, aoCorrigir: AoCorrigir) {
  const id = useId()
  return aoCorrigir && { id, ...gestosDeAbrir(id, () => aoCorrigir(dia)), title: 'Corrigir este dia' }
}

const Data = ({ dia, corrige }: { dia: Dia; corrige: boolean }) =>
  corrige ? <NomeQueAbre>{diaBr(dia)}</NomeQueAbre> : diaBr(dia)

interface PropsDoDia {
  dp: DiaApurado
  aoCorrigir: AoCorrigir
}

interface PropsDoTurno extends PropsDoDia {
  turno: ResumoDoDia
  /**
   * True for the first shift of the day. dp.trabalhadoMin is the total of the whole day, so a day
   * with two shifts prints it on the first row and leaves the second blank; printing it twice
   * would look like double the hours.
   */
  primeiro: boolean
  params: ParametrosDoEspelho
}

function Turno({ dp, turno, primeiro, params, aoCorrigir }: PropsDoTurno) {
  const falta = faltaDoTurno(turno, params)
  // The schedule is worked out for this row's own date, not once for the month.
  const horario = jornadaComHorario(params.jornada, dp.data)
  const linha = useLinhaDoDia(dp.data, aoCorrigir)
  return (
    <tr {...linha} className={juntarClasses(falta ? 'bg-amber-50' : 'bg-white', aoCorrigir && CLICAVEL)}>
      <td className={juntarClasses(td, 'tabular-nums')}>
        <Data dia={dp.data} corrige={!!aoCorrigir} /> {falta && <Selo tom="atencao">{falta}</Selo>}
      </td>
      <td className={juntarClasses(td, BARRA)}>
        <LinhaDoDia
          altura={8}
          previsto={COM_HORARIO_PREVISTO.has(dp.status) ? trechoPrevisto(horario) : null}
          trabalhado={trechosDoDia(turno)}
          batidasMin={HORARIOS_DO_TURNO.flatMap(qual => turno[qual] ?? []).map(minutoDoDia)}
        />
      </td>
      {HORARIOS_DO_TURNO.map(qual => (
        <td key={qual} className={NUMERO}>
          <Horario turno={turno} qual={qual} />
        </td>
      ))}
      <td className={juntarClasses(NUMERO, 'font-medium')}>{primeiro && duracaoEmHoras(dp.trabalhadoMin)}</td>
    </tr>
  )
}

/**
 * Row for a day with no shift. One cell spans the four time columns with the text from
 * presencaSemBatida, and the titles tell the reader that these hours come from the schedule and
 * not from punches.
 */
function SemBatidas({ dp, aoCorrigir }: PropsDoDia) {
  const linha = useLinhaDoDia(dp.data, aoCorrigir)
  return (
    <tr {...linha} className={juntarClasses('bg-white', aoCorrigir && CLICAVEL)}>
      <td className={juntarClasses(td, 'tabular-nums')}>
        <Data dia={dp.data} corrige={!!aoCorrigir} />
      </td>
      <td className={juntarClasses(td, BARRA)}>
        <LinhaDoDia altura={8} previsto={trechoPrevisto(dp.horarioDaEscala)} />
      </td>
      <td
        colSpan={4}
        title="horário da escala — não é batida"
        className={juntarClasses(td, 'text-center whitespace-normal text-slate-600 italic')}
      >
        {presencaSemBatida(dp)}
      </td>
      <td title="jornada da escala" className={juntarClasses(NUMERO, 'font-medium')}>
        {duracaoEmHoras(dp.trabalhadoMin)}
      </td>
    </tr>
  )
}

interface Props {
  params: ParametrosDoEspelho
  /** Sem ele, o mês só se lê. */
  aoCorrigir?: AoCorrigir
}

export function DiasDaPessoa({ params, aoCorrigir }: Props) {
  // flatMap lets one day give no row, one row or several, depending on its shifts.
  const linhas = diasDoEspelho(params).flatMap(({ dp, turnos }) => {
    // A day without shifts appears only if presencaSemBatida has something to say about it;
    // otherwise it is left out of the table.
    if (!turnos.length)
      return presencaSemBatida(dp) ? [<SemBatidas key={dp.data} dp={dp} aoCorrigir={aoCorrigir} />] : []
    // The key joins the shift's times because the date alone would repeat on a day with two
    // shifts.
    return turnos.map((turno, i) => (
      <Turno
        key={HORARIOS_DO_TURNO.map(qual => turno[qual]).join()}
        dp={dp}
        turno={turno}
        params={params}
        aoCorrigir={aoCorrigir}
        primeiro={i === 0}
      />
    ))
  })
  if (!linhas.length)
    return (
      <MensagemVazia
        message={
          <>
            Nenhuma batida e nenhuma presença lançada neste mês.
            <OndeDigitarBatidas funcionarioId={params.funcionario.id} />
          </>
        }
      />
    )
  // The header has seven columns: day, bar, four times and total. The four time titles are written
  // by hand in the order of HORARIOS_DO_TURNO, so a change to that list must also be made here and
  // in the colSpan of SemBatidas.
  return (
    <div className={estilosDaTabela.caixa}>
      <table className={juntarClasses(estilosDaTabela.tabela, 'whitespace-nowrap')}>
        <thead>
          <tr>
            <th scope="col" className={th}>
              Dia
            </th>
            <th scope="col" className={juntarClasses(th, BARRA)}>
              O dia
            </th>
            {['Entrada', 'Saída Almoço', 'Retorno Almoço', 'Saída', 'Trabalhado'].map(titulo => (
              <th key={titulo} scope="col" className={juntarClasses(th, numero)}>
                {titulo}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>{linhas}</tbody>
      </table>
    </div>
  )
}
