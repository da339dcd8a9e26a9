/*
 * Draws one field of the document at its place over the rendered page. Fields that belong to the
 * person become buttons showing either an invitation or what was filled in, while the rest are
 * plain boxes with values the system supplies. The filled state comes from the shared
 * Preenchimento, so one signature shows in all the fields that use it. Text sizes follow the pixel
 * rectangle, and the hint balloon is placed so as to stay on the page.
 */
import { useEffect } from 'react'
import { carregarFonteDaAssinatura } from '@/data/fontes/carregarFontes'
import { FONTE_DA_ASSINATURA, familiaComReserva } from '@/data/fontes/fontesDoEstudio'
import { juntarClasses } from '@/data/texto/basico'
import type { AssinaturaFeita } from '../contratos'
import { ROTULOS_DOS_CAMPOS } from '../envelope/constantes'
import type { CampoDeAssinatura } from '../tipos'
import { rotuloDoTexto } from './guiaDoPreenchimento'
import { naCor } from './pecas/cor'
import { ehDaPessoa, estaPreenchido, type Preenchimento } from './preenchimento'

/**
 * The keys are CSS property names on purpose: the object is spread straight into the style, where
 * React reads the numbers as pixels.
 */
export interface Retangulo {
  left: number
  top: number
  width: number
  height: number
}

interface Props {
  campo: CampoDeAssinatura
  /** O lugar dele na página desenhada, em pixels. */
  ret: Retangulo
  preenchimento: Preenchimento
  nome: string
  hoje: string
  cor: string
  /**
   * The field the person is at; it gets the ring and, while still empty, the balloon.
   */
  foco: boolean
  aoTocar: () => void
}

/**
 * Half the height of the box, held between 9 and 16: a height of 24 gives 12, 10 gives 9 and 50
 * gives 16.
 */
export const tamanhoDaLetra = (altura: number): number => Math.min(16, Math.max(9, Math.round(altura / 2)))

/**
 * Room in pixels wanted above the field; a field whose top is below this value gets its balloon
 * underneath.
 */
const ALTO_DO_BALAO = 40

/** Perto da borda, o balão centrado sairia da página. */
function ladoDoBalao({ x, w }: CampoDeAssinatura): string {
  // x and w are fractions of the page width. With x = 0.6 and w = 0.2 the middle is 0.7, past
  // 0.66, so the balloon aligns to the right edge of the field and grows leftwards.
  const meio = x + w / 2
  if (meio > 0.66) return 'right-0'
  return meio < 0.34 ? 'left-0' : 'left-1/2 -translate-x-1/2'
}

/** Deitada e comprida, a letra tem de caber nas duas medidas do lugar. */
const letraDoNome = (nome: string, { width, height }: Retangulo): number =>
  Math.max(9, Math.min(height * 0.7, (width * 2.1) / Math.max(nome.length, 1)))

/**
 * The letter size takes the tighter of two limits: for 20 characters in a box of 200 by 40, the
 * height allows 28 and the width 200 × 2.1 / 20 = 21, so 21 is used. It never goes under 9;
 * truncate cuts what still does not fit.
 */
function NomeManuscrito({ nome, ret }: { nome: string; ret: Retangulo }) {
  // The font is requested only once a typed name is actually shown.
  useEffect(carregarFonteDaAssinatura, [])
  return (
    <span
      className="block w-full truncate leading-none text-slate-900"
      style={{ fontFamily: familiaComReserva(FONTE_DA_ASSINATURA), fontSize: letraDoNome(nome, ret) }}
    >
      {nome}
    </span>
  )
}

const Desenho = ({ src }: { src: string }) => <img src={src} alt="" className="size-full object-contain" />

function AssinaturaNoLugar({ assinatura, ret }: { assinatura: AssinaturaFeita | null; ret: Retangulo }) {
  if (assinatura?.tipo === 'desenhada') return <Desenho src={assinatura.png} />
  if (assinatura?.tipo === 'digitada') return <NomeManuscrito nome={assinatura.nome} ret={ret} />
  // Reached by a digital signature, which has no picture to draw, and also when there is no
  // signature at all.
  return 'Assinatura digital'
}

function Conteudo({ campo, preenchimento, ret }: Pick<Props, 'campo' | 'preenchimento' | 'ret'>) {
  const { assinatura, rubrica, textos } = preenchimento
  if (campo.tipo === 'texto') return <span className="block truncate text-slate-900">{textos[campo.id]?.trim()}</span>
  // A visto without its own rubrica falls through and shows the signature instead.
  if (campo.tipo === 'visto' && rubrica) return <Desenho src={rubrica} />
  return <AssinaturaNoLugar assinatura={assinatura} ret={ret} />
}

function DoSistema({ campo, ret, nome, hoje }: Pick<Props, 'campo' | 'ret' | 'nome' | 'hoje'>) {
  // Partial because only these three types have a text here; another type would leave the box
  // empty.
  const textos: Partial<Record<CampoDeAssinatura['tipo'], string>> = { nome, data: hoje, cpf: 'CPF' }
  return (
    <div
      title="Preenchido pelo sistema"
      className="absolute flex items-center overflow-hidden rounded-sm border border-slate-300 bg-white/70 px-1 whitespace-nowrap text-slate-600"
      style={{ ...ret, fontSize: tamanhoDaLetra(ret.height) }}
    >
      {textos[campo.tipo]}
    </div>
  )
}

/** Um lugar do documento, por cima da página. */
export function CampoNoPapel({ campo, ret, preenchimento, nome, hoje, cor, foco, aoTocar }: Props) {
  // These boxes carry no data-campo and no click handler, so neither scrolling to a field nor
  // tapping can land on them.
  if (!ehDaPessoa(campo)) return <DoSistema campo={campo} ret={ret} nome={nome} hoje={hoje} />
  const { id, tipo, obrigatorio } = campo
  const rotulo = tipo === 'texto' ? rotuloDoTexto(campo) || 'Texto' : ROTULOS_DOS_CAMPOS[tipo]
  const cheio = estaPreenchido(campo, preenchimento)
  // Focus outranks the type: a focused signature field says "Toque aqui", not "Assinar aqui".
  const convite = foco ? 'Toque aqui' : tipo === 'assinatura' ? 'Assinar aqui' : rotulo
  const acao = cheio ? 'preenchido, toque para refazer' : 'toque para preencher'
  return (
    <button
      type="button"
      data-campo={id}
      aria-label={`${rotulo}${obrigatorio ? ' (obrigatório)' : ''} — ${acao}`}
      aria-current={foco || undefined}
      onClick={aoTocar}
      className={juntarClasses(
        'absolute flex scroll-my-32 items-center justify-center rounded-sm border-2 font-semibold whitespace-nowrap',
        // O dedo precisa de mais do que a altura de uma linha.
        'after:absolute after:-inset-2',
        cheio ? 'border-solid' : 'border-dashed',
        foco ? 'z-10' : !cheio && 'animate-pulse',
      )}
      style={{
        ...ret,
        borderColor: cor,
        color: '#0f172a',
        backgroundColor: cheio ? 'rgb(255 255 255 / 0.8)' : `color-mix(in srgb, ${cor} 16%, rgb(255 255 255 / 0.6))`,
        fontSize: tamanhoDaLetra(ret.height),
        ...(foco && { boxShadow: `0 0 0 2px #fff, 0 0 0 4px ${cor}` }),
      }}
    >
      <span className="flex size-full items-center justify-center overflow-hidden">
        {cheio ? <Conteudo campo={campo} preenchimento={preenchimento} ret={ret} /> : convite}
      </span>
      {foco && !cheio && (
        <span
          aria-hidden
          className={juntarClasses(
            'pointer-events-none absolute rounded-md px-2 py-1 text-sm shadow-md',
            ladoDoBalao(campo),
            ret.top < ALTO_DO_BALAO ? 'top-full mt-2' : 'bottom-full mb-2',
          )}
          style={naCor(cor)}
        >
          {tipo === 'texto' ? 'Toque para escrever' : 'Toque para assinar'}
        </span>
      )}
    </button>
  )
}
