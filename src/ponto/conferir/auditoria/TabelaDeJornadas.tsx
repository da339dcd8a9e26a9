/*
 * Shows one row per workday, with its punches, a bar of the day, its state and its place. Workdays
 * are first built from everything that was read, margin included, and only then chosen by the
 * filters. The clock enters through useAgora and reaches both the bar and the state, so an open
 * workday changes as time passes. Any punch in a row can open its receipt through aoAbrir.
 */
import { useMemo } from 'react'
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { useAgora } from '@/data/calendario/useAgora'
import { Selo } from '@/data/ui/avisos/Selo'
import { LinhaDoDia } from '@/data/ui/graficos/LinhaDoDia'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { instanteDaBatida } from '@/escalas/batidas/turnosDeBatidas'
import { jornadaParaFrequencia } from '@/escalas/jornada/jornadaParaFrequencia'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { OndeDigitarBatidas } from '../../corrigir/OndeDigitarBatidas'
import type { Ponto } from '../../tipos'
import { minutoDoDia, trechoPrevisto } from '../barraDoDia'
import { ComApoio, Quem } from '../celulas'
import type { Auditoria } from './exportacoes'
import { type Jornada, jornadasDoPeriodo, situacaoDaJornada } from './jornadas'
import { type Cadastros, ondeSeProcurou, passaNosFiltros, postoDaMarcacao, quemBateu } from './marcacoes'

/**
 * Fixed to UTC because a date-only string is parsed as midnight UTC. In Brazilian time 2026-03-10
 * would fall on the evening before and come out as Monday instead of Tuesday.
 */
const DIA_DA_SEMANA = new Intl.DateTimeFormat('pt-BR', { weekday: 'long', timeZone: 'UTC' })

/**
 * Sets the planned stretch of the schedule against the stretches worked. It needs at least one
 * punch in the workday, since the person is taken from the first.
 */
function Barra({ jornada, cadastros, agora }: { jornada: Jornada; cadastros: Cadastros; agora: number }) {
  const { dia, marks, resumo, tetoTurnoMin } = jornada
  const id = marks[0]!.funcionarioId
  // The schedule is the one in force on the day of the workday, built from the person's allocation
  // and record; either may be missing from the maps.
  const horario = jornadaNaData(jornadaParaFrequencia(cadastros.lotacoes.get(id), cadastros.pessoas.get(id)), dia)
  const previsto = trechoPrevisto(horario)
  // Takes the same arguments as the state column, so the bar and the badge cannot disagree about
  // whether the workday is still running. The mark for the current time is drawn only while it is.
  const { trechos, emCurso } = situacaoDaJornada(resumo, agora, tetoTurnoMin)
  const dica = previsto
    ? `Horário da escala: ${horario.horaEntrada} às ${horario.horaSaida}`
    : 'Sem horário de escala cadastrado'
  return (
    <div title={dica} className="w-40">
      <LinhaDoDia
        previsto={previsto}
        trabalhado={trechos}
        batidasMin={marks.map(instanteDaBatida).map(minutoDoDia)}
        agoraMin={emCurso ? minutoDoDia(agora) : null}
      />
    </div>
  )
}

/**
 * Depends on the current time, so the columns are rebuilt whenever agora changes.
 */
const colunasDe = (cadastros: Cadastros, agora: number, aoAbrir: (ponto: Ponto) => void): Coluna<Jornada>[] => [
  {
    key: 'dia',
    header: 'Dia',
    render: ({ dia }) => <ComApoio apoio={DIA_DA_SEMANA.format(new Date(dia))}>{diaBr(dia)}</ComApoio>,
  },
  {
    key: 'quem',
    header: 'Quem',
    cede: { peso: 1, minimoPx: 170 },
    render: ({ marks }) => (
      <Quem nome={quemBateu(marks[0]!, cadastros)} apoio={cadastros.pessoas.get(marks[0]!.funcionarioId)?.cargo} />
    ),
  },
  { key: 'barra', header: 'O dia', render: jornada => <Barra jornada={jornada} cadastros={cadastros} agora={agora} /> },
  {
    key: 'marcacoes',
    header: 'Marcações',
    // Each punch is a button of its own because a row holds several and each has its own receipt.
    render: ({ marks }) =>
      marks.map(ponto => (
        <button
          key={ponto.id}
          type="button"
          title={`${ponto.tipo || 'Marcação'} — abrir o comprovante`}
          onClick={() => aoAbrir(ponto)}
          className="m-0.5 rounded border border-slate-200 px-1.5 py-1 text-xs tabular-nums hover:bg-slate-100"
        >
          {horaDoInstante(ponto.data)}
        </button>
      )),
  },
  {
    key: 'situacao',
    header: 'Situação',
    render({ resumo, tetoTurnoMin }) {
      const { tom, texto } = situacaoDaJornada(resumo, agora, tetoTurnoMin)
      return <Selo tom={tom}>{texto}</Selo>
    },
  },
  {
    key: 'onde',
    header: 'Onde',
    cede: { peso: 2, minimoPx: 110 },
    // The first punch speaks for the whole row: its client name, else its post, else a dash. A
    // workday continued elsewhere still shows where it began.
    render: ({ marks }) => marks[0]!.clienteNome || postoDaMarcacao(marks[0]!, cadastros) || '—',
  },
]

/** Os filtros escolhem as jornadas, sem lhes tirar batidas: filtrar "Saída" não deixa todas sem entrada. */
export function TabelaDeJornadas({ auditoria, aoAbrir }: { auditoria: Auditoria; aoAbrir: (ponto: Ponto) => void }) {
  const { lidas, cadastros, periodo, filtros } = auditoria
  const agora = useAgora()
  // Left out of the dependencies, the filters and the clock do not cause the workdays to be
  // grouped again; they affect only the filtering and the columns below.
  const todas = useMemo(() => jornadasDoPeriodo(lidas, cadastros, periodo), [lidas, cadastros, periodo])
  return (
    <DataTable
      noEndereco
      columns={colunasDe(cadastros, agora, aoAbrir)}
      data={todas.filter(({ marks }) => marks.some(ponto => passaNosFiltros(ponto, filtros, cadastros)))}
      getRowId={({ marks }) => marks[0]!.id}
      emptyMessage={
        <>
          Nenhuma jornada {ondeSeProcurou(auditoria.filtros)}.
          <OndeDigitarBatidas />
        </>
      }
    />
  )
}
