import { ChevronDown } from 'lucide-react'
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { useLocation } from 'react-router'
import { juntarClasses, pluralizar } from '../../texto/basico'
import { IconeDeGravidade } from '../avisos/gravidade'

interface Props {
  /** O que a linha diz no celular. Quando só há avisos, basta o título deles, ou quantos são. */
  titulo?: string
  children?: ReactNode
  /** O que convém saber, e não impede o trabalho na lista: fica atrás de uma linha, "3 avisos", como a pessoa a deixou. */
  avisos?: ReactNode
  /** No lugar de "3 avisos": "2 afastamentos pelo INSS pedem algo". Com ele, também um aviso sozinho se dobra. */
  tituloDosAvisos?: string
  /**
   * Ao lado das abas, ou de outra linha curta: dobra também um aviso sozinho, e só ao abrir-se toma uma linha sua. Dois
   * na mesma fila ficam lado a lado no celular.
   */
  naFila?: boolean
  /** No celular, como a pessoa a deixou, onde a tela o guarda. */
  jaAberta?: boolean
  aoAlternar?: (aberta: boolean) => void
}

const Seta = ({ aberto }: { aberto: boolean }) => (
  <ChevronDown
    aria-hidden
    size={16}
    className={juntarClasses('shrink-0 text-slate-500 transition-transform', !aberto && '-rotate-90')}
  />
)

/** Os números e avisos de cima de uma lista: no celular ficam atrás de uma linha, e a lista aparece logo. */
export function AntesDaLista(props: Props) {
  const { titulo, children, avisos, tituloDosAvisos, naFila, jaAberta = false, aoAlternar } = props
  const [aberto, setAberto] = useState(jaAberta)
  const [quantos, setQuantos] = useState(0)
  const soAvisos = !children && !!avisos
  const noCelular = soAvisos ? (tituloDosAvisos ?? titulo ?? `Avisos (${quantos})`) : (titulo ?? 'Resumo')
  return (
    <div
      className={juntarClasses(
        'flex flex-col gap-3 has-[>div:empty]:hidden has-[>div>[data-sem-avisos]:only-child]:hidden',
        naFila &&
          'max-sm:order-last max-sm:flex-1 max-sm:basis-32 max-sm:has-[>[aria-expanded=true]]:basis-full sm:has-[[data-avisos][aria-expanded=true]]:order-last sm:has-[[data-avisos][aria-expanded=true]]:w-full',
        naFila && !!children && 'sm:order-last sm:w-full',
      )}
    >
      <button
        type="button"
        aria-expanded={aberto}
        onClick={() => {
          setAberto(!aberto)
          aoAlternar?.(!aberto)
        }}
        className="flex min-h-11 items-center justify-between gap-2 rounded-lg border border-slate-200 bg-white px-3 py-2 text-left font-medium text-slate-700 shadow-xs sm:hidden"
      >
        <span className="flex min-w-0 items-center gap-2">
          {soAvisos && <IconeDeGravidade gravidade="atencao" />}
          {noCelular}
        </span>
        <Seta aberto={aberto} />
      </button>
      <div className={juntarClasses('flex flex-col gap-3', !aberto && 'max-sm:hidden')}>
        {children}
        {avisos && (
          <Avisos titulo={tituloDosAvisos} sempre={naFila} quantos={quantos} aoContar={setQuantos}>
            {avisos}
          </Avisos>
        )}
      </div>
    </div>
  )
}

/** Um aviso dentro de outro conta com ele; o que não é um aviso, mas está entre eles, conta por um. */
const quantosHa = (caixa: HTMLElement): number =>
  [...caixa.children].reduce(
    (soma, parte) =>
      soma +
      (parte.matches('[data-aviso]') ? 1 : parte.querySelectorAll('[data-aviso]').length || +!!parte.textContent),
    0,
  )

interface PropsDosAvisos {
  titulo?: string
  sempre?: boolean
  quantos: number
  aoContar: (quantos: number) => void
  children: ReactNode
}

function Avisos({ titulo, sempre, quantos, aoContar, children }: PropsDosAvisos) {
  const lugar = `avisos-abertos:${useLocation().pathname}`
  const caixa = useRef<HTMLDivElement>(null)
  const [aberto, setAberto] = useState(() => lerGuardado(lugar))

  // Cada aviso sabe sozinho se tem o que dizer, e alguns só depois de ler os dados.
  useLayoutEffect(() => {
    const contar = () => aoContar(quantosHa(caixa.current!))
    contar()
    const observador = new MutationObserver(contar)
    observador.observe(caixa.current!, { subtree: true, childList: true })
    return () => observador.disconnect()
  }, [aoContar])

  function alternar() {
    setAberto(!aberto)
    guardar(lugar, !aberto)
  }
  const dobra = quantos > (titulo || sempre ? 0 : 1)
  return (
    <div data-sem-avisos={quantos ? undefined : ''} className="flex flex-col gap-2 data-sem-avisos:hidden">
      {dobra && (
        <button
          type="button"
          data-avisos
          aria-expanded={aberto}
          onClick={alternar}
          className="-my-1 flex items-center gap-1.5 self-start rounded-md py-1 pr-2 text-sm font-medium text-slate-700 hover:text-slate-900 max-sm:hidden"
        >
          <IconeDeGravidade gravidade="atencao" />
          {titulo ?? pluralizar(quantos, 'aviso', 'avisos')}
          <Seta aberto={aberto} />
        </button>
      )}
      <div ref={caixa} className={juntarClasses('flex flex-col gap-2', dobra && !aberto && 'sm:hidden')}>
        {children}
      </div>
    </div>
  )
}

function lerGuardado(lugar: string): boolean {
  try {
    return localStorage.getItem(lugar) !== null
  } catch {
    return false
  }
}

function guardar(lugar: string, aberto: boolean): void {
  try {
    if (aberto) localStorage.setItem(lugar, 'sim')
    else localStorage.removeItem(lugar)
  } catch {
    // Sem armazenamento, vale enquanto a tela está aberta.
  }
}
