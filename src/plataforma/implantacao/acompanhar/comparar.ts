import { valorNoCampo } from '@nuvem/comum/consulta'
import { ehMapa } from '@nuvem/comum/valores'
import { normalizarTexto } from '@/data/texto/basico'

export type Campos = Record<string, unknown>

export const semConteudo = (valor: unknown): boolean => {
  if (valor === null || valor === undefined || valor === '') return true
  if (Array.isArray(valor)) return !valor.length
  return ehMapa(valor) && Object.values(valor).every(semConteudo)
}

/** Num endereço de e-mail o ponto faz diferença; num CNPJ, num telefone ou num nome, não. */
const semPontuacao = (texto: string): string =>
  texto.includes('@') ? texto.trim().toLowerCase() : normalizarTexto(texto).replace(/[^\p{L}\p{N}]+/gu, '')

/** O sistema já diz o que se respondeu, ainda que escrito de outra maneira ou com mais pormenores. */
export function mesmoValor(noSistema: unknown, respondido: unknown): boolean {
  if (semConteudo(respondido)) return true
  if (typeof noSistema === 'string' && typeof respondido === 'string')
    return semPontuacao(noSistema) === semPontuacao(respondido)
  if (Array.isArray(noSistema) && Array.isArray(respondido))
    return (
      noSistema.length === respondido.length && respondido.every(um => noSistema.some(outro => mesmoValor(outro, um)))
    )
  if (ehMapa(noSistema) && ehMapa(respondido))
    return Object.entries(respondido).every(([campo, valor]) => mesmoValor(noSistema[campo], valor))
  return noSistema === respondido
}

export const lerNoCaminho = (registro: Campos, caminho: string): unknown =>
  valorNoCampo({ id: '', dados: registro }, caminho)

/** O registro com estes campos trocados; "endereco.cep" alcança dentro de um mapa. */
export function comCampos(registro: Campos, mudancas: Campos): Campos {
  const copia = { ...registro }
  for (const [caminho, valor] of Object.entries(mudancas)) {
    const [campo = '', ...resto] = caminho.split('.')
    const dentro = copia[campo]
    copia[campo] = resto.length ? comCampos(ehMapa(dentro) ? dentro : {}, { [resto.join('.')]: valor }) : valor
  }
  return copia
}

/** Onde, num registro, está o que uma resposta diz: o campo, ou um elemento de uma lista dele. */
export interface Lugar {
  ler: (registro: Campos) => unknown
  /** O que se grava para lá ficar este valor. */
  por: (registro: Campos, valor: unknown) => Campos
}

export const noCampo = (caminho: string): Lugar => ({
  ler: registro => lerNoCaminho(registro, caminho),
  por: (_, valor) => ({ [caminho]: valor }),
})

export interface ListaDoRegistro {
  caminho: string
  /** O que, igual, faz de dois elementos o mesmo. */
  chave: readonly string[]
  /** Os que valem enquanto ninguém gravou a lista. */
  deFabrica: readonly Campos[]
}

const elementosDe = (registro: Campos, { caminho, deFabrica }: ListaDoRegistro): readonly Campos[] =>
  (lerNoCaminho(registro, caminho) as Campos[] | null) ?? deFabrica

const ehEste =
  ({ chave }: ListaDoRegistro, elemento: Campos) =>
  (outro: Campos): boolean =>
    chave.every(campo => mesmoValor(outro[campo], elemento[campo]))

/** Cada elemento vale do seu mês até ao do seguinte. */
export const ehDatada = ({ chave }: Pick<ListaDoRegistro, 'chave'>): boolean => chave.includes('aPartirDe')
const peloMes = (a: Campos, b: Campos) => String(a.aPartirDe).localeCompare(String(b.aPartirDe))

export const emVigor = (registro: Campos, lista: ListaDoRegistro, mes: string): Campos | null =>
  elementosDe(registro, lista).findLast(({ aPartirDe }) => String(aPartirDe) <= mes) ?? null

/** O elemento inteiro; posto nulo, sai da lista. */
export const naLista = (lista: ListaDoRegistro, elemento: Campos): Lugar => ({
  ler: registro => elementosDe(registro, lista).find(ehEste(lista, elemento)) ?? null,
  por(registro, valor) {
    const elementos = elementosDe(registro, lista)
    const lugar = elementos.findIndex(ehEste(lista, elemento))
    const novos = valor ? [valor as Campos] : []
    const ficam = lugar < 0 ? [...elementos, ...novos] : elementos.toSpliced(lugar, 1, ...novos)
    return { [lista.caminho]: ehDatada(lista) ? ficam.toSorted(peloMes) : ficam }
  },
})

export const noElemento = (lista: ListaDoRegistro, elemento: Campos, campo: string): Lugar => {
  const inteiro = naLista(lista, elemento)
  return {
    ler: registro => (inteiro.ler(registro) as Campos | null)?.[campo],
    por: (registro, valor) => inteiro.por(registro, { ...(inteiro.ler(registro) as Campos), [campo]: valor }),
  }
}
