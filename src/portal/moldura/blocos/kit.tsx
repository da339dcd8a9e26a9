/*
 * Holds the basic pieces the portal's screens are built from, such as sections, cards, badges,
 * notices and buttons. Badges, notices and buttons translate the portal's small vocabulary of
 * tones and kinds into the one the shared components use. Those tables are typed as Record, so
 * adding a tone or a kind without its translation fails to compile.
 */
import { LoaderCircle } from 'lucide-react'
import type { ReactNode } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import type { Gravidade } from '@/data/ui/avisos/gravidade'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { Botao, BotaoDeLink, type VarianteDoBotao } from '@/data/ui/pagina/Botao'
import { usePortal } from '../contexto'
import { TituloDaSecao } from './cabecalhos'

export type TomDoPortal = 'certo' | 'atencao' | 'grave' | 'neutro'

interface PropsDaSecao {
  titulo?: string
  contagem?: number
  children?: ReactNode
}

/**
 * An undefined contagem becomes 0 in TituloDaSecao, which then shows no badge. Without a titulo
 * the count is not shown at all.
 */
export const SecaoDoPortal = ({ titulo, contagem, children }: PropsDaSecao) => (
  <section className="flex min-w-0 flex-col gap-2">
    {titulo && <TituloDaSecao contagem={contagem}>{titulo}</TituloDaSecao>}
    {children}
  </section>
)

export const CartaoDoPortal = ({ children, className }: { children?: ReactNode; className?: string }) => (
  <div className={juntarClasses('cartao rounded-xl', className)}>{children}</div>
)

/** As linhas de uma lista, numa caixa só. */
export const GrupoDeLinhas = ({ rotulo, children }: { rotulo?: string; children?: ReactNode }) => (
  <ul
    aria-label={rotulo}
    className="divide-y divide-slate-200 overflow-hidden rounded-xl border border-slate-200 bg-white shadow-xs"
  >
    {children}
  </ul>
)

const TOM_DO_SELO: Record<TomDoPortal, Tom> = { certo: 'ok', atencao: 'atencao', grave: 'grave', neutro: 'neutro' }
export const SeloDoPortal = ({ tom = 'neutro', children }: { tom?: TomDoPortal; children?: ReactNode }) => (
  <Selo tom={TOM_DO_SELO[tom]} quebra>
    {children}
  </Selo>
)

/**
 * Differs from the badge table: here "grave" becomes "impede" and "neutro" becomes "info".
 */
const GRAVIDADE: Record<TomDoPortal, Gravidade> = {
  certo: 'certo',
  atencao: 'atencao',
  grave: 'impede',
  neutro: 'info',
}
interface PropsDoAviso {
  tom?: TomDoPortal
  papel?: 'alert' | 'status'
  acoes?: ReactNode
  children?: ReactNode
}
/**
 * Takes tom out and hands papel, acoes and children on under the same names, so these props must
 * keep matching those of Aviso.
 */
export const AvisoDoPortal = ({ tom = 'neutro', ...resto }: PropsDoAviso) => (
  <Aviso gravidade={GRAVIDADE[tom]} className="rounded-xl" {...resto} />
)

type TipoDoBotao = 'principal' | 'segundo' | 'perigo' | 'link'
const VARIANTE: Record<TipoDoBotao, VarianteDoBotao> = {
  principal: 'primario',
  segundo: 'secundario',
  perigo: 'perigo',
  link: 'fantasma',
}

interface PropsDoBotao {
  tipo?: TipoDoBotao
  /** O que ele pediu está em curso. */
  ocupado?: boolean
  desligado?: boolean
  /** Um endereço de fora do portal, aberto noutra aba. */
  href?: string
  /**
   * Makes the button submit its form. Otherwise the type is "button", since a plain HTML button
   * inside a form submits by default.
   */
  enviar?: boolean
  icone?: ReactNode
  aoClicar?: () => void
  className?: string
  children?: ReactNode
}

export function BotaoDoPortal({ tipo = 'principal', ocupado, desligado, href, ...resto }: PropsDoBotao) {
  const { enviar, icone, aoClicar, children } = resto
  // The caller's className goes last in the list, after the base classes and those of the "link"
  // kind.
  const className = juntarClasses(
    'min-h-11 rounded-lg text-base!',
    tipo === 'link' && 'px-0! text-marca-700! underline-offset-2 hover:underline',
    resto.className,
  )
  const variante = VARIANTE[tipo]
  // A non-empty href yields a link instead of a button; aoClicar still runs on the click.
  if (href)
    return (
      <BotaoDeLink variante={variante} icone={icone} className={className} href={href} onClick={aoClicar}>
        {children}
      </BotaoDeLink>
    )
  // While ocupado is true the button is disabled, which blocks a second click, and the spinner
  // takes the place of the icon. When it is not, aria-busy is undefined and the attribute is left
  // out.
  return (
    <Botao
      type={enviar ? 'submit' : 'button'}
      variante={variante}
      className={className}
      disabled={ocupado || desligado}
      aria-busy={ocupado || undefined}
      icone={
        ocupado ? <LoaderCircle aria-hidden size={18} className="animate-spin motion-reduce:animate-none" /> : icone
      }
      onClick={aoClicar}
    >
      {children}
    </Botao>
  )
}

/** Escreve um valor em centavos como a pessoa escolheu vê-lo. */
export function useDinheiro(): (centavos: number) => string {
  // Being a hook, it follows the preference: once esconderValores changes in the context, callers
  // render again with the other formatter. The mask is the same for 500 and for 5000000 centavos,
  // so its length reveals nothing about the amount.
  const { esconderValores } = usePortal().prefs
  return esconderValores ? () => 'R$ ••••' : formatarCentavos
}
