/*
 * Keeps benefit profiles and people's links to them readable for any month, past ones included. A
 * profile holds its current values plus older versions, each closed by its last month; a person
 * holds a current profile id plus earlier ids closed the same way. perfilEfetivo joins the two: it
 * finds the person's id for the month, then that profile's values for the month, then lays the
 * personal exception on top. Functions that make changes return new objects or just the changed
 * fields, and saving is left to the caller. Months are "YYYY-MM" text, so plain text comparison
 * follows the calendar.
 */
import { normalizarNomeDeCargo } from '@/cadastro/cargos/nomeDeCargo'
import type { Funcionario } from '@/cadastro/tipos'
import { ehMes, type Mes, mesAnterior } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import type { PerfilBeneficio, ValoresDoPerfil, VersaoDoPerfil } from '../tipos'
import { registrosDe } from '../transporte/valeTransporte'

type PessoaComPerfil = Pick<Funcionario, 'perfilBeneficioId' | 'beneficioExcecao' | 'perfisAnteriores'>

/**
 * Read on each call rather than stored, so a long-running page moves on to the new month.
 */
export const competenciaAtual = (): Mes => hoje().slice(0, 7)

/**
 * Both the snapshot and its restoration go through this list. A value field left out of it would
 * not be versioned, and past months would show its current value. The type check catches wrong
 * names but not missing ones.
 */
const CAMPOS_DOS_VALORES = [
  'vtUnidade',
  'vrUnidade',
  'vtDesconto',
  'vrDesconto',
  'vaDesconto',
  'vtValorDiaCentavos',
  'vrValorDiaCentavos',
  'diasMes',
  'vrCoparticipacaoPct',
  'vaValorCentavos',
  'vaUnidade',
  'vaCoparticipacaoPct',
  'regras',
  'outros',
] as const satisfies readonly (keyof ValoresDoPerfil)[]

/** Estes sempre têm número: o que faltava na versão antiga era zero. */
const ZERADOS: ReadonlySet<string> = new Set([
  'vtValorDiaCentavos',
  'vrValorDiaCentavos',
  'vrCoparticipacaoPct',
  'diasMes',
])

/**
 * A version's field has three states: undefined keeps the profile's value, null clears it, and
 * anything else replaces it. With a null vrDesconto, a rule added later disappears from the older
 * month, while a version that never mentions the field lets the current rule through.
 */
export function aplicarCopiaDoPerfil(perfil: PerfilBeneficio, versao: VersaoDoPerfil): PerfilBeneficio {
  const novo: Record<string, unknown> = { ...perfil }
  for (const campo of CAMPOS_DOS_VALORES) {
    const valor = versao[campo]
    if (valor === undefined) continue
    if (valor !== null) novo[campo] = valor
    else if (ZERADOS.has(campo)) novo[campo] = 0
    else delete novo[campo]
  }
  return novo as unknown as PerfilBeneficio
}

/**
 * Callers take the first entry that ends at or after a month, so ascending order is required. The
 * filter creates a new array, so sorting leaves the stored list untouched.
 */
const porFim = <V extends { ate: Mes }>(lista: readonly V[] | undefined): V[] =>
  registrosDe(lista)
    .filter(({ ate }) => ehMes(ate))
    .sort((a, b) => a.ate.localeCompare(b.ate))

export function perfilNaCompetencia(perfil: PerfilBeneficio, mes: Mes): PerfilBeneficio {
  // A profile without a start month has had the same values throughout, so the current ones also
  // serve for past months.
  if (!ehMes(mes) || !ehMes(perfil.vigenteDe) || mes >= perfil.vigenteDe) return perfil
  const versoes = porFim(perfil.anteriores)
  // If versions end in 2025-12 and 2026-04 and the current values start in 2026-08, March takes
  // the second. June is covered by none and also takes the second, being the last known.
  const versao = versoes.find(({ ate }) => ate >= mes) ?? versoes.at(-1)
  return versao ? aplicarCopiaDoPerfil(perfil, versao) : perfil
}

export const perfisNaCompetencia = (perfis: readonly PerfilBeneficio[], mes = competenciaAtual()): PerfilBeneficio[] =>
  registrosDe(perfis).map(perfil => perfilNaCompetencia(perfil, mes))

/** O que falta fica nulo: na volta, apaga o que uma versão mais nova tiver posto. */
export const copiaDoPerfil = (perfil: PerfilBeneficio): Omit<VersaoDoPerfil, 'ate'> =>
  Object.fromEntries(CAMPOS_DOS_VALORES.map(campo => [campo, structuredClone(perfil[campo] ?? null)]))

export interface Autoria {
  por?: string | null
  em: string
}

/** Guarda os valores de agora para os meses antes de `aPartirDe`; quem chama escreve os novos por cima. */
export function novaVersaoDoPerfil(
  perfil: PerfilBeneficio,
  aPartirDe: Mes,
  { por, em }: Autoria,
): PerfilBeneficio | null {
  const de = ehMes(perfil.vigenteDe) ? perfil.vigenteDe : null
  // A start at or before the current one returns null, so several edits in one month leave a
  // single snapshot, taken before the first of them.
  if (!ehMes(aPartirDe) || (de && aPartirDe <= de)) return null
  // The snapshot closes in the month before the new start: starting in 2026-01 gives an end of
  // 2025-12. It keeps its own start when known, which undoing needs in order to restore it.
  const versao = { ...copiaDoPerfil(perfil), ...(de && { de }), ate: mesAnterior(aPartirDe), por: por ?? null, em }
  return { ...perfil, vigenteDe: aPartirDe, anteriores: [...registrosDe(perfil.anteriores), versao] }
}

/**
 * The start month is removed up front and put back just if the undone version recorded one;
 * otherwise the profile returns to having none. Null means there is no version to go back to.
 */
export function desfazerUltimaVersaoDoPerfil({ vigenteDe: _, ...perfil }: PerfilBeneficio): PerfilBeneficio | null {
  const anteriores = porFim(perfil.anteriores)
  // The last entry is the latest after sorting, and removing it shortens a copy, not the profile's
  // own list.
  const ultima = anteriores.pop()
  return ultima
    ? { ...aplicarCopiaDoPerfil(perfil, ultima), anteriores, ...(ultima.de && { vigenteDe: ultima.de }) }
    : null
}

export const nomeDoPerfil = ({ nome }: Pick<PerfilBeneficio, 'nome'>): string => nome?.trim() || 'Sem nome'

/**
 * Requires exactly true, so a profile without the field is active.
 */
export const perfilArquivado = ({ arquivado }: PerfilBeneficio): boolean => arquivado === true

export const perfisAtivos = (perfis: readonly PerfilBeneficio[]): PerfilBeneficio[] =>
  registrosDe(perfis).filter(perfil => !perfilArquivado(perfil))

/**
 * Archived profiles are skipped, and if two profiles list the same function, the first in the list
 * wins.
 */
export function perfilDaFuncao(perfis: readonly PerfilBeneficio[], funcao: unknown): PerfilBeneficio | null {
  const chave = normalizarNomeDeCargo(funcao)
  // Leaving early keeps a blank function from matching a blank entry in a profile's list.
  if (!chave) return null
  const serve = ({ cargos }: PerfilBeneficio) => cargos?.some(cargo => normalizarNomeDeCargo(cargo) === chave)
  return perfisAtivos(perfis).find(serve) ?? null
}

export interface SugestaoPelaFuncao {
  tipo: 'sugerir' | 'outroDaFuncao'
  perfil: PerfilBeneficio
}

/** O perfil da função, quando a pessoa não tem nenhum ou tem outro. */
export function sugestaoPelaFuncao(
  perfis: readonly PerfilBeneficio[],
  funcao: unknown,
  atualId: string | undefined,
): SugestaoPelaFuncao | null {
  const perfil = perfilDaFuncao(perfis, funcao)
  if (!perfil || perfil.id === atualId) return null
  // An id that matches no profile counts as having none, so the person gets a plain suggestion
  // instead of a notice of a different profile.
  const temOutro = perfis.some(({ id }) => id === atualId)
  return { tipo: temOutro ? 'outroDaFuncao' : 'sugerir', perfil }
}

/**
 * An exception counts when at least one of these holds a usable number; a unit or a reason alone
 * changes nothing.
 */
export const VALORES_DA_EXCECAO = [
  'vtValorDiaCentavos',
  'vrValorDiaCentavos',
  'vaValorCentavos',
  'vrCoparticipacaoPct',
  'vaCoparticipacaoPct',
  'diasMes',
] as const

type Excecao = NonNullable<Funcionario['beneficioExcecao']>

/**
 * Turns away NaN, infinities and negatives, as well as numbers typed as text.
 */
export const valeComoNumero = (valor: unknown): valor is number =>
  typeof valor === 'number' && Number.isFinite(valor) && valor >= 0

/** Zero é um valor: tira aquele benefício da pessoa. */
export const excecaoTemValor = (excecao: Partial<Excecao> | null | undefined): boolean =>
  !!excecao && VALORES_DA_EXCECAO.some(campo => valeComoNumero(excecao[campo]))

function excecaoDeBeneficioNaCompetencia({ beneficioExcecao }: PessoaComPerfil, mes: Mes): Excecao | null {
  if (!beneficioExcecao || !ehMes(beneficioExcecao.de)) return null
  const { de } = beneficioExcecao
  const ate = ehMes(beneficioExcecao.ate) ? beneficioExcecao.ate : null
  // Both ends are inclusive and a missing end leaves the exception open. If the month asked for is
  // unreadable, just an open exception that has already started applies.
  const vale = ehMes(mes) ? de <= mes && (!ate || mes <= ate) : !ate && de <= competenciaAtual()
  return vale ? beneficioExcecao : null
}

/** Um vazio diz que até ali a pessoa não tinha perfil. */
export const perfisAnterioresValidos = (lista: Funcionario['perfisAnteriores']) =>
  porFim(lista).filter(({ perfilId }) => typeof perfilId === 'string')

/** O perfil que a pessoa tinha no mês. */
export function idDoPerfilNaCompetencia({ perfilBeneficioId, perfisAnteriores }: PessoaComPerfil, mes: Mes): string {
  // The entries are sorted, so the first one ending at or after the month is the one that covers
  // it. With none, the current profile applies.
  const anterior = ehMes(mes) ? perfisAnterioresValidos(perfisAnteriores).find(({ ate }) => ate >= mes) : undefined
  // The ?? matters: a stored blank means the person had no profile then, and || would wrongly pass
  // on to the current one.
  return anterior?.perfilId.trim() ?? perfilBeneficioId ?? ''
}

export interface TrocaDePerfil {
  /** O primeiro mês do perfil novo; sem ele, este, e o primeiro que a pessoa tem vale também para trás. */
  aPartirDe?: Mes
  origem?: string
  /**
   * Stored just when the origin is "posto".
   */
  postoId?: string | null
  por?: string | null
  em?: string
}

/** O que muda na ficha de quem troca de perfil: os meses de antes ficam com o que a pessoa tinha. */
export function trocarPerfilDaPessoa(
  pessoa: PessoaComPerfil,
  novoId: string,
  { aPartirDe, origem, postoId, por, em = agoraEmISO() }: TrocaDePerfil,
): Pick<Funcionario, 'perfilBeneficioId' | 'perfisAnteriores' | 'perfilBeneficioOrigem'> {
  const perfilBeneficioId = novoId.trim()
  // The last month that keeps the old profile. A change from 2026-05 gives 2026-04.
  const ate = mesAnterior(ehMes(aPartirDe) ? aPartirDe : competenciaAtual())
  const quem = { por: por?.trim() || null, em }
  // What the person had in that month, not what they have now. After changing from A to B in May,
  // a further change to C still finds A for April.
  const perfilId = idDoPerfilNaCompetencia(pessoa, ate)
  const anteriores = perfisAnterioresValidos(pessoa.perfisAnteriores)
  // Reusing the entry keeps its original author and time, and lets the comparison below see that
  // nothing changed.
  const jaGuardado = anteriores.find(anterior => anterior.ate === ate && anterior.perfilId === perfilId)
  // Com um histórico, sabe-se que no mês de antes não tinha nenhum.
  const sabeSe = !!perfilId || !!anteriores.length || ehMes(aPartirDe)
  // Nothing is stored when the old and new profiles are the same, or when a blank past is just an
  // assumption.
  const seGuarda = perfilId !== perfilBeneficioId && sabeSe
  // Entries ending at or after the cut are dropped and at most one takes their place, so a change
  // planned for later is overridden by one that starts earlier.
  const historico = [
    ...anteriores.filter(anterior => anterior.ate < ate),
    ...(seGuarda ? [jaGuardado ?? { perfilId, ate, ...quem }] : []),
  ]
  // Compares the text of both lists, so the history is returned just when it differs from the
  // stored one, and may be returned as an empty list to clear it.
  const mudouOHistorico = JSON.stringify(historico) !== JSON.stringify(pessoa.perfisAnteriores ?? [])
  // The origin is rewritten when the profile id changes. It becomes null if the profile is removed
  // or no origin was given, so the old origin does not stick to the new profile.
  return {
    perfilBeneficioId,
    ...(mudouOHistorico && { perfisAnteriores: historico }),
    ...(perfilBeneficioId !== (pessoa.perfilBeneficioId ?? '') && {
      perfilBeneficioOrigem:
        perfilBeneficioId && origem
          ? { tipo: origem, ...(origem === 'posto' && postoId && { postoId }), ...quem }
          : null,
    }),
  }
}

const duasCasas = (valor: number): number => Math.round(valor * 100) / 100

/**
 * Carries over just the usable numbers, each rounded and limited in its own way, so a field left
 * blank in the exception does not overwrite the profile's.
 */
function valoresDaExcecao(excecao: Excecao): Partial<ValoresDoPerfil> {
  const limpar: Record<(typeof VALORES_DA_EXCECAO)[number], (valor: number) => number> = {
    vtValorDiaCentavos: Math.round,
    vrValorDiaCentavos: Math.round,
    vaValorCentavos: Math.round,
    // Percentages keep two decimals and stop at 100: 33.333 becomes 33.33 and 120 becomes 100.
    vrCoparticipacaoPct: valor => Math.min(100, duasCasas(valor)),
    vaCoparticipacaoPct: valor => Math.min(100, duasCasas(valor)),
    // No month has more than 31 days, so 40 becomes 31.
    diasMes: valor => Math.min(31, Math.round(valor)),
  }
  const valores: Partial<ValoresDoPerfil> = {}
  for (const campo of VALORES_DA_EXCECAO) {
    const valor = excecao[campo]
    if (valeComoNumero(valor)) valores[campo] = limpar[campo](valor)
  }
  // The unit is taken just along with an amount; by itself it would reinterpret the profile's own
  // amount.
  if (valores.vaValorCentavos !== undefined && (excecao.vaUnidade === 'dia' || excecao.vaUnidade === 'mes'))
    valores.vaUnidade = excecao.vaUnidade
  // Na ficha os dois são "por dia": num perfil mensal, o valor de um dia pagaria o mês inteiro.
  if (valores.vtValorDiaCentavos !== undefined) valores.vtUnidade = 'dia'
  if (valores.vrValorDiaCentavos !== undefined) valores.vrUnidade = 'dia'
  return valores
}

/**
 * The base for a person with an exception but no profile found for the month. Its zeros mean that
 * just what the exception gives is paid.
 */
const SO_DA_EXCECAO: PerfilBeneficio = {
  id: '__excecao',
  nome: 'Exceção da ficha',
  vtValorDiaCentavos: 0,
  vrValorDiaCentavos: 0,
  vrCoparticipacaoPct: 0,
}

/** O perfil que rege a pessoa no mês, já com a exceção dela por cima. */
export function perfilEfetivo(
  perfis: readonly PerfilBeneficio[],
  pessoa: PessoaComPerfil,
  mes: Mes,
): PerfilBeneficio | null {
  // The id is resolved for the month before the values are, since both the person's profile and
  // the profile's contents may have changed since.
  const id = idDoPerfilNaCompetencia(pessoa, mes)
  const escolhido = registrosDe(perfis).find(perfil => perfil.id === id)
  const doMes = escolhido ? perfilNaCompetencia(escolhido, mes) : null
  const excecao = excecaoDeBeneficioNaCompetencia(pessoa, mes)
  // Without a usable exception the month's profile is returned unchanged, or null if there is
  // none.
  if (!excecao || !excecaoTemValor(excecao)) return doMes
  const valores = valoresDaExcecao(excecao)
  // The two discount rules are taken out so they can be put back one by one below; left in the
  // base, they would remain beside the exception's percentage.
  const { vrDesconto, vaDesconto, ...base } = doMes ?? SO_DA_EXCECAO
  return {
    ...base,
    // O percentual da exceção vale no lugar da regra do perfil.
    ...(vrDesconto && valores.vrCoparticipacaoPct === undefined && { vrDesconto }),
    ...(vaDesconto && valores.vaCoparticipacaoPct === undefined && { vaDesconto }),
    ...valores,
    nome: `${base.nome} + exceção da ficha (${excecao.motivo?.trim() || 'sem motivo'})`,
  }
}

export const perfilEfetivoDaPessoa = (
  { perfis }: { perfis: readonly PerfilBeneficio[] },
  pessoa: PessoaComPerfil,
  mes: Mes,
): PerfilBeneficio | null => perfilEfetivo(perfis, pessoa, mes)
