/*
 * Decides which benefit convention or company agreement applies to a person, given category,
 * place, company and day, and says why in a sentence. Policies are first sifted into usable and
 * refused, then narrowed by category, state, municipality and validity; what remains is settled by
 * precedence or declared ambiguous. When a ruler of union clauses is supplied, the policy it cites
 * comes first and the ordinary choice is the fallback. Results are remembered per policy list, so
 * lists must be replaced and not changed in place.
 */
import { type CategoriaDaPessoa, categoriaSindicalDoCargo } from '@/cadastro/cargos/categoriaDoCargo'
import { type ChaveDaCategoria, categoriaValida, NOMES_DAS_CATEGORIAS } from '@/cadastro/cargos/categorias'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { nomeDoCampoPelaRegua } from '@/convencoes/regua/clausulasEfetivas'
import type { ReguaDaPessoa } from '@/convencoes/regua/reguaDaPessoa'
import { localDoPosto } from '@/data/calendario/calendarioDoPosto'
import { type Dia, ehDiaIso, type Mes, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { criarMemoria } from '@/data/empresa/criarMemoria'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { paraComparar } from '@/data/texto/basico'
import type { Posto } from '@/escalas/tipos'
import type { PoliticaBeneficio } from '../tipos'
import { type Tratamentos, tratamentosCom } from './ausencias'
import { acordoAbaixoDaConvencao } from './regras'

interface LugarDaPessoa {
  uf: string
  municipio: string
}

const lugarIgual = (a: string, b: string): boolean => paraComparar(a) === paraComparar(b)
/**
 * Accepts absent or untidy values: ' sp ' becomes 'SP' and null becomes an empty text, which the
 * two-letter test then refuses.
 */
const ufDe = (uf: unknown): string =>
  String(uf ?? '')
    .trim()
    .toUpperCase()
const nomeDe = ({ nome, id }: PoliticaBeneficio): string => nome || id

/**
 * Returns the first problem found, or null when the policy can be applied. Later code leans on
 * this: it reads municipios as an array and compares vigenteDe as a day without checking again.
 */
function problemaNaPolitica(politica: PoliticaBeneficio): string | null {
  const { categoria, uf, municipios, vigenteDe, vigenteAte } = politica
  if (!categoriaValida(categoria)) return `categoria "${categoria}" desconhecida`
  if (!/^[A-Z]{2}$/.test(ufDe(uf))) return 'sem UF na abrangência'
  // ISO days sort as text, so plain comparison is enough. An empty end means open-ended, and an
  // end equal to the start is a valid single day.
  const legivel = ehDiaIso(vigenteDe) && (!vigenteAte || (ehDiaIso(vigenteAte) && vigenteAte >= vigenteDe))
  if (!legivel) return `a vigência ("${vigenteDe}" a "${vigenteAte}") não é legível ou está invertida`
  // Sem a lista não se sabe se vale numa cidade ou no estado inteiro.
  return Array.isArray(municipios) ? null : 'sem a lista de municípios na abrangência'
}

/** As que se podem aplicar, e uma frase por ativa que não se pode. */
export function politicasAplicaveis(politicas: readonly PoliticaBeneficio[] = []) {
  const validas: PoliticaBeneficio[] = []
  const recusadas: string[] = []
  for (const politica of Array.isArray(politicas) ? politicas : []) {
    // Inactive entries and null ones are skipped without a sentence; a refusal is reported just
    // for active policies.
    if (politica?.situacao !== 'ativa') continue
    const problema = problemaNaPolitica(politica)
    if (problema) recusadas.push(`${nomeDe(politica)}: ${problema} — a política não foi aplicada.`)
    else validas.push(politica)
  }
  return { validas, recusadas }
}

/** A versão trocada vale até a véspera da nova. */
export function ultimoDia({ vigenteAte, substituidaPor }: PoliticaBeneficio): Dia | null {
  // Replaced from 2026-05-01, a policy ends on 2026-04-30 even if its own end is 2026-12-31. Had
  // it ended on 2026-03-31, that earlier day would stand, so a replacement shortens validity and
  // never extends it.
  const vespera = ehDiaIso(substituidaPor?.aPartirDe) ? somarDias(substituidaPor.aPartirDe, -1) : null
  return vespera && (!vigenteAte || vespera < vigenteAte) ? vespera : vigenteAte
}

export function emVigorNoDia(politica: PoliticaBeneficio, dia: Dia): boolean {
  const ultimo = ultimoDia(politica)
  // Both ends are inclusive; a null last day leaves it open.
  return politica.vigenteDe <= dia && (!ultimo || dia <= ultimo)
}

const vigenciaEmTexto = (politica: PoliticaBeneficio): string => {
  const { vigenteDe, vigenteAte, substituidaPor } = politica
  const ate = vigenteAte ? `a ${diaBr(vigenteAte)}` : 'em diante'
  const trocada = substituidaPor ? `, substituída a partir de ${diaBr(substituidaPor.aPartirDe)}` : ''
  return `${nomeDe(politica)}: ${diaBr(vigenteDe)} ${ate}${trocada}`
}

const ehAcordo = ({ instrumento }: PoliticaBeneficio): boolean => instrumento === 'ACT'

const comRegistro = (politica: PoliticaBeneficio): string =>
  `${nomeDe(politica)}${politica.registro ? ` (${politica.registro})` : ''}`

/**
 * Needs at least one policy, since reduce without a starting value throws on an empty list; the
 * callers test the length first. On equal start days the earlier in the list stays.
 */
const maisNova = (politicas: readonly PoliticaBeneficio[]): PoliticaBeneficio =>
  politicas.reduce((melhor, outra) => (outra.vigenteDe > melhor.vigenteDe ? outra : melhor))

/**
 * politica is filled exactly when motivo is 'ok'. In the other cases porque carries the sentence
 * to show, and candidatas what was still in play when the choice stopped.
 */
export interface EscolhaDaPolitica {
  politica: PoliticaBeneficio | null
  motivo: 'ok' | 'sem-categoria' | 'sem-local' | 'sem-politicas' | 'sem-politica' | 'fora-da-vigencia' | 'ambigua'
  candidatas: PoliticaBeneficio[]
  porque: string
  /** O instrumento que a cita, quando foi a régua que decidiu. */
  instrumento?: string | null
}

export interface PedidoDePolitica {
  politicas: readonly PoliticaBeneficio[]
  categoria: ChaveDaCategoria | null
  local: LugarDaPessoa
  empresaId: string
  data: Dia
  /** A convenção que o posto escolheu para a categoria. */
  escolhidaConvencaoId?: string
}

/** Os acordos da empresa, e as convenções do município; sem nenhuma dele, as do estado inteiro. */
function candidatasNoLugar(doEstado: readonly PoliticaBeneficio[], municipio: string): PoliticaBeneficio[] {
  const noMunicipio = ({ municipios }: PoliticaBeneficio) => municipios.some(nome => lugarIgual(nome, municipio))
  const noEstado = ({ municipios }: PoliticaBeneficio) => !municipios.length
  // Agreements are kept apart so that a municipal one does not push out the state-wide
  // conventions, which are needed when there is no municipal convention. Place is settled before
  // dates: a municipal convention out of force still displaces the state-wide one, and the answer
  // is then 'fora-da-vigencia'.
  const convencoes = doEstado.filter(politica => !ehAcordo(politica))
  const locais = convencoes.filter(noMunicipio)
  return [
    ...doEstado.filter(politica => ehAcordo(politica) && (noMunicipio(politica) || noEstado(politica))),
    ...(locais.length ? locais : convencoes.filter(noEstado)),
  ]
}

/**
 * Identifies a convention across its versions by state, municipalities and union. Sorting the
 * municipalities makes their order irrelevant, so two versions listing the same cities differently
 * still get one key.
 */
export const convencaoDe = ({ uf, municipios, sindicatoLaboral }: PoliticaBeneficio): string =>
  [ufDe(uf), ...municipios.map(paraComparar).sort(), paraComparar(sindicatoLaboral)].join('|')

function escolherEntreAsVigentes(
  vigentes: PoliticaBeneficio[],
  { escolhidaConvencaoId, categoria }: PedidoDePolitica,
  lugar: string,
): EscolhaDaPolitica {
  const ok = (politica: PoliticaBeneficio, porque: string): EscolhaDaPolitica => ({
    politica,
    motivo: 'ok',
    candidatas: vigentes,
    porque,
  })
  const acordos = vigentes.filter(ehAcordo)
  // Tested before the post's own choice, so a convention picked there does not override a company
  // agreement in force.
  if (acordos.length) {
    const acordo = maisNova(acordos)
    return ok(acordo, `${comRegistro(acordo)} — acordo coletivo da empresa, prevalece sobre a convenção (CLT art. 620)`)
  }
  // The first test matters: without it, a policy with no convencaoId would equal a post that chose
  // nothing, and would pass as chosen.
  const doPosto = vigentes.filter(({ convencaoId }) => convencaoId && convencaoId === escolhidaConvencaoId)
  if (doPosto.length) {
    const escolhida = maisNova(doPosto)
    return ok(escolhida, `${nomeDe(escolhida)} — escolhida no posto`)
  }
  // Distinct keys are counted, not policies. Two overlapping versions of one convention have a
  // single key and fall through to the newest; two different unions give two keys and stop here.
  if (new Set(vigentes.map(convencaoDe)).size > 1)
    return {
      politica: null,
      motivo: 'ambigua',
      candidatas: vigentes,
      porque: `${vigentes.length} convenções de ${NOMES_DAS_CATEGORIAS[categoria!].toLowerCase()} valem em ${lugar}: ${vigentes.map(nomeDe).join(' e ')} — escolha no posto qual vale (decisão jurídica, o sistema não escolhe)`,
    }
  const unica = maisNova(vigentes)
  return ok(unica, comRegistro(unica))
}

function escolherEntreAsValidas(validas: readonly PoliticaBeneficio[], pedido: PedidoDePolitica): EscolhaDaPolitica {
  const { categoria, local, empresaId, data } = pedido
  const nenhuma = (
    motivo: EscolhaDaPolitica['motivo'],
    porque: string,
    candidatas: PoliticaBeneficio[] = [],
  ): EscolhaDaPolitica => ({ politica: null, motivo, candidatas, porque })
  // The order of these exits is needed: the category's name is looked up just after them, and the
  // ambiguity message relies on the category being present.
  if (!categoria) return nenhuma('sem-categoria', 'sem categoria sindical para a pessoa')
  if (!local.uf || !local.municipio)
    return nenhuma('sem-local', 'o posto não diz em que município fica (e o ambiente não tem praça padrão)')
  if (!validas.length) return nenhuma('sem-politicas', 'o ambiente não tem nenhuma convenção de benefício ativa')

  const nome = NOMES_DAS_CATEGORIAS[categoria].toLowerCase()
  const lugar = `${local.municipio}/${local.uf}`
  // Conventions need the category alone, while an agreement must also name the company. Wrapping
  // and flattening lets empresaIds be a list, a single id or absent; absent matches no company.
  const daCategoria = validas.filter(
    politica =>
      politica.categoria === categoria && (!ehAcordo(politica) || [politica.empresaIds].flat().includes(empresaId)),
  )
  const candidatas = candidatasNoLugar(
    daCategoria.filter(({ uf }) => ufDe(uf) === ufDe(local.uf)),
    local.municipio,
  )
  if (!candidatas.length) {
    // Places are taken before the state filter, so the message can point to conventions registered
    // in other states. The Set removes repeats.
    const lugares = daCategoria.map(({ uf, municipios }) => (municipios.length ? `${municipios.join(', ')}/${uf}` : uf))
    const onde = lugares.length ? ` (as cadastradas valem em: ${[...new Set(lugares)].join('; ')})` : ''
    return nenhuma('sem-politica', `nenhuma convenção de ${nome} cadastrada para ${lugar}${onde}`)
  }
  if (!ehDiaIso(data)) return nenhuma('fora-da-vigencia', `a data "${data}" não é legível`, candidatas)
  const vigentes = candidatas.filter(politica => emVigorNoDia(politica, data))
  return vigentes.length
    ? escolherEntreAsVigentes(vigentes, pedido, lugar)
    : nenhuma(
        'fora-da-vigencia',
        `a convenção de ${nome} de ${lugar} não está vigente em ${diaBr(data)} (${candidatas.map(vigenciaEmTexto).join('; ')})`,
        candidatas,
      )
}

/**
 * Prepares once per list what later questions share. porId holds the usable policies alone, so
 * citing a refused or inactive one finds nothing.
 */
function conferir(politicas: readonly PoliticaBeneficio[]) {
  const { validas, recusadas } = politicasAplicaveis(politicas)
  return {
    validas,
    recusadas,
    porId: mapaPorId(validas),
    convencoes: validas.filter(politica => !ehAcordo(politica)),
    lembrar: criarMemoria<EscolhaDaPolitica>(),
  }
}

// Milhares de pessoas fazem as mesmas poucas perguntas à mesma lista, que só muda virando outra.
const listasConferidas = new WeakMap<object, ReturnType<typeof conferir>>()
/**
 * One shared instance, because the cache goes by identity: a fresh empty array for each missing
 * list would be checked anew.
 */
const NENHUMA: readonly PoliticaBeneficio[] = []

/**
 * The array itself is the key. Pushing into a list already seen would leave the old result in use;
 * a changed list has to be a new array.
 */
function conferidas(guardadas: readonly PoliticaBeneficio[] | undefined) {
  const politicas = Array.isArray(guardadas) ? guardadas : NENHUMA
  if (!listasConferidas.has(politicas)) listasConferidas.set(politicas, conferir(politicas))
  return listasConferidas.get(politicas)!
}

/** A convenção ou o acordo que decide os vales de alguém de uma categoria, num lugar e num dia. */
export function escolherPolitica(pedido: PedidoDePolitica): EscolhaDaPolitica {
  const { politicas, categoria, local, empresaId, data, escolhidaConvencaoId } = pedido
  const { validas, lembrar } = conferidas(politicas)
  // The key must carry each field of the request that the choice reads, apart from the list, which
  // has its own memory. A new criterion left out here would give one person the answer worked out
  // for another.
  const caso = [categoria, local.uf, local.municipio, empresaId, data, escolhidaConvencaoId].join('\n')
  return lembrar(caso, () => escolherEntreAsValidas(validas, pedido))
}

/**
 * Uses the stored convencoes array and not a new filter, so this narrower list also keeps its
 * identity and its remembered answers.
 */
const soEntreAsConvencoes = (pedido: PedidoDePolitica): EscolhaDaPolitica =>
  escolherPolitica({ ...pedido, politicas: conferidas(pedido.politicas).convencoes })

export interface PoliticaDaPessoa {
  resolucao: EscolhaDaPolitica
  categoria: CategoriaDaPessoa
  local: LugarDaPessoa & { origem: 'posto' | 'ambiente' | 'nenhuma' }
  /** As que dão regras, a que decide primeiro. */
  usadas: PoliticaBeneficio[]
  /** Nenhuma convenção serve: os valores vêm do perfil de benefício. */
  recuo: boolean
  porQueRecuo: string
  tratamento: Tratamentos
  vt: (NonNullable<PoliticaBeneficio['vt']> & { politicaNome: string }) | null
  avisos: string[]
}

interface PessoaNoPosto {
  config: Pick<
    ParametrosDoDp,
    | 'politicasBeneficio'
    | 'categoriaDosCargos'
    | 'enquadramentoDeCargos'
    | 'localPadrao'
    | 'feriadosExtras'
    | 'feriadosLocais'
  >
  cargo: string | undefined
  posto: Posto | null
  competencia: Mes
  empresaId: string
  /** Nula com a chave dos sindicatos desligada. */
  pelaRegua?: ReguaDaPessoa | null
}

/** A política citada, ou a versão dela que valia no dia. */
export function citadaNoDia(politicas: readonly PoliticaBeneficio[], id: string, dia: Dia): PoliticaBeneficio | null {
  // Walks the versions from the cited one: back through substitui when the day precedes its start,
  // forward through substituidaPor otherwise. If A is replaced by B from 2026-05-01 and the day is
  // 2026-06-01, citing A returns B. The set of visited policies stops a chain that loops; with no
  // version in force the result is null.
  const { porId } = conferidas(politicas)
  const vistas = new Set<PoliticaBeneficio>()
  let politica = porId.get(id)
  while (politica && !vistas.has(politica)) {
    if (emVigorNoDia(politica, dia)) return politica
    vistas.add(politica)
    politica = porId.get((dia < politica.vigenteDe ? politica.substitui : politica.substituidaPor?.id) ?? '')
  }
  return null
}

/** O instrumento que não traz política não tira o vale de ninguém: vale a escolha pelo cargo e pelo lugar. */
function escolherPelaRegua(pedido: PedidoDePolitica, pelaRegua: ReguaDaPessoa): EscolhaDaPolitica & { aviso?: string } {
  const { politicas, data } = pedido
  const emVigor = pelaRegua.clausulas(data)
  // Three outcomes follow: a cited policy in force decides; one cited but not found leads to the
  // ordinary choice plus a warning; no citation leads to the same choice in silence.
  const id = emVigor?.clausulas.beneficioPoliticaId
  const politica = id ? citadaNoDia(politicas, id, data) : null
  const instrumento = emVigor && nomeDoCampoPelaRegua(emVigor, 'beneficioPoliticaId')
  if (politica)
    return {
      politica,
      motivo: 'ok',
      candidatas: [politica],
      instrumento,
      porque: `${comRegistro(politica)} — pela régua: ${instrumento}`,
    }
  // Quem a régua já pôs num acordo, ou tirou dele, não recebe pelo de outro.
  const { motivo, foraDaAbrangencia } = pelaRegua.enquadramento(data)
  const soConvencoes = motivo === 'acordo' || foraDaAbrangencia.length > 0
  return {
    ...(soConvencoes ? soEntreAsConvencoes(pedido) : escolherPolitica(pedido)),
    ...(id && {
      aviso: `A política de benefício de ${instrumento} não existe ou não está em vigor em ${diaBr(data)} — valeu a escolha pelo cargo e pelo município.`,
    }),
  }
}

export function politicaDaPessoa(pessoa: PessoaNoPosto): PoliticaDaPessoa {
  const { config, cargo, posto, competencia, empresaId, pelaRegua } = pessoa
  const categoria = categoriaSindicalDoCargo(cargo, config)
  const local = localDoPosto(posto, config)
  const politicas = config.politicasBeneficio ?? NENHUMA
  // The first day of the month decides for the whole month. A convention starting on 2026-06-15 is
  // not yet in force for June and first counts in July.
  const pedido = {
    politicas,
    categoria: categoria.categoria,
    local,
    empresaId,
    data: `${competencia}-01`,
    escolhidaConvencaoId: posto?.convencoes?.[categoria.categoria ?? ''],
  }
  // The warning is split off so that it reaches the list of notices and stays out of the stored
  // resolution.
  const { aviso, ...resolucao } = pelaRegua
    ? escolherPelaRegua(pedido, pelaRegua)
    : { ...escolherPolitica(pedido), aviso: '' }
  const { politica } = resolucao
  // The convention that would apply if there were no agreement, sought purely for comparison. It
  // is null when none fits or several do, and then no comparison is made.
  const porBaixo = politica && ehAcordo(politica) ? soEntreAsConvencoes(pedido).politica : null
  // When no policy was found, the choice's own sentence becomes the reason for falling back, and
  // tratamentosCom receives undefined.
  return {
    resolucao,
    categoria,
    local,
    usadas: politica ? [politica] : [],
    recuo: !politica,
    porQueRecuo: politica ? '' : resolucao.porque,
    tratamento: tratamentosCom(politica?.tratamento),
    vt: politica?.vt ? { ...politica.vt, politicaNome: nomeDe(politica) } : null,
    avisos: [
      ...conferidas(politicas).recusadas,
      ...(aviso ? [aviso] : []),
      ...(porBaixo ? acordoAbaixoDaConvencao(politica!, porBaixo) : []),
    ],
  }
}
