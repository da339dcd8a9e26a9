/*
 * Builds two reports from lists already in memory: how many people in each role have a benefit
 * profile, and where a company in the PAT pays different meal values. `coberturaDasFuncoes` keeps
 * one row per normalised role and may ask a callback for the role's union agreement, in the shape
 * `convencaoDaFuncao` returns. `divergenciasNoPat` works apart from it, going company by company
 * and comparing the values of the profiles in use. Neither writes anything.
 */
import { categoriaSindicalDoCargo } from '@/cadastro/cargos/categoriaDoCargo'
import { normalizarNomeDeCargo } from '@/cadastro/cargos/nomeDeCargo'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Cargo, Funcionario } from '@/cadastro/tipos'
import type { Dia, Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import { emVigorNoDia, politicasAplicaveis } from '../politica/escolha'
import { conferirRegrasDeAlimentacao } from '../politica/regras'
import type { PerfilBeneficio, PoliticaBeneficio, TipoDeVale } from '../tipos'
import { competenciaAtual, perfilDaFuncao, perfilEfetivo } from './perfis'
import { type ValorDoVale, valorDoVale } from './valoresDoPerfil'

export const SEM_FUNCAO = '—'
const ALIMENTACAO: readonly TipoDeVale[] = ['VR', 'VA']

export interface ConvencaoDaFuncao {
  vales: TipoDeVale[]
  nomes: string[]
}

/**
 * Filtering `ALIMENTACAO` instead of mapping the policies gives each vale at most once, with VR
 * before VA, however many policies carry it.
 */
export const valesDasPoliticas = (politicas: readonly PoliticaBeneficio[]): TipoDeVale[] =>
  ALIMENTACAO.filter(vale =>
    politicas.some(politica => conferirRegrasDeAlimentacao(politica).regras.some(({ tipo }) => tipo === vale)),
  )

export type ConfigDasConvencoes = Pick<
  ParametrosDoDp,
  'politicasBeneficio' | 'categoriaDosCargos' | 'enquadramentoDeCargos'
>

/** As da categoria da função, em qualquer lugar: qual vale para cada pessoa depende do posto dela. */
export function convencaoDaFuncao(funcao: string, config: ConfigDasConvencoes, dia: Dia): ConvencaoDaFuncao | null {
  const { categoria } = categoriaSindicalDoCargo(funcao, config)
  const politicas = politicasAplicaveis(config.politicasBeneficio).validas.filter(
    politica => politica.categoria === categoria && emVigorNoDia(politica, dia),
  )
  // Null means no policy of the category is in force on the day; an object with empty `vales`
  // means there are policies, but without VR or VA rules.
  return politicas.length ? { vales: valesDasPoliticas(politicas), nomes: politicas.map(({ nome }) => nome) } : null
}

export interface LinhaDaFuncao {
  chave: string
  funcao: string
  pessoas: number
  comPerfil: number
  semPerfil: Funcionario[]
  /**
   * These people are also in `semPerfil`: their record holds an id that matches no existing
   * profile.
   */
  perfilApagado: number
  perfil: Pick<PerfilBeneficio, 'id' | 'nome'> | null
  convencao: ConvencaoDaFuncao | null
}

interface PedidoDaCobertura {
  perfis: readonly PerfilBeneficio[]
  cargos: readonly Pick<Cargo, 'nome' | 'ativo'>[]
  fichas: readonly Funcionario[]
  convencaoDe?: (funcao: string) => ConvencaoDaFuncao | null
}

export function coberturaDasFuncoes({ perfis, cargos, fichas, convencaoDe }: PedidoDaCobertura) {
  const existentes = new Set(perfis.map(({ id }) => id))
  const porChave = new Map<string, LinhaDaFuncao>()
  function linhaDe(nome: unknown): LinhaDaFuncao {
    const chave = normalizarNomeDeCargo(nome) || SEM_FUNCAO
    if (!porChave.has(chave)) {
      // The first spelling seen becomes the label. The registered roles are read before the
      // records, so their spelling wins.
      const funcao = chave === SEM_FUNCAO ? 'Sem função na ficha' : String(nome).trim()
      const perfil = perfilDaFuncao(perfis, nome)
      porChave.set(chave, {
        chave,
        funcao,
        pessoas: 0,
        comPerfil: 0,
        semPerfil: [],
        perfilApagado: 0,
        perfil: perfil && { id: perfil.id, nome: perfil.nome },
        convencao: chave === SEM_FUNCAO ? null : (convencaoDe?.(funcao) ?? null),
      })
    }
    return porChave.get(chave)!
  }
  // An inactive role gets no row of its own here, but one still appears below if somebody's record
  // uses it.
  for (const { nome, ativo } of cargos) if (ativo !== false && normalizarNomeDeCargo(nome)) linhaDe(nome)
  // The groups are made by the raw text, so several can reach the same row, and the counts must be
  // added, not assigned. "VIGIA" and "vigia " with one person each give one row with two people.
  for (const [cargo, doCargo] of agruparPor(fichas, ficha => ficha.cargo)) {
    const linha = linhaDe(cargo)
    const sem = doCargo.filter(({ perfilBeneficioId }) => !existentes.has(perfilBeneficioId ?? ''))
    linha.pessoas += doCargo.length
    linha.comPerfil += doCargo.length - sem.length
    linha.semPerfil.push(...sem)
    linha.perfilApagado += sem.filter(({ perfilBeneficioId }) => perfilBeneficioId).length
  }
  // Roles with the most people lacking a profile come first; on a tie, those with no profile for
  // the role, then by name.
  const linhas = [...porChave.values()].sort(
    (a, b) =>
      b.semPerfil.length - a.semPerfil.length ||
      Number(!!a.perfil) - Number(!!b.perfil) ||
      compararTexto(a.funcao, b.funcao),
  )
  const comPerfil = linhas.reduce((soma, linha) => soma + linha.comPerfil, 0)
  const funcoesSemPerfil = linhas.filter(({ chave, perfil }) => !perfil && chave !== SEM_FUNCAO).length
  return {
    linhas,
    totais: { pessoas: fichas.length, comPerfil, semPerfil: fichas.length - comPerfil, funcoesSemPerfil },
  }
}

export type CoberturaDasFuncoes = ReturnType<typeof coberturaDasFuncoes>

export interface DivergenciaNoPat {
  empresaId: string
  beneficio: TipoDeVale
  valores: (ValorDoVale & { perfilId: string; nome: string; pessoas: number })[]
}

interface PedidoDasDivergencias extends Pick<ParametrosDoDp, 'patPorEmpresa'> {
  fichas: readonly Funcionario[]
  perfis: readonly PerfilBeneficio[]
  competencia?: Mes
  cobertoPelaConvencao?: (ficha: Funcionario, vale: TipoDeVale) => boolean
}

/** No PAT, o benefício tem o mesmo valor para todos os da empresa. */
export function divergenciasNoPat(pedido: PedidoDasDivergencias): DivergenciaNoPat[] {
  const { fichas, perfis, patPorEmpresa, competencia = competenciaAtual(), cobertoPelaConvencao } = pedido
  function valoresNaEmpresa(daEmpresa: readonly Funcionario[], vale: TipoDeVale) {
    const grupos = new Map<string, DivergenciaNoPat['valores'][number]>()
    for (const ficha of daEmpresa) {
      const perfil = perfilEfetivo(perfis, ficha, competencia)
      const valor = perfil && valorDoVale(perfil, vale)
      if (!perfil || !valor?.centavos || cobertoPelaConvencao?.(ficha, vale)) continue
      // Grouped by profile and not by value, so two profiles paying the same stay as two entries
      // with their own head counts.
      const grupo = grupos.get(perfil.id) ?? {
        ...valor,
        perfilId: perfil.id,
        nome: perfil.nome || 'Perfil sem nome',
        pessoas: 0,
      }
      grupos.set(perfil.id, { ...grupo, pessoas: grupo.pessoas + 1 })
    }
    return [...grupos.values()].sort((a, b) => b.pessoas - a.pessoas || compararTexto(a.nome, b.nome))
  }
  // Only companies marked exactly `true` are compared, once for VR and once for VA. Amount and
  // unit form the key in the last filter, so 3000 a month differs from 3000 in another unit, while
  // two profiles with equal amount and unit are no divergence.
  return [...agruparPor(fichas, ({ empresaId }) => empresaId ?? '')]
    .filter(([empresaId]) => patPorEmpresa?.[empresaId] === true)
    .flatMap(([empresaId, daEmpresa]) =>
      ALIMENTACAO.map(beneficio => ({ empresaId, beneficio, valores: valoresNaEmpresa(daEmpresa, beneficio) })),
    )
    .filter(({ valores }) => new Set(valores.map(({ centavos, unidade }) => `${centavos}/${unidade}`)).size > 1)
}
