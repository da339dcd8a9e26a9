/*
 * Binds form controls to the open ficha, so that each one finds its label, value, error and id
 * from the field name alone. Fields at the top of the form write through mudar; those of the
 * eSocial block go through mudarEsocial and carry the prefix "esocial." in label, error and id.
 * That prefix has to match the campo that conferirFicha reports, or the error would show beside no
 * control.
 */
import type { ComponentProps, ReactNode } from 'react'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm, comoCampo } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { PropsDoControle } from '@/data/ui/formulario/controle'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPOS_DA_FICHA } from '../camposDaFicha'
import { type ItemDoDominio, rotuloDoCodigo } from '../dominios'
import type { RascunhoDoEsocial } from './blocoEsocial'
import type { FichaAberta, FormularioDaFicha } from './tipos'
import { idDoCampo } from './useCursorNoCampo'

/**
 * Gives the names of the fields of T whose value, null and undefined aside, fits V. Misfits map to
 * never, which vanishes from the union, and -? keeps optional fields from adding undefined to it.
 * An optional string field is accepted; an object such as jornada is not.
 */
type CamposCom<T, V> = { [C in keyof T]-?: NonNullable<T[C]> extends V ? C : never }[keyof T]
type CampoEscrito = CamposCom<FormularioDaFicha, string>
type CampoDoBloco = CamposCom<RascunhoDoEsocial, string>

/**
 * A field absent from the catalogue shows its own key as label.
 */
export const rotuloDaFicha = (campo: string): string => CAMPOS_DA_FICHA.get(campo)?.rotulo ?? campo

interface PropsDoRotulo {
  ficha: FichaAberta
  /** Sem ele, o nome que o campo tem no histórico. */
  rotulo?: string
  hint?: ReactNode
  ajuda?: ReactNode
  required?: boolean
  className?: string
}

/**
 * The value and the change handler come from the ficha, so callers may not pass them.
 */
type PropsDoTexto = Omit<ComponentProps<'input'>, 'form' | 'value' | 'onChange'> & {
  /**
   * Runs on the typed text before it enters the form, so the control shows the result back; by
   * default the text goes in unchanged.
   */
  escrever?: (texto: string) => string
}

/** Um campo de texto da ficha, com o erro do último salvamento. */
export const TextoDaFicha = ({
  ficha: { form, mudar, erros },
  campo,
  rotulo = rotuloDaFicha(campo),
  hint,
  ajuda,
  required,
  className,
  escrever = texto => texto,
  ...resto
}: PropsDoRotulo & PropsDoTexto & { campo: CampoEscrito }) => (
  <CampoForm label={rotulo} error={erros[campo]} hint={hint} ajuda={ajuda} required={required} className={className}>
    <CampoTexto
      id={idDoCampo(campo)}
      autoComplete="off"
      {...resto}
      value={form[campo] ?? ''}
      aoMudar={texto => mudar({ [campo]: escrever(texto) })}
    />
  </CampoForm>
)

export const DiaDaFicha = ({
  ficha: { form, mudar, erros },
  campo,
  rotulo = rotuloDaFicha(campo),
  nascimento,
}: Pick<PropsDoRotulo, 'ficha' | 'rotulo'> & { campo: CampoEscrito; nascimento?: boolean }) => (
  <CampoForm label={rotulo} error={erros[campo]}>
    <CampoData
      id={idDoCampo(campo)}
      value={form[campo] ?? ''}
      nascimento={nascimento}
      aoMudar={dia => mudar({ [campo]: dia })}
    />
  </CampoForm>
)

/**
 * The function form of mudar reads the block from the form it is handed, not from the ficha
 * captured at render. Only the top-level keys in parte change, so a nested object has to be passed
 * complete.
 */
export const mudarEsocial = ({ mudar }: FichaAberta, parte: RascunhoDoEsocial) =>
  mudar(({ esocial }) => ({ esocial: { ...esocial, ...parte } }))

/**
 * The order of the props matters: resto comes after id and autoComplete, so a caller can replace
 * those, but before value and aoMudar, which stay tied to the block.
 */
export const TextoDoEsocial = ({
  ficha,
  campo,
  hint,
  escrever = texto => texto,
  ...resto
}: Pick<PropsDoRotulo, 'ficha' | 'hint'> & PropsDoTexto & { campo: CampoDoBloco }) => (
  <CampoForm label={rotuloDaFicha(`esocial.${campo}`)} error={ficha.erros[`esocial.${campo}`]} hint={hint}>
    <CampoTexto
      id={idDoCampo(`esocial.${campo}`)}
      autoComplete="off"
      {...resto}
      value={ficha.form.esocial?.[campo] ?? ''}
      aoMudar={texto => mudarEsocial(ficha, { [campo]: escrever(texto) })}
    />
  </CampoForm>
)

interface PropsDoCodigo extends PropsDoControle {
  lista: readonly ItemDoDominio[]
  /**
   * Undefined is treated as '', which selects the blank option.
   */
  valor: string | undefined
  aoMudar: (codigo: string) => void
}

/** Uma das opções de uma lista de códigos; um código antigo, que saiu da lista, continua escolhido. */
export const SelecaoDeCodigo = comoCampo(({ lista, valor = '', aoMudar, ...resto }: PropsDoCodigo) => (
  <Selecao {...resto} value={valor} aoEscolher={aoMudar}>
    <option value="">Selecione…</option>
    {valor && !lista.some(({ codigo }) => codigo === valor) && (
      <option value={valor}>{rotuloDoCodigo(lista, valor)}</option>
    )}
    {lista.map(({ codigo, texto }) => (
      <option key={codigo} value={codigo}>
        {texto}
      </option>
    ))}
  </Selecao>
))

interface PropsDoCodigoDoEsocial {
  ficha: FichaAberta
  campo: CampoDoBloco
  lista: readonly ItemDoDominio[]
}

/**
 * Changing the code replaces just this key; the rest of the block is carried over by mudarEsocial.
 */
export const CodigoDoEsocial = ({ ficha, campo, lista }: PropsDoCodigoDoEsocial) => (
  <CampoForm label={rotuloDaFicha(`esocial.${campo}`)} error={ficha.erros[`esocial.${campo}`]}>
    <SelecaoDeCodigo
      id={idDoCampo(`esocial.${campo}`)}
      lista={lista}
      valor={ficha.form.esocial?.[campo]}
      aoMudar={codigo => mudarEsocial(ficha, { [campo]: codigo })}
    />
  </CampoForm>
)
