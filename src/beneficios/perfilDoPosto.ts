/*
 * Decides which benefit profile to suggest for a person, from the rows kept on the workplace and,
 * failing those, from the role. `sugestaoDePerfilDoPosto` is the top of the path: it asks
 * `linhaDoPostoNaData` for the row in force on the day, and that function takes just the rows
 * `linhasDoPerfilDoPosto` lets through. No state is kept between calls; the `avisos` array handed
 * in by the caller collects the reasons for refused rows.
 */
import { normalizarNomeDeCargo } from '@/convencoes/nomeDeCargo'
import type { Dia } from '@/data/calendario/dias'
import { lerDataIso } from '@/data/calendario/fuso'
import type { Posto } from '@/escalas/tipos'
import { perfilDaFuncao, sugestaoPelaFuncao } from './perfis'
import type { LinhaDePerfilDoPosto, PerfilBeneficio } from './tipos'

/**
 * Returns the first problem found, or null when the row can be used, so a row with several
 * problems reports just one.
 */
function porQueNaoServe(linha: LinhaDePerfilDoPosto, perfis: readonly PerfilBeneficio[]): string | null {
  const de = lerDataIso(linha.vigenteDe)
  const ate = linha.vigenteAte ? lerDataIso(linha.vigenteAte) : null
  const perfil = perfis.find(({ id }) => id === linha.perfilId)
  if (linha.motivo !== 'contrato' && linha.motivo !== 'liberalidade')
    return 'está sem o motivo (contrato ou liberalidade) e não sugere nada.'
  if (!de) return 'está sem a data de início (ou com data ilegível) e não sugere nada.'
  if (linha.vigenteAte && !ate) return 'tem a data de fim ilegível e não sugere nada.'
  if (ate && ate < de) return 'termina antes de começar e não sugere nada.'
  if (!perfil) return 'aponta para um perfil que não existe mais e não sugere nada.'
  return perfil.arquivado
    ? `aponta para o perfil "${perfil.nome || 'sem nome'}", que está arquivado, e não sugere nada.`
    : null
}

/** As linhas do posto que servem para sugerir um perfil; as outras dizem por quê. */
export function linhasDoPerfilDoPosto(
  linhas: readonly LinhaDePerfilDoPosto[] | undefined,
  avisos: string[],
  perfis: readonly PerfilBeneficio[],
): LinhaDePerfilDoPosto[] {
  return (linhas ?? []).filter(linha => {
    // A row with no profile chosen is dropped without a warning; the rows refused below leave a
    // reason.
    if (!linha.perfilId) return false
    const problema = porQueNaoServe(linha, perfis)
    if (problema) avisos.push(`a linha de ${linha.funcao?.trim() || 'todas as funções'} ${problema}`)
    return !problema
  })
}

interface LinhaEmVigor {
  linha: LinhaDePerfilDoPosto
  perfil: PerfilBeneficio
}

/** A linha da função vale mais que a de todas; entre iguais, a que começou por último. */
export function linhaDoPostoNaData(
  perfis: readonly PerfilBeneficio[],
  posto: Posto | null | undefined,
  funcao: unknown,
  dia: Dia,
): LinhaEmVigor | null {
  const chave = normalizarNomeDeCargo(funcao)
  // The warnings are discarded here. Dates are compared as text, which works for ISO days, and
  // both ends count: a row from 2026-03-01 to 2026-03-31 still holds on the 31st. The newest start
  // comes first, so each `find` below stops at the latest row.
  const emVigor = linhasDoPerfilDoPosto(posto?.perfisDeBeneficio, [], perfis)
    .filter(({ vigenteDe, vigenteAte }) => vigenteDe <= dia && (!vigenteAte || dia <= vigenteAte))
    .sort((a, b) => b.vigenteDe.localeCompare(a.vigenteDe))
  // The trim test keeps a row with a blank role from matching a person whose role normalises to
  // nothing; blank rows belong to the second search.
  const linha =
    emVigor.find(({ funcao: da }) => da?.trim() && normalizarNomeDeCargo(da) === chave) ??
    emVigor.find(({ funcao: da }) => !da?.trim())
  const perfil = perfis.find(({ id }) => id === linha?.perfilId)
  return linha && perfil ? { linha, perfil } : null
}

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
    daFuncao: boolean
  }
}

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
  if (perfil.id === atualId) return null
  // An id that is not in `perfis` counts as having no profile, so the type becomes `sugerir`.
  const temPerfil = perfis.some(({ id }) => id === atualId)
  const daFuncao = perfilDaFuncao(perfis, funcao)
  const serveDeAlternativa = daFuncao && daFuncao.id !== perfil.id && daFuncao.id !== atualId
  return {
    tipo: temPerfil ? 'outroDoPosto' : 'sugerir',
    perfil,
    origem: 'posto',
    alternativa: serveDeAlternativa ? { perfil: daFuncao, origem: 'funcao' } : null,
    posto: {
      id: posto.id,
      nome: posto.nome || 'posto sem nome',
      referencia: linha.referencia?.trim() || null,
      motivo: linha.motivo,
      daFuncao: !!linha.funcao?.trim(),
    },
  }
}
