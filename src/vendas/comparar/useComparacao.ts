/*
 * Turns the scenario chosen on screen into a full comparison, plus what the prices would be under
 * other conventions and other tax regimes. compararCenario prepares the calendar and base
 * parameters once, then runs one inner function for the chosen combination and again for each
 * alternative. The hook reruns this when an input changes. cenarioPossivel is the step that
 * replaces impossible values, and it has to run first, since the calculation indexes
 * FUNCIONAMENTOS and slices contrato directly.
 */
import { useMemo } from 'react'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import type { Dia, Mes } from '@/data/calendario/dias'
import { feriadosDoAno } from '@/data/calendario/feriados'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import { DIAS_DA_SEMANA } from '@/escalas/jornada/diasDaEscalaSemanal'
import { familiaDoCargo } from '@/faturamento/tributos/familias'
import type { ParametrosDoPreco } from '@/folha/parametros/formacaoDoPreco'
import { ehRegime, parametrosDoPreco, REGIMES_DA_PROPOSTA, regimeDoPreco, tributosNoPreco } from '../precos/parametros'
import type { Armamento } from '../precos/tipos'
import { diaDaViradaNoPrazo, FUNCIONAMENTOS, type Funcionamento } from './cenarioDoPosto'
import { type ComparacaoDeEscalas, compararEscalas } from './compararEscalas'
import { precoNaConvencao } from './convencaoNoPreco'
import type { PostoAComparar } from './encaixeDaEscala'
import type { AlternativaDePreco } from './pecasDaComparacao'

export interface Cenario {
  posto: string
  funcao: string
  inicio: string
  fim: string
  funciona: Funcionamento
  /** As de fora, separadas por vírgula; vazia, todas entram. */
  semEscalas: string
  periculosidade: boolean
  insalubridade: string
  armamento: Armamento
  /**
   * Centavos per day, passed unchanged to vtDiaCentavos.
   */
  vale: number
  feriado: boolean
  intervalo: boolean
  inteiras: boolean
  uf: string
  municipio: string
  empresa: string
  convencao: string
  regime: string
  contrato: Mes
  prazo: number
}

/**
 * contrato is left out because a start month has no fixed default; cenarioPossivel fills it from
 * the month its caller supplies.
 */
export const CENARIO_DE_SEMPRE: Omit<Cenario, 'contrato'> = {
  posto: '',
  funcao: '',
  inicio: '07:00',
  fim: '07:00',
  funciona: 'sempre',
  semEscalas: '',
  periculosidade: false,
  insalubridade: '',
  armamento: 'desarmado',
  vale: 0,
  feriado: true,
  intervalo: false,
  inteiras: true,
  uf: '',
  municipio: '',
  empresa: '',
  convencao: '',
  regime: '',
  prazo: 12,
}

/**
 * Names are compared whole and without trimming, so a list of excluded scales must have no spaces
 * around its commas.
 */
export const escalasDoCenario = ({ funciona, semEscalas }: Cenario): string[] =>
  FUNCIONAMENTOS[funciona].escalas.filter(tipo => !semEscalas.split(',').includes(tipo))

/**
 * The unhealthy-work percentage arrives as text: '20' becomes 20, while blank or non-numeric text
 * becomes 0.
 */
export const postoDoCenario = (cenario: Cenario): PostoAComparar => ({
  funcao: cenario.funcao,
  horaInicio: cenario.inicio,
  horaFim: cenario.fim,
  periculosidade: cenario.periculosidade,
  insalubridadePct: Number(cenario.insalubridade) || 0,
  armamento: cenario.armamento,
  vtDiaCentavos: cenario.vale,
  todosOsDias: cenario.funciona === 'sempre',
})

/**
 * Um endereço escrito à mão pode pedir um horário que não se oferece, ou mês nenhum; e quem muda o lugar deixa para trás a
 * convenção do outro, que iria para a proposta sem estar na conta.
 */
export const cenarioPossivel = (
  cenario: Cenario,
  contrato: Mes,
  doLugar: readonly Pick<ConvencaoDaBiblioteca, 'id'>[],
): Cenario => ({
  ...cenario,
  contrato: cenario.contrato || contrato,
  convencao: doLugar.some(({ id }) => id === cenario.convencao) ? cenario.convencao : '',
  funciona: Object.hasOwn(FUNCIONAMENTOS, cenario.funciona) ? cenario.funciona : 'sempre',
})

/**
 * An unrecognised regime returns the same parameters untouched. A recognised one also switches tax
 * to calculated mode and sets simplesNacional to match, so the three fields do not contradict one
 * another.
 */
const comRegime = (parametros: ParametrosDoPreco, regime: string): ParametrosDoPreco =>
  ehRegime(regime)
    ? {
        ...parametros,
        regime,
        simplesNacional: regime === 'simples',
        modoTributo: 'calculado',
      }
    : parametros

export interface Comparacoes {
  comparacao: ComparacaoDeEscalas
  /** A convenção escolhida não cobre a função, e o preço é o da empresa. */
  convencaoNaoServe?: string
  porConvencao: AlternativaDePreco[]
  porRegime: AlternativaDePreco[]
}

interface Pedido {
  cenario: Cenario
  config: ParametrosDoDp
  /** As do lugar, mais a escolhida. */
  convencoes: readonly ConvencaoDaBiblioteca[]
  hoje: Dia
}

/** A comparação do cenário, e o que mudaria com outra convenção ou outro regime. */
export function compararCenario(
  { cenario, config, convencoes, hoje }: Pedido,
  baseLegal: BaseParaCalculo = fonteDaBase(),
): Comparacoes {
  const ano = Number(cenario.contrato.slice(0, 4))
  // State and city are needed together; with one missing, the calendar receives no place.
  const local = cenario.uf && cenario.municipio ? { uf: cenario.uf, municipio: cenario.municipio } : null
  const calendario = { feriadosExtras: config.feriadosExtras, feriadosLocais: config.feriadosLocais, local }
  // Holidays cover the calendar year in which the contract starts, even when the term runs into
  // the next. With the option off the list is empty.
  const feriados = cenario.feriado ? [...feriadosDoAno(ano, calendario).keys()] : []
  const base: ParametrosDoPreco = {
    ...parametrosDoPreco(config),
    diaDaProposta: hoje,
    anoDeVigencia: ano,
    diaDaJornada: diaDaViradaNoPrazo(cenario.contrato, cenario.prazo) ?? hoje,
  }
  // The convention is applied first and the regime over its parameters, so a chosen regime
  // overrides what the convention step returned. Scales, post and rules otherwise come from the
  // same scenario, which keeps the alternatives comparable.
  const comparar = (convencao: ConvencaoDaBiblioteca | undefined, regime: string) => {
    const preco = precoNaConvencao({ convencao, funcao: cenario.funcao, config, parametros: base, dia: hoje })
    const regras = {
      pessoasInteiras: cenario.inteiras,
      diasDaSemana: FUNCIONAMENTOS[cenario.funciona].dias ?? DIAS_DA_SEMANA,
      feriados,
      feriadoPagoNo12x36: preco.feriadoPagoNo12x36,
      intervaloPago: cenario.intervalo,
    }
    const cfg = comRegime(preco.parametros, regime)
    const posto = postoDoCenario(cenario)
    const pedido = { escalas: escalasDoCenario(cenario), posto, regras, cfg, cargos: preco.cargos }
    const comparacao = compararEscalas(pedido, baseLegal)
    return { ...preco, comparacao }
  }
  const escolhida = convencoes.find(({ id }) => id === cenario.convencao)
  // Used just to mark a column as in use. Without a chosen regime it is inferred from the company
  // parameters when tax is calculated; otherwise it stays blank and no regime is marked.
  const regimeEmUso = cenario.regime || (base.modoTributo === 'calculado' ? regimeDoPreco(base) : '')
  const { comparacao, naoServe: convencaoNaoServe } = comparar(escolhida, cenario.regime)
  return {
    comparacao,
    convencaoNaoServe,
    // Sem o lugar, seriam as do país inteiro.
    porConvencao: (cenario.uf ? convencoes : []).map(convencao => {
      // These names shadow the outer ones: here they belong to the convention in this column, not
      // to the chosen one.
      const { comparacao, salarioCentavos, naoServe } = comparar(convencao, cenario.regime)
      return {
        id: convencao.id,
        titulo: convencao.nome,
        subtitulo: `salário de ${formatarCentavos(salarioCentavos)}`,
        emUso: convencao === escolhida,
        naoServe,
        escalas: comparacao.escalas,
      }
    }),
    porRegime: Object.keys(REGIMES_DA_PROPOSTA).map(regime => {
      // The subtitle rate comes from the base parameters, while the prices below still use the
      // chosen convention with this regime.
      const tributos = tributosNoPreco(comRegime(base, regime), familiaDoCargo(cenario.funcao), baseLegal)
      return {
        id: regime,
        titulo: tributos.rotulo,
        subtitulo: tributos.parcelas.length
          ? `${percentualEmTexto(tributos.totalPct)} de tributos`
          : 'alíquota ainda não publicada',
        emUso: regime === regimeEmUso,
        naoServe: tributos.impedimento,
        escalas: comparar(escolhida, regime).comparacao.escalas,
      }
    }),
  }
}

export function useComparacao({ cenario, config, convencoes, hoje }: Pedido): Comparacoes | null {
  const baseLegal = useFonteDaBase()
  // Dependencies are compared by reference, so callers should keep cenario, config and convencoes
  // stable between renders. A new object repeats the whole work: one main comparison, one per
  // convention when a state is set, and one per regime. Without a function there is nothing to
  // price and the result is null.
  return useMemo(
    () => (cenario.funcao ? compararCenario({ cenario, config, convencoes, hoje }, baseLegal) : null),
    [cenario, config, convencoes, hoje, baseLegal],
  )
}
