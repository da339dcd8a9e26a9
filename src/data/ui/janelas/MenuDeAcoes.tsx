import { Check, ChevronDown } from 'lucide-react'
import {
  type KeyboardEvent,
  type ReactNode,
  useEffect,
  useEffectEvent,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { flushSync } from 'react-dom'
import { juntarClasses } from '../../texto/basico'
import { Botao, type VarianteDoBotao } from '../pagina/Botao'
import { textoDoNo } from '../textoDoNo'

export interface AcaoDoMenu {
  id: string
  rotulo: ReactNode
  descricao?: ReactNode
  icone?: ReactNode
  perigo?: boolean
  /** Num menu de escolha, se é a de agora. */
  marcado?: boolean
  /** Uma linha separa este item dos seguintes. */
  separado?: boolean
  aoClicar: () => void
}

interface PropsDoMenu {
  rotulo?: ReactNode
  rotuloAcessivel?: string
  icone?: ReactNode
  itens: AcaoDoMenu[]
  variante?: VarianteDoBotao
  alinhar?: 'direita' | 'esquerda'
}

const papelDoItem = ({ marcado }: AcaoDoMenu) =>
  marcado === undefined ? { role: 'menuitem' } : { role: 'menuitemradio', 'aria-checked': marcado }

/** A lista abre para cima quando embaixo não cabe e em cima cabe. */
export function abreParaCima(
  botao: { top: number; bottom: number },
  limite: number,
  itens: readonly Pick<AcaoDoMenu, 'descricao'>[],
): boolean {
  const inteira = itens.reduce((soma, item) => soma + (item.descricao ? 52 : 36), 10)
  // Uma lista longa rola por dentro, e não passa disto.
  const altura = Math.min(inteira, window.innerHeight * 0.7)
  return botao.bottom + altura > limite && botao.top - altura > 0
}

function limiteDeBaixo(botao: HTMLElement): number {
  for (let caixa = botao.parentElement; caixa; caixa = caixa.parentElement) {
    if (/auto|scroll|hidden/.test(getComputedStyle(caixa).overflowY))
      return Math.min(window.innerHeight, caixa.getBoundingClientRect().bottom)
  }
  return window.innerHeight
}

/** Numa célula que fica presa à margem, as das linhas seguintes passariam por cima da lista. */
const CELULA_POR_CIMA = 'camada-menu!'

/** Solta a lista da tabela e a prende ao botão; responde como a largar. */
function flutuar(lista: HTMLElement, botao: HTMLElement, celula: HTMLElement): () => void {
  // A camada por cima de tudo existe desde o Chrome 114 e o Safari 17.
  if ('showPopover' in lista) {
    lista.popover = 'manual'
    lista.showPopover()
  } else celula.classList.add(CELULA_POR_CIMA)
  function posicionar() {
    const { bottom, left, right } = botao.getBoundingClientRect()
    const top = Math.max(8, Math.min(bottom + 4, window.innerHeight - lista.offsetHeight - 8))
    // Sem lugar embaixo, vai ao lado: por cima do botão, um clique duplo escolheria um item.
    const fim = top < bottom ? left - 4 : right
    const inset = `${top}px auto auto ${Math.max(8, fim - lista.offsetWidth)}px`
    Object.assign(lista.style, { position: 'fixed', margin: '0', inset })
  }
  posicionar()
  window.addEventListener('scroll', posicionar, { capture: true, passive: true })
  return () => {
    celula.classList.remove(CELULA_POR_CIMA)
    window.removeEventListener('scroll', posicionar, { capture: true })
  }
}

export function MenuDeAcoes({
  rotulo,
  rotuloAcessivel,
  icone,
  itens,
  variante = 'secundario',
  alinhar = 'direita',
}: PropsDoMenu) {
  const id = useId()
  const caixa = useRef<HTMLDivElement>(null)
  const botao = useRef<HTMLButtonElement>(null)
  const lista = useRef<HTMLDivElement>(null)
  const [aberto, setAberto] = useState<'acima' | 'abaixo' | null>(null)

  function abrir(item: 'primeiro' | 'ultimo' = 'primeiro') {
    if (!botao.current) return
    const acima = abreParaCima(botao.current.getBoundingClientRect(), limiteDeBaixo(botao.current), itens)
    flushSync(() => setAberto(acima ? 'acima' : 'abaixo'))
    focarItem(item === 'primeiro' ? 0 : itens.length - 1)
  }

  function focarItem(lugar: number) {
    const botoes = lista.current?.querySelectorAll<HTMLElement>('[role^="menuitem"]')
    botoes?.[(lugar + itens.length) % itens.length]?.focus({ preventScroll: true })
  }

  function escolher(item: AcaoDoMenu) {
    // A janela que a ação abrir devolve o foco a este botão, e uma impressão não sai com o menu aberto.
    botao.current?.focus()
    flushSync(() => setAberto(null))
    item.aoClicar()
  }

  function aoTeclar(evento: KeyboardEvent) {
    if (!aberto) {
      if (evento.key !== 'ArrowDown' && evento.key !== 'ArrowUp') return
      evento.preventDefault()
      abrir(evento.key === 'ArrowDown' ? 'primeiro' : 'ultimo')
      return
    }
    const atual = itens.findIndex(item => document.activeElement?.id === `${id}-${item.id}`)
    const destinos: Record<string, number> = {
      ArrowDown: atual + 1,
      ArrowUp: atual - 1,
      Home: 0,
      End: itens.length - 1,
    }
    const destino = destinos[evento.key]
    if (evento.key === 'Tab') {
      // O Tab segue do botão; do item que some, ele recomeçaria do alto da página.
      botao.current?.focus()
      setAberto(null)
    }
    if (destino === undefined) return
    evento.preventDefault()
    focarItem(destino)
  }

  const aoPressionarFora = useEffectEvent((evento: MouseEvent) => {
    if (!caixa.current?.contains(evento.target as Node)) setAberto(null)
  })
  const aoEscapar = useEffectEvent((evento: globalThis.KeyboardEvent) => {
    if (evento.key !== 'Escape') return
    // Na descida do evento: a gaveta em volta do menu não chega a ouvir esta tecla.
    evento.stopPropagation()
    if (caixa.current?.contains(document.activeElement)) botao.current?.focus()
    setAberto(null)
  })
  useEffect(() => {
    if (!aberto) return
    const pressionar = (evento: MouseEvent) => aoPressionarFora(evento)
    const teclar = (evento: globalThis.KeyboardEvent) => aoEscapar(evento)
    document.addEventListener('mousedown', pressionar)
    document.addEventListener('keydown', teclar, true)
    return () => {
      document.removeEventListener('mousedown', pressionar)
      document.removeEventListener('keydown', teclar, true)
    }
  }, [aberto])

  // Num botão perto da margem, a lista anda para o lado em vez de sair da tela.
  useLayoutEffect(() => {
    if (!aberto || !lista.current) return
    // A caixa de uma tabela rola, e cortaria a lista.
    const celula = botao.current?.closest('td')
    if (celula) return flutuar(lista.current, botao.current!, celula)
    const { left, right } = lista.current.getBoundingClientRect()
    const sobra = left < 8 ? 8 - left : Math.min(0, document.documentElement.clientWidth - 8 - right)
    if (sobra) lista.current.style.translate = `${sobra}px`
  }, [aberto])

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: só recebe as teclas que sobem do botão e dos itens.
    <div ref={caixa} onKeyDown={aoTeclar} className="relative inline-flex">
      <Botao
        ref={botao}
        variante={variante}
        icone={icone}
        aria-label={rotuloAcessivel}
        aria-haspopup="menu"
        aria-expanded={aberto !== null}
        aria-controls={aberto ? id : undefined}
        onClick={() => (aberto ? setAberto(null) : abrir())}
      >
        {rotulo}
        <ChevronDown
          aria-hidden
          size={16}
          className={juntarClasses('-mr-1 text-slate-500 transition-transform', aberto && 'rotate-180')}
        />
      </Botao>
      {aberto && (
        <div
          ref={lista}
          id={id}
          role="menu"
          aria-label={rotuloAcessivel ?? (textoDoNo(rotulo) || 'Ações')}
          className={juntarClasses(
            'camada-menu absolute max-h-[70dvh] w-72 max-w-[calc(100vw-1rem)] animate-surgir overflow-y-auto rounded-lg border border-slate-200 bg-white p-1 shadow-xl',
            aberto === 'acima' ? 'bottom-full mb-1' : 'top-full mt-1',
            alinhar === 'direita' ? 'right-0' : 'left-0',
          )}
        >
          {itens.map(item => (
            <button
              key={item.id}
              id={`${id}-${item.id}`}
              type="button"
              {...papelDoItem(item)}
              tabIndex={-1}
              onClick={() => escolher(item)}
              className={juntarClasses(
                'relative flex w-full items-start gap-2.5 rounded-md px-2.5 py-2 text-left text-sm leading-5 max-sm:min-h-11 [&_svg]:mt-0.5 [&_svg]:size-4 [&_svg]:shrink-0',
                '-outline-offset-2',
                item.separado &&
                  'mb-2 after:absolute after:inset-x-0 after:-bottom-1 after:border-b after:border-slate-200',
                item.perigo
                  ? 'text-red-700 hover:bg-red-50 focus:bg-red-50'
                  : 'text-slate-800 hover:bg-slate-100 focus:bg-slate-100 [&_svg]:text-slate-500',
              )}
            >
              {item.icone}
              <span className="min-w-0 flex-1">
                <span className="block">{item.rotulo}</span>
                {item.descricao && (
                  <span
                    className={juntarClasses(
                      'block text-xs leading-4',
                      item.perigo ? 'text-red-700' : 'text-slate-600',
                    )}
                  >
                    {item.descricao}
                  </span>
                )}
              </span>
              {item.marcado && <Check aria-hidden />}
            </button>
          ))}
        </div>
      )}
    </div>
  )
}
