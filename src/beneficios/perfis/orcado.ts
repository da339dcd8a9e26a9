/*
 * Estimates benefit costs for a post from its planned vacancies, before there are people to
 * calculate for. Both exported functions first pair the vacancies with profiles, multiply
 * per-person amounts by quantity, and return the figures with a sentence explaining where they
 * came from. They differ when a role has no profile: the daily transport value borrows the first
 * profile in the list, while the other benefits count as zero.
 */
import { normalizarNomeDeCargo } from '@/cadastro/cargos/nomeDeCargo'
import type { Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { PerfilBeneficio } from '../tipos'
import { registrosDe } from '../transporte/valeTransporte'
import { lerOutrosBeneficios } from './lerOutrosBeneficios'
import { beneficioEmVigor, descontoDoBeneficio, entraNaConta } from './outrosBeneficios'
import { competenciaAtual, perfilDaFuncao, perfilNaCompetencia, perfisAtivos } from './perfis'
import { DIAS_DE_UM_MES_COMUM, diasDoPerfil, valorDoVale } from './valoresDoPerfil'

interface Vaga {
  funcao: string
  quantidade: number
}
type VagaComPerfil = Vaga & { perfil: PerfilBeneficio | null }
type PerfilPorFuncao = (funcao: string) => PerfilBeneficio | null | undefined

/**
 * The caller's choice wins, and null or undefined from it falls back to the lookup by role. Both
 * lookups receive the trimmed role, before a blank one is replaced by the label. The negated
 * comparison also discards a quantity that is not a number.
 */
const comOsPerfis = (perfis: readonly PerfilBeneficio[], vagas: readonly Vaga[], escolher?: PerfilPorFuncao) =>
  registrosDe(vagas).flatMap((vaga): VagaComPerfil[] => {
    const funcao = String(vaga.funcao ?? '').trim()
    const quantidade = Number(vaga.quantidade)
    if (!(quantidade > 0)) return []
    return [
      { funcao: funcao || 'sem função', quantidade, perfil: escolher?.(funcao) ?? perfilDaFuncao(perfis, funcao) },
    ]
  })

/**
 * Groups by the normalised title, so variants of the same role are named once, with the spelling
 * of the first vacancy.
 */
function funcoesSemPerfilEm(vagas: readonly VagaComPerfil[]): string[] {
  const sem = vagas.filter(({ perfil }) => !perfil)
  return [...agruparPor(sem, ({ funcao }) => normalizarNomeDeCargo(funcao)).values()].map(([vaga]) => vaga!.funcao)
}

/**
 * Weights each vacancy by its number of people. Passing a function that returns 1 gives the
 * headcount.
 */
const somarPorVaga = <V extends Vaga>(vagas: readonly V[], porPessoa: (vaga: V) => number): number =>
  vagas.reduce((soma, vaga) => soma + vaga.quantidade * porPessoa(vaga), 0)

/**
 * A monthly value is spread over the profile's days, or over the common month when that count is
 * zero, which avoids dividing by zero. For instance, 22000 a month over 22 days gives 1000 a day.
 */
function vtPorDia(perfil: PerfilBeneficio): number {
  const { centavos, unidade } = valorDoVale(perfil, 'VT')
  return unidade === 'mes' ? Math.round(centavos / (diasDoPerfil(perfil) || DIAS_DE_UM_MES_COMUM)) : centavos
}

interface VtDoOrcado {
  vtValorDiaCentavos: number
  origem: 'sem-perfis' | 'recuo' | 'funcao' | 'misto'
  vagas: (VagaComPerfil & { vtValorDiaCentavos: number })[]
  funcoesSemPerfil: string[]
  recuo: Pick<PerfilBeneficio, 'id' | 'nome'> | null
  texto: string
}

/**
 * Returns the end of a sentence, with its own comma and full stop, to be joined straight after the
 * daily amount.
 */
function deOndeVeioOVt(vagas: readonly VagaComPerfil[]): string {
  const achadas = vagas.filter(({ perfil }) => perfil)
  if (!achadas.length) return '.'
  // Vacancies without a profile enter the set as undefined, so the short form appears only when
  // all of them share one profile.
  if (new Set(vagas.map(({ perfil }) => perfil?.id)).size === 1) return `, do perfil ${achadas[0]!.perfil!.nome}.`
  const partes = achadas.map(
    ({ funcao, quantidade, perfil }) => `${funcao} (${quantidade}) pelo perfil ${perfil!.nome}`,
  )
  return `, média das vagas previstas — ${partes.join('; ')}.`
}

export function vtDoOrcado(
  perfis: readonly PerfilBeneficio[],
  previstas: readonly Vaga[],
  perfilPorFuncao?: PerfilPorFuncao,
): VtDoOrcado {
  // Active profiles come first, but if none is active the first of the whole list still serves as
  // the fallback.
  const primeiro = perfisAtivos(perfis)[0] ?? perfis[0]
  if (!primeiro)
    return {
      vtValorDiaCentavos: 0,
      origem: 'sem-perfis',
      vagas: [],
      funcoesSemPerfil: [],
      recuo: null,
      texto:
        'VT do orçado: nenhum perfil de benefício cadastrado — o VT por dia entra como zero. Cadastre os perfis em Parâmetros DP.',
    }
  const recuo = { id: primeiro.id, nome: primeiro.nome }
  const vagas = comOsPerfis(perfis, previstas, perfilPorFuncao).map(vaga => ({
    ...vaga,
    vtValorDiaCentavos: vtPorDia(vaga.perfil ?? primeiro),
  }))
  // Must return before the average below, which would divide by a headcount of zero.
  if (!vagas.length)
    return {
      vtValorDiaCentavos: vtPorDia(primeiro),
      origem: 'recuo',
      vagas,
      funcoesSemPerfil: [],
      recuo,
      texto: `VT do orçado: o posto não tem colaboradores previstos — usando o primeiro perfil da lista (${recuo.nome}, ${formatarCentavos(vtPorDia(primeiro))}/dia). Confira.`,
    }
  // Average per person, not per vacancy row: 3 people at 1000 and 1 at 1400 give 4400 / 4 = 1100.
  // Roles without a profile already carry the fallback's value and take part in it.
  const media = Math.round(somarPorVaga(vagas, vaga => vaga.vtValorDiaCentavos) / somarPorVaga(vagas, () => 1))
  const sem = funcoesSemPerfilEm(vagas)
  const texto = `VT do orçado: ${formatarCentavos(media)}/dia${deOndeVeioOVt(vagas)}`
  const conta = { vtValorDiaCentavos: media, vagas, funcoesSemPerfil: sem }
  // The fallback is reported only if some role needed it. When at least one vacancy had its own
  // profile the origin is 'misto'; when none had, it is 'recuo'.
  if (!sem.length) return { ...conta, origem: 'funcao', recuo: null, texto }
  return {
    ...conta,
    origem: vagas.some(({ perfil }) => perfil) ? 'misto' : 'recuo',
    recuo,
    texto: `${texto} Sem perfil para ${sem.length > 1 ? 'as funções' : 'a função'} ${sem.join(', ')} — usando o primeiro perfil da lista (${recuo.nome}). Confira em Parâmetros DP.`,
  }
}

/**
 * Adds up what the company pays per person, keeping benefits that depend on enrolment apart from
 * those given to everyone. The discount is taken for a full month and without asking for
 * authorisation, which is recorded per person and not per vacancy.
 */
function parteDaEmpresa(perfil: PerfilBeneficio | null, mes: Mes, avisos: string[]) {
  const parte = { deTodosCentavos: 0, porAdesaoCentavos: 0 }
  // Without a profile the reader receives null and returns an empty list with no warning, so both
  // sums stay at zero.
  for (const beneficio of lerOutrosBeneficios(perfil && perfilNaCompetencia(perfil, mes).outros, avisos)) {
    const { valorCentavos, porAdesao } = beneficio
    if (beneficioEmVigor(beneficio, mes) && entraNaConta(beneficio))
      parte[porAdesao ? 'porAdesaoCentavos' : 'deTodosCentavos'] +=
        valorCentavos - descontoDoBeneficio(beneficio, valorCentavos)
  }
  return parte
}

export function outrosBeneficiosDoOrcado(
  perfis: readonly PerfilBeneficio[],
  previstas: readonly Vaga[],
  mes: Mes = competenciaAtual(),
  perfilPorFuncao?: PerfilPorFuncao,
) {
  const avisos: string[] = []
  const vagas = comOsPerfis(perfis, previstas, perfilPorFuncao).map(vaga => ({
    ...vaga,
    ...parteDaEmpresa(vaga.perfil, mes, avisos),
  }))
  // Rounded after the sum, because a quantity may be fractional.
  const porMesCentavos = Math.round(somarPorVaga(vagas, vaga => vaga.deTodosCentavos))
  const porAdesaoPorMesCentavos = Math.round(somarPorVaga(vagas, vaga => vaga.porAdesaoCentavos))
  const sem = funcoesSemPerfilEm(vagas)
  // Either branch closes the sentence, so the missing-profile notice can follow directly.
  const adesoes = porAdesaoPorMesCentavos
    ? `; até ${formatarCentavos(porAdesaoPorMesCentavos)}/mês a mais se todos aderirem aos planos.`
    : '.'
  const faltas = sem.length ? ` Sem perfil para ${sem.join(', ')} — entram com zero. Confira em Parâmetros DP.` : ''
  const texto = vagas.length
    ? `Outros benefícios do orçado: ${formatarCentavos(porMesCentavos)}/mês com o que é de todos (cesta, seguro…)${adesoes}${faltas}`
    : 'Outros benefícios do orçado: o posto não tem colaboradores previstos.'
  // Vacancies that share a profile read the same rows again and repeat the same warnings, so
  // duplicates are removed here.
  return { porMesCentavos, porAdesaoPorMesCentavos, vagas, texto, avisos: [...new Set(avisos)] }
}
