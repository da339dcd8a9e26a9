/*
 * Picks the collective convention for a category by where the work is done, among those attached
 * to the company. Candidates for the place are found first, then narrowed to the versions in force
 * on the date. One left decides the case; several need a choice made on the workplace, or the
 * answer is ambiguous. With none in force, the result names the last expired one or says why
 * nothing was found. Every outcome carries its reasons in porque, with the line about the place
 * first.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import {
  type AnexoDoInstrumento,
  apagadaEm,
  type Instrumento,
  ultimaVersaoVencida,
  versaoVigente,
} from '../instrumentos'
import { indiceDoRegistro, umaVezPor } from './registro'
import type { Decisao, InstrumentoEmVigor, PedidoDeEnquadramento } from './tipos'

export interface CategoriaUsada {
  nome: string
  chave: string
  diferenciada: boolean
}

export const emVigor = (instrumentos: readonly Instrumento[], data: Dia): InstrumentoEmVigor[] =>
  instrumentos.flatMap(instrumento => {
    // An instrument with no version in force on the date drops out here, which is how an expired
    // one leaves the running while staying a candidate.
    const versao = versaoVigente(instrumento, data)
    return versao ? { instrumento, versao } : []
  })

const idsAnexados = umaVezPor((anexos: readonly AnexoDoInstrumento[]) => new Set(anexos.map(a => a.instrumentoId)))

/**
 * Deletion is judged on the requested date, so an instrument deleted later still counts for
 * earlier days. Without a company nothing is attached.
 */
const anexada = ({ empresa, data }: PedidoDeEnquadramento, instrumento: Instrumento): boolean =>
  empresa !== null && idsAnexados(empresa.instrumentos).has(instrumento.id) && !apagadaEm(instrumento, data)

/** A base municipal vence a estadual, ainda que só a estadual esteja em vigor. */
function candidatasNoLugar(pedido: PedidoDeEnquadramento, categoria: string): Instrumento[] {
  const indice = indiceDoRegistro(pedido)
  const daEmpresa = (instrumentos: readonly Instrumento[]) => instrumentos.filter(um => anexada(pedido, um))
  const { uf, municipio } = pedido.posto ?? {}
  // Without a state there is no place to match, so every attached convention of the category is a
  // candidate.
  if (!uf) return daEmpresa(indice.convencoes(categoria))
  // An empty municipality is how the index is asked for statewide bases, so a workplace without a
  // city gets those straight away.
  const municipais = daEmpresa(indice.convencoesEm(categoria, uf, municipio ?? ''))
  return municipais.length ? municipais : daEmpresa(indice.convencoesEm(categoria, uf, ''))
}

function daPreponderante(pedido: PedidoDeEnquadramento): Decisao | null {
  const indice = indiceDoRegistro(pedido)
  // Ids that are not in the index are dropped. The company's own order is kept, so the first one
  // in force wins if several are marked.
  const preponderantes = (pedido.empresa?.instrumentos ?? [])
    .filter(({ preponderante }) => preponderante)
    .flatMap(({ instrumentoId }) => indice.instrumento(instrumentoId) ?? [])
  const [vale] = emVigor(preponderantes, pedido.data)
  if (!vale) return null
  const linha = `categoria diferenciada sem convenção dela anexada à empresa (o patronal não assinou — Súmula 374 do TST): vale a da atividade preponderante, ${vale.instrumento.nome}`
  return { motivo: 'ok', ...vale, porque: [linha] }
}

/** A que o cadastro dá ao posto; sem ela, a única que cita a convenção da biblioteca escolhida na ficha dele. */
function escolhaDoPosto(vigentes: InstrumentoEmVigor[], { posto }: PedidoDeEnquadramento, categoria: string) {
  // The id test below skips blank entries, which could otherwise match a version whose library id
  // is blank too.
  const naFicha = Object.values(posto?.convencoes ?? {})
  // Any version may hold the citation, not just the one in force.
  const citam = vigentes.filter(({ instrumento }) =>
    instrumento.versoes?.some(({ clausulas }) => naFicha.some(id => id && id === clausulas?.bibliotecaConvencaoId)),
  )
  // Searched among those in force only: a registered choice that has expired is ignored, and the
  // ambiguity returns.
  const doCadastro = vigentes.find(({ instrumento }) => instrumento.id === posto?.instrumentos?.[categoria])
  // Two conventions citing the same library entry settle nothing.
  return doCadastro ?? (citam.length === 1 ? citam[0] : undefined)
}

function entreAsVigentes(
  vigentes: InstrumentoEmVigor[],
  pedido: PedidoDeEnquadramento,
  categoria: string,
): Decisao | null {
  const [unica] = vigentes
  // Null hands the decision to the next step in convencaoPeloLocal.
  if (!unica) return null
  if (vigentes.length === 1) {
    const { instrumento, versao } = unica
    const linha = `${instrumento.nome}, anexada à empresa, vigente de ${diaBr(versao.vigenteDe)} a ${diaBr(versao.vigenteAte)}`
    return { motivo: 'ok', ...unica, porque: [linha] }
  }
  const candidatos = vigentes.map(({ instrumento }) => instrumento)
  const cobrem = `${vigentes.length} convenções cobrem o município`
  const escolhida = escolhaDoPosto(vigentes, pedido, categoria)
  if (escolhida)
    return {
      motivo: 'ok',
      ...escolhida,
      candidatos,
      porque: [`${cobrem}; o posto escolheu ${escolhida.instrumento.nome}`],
    }
  const nomes = candidatos.map(({ nome }) => nome).join(' e ')
  // No instrument is returned, only the candidates: the code does not pick one by order or by id.
  return { motivo: 'ambigua', candidatos, porque: [`${cobrem} (${nomes}) — a escolha é jurídica: defina no posto`] }
}

function ultimaVencida(candidatas: readonly Instrumento[], data: Dia): Decisao | null {
  // ISO dates sort correctly as text, so descending order puts the latest expiry first: 2026-05-09
  // comes before 2025-12-31.
  const [ultima] = candidatas
    .flatMap(instrumento => {
      const fim = ultimaVersaoVencida(instrumento, data)?.vigenteAte
      return fim ? { instrumento, fim } : []
    })
    .sort((a, b) => b.fim.localeCompare(a.fim))
  if (!ultima) return null
  const linha = `sem instrumento vigente em ${diaBr(data)} — última conhecida: ${ultima.instrumento.nome}, venceu em ${diaBr(ultima.fim)}. Sem ultratividade (CLT 614 §3º): cadastre a versão nova; o sistema avisa e não desliga nada sozinho`
  return { motivo: 'vencida', candidatos: [ultima.instrumento], porque: [linha] }
}

function semInstrumento(pedido: PedidoDeEnquadramento, { chave, nome }: CategoriaUsada): Decisao {
  const { uf, municipio } = pedido.posto ?? {}
  // Looks up the category regardless of place, to tell apart two causes: attached but not covering
  // the location, or not attached at all.
  const daCategoria = indiceDoRegistro(pedido).convencoes(chave)
  const linha = daCategoria.some(instrumento => anexada(pedido, instrumento))
    ? `nenhuma convenção da categoria anexada à empresa cobre ${municipio || 'o local'}/${uf || '?'}`
    : `nenhuma convenção da categoria ${nome} está anexada à empresa — anexe em Empresas`
  return { motivo: 'sem-instrumento', porque: [linha] }
}

export function convencaoPeloLocal(pedido: PedidoDeEnquadramento, categoria: CategoriaUsada): Decisao {
  const { posto, data } = pedido
  const candidatas = candidatasNoLugar(pedido, categoria.chave)
  // The order matters. The main-activity convention is tried only when there are no candidates at
  // all, so a differentiated category whose own convention has expired is reported as expired and
  // not replaced. semInstrumento always answers, so the chain never ends in null.
  const decisao =
    (!candidatas.length && categoria.diferenciada ? daPreponderante(pedido) : null) ??
    entreAsVigentes(emVigor(candidatas, data), pedido, categoria.chave) ??
    ultimaVencida(candidatas, data) ??
    semInstrumento(pedido, categoria)
  const onde = posto?.uf
    ? `posto ${posto.nome ? `"${posto.nome}" ` : ''}em ${posto.municipio || '(município não informado)'}/${posto.uf} — vale a base do local da prestação do serviço`
    : 'sem posto (ou posto sem UF) na data: valem as anexadas à empresa, sem a base territorial'
  // The chosen decision is copied, with the place put before its own reasons.
  return { ...decisao, porque: [onde, ...decisao.porque] }
}
