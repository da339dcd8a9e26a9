/*
 * Works out which benefit profile a work post calls for on a given day and compares it with what
 * people have. Stored rows first pass through linhasDoPerfilDoPosto, which drops the unusable ones
 * and tidies the rest; linhaDoPostoNaData then picks the one row that governs a function on that
 * day. Both the suggestion for one person and the count of people outside the post's profile rest
 * on that pick, so they agree with each other. When no row applies, the suggestion falls back to
 * the profile tied to the function, while the count skips the person. The absence summary at the
 * end is independent of this path.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { normalizarNomeDeCargo } from '@/cadastro/cargos/nomeDeCargo'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { lerDataIso } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { compararTexto, textoAparado } from '@/data/texto/basico'
import type { Posto } from '@/escalas/tipos'
import { lerExcecaoDeAusencia, ROTULOS_DAS_AUSENCIAS, VALES } from '../politica/ausencias'
import type { LinhaDePerfilDoPosto, MotivoDeAusencia, PerfilBeneficio } from '../tipos'
import { perfilArquivado, perfilDaFuncao, sugestaoPelaFuncao } from './perfis'

/**
 * Returns the first problem found as the middle of a sentence, which the caller completes with the
 * row's function before it and the outcome after it.
 */
function problemaNaLinha({ motivo, vigenteDe, vigenteAte }: LinhaDePerfilDoPosto): string | null {
  const de = lerDataIso(vigenteDe)
  const ate = lerDataIso(vigenteAte)
  if (motivo !== 'contrato' && motivo !== 'liberalidade') return 'está sem o motivo (contrato ou liberalidade)'
  if (!de) return 'está sem a data de início (ou com data ilegível)'
  // An empty end date means the row stays open; it is a problem just when something was filled in
  // that cannot be read.
  if (vigenteAte && !ate) return 'tem a data de fim ilegível'
  // Starting and ending on the same day is accepted, which gives a row of one day.
  return ate && ate < de ? 'termina antes de começar' : null
}

function problemaNoPerfil(perfil: PerfilBeneficio | undefined): string | null {
  if (!perfil) return 'aponta para um perfil que não existe mais'
  // The comma at the end closes the clause, since the caller goes straight on with "e não sugere
  // nada".
  return perfilArquivado(perfil) ? `aponta para o perfil "${perfil.nome || 'sem nome'}", que está arquivado,` : null
}

/** As linhas do posto que servem para sugerir um perfil; as outras dizem por quê. */
export function linhasDoPerfilDoPosto(
  linhas: readonly LinhaDePerfilDoPosto[] | undefined,
  avisos: string[] = [],
  perfis?: readonly PerfilBeneficio[],
): LinhaDePerfilDoPosto[] {
  // Anything that is not a list counts as no rows, and a rejected row returns an empty array,
  // which flatMap removes.
  return (Array.isArray(linhas) ? linhas : []).flatMap((linha: LinhaDePerfilDoPosto) => {
    // This warns without leaving: an unreadable row has no profile id either, so the check below
    // drops it. A readable row with a blank id is dropped there without a warning.
    if (!ehMapa(linha as unknown)) avisos.push('Uma linha do perfil do posto está ilegível e não sugere nada.')
    const perfilId = textoAparado(linha?.perfilId)
    if (!perfilId) return []
    const funcao = textoAparado(linha.funcao) || null
    // Without the list of profiles, just the row's own fields are checked, and a row pointing to a
    // removed or archived profile passes.
    const problema = problemaNaLinha(linha) ?? (perfis && problemaNoPerfil(perfis.find(({ id }) => id === perfilId)))
    if (problema) {
      avisos.push(`a linha de ${funcao ?? 'todas as funções'} ${problema} e não sugere nada.`)
      return []
    }
    // The non-null mark holds because problemaNaLinha has already turned away rows without a
    // readable start.
    const vigenteDe = lerDataIso(linha.vigenteDe)!
    // A row without an id gets one from its contents, such as "*:a:2026-01-01" for all functions,
    // so repeated reads give the same id. Two rows equal in function, profile and start would
    // share it.
    return {
      funcao,
      perfilId,
      vigenteDe,
      motivo: linha.motivo,
      id: textoAparado(linha.id) || [funcao ?? '*', perfilId, vigenteDe].join(':'),
      referencia: textoAparado(linha.referencia) || null,
      vigenteAte: lerDataIso(linha.vigenteAte),
    }
  })
}

/**
 * A row together with the profile it points to, already looked up, so callers need not handle a
 * missing profile.
 */
interface LinhaEmVigor {
  linha: LinhaDePerfilDoPosto
  perfil: PerfilBeneficio
}

/** A linha da função vale mais que a de todas; entre iguais, a que começou por último. */
export function linhaDoPostoNaData(
  perfis: readonly PerfilBeneficio[],
  posto: Posto | null | undefined,
  funcao: unknown,
  data: Dia,
): LinhaEmVigor | null {
  const dia = lerDataIso(data)
  if (!dia) return null
  const chave = normalizarNomeDeCargo(funcao)
  // Passing the profiles removes rows whose profile is gone or archived before the choice, so an
  // older usable row can take their place. The warnings go to a throwaway list. Both ends of the
  // period are inclusive, and sorting by latest start makes the first match below the newest one.
  const emVigor = linhasDoPerfilDoPosto(posto?.perfisDeBeneficio, [], perfis)
    .filter(({ vigenteDe, vigenteAte }) => vigenteDe <= dia && (!vigenteAte || dia <= vigenteAte))
    .sort((a, b) => b.vigenteDe.localeCompare(a.vigenteDe))
  // A row for the function beats a general one even when the general one started later; the dates
  // decide just within the same kind.
  const linha =
    emVigor.find(({ funcao: da }) => da && normalizarNomeDeCargo(da) === chave) ?? emVigor.find(({ funcao: da }) => !da)
  const perfil = perfis.find(({ id }) => id === linha?.perfilId)
  return linha && perfil ? { linha, perfil } : null
}

/**
 * The post's details are present when the origin is "posto" and absent when it is "funcao", where
 * the alternative is also null.
 */
export interface SugestaoDePerfil {
  /** Sem perfil nenhum; com outro que não o do posto; com outro que não o da função. */
  tipo: 'sugerir' | 'outroDoPosto' | 'outroDaFuncao'
  perfil: PerfilBeneficio
  origem: 'posto' | 'funcao'
  alternativa: { perfil: PerfilBeneficio; origem: 'funcao' } | null
  posto?: {
    id: string
    nome: string
    referencia: string | null
    motivo: LinhaDePerfilDoPosto['motivo']
    /**
     * True when the chosen row names a function, false when it covers all of them.
     */
    daFuncao: boolean
  }
}

/**
 * Asks the post first and the function second. Null means there is nothing to propose.
 */
export function sugestaoDePerfilDoPosto(
  perfis: readonly PerfilBeneficio[],
  funcao: unknown,
  atualId: string | undefined,
  posto: Posto | null | undefined,
  dia: Dia,
): SugestaoDePerfil | null {
  const doPosto = linhaDoPostoNaData(perfis, posto, funcao, dia)
  if (!doPosto || !posto) {
    const daFuncao = sugestaoPelaFuncao(perfis, funcao, atualId)
    return daFuncao && { ...daFuncao, origem: 'funcao', alternativa: null }
  }
  const { linha, perfil } = doPosto
  // Having the post's profile settles it, even if the function points to another one.
  if (perfil.id === atualId) return null
  // An id that is not in the list, such as that of a deleted profile, counts as having none, so
  // the type becomes "sugerir".
  const temPerfil = perfis.some(({ id }) => id === atualId)
  const daFuncao = perfilDaFuncao(perfis, funcao)
  // The function's profile is offered beside the post's just when it is neither the one being
  // suggested nor the one the person already has.
  const serveDeAlternativa = daFuncao && daFuncao.id !== perfil.id && daFuncao.id !== atualId
  return {
    tipo: temPerfil ? 'outroDoPosto' : 'sugerir',
    perfil,
    origem: 'posto',
    alternativa: serveDeAlternativa ? { perfil: daFuncao, origem: 'funcao' } : null,
    posto: {
      id: posto.id,
      nome: posto.nome || 'posto sem nome',
      referencia: linha.referencia ?? null,
      motivo: linha.motivo,
      daFuncao: !!linha.funcao,
    },
  }
}

export interface ForaDoPerfilDoPosto {
  perfil: PerfilBeneficio
  funcao: string | null
  pessoas: number
}

export function pessoasForaDoPerfilDoPosto(
  perfis: readonly PerfilBeneficio[],
  posto: Posto,
  pessoas: readonly Pick<Funcionario, 'id' | 'cargo' | 'perfilBeneficioId'>[],
  dia: Dia,
): ForaDoPerfilDoPosto[] {
  const grupos = new Map<string, ForaDoPerfilDoPosto>()
  // Going through the map by id counts a person once even if the list repeats them.
  for (const { cargo, perfilBeneficioId } of mapaPorId(pessoas).values()) {
    const doPosto = linhaDoPostoNaData(perfis, posto, cargo, dia)
    if (!doPosto || doPosto.perfil.id === perfilBeneficioId) continue
    const { linha, perfil } = doPosto
    // People are grouped by the function written in the row, not by their own, so those reached by
    // a general row share the "*" group whatever their jobs are.
    const chave = `${normalizarNomeDeCargo(linha.funcao) || '*'}:${perfil.id}`
    grupos.set(chave, { perfil, funcao: linha.funcao ?? null, pessoas: (grupos.get(chave)?.pessoas ?? 0) + 1 })
  }
  // Largest group first, with ties ordered by function name.
  return [...grupos.values()].sort((a, b) => b.pessoas - a.pessoas || compararTexto(a.funcao, b.funcao))
}

/** Cada toque passa ao seguinte. */
export const ESTADOS_NA_AUSENCIA = [
  { valor: undefined, palavra: 'herda' },
  { valor: true, palavra: 'não desconta' },
  { valor: false, palavra: 'desconta' },
] as const

export function resumoDaRegraDeAusencia(registro: unknown): string | null {
  const regra = lerExcecaoDeAusencia(registro)
  if (!regra) return null
  // Walking the label table rather than the record keeps the order of the text fixed, whatever
  // order the record was saved in.
  return Object.entries(ROTULOS_DAS_AUSENCIAS)
    .flatMap(([motivo, rotulo]) => {
      const vales = regra.motivos[motivo as MotivoDeAusencia] ?? {}
      // Testing for the key separates a benefit the rule does not mention, which is left out, from
      // one set to false, which reads "desconta". A reason with no mentioned benefit gives no
      // text.
      const ditos = VALES.flatMap(([vale, nome]) =>
        vale in vales ? `${nome} ${vales[vale] ? 'não desconta' : 'desconta'}` : [],
      )
      return ditos.length ? `${rotulo}: ${ditos.join(', ')}` : []
    })
    .join(' · ')
}
