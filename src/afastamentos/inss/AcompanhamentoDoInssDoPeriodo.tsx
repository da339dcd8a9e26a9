/*
 * Shows, for one period of absence, where the INSS benefit stands and what is pending, with a
 * window for following it up. The stored follow-up is read by a hook and laid over the period
 * received, and that merged period feeds the summary, the window and the count sent to the parent.
 * Without permission to read health data nothing is drawn.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { mensagemDoErroDoServidor } from '@/escalas/zerar/lancarEscalaZerada'
import { type PeriodoDoInss, SITUACOES_DO_BENEFICIO, situacaoDoBeneficio } from './acompanhamento'
import { JanelaAcompanhamentoInss } from './JanelaAcompanhamentoInss'
import { pendenciasDoInss } from './pendenciasDoInss'
import { useAcompanhamentoInss } from './useAcompanhamentoInss'

const cor = (grave: boolean) => (grave ? 'text-red-700' : 'text-amber-800')

interface DoPeriodo {
  periodo: PeriodoDoInss
  hoje: Dia
  /** Quantas vão escritas por extenso. */
  mostrarPendencias?: number
}

type PropsDoResumo = DoPeriodo & { aoAbrir: () => void }

function ResumoDoInss({ periodo, hoje, aoAbrir, mostrarPendencias = 0 }: PropsDoResumo) {
  const { inss } = periodo
  const pendencias = pendenciasDoInss(periodo, hoje)
  // Empty parts are dropped before joining with dots, so the line has no gaps. The kind recorded
  // in the follow-up wins over the one in the period, and an end date that cannot be formatted
  // shows a dash.
  const estado = [
    SITUACOES_DO_BENEFICIO[situacaoDoBeneficio(inss)],
    inss?.especie || periodo.especieInss,
    inss?.numeroBeneficio && `NB ${inss.numeroBeneficio}`,
    inss?.dcb && `cessa em ${diaBr(inss.dcb) || '—'}`,
  ]
  // One serious item is enough to turn the count red, while each written item keeps its own
  // colour. The count covers them all, even when mostrarPendencias, 0 by default, writes out
  // fewer.
  return (
    <div className="flex flex-col gap-1 text-sm">
      <p className="flex flex-wrap items-center gap-x-3">
        <span>INSS: {estado.filter(Boolean).join(' · ')}</span>
        {pendencias.length > 0 && (
          <span className={`font-medium ${cor(pendencias.some(({ grave }) => grave))}`}>
            {pendencias.length} pendência(s)
          </span>
        )}
        <button type="button" className="alvo font-medium text-marca-700 underline" onClick={aoAbrir}>
          Acompanhar o INSS
        </button>
      </p>
      {pendencias.slice(0, mostrarPendencias).map(({ chave, texto, grave }) => (
        <p key={chave} className={cor(grave)}>
          {texto}
        </p>
      ))}
    </div>
  )
}

interface Props extends DoPeriodo {
  nome: string
  leSaude: boolean
  aoContar?: (periodoId: string, pendencias: number) => void
}

export function AcompanhamentoDoInssDoPeriodo({ nome, leSaude, aoContar, ...doPeriodo }: Props) {
  const { hoje } = doPeriodo
  const { carregando, erro, ...lido } = useAcompanhamentoInss(doPeriodo.periodo, leSaude)
  // The order of the spreads matters: what was read replaces fields of the same name in the period
  // received.
  const periodo = { ...doPeriodo.periodo, ...lido }
  const [aberta, setAberta] = useState(false)
  // Zero also stands for loading, a failed read or no permission, so the parent cannot take it as
  // proof that nothing is pending.
  const quantas = leSaude && !carregando && !erro ? pendenciasDoInss(periodo, hoje).length : 0
  // Reads the latest aoContar without making it a dependency. If it were one, a parent passing a
  // new function on each render would run the effect each time, and could loop by storing the
  // count.
  const contar = useEffectEvent((periodoId: string, n: number) => aoContar?.(periodoId, n))
  useEffect(() => {
    contar(periodo.id, quantas)
  }, [periodo.id, quantas])

  // Comes after the hooks because they must run on every render; the effect therefore still
  // reports 0 to the parent.
  if (!leSaude) return null
  if (erro)
    return (
      <p className="text-sm text-red-700">
        Não consegui ler o acompanhamento do INSS ({mensagemDoErroDoServidor(erro)}).
      </p>
    )
  if (carregando) return <p className="text-sm text-slate-600">Lendo o acompanhamento do INSS…</p>
  // The window is mounted only while open, so local state inside it starts afresh at each opening.
  return (
    <>
      <ResumoDoInss {...doPeriodo} periodo={periodo} aoAbrir={() => setAberta(true)} />
      {aberta && <JanelaAcompanhamentoInss periodo={periodo} nome={nome} aoFechar={() => setAberta(false)} />}
    </>
  )
}
