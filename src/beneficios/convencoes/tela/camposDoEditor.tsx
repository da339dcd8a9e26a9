/*
 * Draws a grid of form fields from a list of descriptions and returns each edit as a new copy of
 * the data. Campos reads a value by its dotted path, Controle picks the input that suits its type,
 * and the new value is written back along the same path. The origin seal comes through a context,
 * so the fields need to know nothing about the policy around them.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { createContext, type ReactNode, useContext, useState } from 'react'
import { CampoDeEscolha, CampoDeNumero } from '@/convencoes/sindicatos/pecas'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'

/** O selo da origem do valor que está neste caminho da política. */
export const SeloDoCaminho = createContext<(caminho: string) => ReactNode>(() => null)

type Tipo = 'texto' | 'dinheiro' | 'minutos' | 'percentual' | 'data' | 'marca' | 'linhas' | 'dias'

export interface Campo {
  /** O caminho dentro do registro: "desconto.modo". */
  campo: string
  rotulo: string
  /** Ou as opções de uma escolha, com "" para nenhuma. */
  tipo?: Tipo | Readonly<Record<string, string>>
  dica?: string
  inteiro?: boolean
  /** O que se guarda quando o campo fica vazio; sem isto, nulo. */
  vazio?: '' | 0
  /** O campo de que este é detalhe: sem valor em nenhum dos dois, não aparece. */
  de?: string
}

/**
 * A step through anything that is not a map gives undefined instead of throwing: "desconto.modo"
 * with desconto null reads as undefined.
 */
const ler = (dados: unknown, caminho: string): unknown =>
  caminho.split('.').reduce((dentro, campo) => (ehMapa(dentro) ? dentro[campo] : undefined), dados)

/**
 * Copies every level on the path and leaves the original untouched; siblings are kept as they are.
 * Missing levels are created, so writing [5] at "credito.dias" in an empty record gives { credito:
 * { dias: [5] } }. When the path runs out, the value itself is the result.
 */
function com(dados: unknown, [campo, ...resto]: string[], valor: unknown): unknown {
  if (!campo) return valor
  const registro = ehMapa(dados) ? dados : {}
  return { ...registro, [campo]: com(registro[campo], resto, valor) }
}

interface PropsDoControle extends Campo {
  valor: unknown
  aoMudar: (valor: unknown) => void
}

/**
 * Lines are trimmed and blank ones dropped. For days, any run of digits counts and those outside 1
 * to 31 are discarded: "5, 20 e 45" gives [5, 20].
 */
const LISTAS = {
  linhas: (texto: string) => texto.split('\n').flatMap(linha => linha.trim() || []),
  dias: (texto: string) => (texto.match(/\d+/g) ?? []).map(Number).filter(dia => dia >= 1 && dia <= 31),
}

function Lista({ rotulo, dica, tipo, valor, aoMudar }: PropsDoControle) {
  const emLinhas = tipo === 'linhas'
  // The raw text is kept apart from the parsed list, or typing would be undone: "5, " parses to
  // [5], which would print back as "5" and swallow the comma. The value is read into the text at
  // mount only.
  const [texto, setTexto] = useState([valor ?? []].flat().join(emLinhas ? '\n' : ', '))
  function digitar({ target }: { target: { value: string } }) {
    setTexto(target.value)
    aoMudar(LISTAS[emLinhas ? 'linhas' : 'dias'](target.value))
  }
  return (
    <CampoForm label={rotulo} hint={dica}>
      {emLinhas ? <CaixaDeTexto value={texto} onChange={digitar} /> : <CampoTexto value={texto} onChange={digitar} />}
    </CampoForm>
  )
}

function Controle(props: PropsDoControle) {
  const { rotulo, dica, tipo = 'texto', valor, aoMudar } = props
  const texto = String(valor ?? '')
  // Anything that is not a number becomes null, which the number and money inputs receive as
  // empty.
  const numero = typeof valor === 'number' ? valor : null
  if (typeof tipo === 'object')
    return <CampoDeEscolha label={rotulo} hint={dica} valor={texto} opcoes={tipo} aoMudar={aoMudar} />
  if (tipo === 'linhas' || tipo === 'dias') return <Lista {...props} />
  if (tipo === 'minutos' || tipo === 'percentual')
    return <CampoDeNumero label={rotulo} hint={dica} inteiro={tipo === 'minutos'} valor={numero} aoMudar={aoMudar} />
  if (tipo === 'marca')
    return (
      <LinhaDeMarcar checked={valor === true} detalhe={dica} aoMudar={aoMudar}>
        {rotulo}
      </LinhaDeMarcar>
    )
  // A text still holding "a conferir", in upper or lower case, shows an error under the field. It
  // is a display only and blocks nothing here.
  return (
    <CampoForm label={rotulo} hint={dica} error={/a conferir/i.test(texto) && 'Escreva o número da cláusula.'}>
      {tipo === 'dinheiro' ? (
        <CampoDinheiro valueCents={numero} aoMudar={aoMudar} />
      ) : tipo === 'data' ? (
        <CampoData value={texto} aoMudar={aoMudar} />
      ) : (
        <CampoTexto value={texto} aoMudar={aoMudar} />
      )}
    </CampoForm>
  )
}

interface Props<T> {
  campos: readonly Campo[]
  dados: T
  /** Onde estes dados ficam dentro da política. */
  prefixo?: string
  aoMudar: (dados: T) => void
}

export function Campos<T>({ campos, dados, prefixo = '', aoMudar }: Props<T>) {
  const selo = useContext(SeloDoCaminho)
  // Null, undefined, false, blank text and an empty list all count as having no value; 0 counts as
  // having one.
  const tem = (caminho: string) => !['', 'false'].includes(String(ler(dados, caminho) ?? ''))
  // A detail field stays visible while it has a value of its own, even after its parent is
  // cleared, so stored data is not hidden. A cleared input stores vazio or null, and the seal is
  // looked up by the full path, such as "vt." plus "descontoPct".
  return (
    <GradeDoFormulario minimo="14rem">
      {campos
        .filter(({ campo, de }) => !de || tem(de) || tem(campo))
        .map(um => (
          <div key={um.campo} className={um.inteiro ? CAMPO_INTEIRO : undefined}>
            <Controle
              {...um}
              valor={ler(dados, um.campo)}
              aoMudar={valor =>
                aoMudar(
                  com(dados, um.campo.split('.'), valor === '' || valor === null ? (um.vazio ?? null) : valor) as T,
                )
              }
            />
            {tem(um.campo) && selo(prefixo + um.campo)}
          </div>
        ))}
    </GradeDoFormulario>
  )
}
