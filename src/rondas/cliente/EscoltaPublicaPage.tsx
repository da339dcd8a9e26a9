/*
 * Shows a contracted mission to the person holding its link, once `RelatorioComCodigo` has let
 * them in by code. The gate hands over the first copy of the mission and an `entrada` with the
 * session. `Acompanhamento` keeps that copy in state and replaces it with each fetch, or with the
 * answer to a baixa, so everything on screen is drawn from a single object. When the access ends,
 * `entrada.acabou` gives control back to the gate.
 */
import { Circle, CircleCheck } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { useParams } from 'react-router'
import {
  acessoAcabou,
  type EntradaNoRelatorio,
  RelatorioComCodigo,
} from '@/campo/acompanhar/relatorio/RelatorioComCodigo'
import { dataHoraBrAs } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import type { StatusDaEscolta } from '../escolta/tipos'
import { darBaixaPeloLink, type EscoltaParaOCliente, escoltaPeloLink } from './acompanharEscolta'
import { BaixaPeloLink } from './BaixaPeloLink'
import type { BaixaDoCliente } from './baixa'
import { MapaDoCliente } from './MapaDoCliente'
import { duracaoEmSegundos, quandoFoi } from './tempos'

const ENTRE_NOTICIAS_MS = 30_000

/** A missão como quem a contratou a acompanha, pelo link que recebeu. */
export const EscoltaPublicaPage = () => (
  <RelatorioComCodigo {...escoltaPeloLink}>
    {(escolta, entrada) => <Acompanhamento inicial={escolta} entrada={entrada} />}
  </RelatorioComCodigo>
)

interface Props {
  inicial: EscoltaParaOCliente
  entrada: EntradaNoRelatorio
}

function Acompanhamento({ inicial, entrada }: Props) {
  const { token = '' } = useParams()
  const { sessao } = entrada
  // `inicial` is read on the first render alone; from then on the mission changes through
  // `setEscolta`.
  const [escolta, setEscolta] = useState(inicial)
  // True after a fetch that failed for some reason other than lost access. The older mission stays
  // visible under the notice until a fetch succeeds.
  const [atrasada, setAtrasada] = useState(false)
  // Decides when polling stops. An 'encerrada' mission with `podeDarBaixa` true gives false here
  // and goes on being fetched; once the baixa is given, the server sends `podeDarBaixa` false and
  // the interval ends.
  const acabou = escolta.status === 'cancelada' || (escolta.status === 'encerrada' && !escolta.podeDarBaixa)

  // As an effect event it reads the current token, session and `entrada` on each tick, without
  // being a dependency that would restart the interval.
  const buscar = useEffectEvent(async () => {
    // A hidden tab skips the request but keeps the interval, so fetching resumes at the first tick
    // after the tab is visible again.
    if (document.visibilityState === 'hidden') return
    try {
      const { relatorio } = await escoltaPeloLink.abrir(token, sessao)
      // An answer without a report is treated like lost access, not like a passing failure.
      if (!relatorio) return entrada.acabou()
      setEscolta(relatorio)
      setAtrasada(false)
    } catch (erro) {
      if (acessoAcabou(erro as Error)) entrada.acabou()
      else setAtrasada(true)
    }
  })
  // Nothing is fetched on mount because `inicial` has just arrived; the first request comes one
  // full interval later. The cleanup stops the clock on unmount and when `acabou` changes.
  useEffect(() => {
    if (acabou) return
    const relogio = setInterval(() => void buscar(), ENTRE_NOTICIAS_MS)
    return () => clearInterval(relogio)
  }, [acabou])

  // The answer already carries the baixa, so storing it hides the form and shows the receipt
  // without waiting for the next tick. Errors are not caught here: they reach `BaixaPeloLink`,
  // which made the call.
  async function darBaixa(baixa: BaixaDoCliente) {
    const { relatorio } = await darBaixaPeloLink(token, sessao, baixa)
    if (relatorio) setEscolta(relatorio)
  }

  const { marca, codigo, clienteNome, carga, pontos, baixa, podeDarBaixa, respostaDaCentralS } = escolta
  return (
    <div className="flex flex-col gap-6">
      <header className="flex flex-wrap items-center gap-4 border-b border-slate-200 pb-4">
        {marca.logoDataUrl && <img src={marca.logoDataUrl} alt="" className="h-12 max-w-40 object-contain" />}
        <div className="min-w-0 flex-1">
          <p className="text-sm text-slate-600">{marca.empresa}</p>
          <h1 className="text-xl font-semibold text-slate-900">Escolta {codigo}</h1>
          <p className="text-sm text-slate-600">{[clienteNome, carga].filter(Boolean).join(' · ')}</p>
        </div>
      </header>
      {atrasada && (
        <Aviso papel="status">Não consegui buscar as últimas notícias. A página tenta de novo sozinha.</Aviso>
      )}
      <Andamento escolta={escolta} />
      {baixa && (
        <Aviso gravidade="certo" papel="status">
          {baixa.por === 'cliente' ? `Baixa dada por ${baixa.nome}` : 'Baixa dada pela empresa'} em{' '}
          {dataHoraBrAs(baixa.em)}.
        </Aviso>
      )}
      {podeDarBaixa && <BaixaPeloLink darBaixa={darBaixa} />}
      <MapaDoCliente escolta={escolta} />
      {pontos.length > 0 && (
        <section>
          <h2 className="mb-2 text-base font-semibold text-slate-900">Pontos de controle</h2>
          <ul className="flex flex-col gap-2">
            {pontos.map(({ id, nome, cumprido }, i) => (
              <li key={id} className="flex items-center gap-2">
                {cumprido ? (
                  <CircleCheck aria-label="Cumprido" size={18} className="shrink-0 text-emerald-700" />
                ) : (
                  <Circle aria-label="Por passar" size={18} className="shrink-0 text-slate-400" />
                )}
                {nome || `Ponto ${i + 1}`}
              </li>
            ))}
          </ul>
        </section>
      )}
      {respostaDaCentralS !== null && (
        <p className="text-sm text-slate-600">
          Resposta mais demorada da central a um alerta: {duracaoEmSegundos(respostaDaCentralS)}
        </p>
      )}
    </div>
  )
}

/**
 * Typed as a full `Record`, so adding a status without its phrase fails to compile.
 */
const SITUACAO: Record<StatusDaEscolta, string> = {
  planejada: 'A escolta ainda não saiu.',
  em_rota: 'A escolta está a caminho.',
  entregue: 'A carga foi entregue.',
  encerrada: 'A carga foi entregue e a escolta terminou.',
  cancelada: 'Esta escolta foi cancelada.',
}

/**
 * An instant that is missing or unreadable shows as '—' through `quandoFoi`. The last position has
 * its own entry just while the mission is 'em_rota', and a missing position becomes '' and so '—'
 * too.
 */
const Andamento = ({ escolta }: { escolta: EscoltaParaOCliente }) => (
  <section aria-label="Andamento" className="flex flex-col gap-3">
    <p role="status" className="text-lg font-medium text-slate-900">
      {SITUACAO[escolta.status]}
    </p>
    <dl className="grid grid-cols-2 gap-3 sm:grid-cols-4">
      {[
        ['Saída prevista', quandoFoi(escolta.saidaPrevista)],
        ['Saiu', quandoFoi(escolta.iniciadaEm)],
        ['Entregou', quandoFoi(escolta.entregueEm)],
        ...(escolta.status === 'em_rota' ? [['Última posição', quandoFoi(escolta.posicao?.em ?? '')]] : []),
      ].map(([rotulo, valor]) => (
        <div key={rotulo}>
          <dt className="text-sm text-slate-600">{rotulo}</dt>
          <dd className="font-medium text-slate-900 tabular-nums">{valor}</dd>
        </div>
      ))}
    </dl>
  </section>
)
