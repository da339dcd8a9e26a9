/*
 * Draws the clock screen from one appearance model: a frame with background and header, the
 * running hour, and the idle view with its start button. The frame turns the palette of
 * `coresDoRelogio` into CSS variables and makes itself a size container, so its content takes its
 * colours from `var(--…)` and the size of the hour from the frame. The hour and the idle view
 * therefore need that frame around them. Models should arrive normalised, since their values index
 * the class tables directly.
 */
import { FUSO_DO_NEGOCIO } from '@nuvem/comum/fuso'
import { ScanFace, Wifi, WifiOff } from 'lucide-react'
import type { CSSProperties, ReactNode } from 'react'
import { useAgora } from '@/data/calendario/useAgora'
import { juntarClasses } from '@/data/texto/basico'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import type { AparenciaDoRelogio } from './aparencia'
import { coresDoRelogio, fundoDoRelogio } from './coresDoRelogio'

/**
 * Shared with `TeclaDaBatida`, so the idle button and the punch buttons change shape together.
 */
export const FORMA_DO_BOTAO = { arredondado: 'rounded-2xl', pilula: 'rounded-full', quadrado: 'rounded-none' }
const ALTURA_DO_LOGO = { p: 'h-8', m: 'h-12', g: 'h-20' }
// Pela moldura, e não pela janela: a prévia do escritório sai igual ao tablet.
const CORPO_DA_HORA = {
  p: 'min(12cqw, 12cqh)',
  m: 'min(15cqw, 16cqh)',
  g: 'min(18cqw, 21cqh)',
  gg: 'min(20cqw, 28cqh)',
}
const FONTE_DA_HORA = { padrao: 'font-semibold', fina: 'font-extralight', mono: 'font-mono tracking-tighter' }

/**
 * Built once, because creating a formatter costs far more than using one. With the zone fixed, the
 * hour shown doesn't depend on the zone the tablet is set to.
 */
const HORA = new Intl.DateTimeFormat('pt-BR', { timeZone: FUSO_DO_NEGOCIO, timeStyle: 'medium' })
const DATA = new Intl.DateTimeFormat('pt-BR', { timeZone: FUSO_DO_NEGOCIO, dateStyle: 'full' })

/** Cada cor de `coresDoRelogio` vira uma variável de mesmo nome: `text-(--textoSuave)`, `bg-(--destaque)`. */
const estiloDaMoldura = (aparencia: AparenciaDoRelogio): CSSProperties => ({
  ...Object.fromEntries(Object.entries(coresDoRelogio(aparencia)).map(([nome, cor]) => [`--${nome}`, cor])),
  background: fundoDoRelogio(aparencia),
  containerType: 'size',
})

function Logo({ logo }: Pick<AparenciaDoRelogio, 'logo'>) {
  const { logoDataUrl } = useIdentidadeVisual()
  // The whole table is built and then indexed by `origem`: 'empresa' gives the logo of the visual
  // identity, 'proprio' the model's own address.
  const endereco = { nenhum: null, empresa: logoDataUrl, proprio: logo.url }[logo.origem]
  // A company without a logo ends here too, and the title simply moves to the left.
  if (!endereco) return null
  return (
    <img
      src={endereco}
      alt=""
      className={juntarClasses('max-w-[30cqw] object-contain', ALTURA_DO_LOGO[logo.tamanho])}
    />
  )
}

interface PropsDaMoldura {
  aparencia: AparenciaDoRelogio
  cliente?: string
  posto?: string
  /**
   * Picks the icon, its colour and the words, but nothing of it appears when `mostrar.conexao` is
   * off.
   */
  online: boolean
  /** Os botões do canto do cabeçalho. */
  acoes?: ReactNode
  children?: ReactNode
}

/** O fundo e o cabeçalho da tela do relógio. Ocupa toda a caixa em que está, que tem de ter altura. */
export function MolduraDoRelogio({ aparencia, cliente, posto, online, acoes, children }: PropsDaMoldura) {
  const { logo, textos, mostrar } = aparencia
  // A hidden or missing name drops out before the join, so no loose separator is left: 'A' and 'B'
  // give 'A · B', 'A' alone gives 'A', and neither gives an empty text, which leaves out the line.
  const lugar = [mostrar.cliente && cliente, mostrar.posto && posto].filter(Boolean).join(' · ')
  // Capitalised because JSX reads a lower-case tag as an HTML element.
  const Sinal = online ? Wifi : WifiOff
  return (
    <div className="flex size-full flex-col overflow-y-auto text-(--texto)" style={estiloDaMoldura(aparencia)}>
      <header className="flex flex-wrap items-center gap-x-4 gap-y-2 border-b border-(--borda) px-5 py-3">
        <Logo logo={logo} />
        <div className="min-w-0 flex-1 basis-32">
          {textos.titulo && <p className="text-lg leading-tight font-semibold">{textos.titulo}</p>}
          {lugar && <p className="text-sm text-(--textoSuave)">{lugar}</p>}
        </div>
        {mostrar.conexao && (
          <span className="flex items-center gap-1.5 rounded-full bg-(--superficie) px-3 py-1 text-sm">
            <Sinal aria-hidden size={16} className={online ? 'text-emerald-500' : 'text-amber-500'} />
            {online ? 'Online' : 'Sem rede'}
          </span>
        )}
        {acoes}
      </header>
      <div className="flex flex-1 flex-col items-center justify-center gap-6 p-5 text-center">{children}</div>
    </div>
  )
}

export function HoraDoRelogio({ hora }: Pick<AparenciaDoRelogio, 'hora'>) {
  // Hour and date are formatted from the same instant, so they turn together at midnight.
  const agora = useAgora(1_000)
  // The size goes in `style` because `CORPO_DA_HORA` holds lengths, not classes. In a frame of
  // 1000 by 600 px, 'g' is the smaller of 180 and 126, so 126 px.
  return (
    <div>
      <p
        role="timer"
        className={juntarClasses('leading-none tabular-nums', FONTE_DA_HORA[hora.fonte])}
        style={{ fontSize: CORPO_DA_HORA[hora.tamanho] }}
      >
        {HORA.format(agora)}
      </p>
      {hora.mostrarData && (
        <p className="mt-2 text-lg text-(--textoSuave) first-letter:uppercase">{DATA.format(agora)}</p>
      )}
    </div>
  )
}

/** O que o relógio mostra enquanto ninguém o usa. */
export function DescansoDoRelogio({ aparencia, aoComecar }: { aparencia: AparenciaDoRelogio; aoComecar?: () => void }) {
  // `aoComecar` is optional: without it the button is drawn the same and a click does nothing.
  const { hora, textos, botao } = aparencia
  // A fragment, so that each piece is a direct child of the frame's column and gets its `gap-6`.
  return (
    <>
      <HoraDoRelogio hora={hora} />
      {textos.boasVindas && <p className="max-w-2xl text-2xl text-balance">{textos.boasVindas}</p>}
      <button
        type="button"
        onClick={aoComecar}
        className={juntarClasses(
          'flex items-center gap-3 bg-(--destaque) px-10 py-5 text-2xl font-semibold text-(--textoDoDestaque) shadow-[0_0_0_10px_var(--destaqueSuave)] transition-transform active:scale-95',
          FORMA_DO_BOTAO[botao.forma],
        )}
      >
        {botao.icone && <ScanFace aria-hidden size={32} className="shrink-0" />}
        {textos.botao}
      </button>
      {textos.dica && <p className="text-base text-(--textoSuave)">{textos.dica}</p>}
    </>
  )
}
