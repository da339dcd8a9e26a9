/*
 * Lists the baseamento windows that apply now, each with its ring, its hours and how its minutes
 * were spent. The clock gives today's date and regraDaExecucao gives the windows and points; each
 * window then gets the date it belongs to, is dropped if the ronda does not ask for it on that
 * date, and goes through minutosDevidos to become a summary. The markup only reads those
 * summaries.
 */
import { somarDias } from '@/data/calendario/dias'
import { partesNoFuso } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { formatarMinutosDoRastro } from '@/data/mapa/rastro'
import { ehAMesma, janelasNumeradas, ocorrenciaAberta } from '../baseamento/janelas'
import type { ResumoDaJanela } from '../baseamento/minutosDasJanelas'
import { janelasPedidas, minutosDevidos } from '../baseamento/noitesDaRonda'
import { rodaNaData } from '../programar/rondaProgramacao'
import type { ExecucaoRonda, Ronda } from '../tipos'
import { AnelDoBaseamento } from './AnelDoBaseamento'
import { regraDaExecucao } from './rondaRegra'

/**
 * Parts at zero are left out, so four uncovered hours read just "4h00 sem ninguém". Zero minutos
 * means the window has not begun.
 */
const comoFoi = ({ minutos, noPonto, fora, semSinal, descoberto }: ResumoDaJanela): string =>
  minutos
    ? [
        [noPonto, 'no ponto'] as const,
        [fora, 'fora'] as const,
        [semSinal, 'sem sinal'] as const,
        [descoberto, 'sem ninguém'] as const,
      ]
        .filter(([quantos]) => quantos)
        .map(([quantos, onde]) => `${formatarMinutosDoRastro(quantos)} ${onde}`)
        .join(' · ')
    : 'Ainda não começou'

interface Props {
  ronda: Ronda
  execucaoAtiva: ExecucaoRonda | null
  /** As da ronda, no período que se mostra. */
  execucoes: readonly ExecucaoRonda[]
  compacto?: boolean
  mostrarMeta?: boolean
  /** A noite que abriu ontem não é de quem vê: as voltas dela não se leem, e pareceria descoberta. */
  semAVespera?: boolean
}

/** As janelas de hoje; a que abriu ontem e ainda corre conta como a de hoje. */
export function PainelDasJanelas({
  ronda,
  execucaoAtiva,
  execucoes,
  compacto,
  mostrarMeta = true,
  semAVespera = false,
}: Props) {
  const agoraMs = useAgora()
  const { dataISO: hoje } = partesNoFuso(agoraMs)
  const { janelasBase, checkpoints: pontos } = regraDaExecucao(execucaoAtiva, ronda)
  const resumos = janelasNumeradas(janelasBase).flatMap(({ janela }) => {
    // A window still running since yesterday is counted under yesterday: at 02:00 on 1 January,
    // 22:00–06:00 belongs to 31 December. With semAVespera, or with no occurrence open, the date
    // is today.
    const dataISO = (!semAVespera && ocorrenciaAberta(janela, agoraMs)?.dataISO) || hoje
    // What the ronda asks for on that date, narrowed to this window; if nothing is left, the
    // window yields no line.
    const entre = janelasPedidas(ronda, dataISO, execucaoAtiva).filter(doDia => ehAMesma(doDia.janela, janela))
    // Judged by the date chosen above and not by today, or a night begun yesterday would vanish at
    // midnight when the ronda does not run today.
    return entre.length && rodaNaData(ronda, dataISO)
      ? minutosDevidos(ronda, { janelas: [janela], pontos, execucoes, dataISO, agoraMs, entre }).map(resumo => ({
          ...resumo,
          deOntem: dataISO === somarDias(hoje, -1),
        }))
      : []
  })
  if (!resumos.length) return <p className="text-sm text-slate-600">Sem janelas hoje.</p>
  return (
    <ul aria-label="Janelas do dia" className="flex flex-col gap-3">
      {resumos.map(resumo => {
        const { janela, pct, minutos, emAndamento, deOntem, porPonto } = resumo
        return (
          <li key={janela.id} className="flex items-center gap-3">
            {minutos > 0 && <AnelDoBaseamento pct={pct} emAndamento={emAndamento} tamanho={compacto ? 56 : 84} />}
            <div className="min-w-0 flex-1 text-sm text-slate-600">
              <p className="font-medium text-slate-900">
                {janela.inicio}–{janela.fim}
                {deOntem && ' (desde ontem)'}
              </p>
              <p>{comoFoi(resumo)}</p>
              {!compacto && porPonto.length > 1 && (
                <p>{porPonto.map(({ nome, minutos: la }) => `${nome}: ${formatarMinutosDoRastro(la)}`).join(' · ')}</p>
              )}
              {mostrarMeta && janela.metaPct ? <p>Meta: {janela.metaPct}% da janela</p> : null}
            </div>
          </li>
        )
      })}
    </ul>
  )
}
