/*
 * Drives a batch from the browser and shows how far it is. While the phase is "gravando", an
 * effect asks the server to continue, one request after another, until an answer says it has
 * finished. The phase belongs to the parent: each answer goes up through a callback and comes back
 * as a prop that draws the bar and the sentence. A failure stays in this component and stops the
 * loop until the person retries. Once finished, the same card lists what was not signed.
 */
import { LoaderCircle } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { classeDoErro } from '@/sessao/erros/classes'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { AndamentoDoLote as Andamento } from '../contratos'
import { continuarLote } from './cliente'
import { feitos, fraseDoAndamento, percentualDoLote } from './loteRegras'

/**
 * Kept by the parent. A different loteId or `f` restarts the effect below, while a new andamento
 * does not.
 */
export interface FaseDoLote {
  /** "gravando": o servidor assina um a um; "resultado": acabou. */
  f: 'gravando' | 'resultado'
  loteId: string
  /** Nulo até o servidor dizer em que ponto está. */
  andamento: Andamento | null
}

interface Props {
  fase: FaseDoLote
  aoAtualizar: (andamento: Andamento) => void
  aoTerminar: (andamento: Andamento) => void
  /** Volta a escolher documentos. */
  aoNovoLote: () => void
}

/** Pede os seguintes até acabar; a falha para a volta, e "Tentar de novo" retoma-a. */
function useContinuacao({ fase: { f, loteId, andamento }, aoAtualizar, aoTerminar, aoNovoLote }: Props) {
  const [falha, setFalha] = useState('')
  // The number itself is not shown: changing it is what makes the effect run again.
  const [tentativa, setTentativa] = useState(0)
  // The parent passes new functions at each render. As effect events they can be called in their
  // latest form without being dependencies, which would restart the loop after every answer.
  const atualizar = useEffectEvent(aoAtualizar)
  const terminar = useEffectEvent(aoTerminar)
  const recomecar = useEffectEvent(aoNovoLote)
  // Read once when the effect starts, so a retry begins from the last progress shown. As a
  // dependency, each answer would tear down the loop and open another.
  const deOnde = useEffectEvent(() => andamento)

  // biome-ignore lint/correctness/useExhaustiveDependencies: cada tentativa continua de onde parou.
  useEffect(() => {
    if (f !== 'gravando') return
    // Each run of the effect has its own flag, so an old run cannot be revived by a new one.
    let valendo = true
    async function continuar() {
      let atual = deOnde()
      // A null andamento makes at least one request. If the progress at hand already says
      // terminou, the loop is skipped and the end is reported at once.
      while (!atual?.terminou) {
        // Awaited before the next turn, so one run has a single request in flight.
        atual = await continuarLote(loteId)
        // The screen may have closed, or the batch changed, during the wait. That answer is
        // dropped and no further request goes out.
        if (!valendo) return
        // The last answer passes here too, before terminar moves the parent to the result.
        atualizar(atual)
      }
      terminar(atual)
    }
    continuar().catch(erro => {
      if (!valendo) return
      // O pedido de começar não chegou ao servidor, ou o lote é de há muito tempo.
      if (classeDoErro(erro) === 'not-found') recomecar()
      else setFalha(mensagemDeErro(erro, 'continuar o lote'))
    })
    // The request already sent is not cancelled; the flag makes its answer, or its error, be
    // ignored.
    return () => {
      valendo = false
    }
  }, [f, loteId, tentativa])

  return {
    falha,
    tentar() {
      // An empty falha brings the spinner back. The raised counter, a dependency of the effect,
      // then starts the loop again with the same loteId.
      setFalha('')
      setTentativa(tentativa + 1)
    },
  }
}

/**
 * Assistive technology gets the count of documents, for instance 10 of 40, while the drawn width
 * comes from the percentage.
 */
const Barra = ({ andamento }: { andamento: Andamento }) => {
  const { total } = andamento
  const percentual = percentualDoLote(andamento)
  return (
    <>
      <div
        role="progressbar"
        aria-label="Andamento do lote"
        aria-valuemin={0}
        aria-valuemax={total}
        aria-valuenow={feitos(andamento)}
        className="h-2 overflow-hidden rounded-full bg-slate-200"
      >
        <div className="h-full bg-marca-600 transition-[width]" style={{ width: `${percentual}%` }} />
      </div>
      <p className="text-sm text-slate-600 tabular-nums">{`${feitos(andamento)} de ${total} (${percentual}%)`}</p>
    </>
  )
}

/**
 * The two blocks do not exclude each other: with 7 signed and 3 failed both appear, and with none
 * signed the list of failures stands alone. The range in the notice runs to the size of the whole
 * batch, not to the number signed.
 */
function Resultado({ andamento: { itens, assinados, total } }: { andamento: Andamento }) {
  const falhados = itens.filter(({ estado }) => estado === 'falhou')
  return (
    <>
      {falhados.length > 0 && (
        <div>
          <p className="font-medium text-slate-900">Não assinados — e o motivo de cada um:</p>
          <ul className="mt-1 flex flex-col gap-2">
            {falhados.map(({ envelopeId, posicao, titulo, motivo }) => (
              <li key={envelopeId} className="break-words">
                {`${posicao}. ${titulo}`}
                <span className="block text-sm text-slate-600">{motivo}</span>
              </li>
            ))}
          </ul>
        </div>
      )}
      {assinados > 0 && (
        <Aviso gravidade="certo">
          {`Cada documento ganhou a sua assinatura e, no registro, "assinado em lote" com a posição dele (de 1 a ${total}). Onde a empresa assina primeiro, quem vem depois já recebeu o link.`}
        </Aviso>
      )}
    </>
  )
}

/**
 * With neither progress nor failure there is a skeleton. After a failure the last known bar stays
 * and the spinner gives way to the retry button. The final button calls the same aoNovoLote that a
 * not-found batch triggers.
 */
export function AndamentoDoLote(props: Props) {
  const { f, andamento } = props.fase
  const { falha, tentar } = useContinuacao(props)
  return (
    <Cartao className="flex flex-col gap-3">
      <div role="status">
        <p className="text-sm text-slate-600">
          {f === 'gravando' ? 'Gravando a assinatura em cada documento…' : 'Lote concluído'}
        </p>
        {andamento && <p className="text-xl font-semibold text-slate-900">{fraseDoAndamento(andamento)}</p>}
      </div>
      {andamento ? <Barra andamento={andamento} /> : !falha && <Esqueleto linhas={2} />}
      {falha && (
        <Aviso
          gravidade="impede"
          papel="alert"
          acoes={
            <Botao variante="fantasma" className="underline" onClick={tentar}>
              Tentar de novo
            </Botao>
          }
        >
          {`${falha} Nada foi assinado duas vezes — o que faltar continua de onde parou.`}
        </Aviso>
      )}
      {f === 'gravando' && !falha && (
        <p className="flex items-center gap-2 text-sm text-slate-600">
          <LoaderCircle aria-hidden size={16} className="shrink-0 animate-spin" />
          Pode deixar esta tela aberta. Se fechar, ao voltar aqui o lote continua de onde parou.
        </p>
      )}
      {f === 'resultado' && andamento && (
        <>
          <Resultado andamento={andamento} />
          <Botao variante="secundario" className="self-start" onClick={props.aoNovoLote}>
            Ver o que ainda falta
          </Botao>
        </>
      )}
    </Cartao>
  )
}
