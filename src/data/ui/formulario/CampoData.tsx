import { CalendarDays } from 'lucide-react'
import {
  type ChangeEvent,
  type KeyboardEvent,
  type RefObject,
  useEffect,
  useEffectEvent,
  useId,
  useRef,
  useState,
} from 'react'
import { juntarClasses } from '../../texto/basico'
import { BotaoIcone } from '../pagina/Botao'
import { useCampoSemValor } from './camposSemValor'
import { descritoPor, type PropsDoControle } from './controle'
import {
  diaDigitado,
  digitosDaData,
  FALTAM_NUMEROS,
  mascararAoDigitar,
  mascararData,
  textoDoDia,
  validarNascimento,
} from './dataDigitada'
import { manterCursor } from './manterCursor'

interface PropsDoCampo extends PropsDoControle {
  value?: string | null
  aoMudar?: (dia: string) => void
  /** Para quem grava a cada mudança: só recebe uma data inteira, ou "" quando o campo foi esvaziado. */
  aoCompletar?: (dia: string) => void
  nascimento?: boolean
  max?: string
  min?: string
  placeholder?: string
  autoComplete?: string
  /** Só onde não há um rótulo apontando para o campo. */
  'aria-label'?: string
  className?: string
}

const hojeEmUtc = () => new Date().toISOString().slice(0, 10)

function avisoDaData(texto: string, nascimento: boolean | undefined): string | null {
  if (digitosDaData(texto) < 8) return null
  const doNascimento = nascimento ? validarNascimento(texto, hojeEmUtc()) : null
  return doNascimento ?? (diaDigitado(texto) ? null : 'Esta data não existe — confira o dia e o mês.')
}

export function CampoData({
  value,
  aoMudar,
  aoCompletar,
  nascimento,
  max,
  min,
  placeholder = 'dd/mm/aaaa',
  autoComplete = 'off',
  className,
  ...resto
}: PropsDoCampo) {
  const valor = value ?? ''
  const idDoAviso = useId()
  const botao = useRef<HTMLButtonElement>(null)
  const [texto, setTexto] = useState(() => textoDoDia(valor))
  const [valorVisto, setValorVisto] = useState(valor)
  const [calendario, setCalendario] = useState(false)

  if (valor !== valorVisto) {
    setValorVisto(valor)
    if (valor !== diaDigitado(texto)) setTexto(textoDoDia(valor))
  }

  // Um nascimento antigo torto não impede de corrigir outra coisa: só segura o que a pessoa escreveu.
  const [escrito, setEscrito] = useState('')
  const problema = avisoDaData(texto, nascimento)
  const semValor = texto !== '' && texto === escrito && (!!problema || !diaDigitado(texto))
  const { cobrado, atributos } = useCampoSemValor(semValor)

  function aoDigitar({ target }: ChangeEvent<HTMLInputElement>) {
    manterCursor(target)
    escrever(mascararAoDigitar(target, mascararData))
  }

  /** "2/03/2024", de quem trocou o dia por um número só, é uma data inteira. */
  function completar() {
    const inteiro = mascararData(texto)
    if (inteiro !== texto && diaDigitado(inteiro)) escrever(inteiro)
  }

  function escrever(novo: string) {
    const dia = diaDigitado(novo)
    setTexto(novo)
    setEscrito(novo)
    aoMudar?.(dia)
    if (dia || !novo) aoCompletar?.(dia)
  }

  const aviso = problema ?? (cobrado ? FALTAM_NUMEROS : null)
  return (
    <div className={juntarClasses('relative', className)}>
      <div className="relative">
        <input
          {...resto}
          {...atributos}
          type="text"
          inputMode="numeric"
          maxLength={10}
          value={texto}
          onChange={aoDigitar}
          onBlur={completar}
          placeholder={placeholder}
          autoComplete={autoComplete}
          aria-describedby={descritoPor(aviso && idDoAviso, resto['aria-describedby'])}
          className={juntarClasses('campo pr-11 tabular-nums max-sm:pr-8', aviso && 'border-amber-500 bg-amber-50')}
        />
        <BotaoIcone
          ref={botao}
          title="Escolher no calendário"
          aria-expanded={calendario}
          onClick={() => setCalendario(!calendario)}
          className="absolute inset-y-0 right-0"
        >
          <CalendarDays aria-hidden size={16} />
        </BotaoIcone>
      </div>
      {calendario && (
        <Calendario
          botao={botao}
          dia={diaDigitado(texto)}
          min={min}
          max={nascimento ? hojeEmUtc() : max}
          aoEscolher={dia => escrever(textoDoDia(dia))}
          aoFechar={() => setCalendario(false)}
        />
      )}
      {aviso && (
        <p id={idDoAviso} role="alert" className="mt-1 text-xs text-amber-800">
          {aviso}
        </p>
      )}
    </div>
  )
}

/** Num iPhone ou iPad, o calendário vazio escreve o dia de hoje assim que se abre, e outro a cada volta da roda. */
const escolheNumaRoda = () => CSS.supports('-webkit-touch-callout', 'none')

interface PropsDoCalendario {
  botao: RefObject<HTMLButtonElement | null>
  dia: string
  min?: string
  max?: string
  aoEscolher: (dia: string) => void
  aoFechar: () => void
}

function Calendario({ botao, dia, min, max, aoEscolher, aoFechar }: PropsDoCalendario) {
  const caixa = useRef<HTMLDivElement>(null)
  const campo = useRef<HTMLInputElement>(null)
  const porTeclado = useRef(false)
  const [naRoda, setNaRoda] = useState<string | null>(null)

  useEffect(() => {
    campo.current?.focus()
    try {
      campo.current?.showPicker?.()
    } catch {
      // Há navegador que só abre o calendário com um toque no próprio campo; ele já está à vista.
    }
  }, [])

  /** O dia da roda só é uma escolha quando a pessoa a larga. */
  function largar() {
    if (naRoda !== null && naRoda !== dia) aoEscolher(naRoda)
    aoFechar()
  }

  const fecharDeFora = useEffectEvent((evento: PointerEvent) => {
    if (!caixa.current?.parentElement?.contains(evento.target as Node)) largar()
  })
  useEffect(() => {
    const ouvir = (evento: PointerEvent) => fecharDeFora(evento)
    document.addEventListener('pointerdown', ouvir)
    return () => document.removeEventListener('pointerdown', ouvir)
  }, [])

  function fechar() {
    // Antes de a caixa sumir: o foco que está nela iria para o começo da página.
    botao.current?.focus({ preventScroll: true })
    aoFechar()
  }

  function aoTeclar(evento: KeyboardEvent) {
    porTeclado.current = true
    if (evento.key !== 'Escape' && evento.key !== 'Tab') return
    if (evento.key === 'Escape') evento.stopPropagation()
    fechar()
  }

  return (
    <div
      ref={caixa}
      className="camada-menu absolute inset-x-0 top-full mt-1 animate-surgir rounded-lg border border-slate-200 bg-white p-2 shadow-xl"
    >
      <input
        ref={campo}
        type="date"
        aria-label="Calendário"
        value={naRoda ?? dia}
        min={min}
        max={max}
        onKeyDown={aoTeclar}
        onBlur={() => escolheNumaRoda() && largar()}
        onChange={evento => {
          if (escolheNumaRoda()) return setNaRoda(evento.target.value)
          aoEscolher(evento.target.value)
          // Pelo teclado a data muda a cada tecla; só o clique no calendário é uma escolha feita.
          if (!porTeclado.current) fechar()
        }}
        className="campo"
      />
    </div>
  )
}
