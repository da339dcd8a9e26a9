/*
 * Shows at the foot of the page the writes the server refused and those that have waited too long
 * to reach it. The list comes from the pendencias store and is split in two on each render; the
 * buttons call back into that store, and its changes redraw the notice. A timer redraws it too,
 * because an entry outlives the grace period without the list changing. The panel is drawn in the
 * body through a portal and publishes its height for as long as it is mounted.
 */
import { CircleAlert, CloudOff, X } from 'lucide-react'
import { type ReactNode, useEffect, useLayoutEffect, useReducer, useRef, useSyncExternalStore } from 'react'
import { createPortal } from 'react-dom'
import { juntarClasses } from '../texto/basico'
import { segurarOFecho } from '../trabalho/trabalhoEmAndamento'
import { ditoAoAparecer } from '../ui/avisos/Dito'
import { Botao, BotaoIcone } from '../ui/pagina/Botao'
import {
  dispensarPendencia,
  ouvirPendencias,
  type PendenciaOffline,
  pendenciasAtuais,
  pendenciasEsperando,
  pendenciasRecusadas,
  repetirPendencia,
} from './pendencias'
import { ouvirRecusasGuardadas } from './recusasGuardadas'
import { usePerderiaAoFechar } from './usePerderiaAoFechar'

/**
 * A wait can show up to this much after the grace period ends, as it appears at the next redraw.
 */
const REFAZER_MS = 5_000
/** Uma gravação que só está lenta não assusta ninguém. */
const CARENCIA_MS = 15_000

// Os erros do servidor terminam no caminho do documento, que só diz algo ao sistema.
const semCaminho = (motivo: string) => motivo.replace(/\s*\(\/documents\/[^)]*\)$/, '')

/** O que ainda se pode mandar de novo só existe aqui: um toque no X não o apaga sem perguntar. */
async function dispensar({ id, rotulo, guardada }: PendenciaOffline): Promise<void> {
  // The dialog code is loaded only when there is a question to ask. Cancelling leaves the entry
  // listed; an entry without repetir is dismissed at once.
  if (guardada?.repetir) {
    const { pedirConfirmacao } = await import('../ui/janelas/perguntas')
    const apagar = await pedirConfirmacao({
      titulo: 'Apagar deste aparelho?',
      mensagem: `${rotulo} não entrou no sistema, e não há outra cópia.`,
      tom: 'perigo',
      confirmar: 'Apagar',
    })
    if (!apagar) return
  }
  dispensarPendencia(id)
}

/**
 * The strip around the boxes lets clicks through to the page, so each box turns pointer events
 * back on for its own buttons.
 */
const CAIXA = 'pointer-events-auto w-full max-w-xl rounded-lg border px-4 py-3 text-sm shadow-xl'

/**
 * Trying again is offered only for entries that carry guardada.repetir; the others can just be
 * dismissed.
 */
const Recusadas = ({ lista }: { lista: readonly PendenciaOffline[] }) => (
  <div role="alert" className={juntarClasses(CAIXA, 'min-h-0 overflow-y-auto border-red-300 bg-red-50 text-red-900')}>
    <p className="flex items-center gap-2 font-semibold">
      <CircleAlert aria-hidden size={18} className="shrink-0" />O servidor recusou {lista.length} registro(s)
    </p>
    <p className="mt-1 text-pretty">
      Isso <strong>NÃO entrou no sistema</strong>. Resolva na central antes de fechar o evento — e avise o suporte,
      porque recusa aqui é defeito nosso, não erro de quem bateu.
    </p>
    <ul className="mt-2 divide-y divide-red-200 border-t border-red-200">
      {lista.map(recusada => (
        <li key={recusada.id} className="flex items-start gap-2 py-1">
          <div className="min-w-0 flex-1 self-center py-1 break-words">
            <p className="font-medium">{recusada.rotulo}</p>
            {recusada.motivo && <p className="text-xs text-red-800">{semCaminho(recusada.motivo)}</p>}
            {recusada.guardada?.repetir && (
              <Botao variante="escritorio" className="mt-1.5" onClick={() => repetirPendencia(recusada)}>
                Tentar de novo
              </Botao>
            )}
          </div>
          <BotaoIcone title="Dispensar este aviso" className="-mr-2" onClick={() => dispensar(recusada)}>
            <X aria-hidden size={18} />
          </BotaoIcone>
        </li>
      ))}
    </ul>
  </div>
)

/**
 * perderiaAoFechar changes the advice: either keep the page open because the records live only in
 * it, or merely keep the device on.
 */
const Esperando = ({ quantas, perderiaAoFechar }: { quantas: number; perderiaAoFechar: boolean }) => (
  <div role="status" className={juntarClasses(CAIXA, 'shrink-0 border-amber-300 bg-amber-50 text-amber-950')}>
    <div ref={ditoAoAparecer}>
      <p className="flex items-center gap-2 font-semibold">
        <CloudOff aria-hidden size={18} className="shrink-0" />
        {quantas} registro(s) esperando a internet
      </p>
      <p className="mt-1 text-pretty">
        {perderiaAoFechar ? (
          <>
            Este aparelho não tem onde os guardar, e eles só existem nesta página.{' '}
            <strong>Não a feche até o sinal voltar.</strong>
          </>
        ) : (
          <>
            Nada se perdeu — sobe sozinho quando o sinal voltar. <strong>Não desligue o aparelho.</strong>
          </>
        )}
      </p>
    </div>
  </div>
)

/** Fica por cima de tudo; a página e as janelas terminam acima dele (`--altura-da-fila`, em estilo.css). */
function PeDaPagina({ children }: { children: ReactNode }) {
  const caixa = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const elemento = caixa.current
    if (!elemento) return
    const { style } = document.documentElement
    // The observer also reports once when it starts, so the height is set without waiting for a
    // resize. The measured rectangle includes the padding, which the observer's own content size
    // leaves out.
    const observador = new ResizeObserver(() =>
      style.setProperty('--altura-da-fila', `${elemento.getBoundingClientRect().height}px`),
    )
    observador.observe(elemento)
    // Without the removal, the page would keep room for a notice that is gone.
    return () => {
      observador.disconnect()
      style.removeProperty('--altura-da-fila')
    }
  }, [])
  return createPortal(
    <div
      ref={caixa}
      className="camada-fila pointer-events-none fixed inset-x-0 bottom-0 flex max-h-[45dvh] flex-col items-center gap-2 p-2 sm:p-3"
    >
      {children}
    </div>,
    document.body,
  )
}

/** No pé de qualquer tela: o que ainda não chegou ao servidor e, em vermelho, o que ele recusou. */
export function AvisoDaFilaOffline() {
  // pendenciasAtuais must return the same array until something changes, or React would redraw
  // without end.
  const lista = useSyncExternalStore(ouvirPendencias, pendenciasAtuais)
  const perderiaAoFechar = usePerderiaAoFechar()
  // The number itself is not read; raising it forces a render in which Date.now() is compared
  // again.
  const [, refazer] = useReducer((n: number) => n + 1, 0)

  useEffect(ouvirRecusasGuardadas, [])
  // What segurarOFecho returns is the clean-up, so the hold ends when closing would no longer lose
  // anything or the notice unmounts.
  useEffect(() => (perderiaAoFechar ? segurarOFecho() : undefined), [perderiaAoFechar])
  // No timer runs for an empty list, and a new list restarts it, so the 5 seconds count from the
  // last change.
  useEffect(() => {
    if (!lista.length) return
    const relogio = setInterval(refazer, REFAZER_MS)
    return () => clearInterval(relogio)
  }, [lista])

  const recusadas = pendenciasRecusadas(lista)
  // An entry exactly 15,000 ms old is still hidden. Refusals skip this wait.
  const esperando = pendenciasEsperando(lista).filter(p => Date.now() - p.desdeMs > CARENCIA_MS)
  // Comes after the hooks, which must run in the same order on each render. Returning null also
  // unmounts the strip and removes its height variable.
  if (!recusadas.length && !esperando.length) return null
  return (
    <PeDaPagina>
      {recusadas.length > 0 && <Recusadas lista={recusadas} />}
      {esperando.length > 0 && <Esperando quantas={esperando.length} perderiaAoFechar={perderiaAoFechar} />}
    </PeDaPagina>
  )
}
