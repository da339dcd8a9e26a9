/*
 * Shows short-lived messages above the page and hands the tree below a function to raise them.
 * That function turns whatever it receives into text, adds an entry to the provider's list and
 * starts a timer that later removes the entry by its id. A call of type 'success' also goes
 * through `contarGravacao`, so it does more than draw on the screen.
 */
import { CircleAlert, CircleCheck } from 'lucide-react'
import { createContext, type ReactNode, useCallback, useContext, useEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { juntarClasses } from '../../texto/basico'
import { contarGravacao } from '../janelas/edicoes'

export type TipoDoToast = 'success' | 'error'
export type Notificar = (mensagem?: unknown, tipo?: TipoDoToast) => void

interface Toast {
  id: number
  message: string
  type: TipoDoToast
}

const VIDA_MS = 3500
/**
 * Up to 77 letters (3,465 ms) the minimum life applies; 100 letters stay for 4,500 ms.
 */
const LEITURA_POR_LETRA_MS = 45

/** O que diz também o que conferir fica o tempo de se ler. */
const vidaDe = (texto: string): number => Math.max(VIDA_MS, texto.length * LEITURA_POR_LETRA_MS)

const Contexto = createContext<Notificar | null>(null)

export function textoDoToast(mensagem: unknown, tipo: TipoDoToast): string {
  const texto = textoDaMensagem(mensagem)
  // With `??`, and not `||`, an empty string stays empty instead of turning into the default
  // phrase.
  if (tipo === 'success') return texto ?? 'Ação concluída.'
  // An Error goes to `mensagemDeErro` even when it has a message, so a code such as
  // 'unauthenticated' comes out as a sentence. Other non-blank text is shown as given.
  return texto?.trim() && !(mensagem instanceof Error) ? texto : mensagemDeErro(mensagem)
}

/**
 * Numbers, booleans, null and undefined give undefined, which leaves the fallback to
 * `textoDoToast`.
 */
function textoDaMensagem(mensagem: unknown): string | undefined {
  if (typeof mensagem === 'string') return mensagem
  if (mensagem instanceof Error) return mensagem.message
  if (typeof mensagem === 'object' && mensagem !== null) return JSON.stringify(mensagem)
}

export function ProvedorDeAvisos({ children }: { children?: ReactNode }) {
  const [toasts, setToasts] = useState<Toast[]>([])
  const ultimoId = useRef(0)
  const relogios = useRef(new Set<ReturnType<typeof setTimeout>>())

  useEffect(() => {
    // The Set is changed in place and never replaced, so this reference also sees timers added
    // later, and unmounting cancels them.
    const pendentes = relogios.current
    return () => pendentes.forEach(clearTimeout)
  }, [])

  // Keeps one identity while the provider lives, so a caller may hold on to it and a new toast
  // does not re-render the context's consumers. The empty dependency list works because it touches
  // only refs and state updaters.
  const notify = useCallback<Notificar>((mensagem, tipo = 'success') => {
    if (tipo === 'success') contarGravacao()
    const id = ++ultimoId.current
    const message = textoDoToast(mensagem, tipo)
    setToasts(atuais => [...atuais, { id, message, type: tipo }])
    const relogio = setTimeout(() => {
      relogios.current.delete(relogio)
      setToasts(atuais => atuais.filter(toast => toast.id !== id))
    }, vidaDe(message))
    relogios.current.add(relogio)
  }, [])

  // The live region stays mounted with no toasts in it, because screen readers announce what
  // enters a region that already exists.
  return (
    <Contexto value={notify}>
      {children}
      {createPortal(
        // O toque passa por ele: quem já assina ou digita por baixo não espera que saia.
        <div
          aria-live="polite"
          className="camada-aviso pointer-events-none fixed top-3 right-3 flex w-[min(24rem,calc(100vw-1.5rem))] flex-col gap-2"
        >
          {toasts.map(toast => (
            <ToastNaTela key={toast.id} {...toast} />
          ))}
        </div>,
        document.body,
      )}
    </Contexto>
  )
}

function ToastNaTela({ message, type }: Toast) {
  const erro = type === 'error'
  const Icone = erro ? CircleAlert : CircleCheck
  return (
    <div
      role={erro ? 'alert' : undefined}
      className={juntarClasses(
        'flex animate-subir items-start gap-2.5 rounded-lg border bg-white px-3.5 py-3 text-sm leading-5 text-slate-900 shadow-lg',
        erro ? 'border-red-200' : 'border-slate-200',
      )}
    >
      <Icone
        aria-hidden
        size={18}
        className={juntarClasses('mt-px shrink-0', erro ? 'text-red-600' : 'text-emerald-600')}
      />
      <span className="min-w-0 break-words">{message}</span>
    </div>
  )
}

export function useToast(): Notificar {
  const notify = useContext(Contexto)
  if (!notify) throw new Error('useToast só funciona dentro de <ProvedorDeAvisos>.')
  return notify
}
