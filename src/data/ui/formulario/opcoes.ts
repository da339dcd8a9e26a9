import { Children, Fragment, isValidElement, type ReactNode } from 'react'
import { compararTexto, normalizarTexto, palavras } from '../../texto/basico'
import { listaDasOpcoes, type Opcoes } from '../listas/opcoes'
import { textoDoNo } from '../textoDoNo'

export interface Opcao {
  valor: string
  rotulo: string
  grupo?: string
  desativada: boolean
}

interface PropsDaOpcao {
  children?: ReactNode
  value?: string | number | null
  label?: string
  disabled?: boolean
}

/** Lê <option> e <optgroup> como o navegador os leria; o resto não é opção. */
export function lerOpcoes(filhos: ReactNode, grupo?: string, grupoDesativado = false): Opcao[] {
  const opcoes: Opcao[] = []
  Children.forEach(filhos, filho => {
    if (!isValidElement<PropsDaOpcao>(filho)) return
    const { children, value, label, disabled = false } = filho.props
    if (filho.type === Fragment) opcoes.push(...lerOpcoes(children, grupo, grupoDesativado))
    if (filho.type === 'optgroup') opcoes.push(...lerOpcoes(children, label, disabled))
    if (filho.type === 'option') {
      const rotulo = textoDoNo(children).replace(/\s+/g, ' ').trim()
      opcoes.push({ valor: String(value ?? rotulo), rotulo, grupo, desativada: disabled || grupoDesativado })
    }
  })
  return opcoes
}

export const opcoesDe = (opcoes: Opcoes): Opcao[] =>
  listaDasOpcoes(opcoes).map(({ id, nome }) => ({ valor: id, rotulo: nome, desativada: false }))

export const criaRegistro = (opcao: Opcao): boolean => /^[+＋]/.test(opcao.rotulo)

export type Ordenar = boolean | ((opcao: Opcao) => boolean)

/** Ordena só as opções que podem mudar de lugar, cada uma dentro do seu grupo. */
export function ordenarOpcoesNoGrupo(opcoes: readonly Opcao[], ordenar: Ordenar = true): Opcao[] {
  const podeMudar = (opcao: Opcao) =>
    opcao.valor !== '' && !criaRegistro(opcao) && (typeof ordenar !== 'function' || ordenar(opcao))

  const lugaresDoGrupo = new Map<string | undefined, number[]>()
  opcoes.forEach((opcao, lugar) => {
    if (!podeMudar(opcao)) return
    const lugares = lugaresDoGrupo.get(opcao.grupo)
    if (lugares) lugares.push(lugar)
    else lugaresDoGrupo.set(opcao.grupo, [lugar])
  })

  const ordenadas = [...opcoes]
  for (const lugares of lugaresDoGrupo.values()) {
    const doGrupo = lugares.map(lugar => opcoes[lugar]!).sort((a, b) => compararTexto(a.rotulo, b.rotulo))
    lugares.forEach((lugar, i) => {
      ordenadas[lugar] = doGrupo[i]!
    })
  }
  return ordenadas
}

// Tirar o acento de milhares de rótulos a cada tecla é o que faria a busca engasgar.
const rotulosSemAcento = new WeakMap<Opcao, string>()

function rotuloSemAcento(opcao: Opcao): string {
  const pronto = rotulosSemAcento.get(opcao) ?? normalizarTexto(opcao.rotulo)
  rotulosSemAcento.set(opcao, pronto)
  return pronto
}

/** As que têm todas as palavras da busca; "+ Novo…" continua à mão quando nada serve. */
export function filtrarOpcoes(opcoes: Opcao[], busca: string): Opcao[] {
  const procuradas = palavras(busca)
  if (procuradas.length === 0) return opcoes
  return opcoes.filter(
    opcao => criaRegistro(opcao) || procuradas.every(palavra => rotuloSemAcento(opcao).includes(palavra)),
  )
}
