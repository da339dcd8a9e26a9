/*
 * Lists the nights of one window in a table, under a sentence on how its month is going. The
 * nights arrive already judged, and the columns only choose and format their numbers. The sentence
 * depends on risco, which may be null, while the table is drawn either way.
 */
import { diaBr, mesBr } from '@/data/calendario/textos'
import { Selo } from '@/data/ui/avisos/Selo'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import type { LinhaDeAderencia, NoiteDeBaseamento } from './aderencia'
import { emPct, NOME_DO_VEREDITO, TOM_DO_VEREDITO } from './textosDaAderencia'
import { formatarMinutos } from './vereditoDaJanela'

/**
 * The header doubles as the column key, so two columns made here cannot share one.
 */
const tempo = (header: string, minutos: (noite: NoiteDeBaseamento) => number): Coluna<NoiteDeBaseamento> => ({
  key: header,
  header,
  align: 'right',
  render: noite => formatarMinutos(minutos(noite)),
})

const COLUNAS: readonly Coluna<NoiteDeBaseamento>[] = [
  { key: 'dia', header: 'Noite', render: ({ dia }) => diaBr(dia) },
  { key: 'horario', header: 'Horário', render: ({ horas }) => horas },
  { key: 'meta', header: 'Meta', align: 'right', render: ({ metaPct }) => emPct(metaPct) },
  {
    key: 'no-ponto',
    header: 'No ponto',
    align: 'right',
    // A night still running is set against the time elapsed, not the whole window. With 60 minutes
    // on the post after 120 of 600, it reads 1h00 de 2h00; after the end the comparison is with
    // 10h00.
    render: ({ noPonto, minutos, minutosJanela, veredito }) =>
      `${formatarMinutos(noPonto)} de ${formatarMinutos(veredito === 'andamento' ? minutos : minutosJanela)}`,
  },
  { key: 'pct', header: '%', align: 'right', render: ({ pct }) => emPct(pct) },
  {
    key: 'resultado',
    header: 'Resultado',
    render: ({ veredito }) => <Selo tom={TOM_DO_VEREDITO[veredito]}>{NOME_DO_VEREDITO[veredito]}</Selo>,
  },
  tempo('Fora', ({ fora }) => fora),
  tempo('Sem sinal', ({ semSinal }) => semSinal),
  tempo('Descoberto', ({ descoberto }) => descoberto),
  { key: 'alertas', header: 'Alertas', align: 'right', render: ({ alertas }) => alertas },
  {
    key: 'justificativas',
    header: 'Justificativas',
    align: 'right',
    // The count shows even when it is zero; the red note comes from its own flag and not from that
    // zero.
    render: ({ justificativas, excecaoSemJustificativa }) => (
      <>
        {justificativas}
        {excecaoSemJustificativa && <span className="text-red-700"> · sem justificativa</span>}
      </>
    ),
  },
]

/** As noites de uma janela, e como o mês dela está a ir. */
export function NoitesDaLinha({ linha: { risco, noitesDoPeriodo } }: { linha: LinhaDeAderencia }) {
  // The day serves as row id, so a line may hold only one night per day. A precisaPct of zero is
  // still written, since only null hides it.
  return (
    <div className="flex flex-col gap-3">
      {risco && (
        <p className="text-sm text-slate-700">
          Mês {mesBr(risco.mes)}: exigido {formatarMinutos(risco.exigidoMin)}, feito {formatarMinutos(risco.feitoMin)},
          faltam {formatarMinutos(risco.restanteMin)} de janela. Ritmo das últimas noites: {emPct(risco.ritmoPct)}
          {risco.precisaPct !== null && ` · precisa de ${risco.precisaPct}% no que falta`}.
        </p>
      )}
      <DataTable columns={COLUNAS} data={noitesDoPeriodo} getRowId={({ dia }) => dia} pageSize={31} />
    </div>
  )
}
