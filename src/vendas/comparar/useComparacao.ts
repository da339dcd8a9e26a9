import { useMemo } from 'react'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import type { Dia, Mes } from '@/data/calendario/dias'
import { feriadosDoAno } from '@/data/calendario/feriados'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import { DIAS_DA_SEMANA } from '@/escalas/jornada/diasDaEscalaSemanal'
import { familiaDoCargo } from '@/faturamento/tributos/familias'
import { compararRegimes } from '@/faturamento/tributos/tributosDoRegime'
import type { ParametrosDoDp } from '@/folha/parametros'
import { parametrosDoPreco, regimeDoPreco } from '../precos/parametros'
import type { Armamento, ParametrosDoPreco, RegimeDaProposta } from '../precos/tipos'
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

export const escalasDoCenario = ({ funciona, semEscalas }: Cenario): string[] =>
  FUNCIONAMENTOS[funciona].escalas.filter(tipo => !semEscalas.split(',').includes(tipo))

export const postoDoCenario = (cenario: Cenario): PostoAComparar => ({
  funcao: cenario.funcao,
  horaInicio: cenario.inicio,
  horaFim: cenario.fim,
  periculosidade: cenario.periculosidade,
  insalubridadePct: Number(cenario.insalubridade) || 0,
  armamento: cenario.armamento,
  vtDiaCentavos: cenario.vale,
})

const comRegime = (parametros: ParametrosDoPreco, regime: string): ParametrosDoPreco =>
  regime
    ? {
        ...parametros,
        regime: regime as RegimeDaProposta,
        simplesNacional: regime === 'simples',
        modoTributo: 'calculado',
      }
    : parametros

export interface Comparacoes {
  comparacao: ComparacaoDeEscalas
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
export function compararCenario({ cenario, config, convencoes, hoje }: Pedido): Comparacoes {
  const ano = Number(cenario.contrato.slice(0, 4))
  const local = cenario.uf && cenario.municipio ? { uf: cenario.uf, municipio: cenario.municipio } : null
  const calendario = { feriadosExtras: config.feriadosExtras, feriadosLocais: config.feriadosLocais, local }
  const feriados = cenario.feriado ? [...feriadosDoAno(ano, calendario).keys()] : []
  const base: ParametrosDoPreco = {
    ...parametrosDoPreco(config),
    diaDaProposta: hoje,
    diaDaJornada: diaDaViradaNoPrazo(cenario.contrato, cenario.prazo) ?? hoje,
  }
  const comparar = (convencao: ConvencaoDaBiblioteca | undefined, regime: string) => {
    const preco = precoNaConvencao({ convencao, funcao: cenario.funcao, config, parametros: base, dia: hoje })
    const comparacao = compararEscalas({
      escalas: escalasDoCenario(cenario),
      posto: postoDoCenario(cenario),
      regras: {
        pessoasInteiras: cenario.inteiras,
        diasDaSemana: FUNCIONAMENTOS[cenario.funciona].dias ?? DIAS_DA_SEMANA,
        feriados,
        feriadoPagoNo12x36: preco.feriadoPagoNo12x36,
        intervaloPago: cenario.intervalo,
      },
      cfg: comRegime(preco.parametros, regime),
      cargos: preco.cargos,
    })
    return { ...preco, comparacao }
  }
  const escolhida = convencoes.find(({ id }) => id === cenario.convencao)
  const regimeEmUso = cenario.regime || (base.modoTributo === 'calculado' ? regimeDoPreco(base) : '')
  return {
    comparacao: comparar(escolhida, cenario.regime).comparacao,
    porConvencao: convencoes.map(convencao => {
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
    porRegime: compararRegimes([familiaDoCargo(cenario.funcao)], undefined, { dia: hoje }).map(
      ({ regime, rotulo, totalPct, impedimento }) => ({
        id: regime,
        titulo: rotulo,
        subtitulo: `${percentualEmTexto(totalPct)} de tributos`,
        emUso: regime === regimeEmUso,
        naoServe: impedimento,
        escalas: comparar(escolhida, regime).comparacao.escalas,
      }),
    ),
  }
}

export const useComparacao = ({ cenario, config, convencoes, hoje }: Pedido): Comparacoes | null =>
  useMemo(
    () => (cenario.funcao ? compararCenario({ cenario, config, convencoes, hoje }) : null),
    [cenario, config, convencoes, hoje],
  )
