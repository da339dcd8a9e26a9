/*
 * Decides which published value holds on a given day, and rebuilds the chain in which newer values
 * end or replace older ones. Values compete only within the same identity: key, scope and
 * dimensions. encadear restores each value as it was published and replays them by seq, applying
 * ceder; valoresDoDia then answers queries by scope.
 */
import { ehDaEmpresaEmJogo, vigenteNoDia } from '../base/linhas'
import { type Dia, somarDias } from '../calendario/dias'
import { agruparPor } from '../empresa/agruparPor'
import type { EscopoDoValor, ValorDoContador } from './valorDoContador'

type Identificado = Pick<ValorDoContador, 'chave' | 'escopo'> & Partial<Pick<ValorDoContador, 'dimensoes'>>

/** Dois valores com a mesma identidade disputam o mesmo lugar. */
export const identidadeDoValor = ({ chave, escopo, dimensoes }: Identificado): string =>
  [chave, escopo.tipo, escopo.id, ...Object.entries(dimensoes ?? {}).sort()].join('|')

/** Pergunta-se do escopo mais estreito para o mais largo; responde o primeiro que tem valor. */
export type ValoresDoDia = (
  chave: string,
  escopos: readonly EscopoDoValor[],
  dimensoes?: ValorDoContador['dimensoes'],
) => ValorDoContador | null

export function valoresDoDia(valores: readonly ValorDoContador[], dia: Dia): ValoresDoDia {
  // The filter creates a new array, so the sort below does not reorder the caller's list.
  const vigentes = valores.filter(valor => valor.situacao === 'publicado' && vigenteNoDia(valor, dia))
  const porIdentidade = agruparPor(
    vigentes.sort((a, b) => b.seq - a.seq),
    identidadeDoValor,
  )
  // Scopes must come from narrowest to widest, as escoposEmJogo gives them. Within one identity
  // the highest seq comes first, so a temporary value wins while it lasts.
  return (chave, escopos, dimensoes) =>
    escopos
      .flatMap(escopo => porIdentidade.get(identidadeDoValor({ chave, escopo, dimensoes })) ?? [])
      .find(valor => ehDaEmpresaEmJogo(valor, escopos)) ?? null
}

/**
 * Scopes without an id are left out, so a query for the company alone yields only 'cnpj'.
 */
export const escoposEmJogo = (empresaId?: string | null, servicoId?: string | null, contratoId?: string | null) =>
  [
    { tipo: 'contrato', id: contratoId },
    { tipo: 'servico', id: servicoId },
    { tipo: 'cnpj', id: empresaId },
  ].filter((escopo): escopo is EscopoDoValor => !!escopo.id)

export const ehHerdado = ({ origem }: Pick<ValorDoContador, 'origem'>): boolean =>
  origem === 'herdado' || origem === 'importacao'

/** Um valor com fim só passa por cima enquanto dura: o antigo continua depois dele. */
function ceder(antigo: ValorDoContador, { vigencia: nova, loteId }: ValorDoContador): ValorDoContador {
  const { inicio, fim } = antigo.vigencia
  // A new value from day 50 to 60 leaves an old one without end untouched: the old one must hold
  // again from day 61.
  const vaiAlem = nova.fim !== null && (fim === null || fim > nova.fim)
  if (antigo.situacao !== 'publicado' || vaiAlem || (fim !== null && fim < nova.inicio)) return antigo
  // An old value that starts on the same day or later would have no days left, so it is replaced
  // instead of shortened.
  if (inicio >= nova.inicio) return { ...antigo, situacao: 'substituido', substituidoPor: loteId }
  // The old value ends the day before: from day 10 without end, with a new one from day 50, it
  // becomes 10 to 49. Its former end is kept beside it.
  const vigencia = { inicio, fim: somarDias(nova.inicio, -1) }
  return { ...antigo, vigencia, encerradoPor: loteId, fimAntesDoEncerramento: fim }
}

function comoFoiPublicado(valor: ValorDoContador): ValorDoContador {
  const { inicio, fim } = valor.vigencia
  // The default applies only to undefined, because null is a real answer: published without end.
  // If fimPublicado is missing, a closed value recovers the end it had before closing.
  const { fimPublicado = valor.encerradoPor ? (valor.fimAntesDoEncerramento ?? null) : fim } = valor
  return {
    ...valor,
    situacao: 'publicado',
    vigencia: { inicio, fim: fimPublicado },
    fimPublicado,
    substituidoPor: null,
    encerradoPor: null,
    fimAntesDoEncerramento: null,
  }
}

/**
 * Quem encerra e quem substitui quem, refeito na ordem das publicações. Desfazer um lote é refazer sem ele, e por isso
 * dá certo em qualquer ordem.
 */
export function encadear(valores: readonly ValorDoContador[]): ValorDoContador[] {
  const filas = new Map<string, ValorDoContador[]>()
  // Ascending seq is essential, since each value may cede only to later ones. Undone values stay
  // out of the replay and return unchanged at the front.
  for (const valor of valores.filter(({ situacao }) => situacao !== 'desfeito').sort((a, b) => a.seq - b.seq)) {
    const novo = comoFoiPublicado(valor)
    const antigos = filas.get(identidadeDoValor(novo)) ?? []
    // Values with the same seq do not cede to each other.
    filas.set(identidadeDoValor(novo), [...antigos.map(um => (um.seq < novo.seq ? ceder(um, novo) : um)), novo])
  }
  return [...valores.filter(({ situacao }) => situacao === 'desfeito'), ...[...filas.values()].flat()]
}

/**
 * If A runs from day 10 and B, from this batch, had ended it on day 49, A gets back its published
 * end. The input values are not altered.
 */
export const semOLote = (valores: readonly ValorDoContador[], loteId: string): ValorDoContador[] =>
  encadear(valores.map(valor => (valor.loteId === loteId ? { ...valor, situacao: 'desfeito' } : valor)))
