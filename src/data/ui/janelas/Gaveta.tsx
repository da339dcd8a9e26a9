/*
 * Shows a side panel over the page, drawn through a portal into the document body. Its ways out
 * pass through the exit function of useSaidaDaJanela, which receives the edit state, the saving
 * state and the closing callback. The same function is offered by context to the buttons inside. A
 * ref records whether focus went into the panel, and that decides whether closing gives it back.
 */
import { ArrowLeft, X } from 'lucide-react'
import { type ReactNode, useEffect, useId, useRef } from 'react'
import { createPortal } from 'react-dom'
import { juntarClasses } from '../../texto/basico'
import { NivelDosTitulos } from '../formulario/nivelDoTitulo'
import { BotaoIcone } from '../pagina/Botao'
import { textoDoNo } from '../textoDoNo'
import { useCamada, useFocoAoAbrir, useFocoDeVolta } from './camadas'
import { type BotoesDaJanela, peDaJanela } from './DoisBotoes'
import { type Edicao, SaidaDaJanela, useSaidaDaJanela } from './saidaDaJanela'

interface PropsDaGaveta extends Edicao, BotoesDaJanela {
  aberto: boolean
  aoFechar: () => void
  titulo: ReactNode
  subtitulo?: ReactNode
  children?: ReactNode
  rodape?: ReactNode
  largura?: string
  /** No telefone ela cobre a tela: sai-se por "Voltar", como de uma tela. */
  comVoltar?: boolean
}

/**
 * Closed means unmounted, so refs, listeners and edit state start afresh at each opening, and the
 * hooks below never have to ask whether the panel is open.
 */
export const Gaveta = ({ aberto, ...resto }: PropsDaGaveta) => aberto && <GavetaAberta {...resto} />

/**
 * Unless told otherwise, salvando follows the main button's gravando. The sair prop is only the
 * text of the cancel button, renamed because the hook returns a function called sair.
 */
function GavetaAberta({
  aoFechar,
  titulo,
  subtitulo,
  children,
  rodape,
  largura = 'max-w-[36rem]',
  comVoltar,
  alterada,
  principal,
  salvando = principal ? principal.gravando : false,
  perguntaAoSair,
  sair: textoDeSair,
}: Omit<PropsDaGaveta, 'aberto'>) {
  const id = useId()
  const camada = useRef<HTMLDivElement>(null)
  // Abrir uma gaveta que só se lê não leva o foco; fechá-la só o devolve a quem o tinha levado para dentro.
  const focoDentro = useRef(false)
  const { sair, aoEditar, pergunta } = useSaidaDaJanela(id, { alterada, salvando, perguntaAoSair })
  // Shared by the veil, the header button and useCamada. Calling aoFechar directly from one of
  // them would skip the exit check.
  const fechar = () => void sair(aoFechar)
  useCamada(camada, fechar)
  // Passed as a function so that the ref is read when the answer is needed; its value during the
  // first render is still false.
  useFocoDeVolta(() => focoDentro.current)
  useFocoAoAbrir(camada)

  // The listener is on the document so that it also hears focus landing outside the panel, which
  // sets the ref back to false. Focus that merely vanishes, as when the focused element is
  // removed, fires no focusin, and the last answer stands.
  useEffect(() => {
    const anotar = () => {
      focoDentro.current = camada.current?.contains(document.activeElement) ?? false
    }
    document.addEventListener('focusin', anotar)
    return () => document.removeEventListener('focusin', anotar)
  }, [])

  // With a main button, rodape goes before the two buttons; without one it is the whole footer. If
  // that is empty too, the strip at the bottom is not drawn.
  const pe = peDaJanela({ principal, sair: textoDeSair }, rodape)
  const painel = (
    <div
      ref={camada}
      onInput={aoEditar}
      onChange={aoEditar}
      data-painel-lateral
      role="dialog"
      aria-modal="true"
      aria-labelledby={id}
      className="camada-janela fixed inset-0 flex justify-end"
    >
      <button
        type="button"
        aria-label="Fechar"
        tabIndex={-1}
        onClick={fechar}
        className="absolute inset-0 animate-surgir cursor-default bg-veu/40"
      />
      <div
        className={juntarClasses(
          'relative flex h-full w-full animate-entrar-da-direita flex-col bg-white shadow-2xl',
          largura,
        )}
      >
        <div className="flex items-center gap-3 border-b border-slate-200 py-3 pr-2.5 pl-4 sm:pl-5">
          {comVoltar && (
            <BotaoIcone title="Voltar" onClick={fechar}>
              <ArrowLeft aria-hidden size={20} />
            </BotaoIcone>
          )}
          <div className="min-w-0 flex-1">
            <h3
              id={id}
              tabIndex={-1}
              data-titulo-da-janela
              title={textoDoNo(titulo) || undefined}
              className="truncate text-base leading-6 font-semibold text-slate-900 outline-none"
            >
              {titulo}
            </h3>
            {subtitulo && (
              <p data-descreve-a-janela className="text-sm text-slate-600">
                {subtitulo}
              </p>
            )}
          </div>
          {!comVoltar && (
            <BotaoIcone title="Fechar" onClick={fechar}>
              <X aria-hidden size={18} />
            </BotaoIcone>
          )}
        </div>
        <div data-corpo-da-janela className="min-h-0 flex-1 overflow-y-auto overscroll-contain px-4 py-4 sm:px-5">
          <NivelDosTitulos value={4}>{children}</NivelDosTitulos>
        </div>
        {pe && (
          <div className="flex flex-wrap items-center justify-end gap-2 border-t border-slate-200 px-4 py-3 sm:px-5">
            {pe}
          </div>
        )}
      </div>
    </div>
  )
  // Context follows the React tree, so it reaches the panel despite the portal. BotaoCancelar
  // without its own onClick passes undefined, and the default turns that into aoFechar. The
  // question is a sibling of the panel, so what is typed in it does not bubble into aoEditar.
  return (
    <SaidaDaJanela value={(depois = aoFechar) => void sair(depois)}>
      {createPortal(painel, document.body)}
      {pergunta}
    </SaidaDaJanela>
  )
}
