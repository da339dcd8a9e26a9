/*
 * Prepares the parameters a price is made from and works out the taxes that go inside it.
 * parametrosDoPreco lays the saved commercial values over PRECIFICACAO_PADRAO, except those that
 * follow the law. tributosNoPreco takes the finished parameters, settles the regime and the day
 * whose law applies, asks tributosDoRegime for the tax load and, under Lucro Presumido, may swap
 * in the proposal's own IRPJ and CSLL rate.
 */
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import type { FamiliaDoCargo } from '@/faturamento/tributos/familias'
import { parametrosDosTributos as tributosDaBase } from '@/faturamento/tributos/parametrosDosTributos'
import { tributosDoRegime } from '@/faturamento/tributos/tributosDoRegime'
import { PERICULOSIDADE_MINIMA_PCT } from '@/folha/adicionais/adicionaisDeRisco'
import type { ParametrosDoPreco, RegimeDaProposta } from '@/folha/parametros/formacaoDoPreco'
import { CASCATA_PADRAO, ENCARGOS_PADRAO } from './encargosGrupos'

/** Um mês por ano de cada titular. */
const FERIAS_PCT = 8.33
export const TRIBUTO_PADRAO_PCT = 14.25

/**
 * Amounts are in cents and rates in percent. The list must keep an insumo whose name reads as
 * transport: precificacaoAutomatica looks it up here when it loads and takes for granted that it
 * exists.
 */
export const PRECIFICACAO_PADRAO: ParametrosDoPreco = {
  encargos: ENCARGOS_PADRAO,
  simplesNacional: false,
  insumos: [
    { id: 'uniforme', nome: 'Uniforme', por: 'pessoa', mensalCentavos: 5_000 },
    { id: 'epi', nome: 'EPI', por: 'pessoa', mensalCentavos: 3_500 },
    { id: 'exame', nome: 'Exame médico ocupacional', por: 'pessoa', mensalCentavos: 1_500 },
    {
      id: 'transporte',
      nome: 'Vale-transporte (ida e volta)',
      por: 'pessoa',
      valorDiaCentavos: 0,
      dias: 22,
      participacaoPct: 6,
      participacaoSobre: 'salario',
    },
    {
      id: 'refeicao',
      nome: 'Refeição / vale-alimentação',
      por: 'pessoa',
      valorDiaCentavos: 0,
      dias: 22,
      participacaoPct: 20,
      participacaoSobre: 'beneficio',
    },
  ],
  cascata: CASCATA_PADRAO,
  taxaUnicaPct: null,
  tributoPct: TRIBUTO_PADRAO_PCT,
  periculosidadePct: PERICULOSIDADE_MINIMA_PCT,
  custoArmamento: { desarmado: 0, naoLetal: 4_500, armado: 9_000 },
  coberturaFeriasPct: FERIAS_PCT,
  coberturaAbsenteismoPct: 5,
  coberturaTreinamentoPct: 0,
  reflexoDsrPct: 16.67,
  reposicaoNoModoPessoas: false,
}

/** Sem os campos que seguem a lei: deles vale o padrão, e não o que ficou guardado. */
function semOsCamposDaLei<P extends Partial<ParametrosDoPreco>>(parametros: P): P {
  const { seguirLei } = parametros
  if (!seguirLei) return parametros
  // A marked field is removed rather than set to undefined, because the spread in
  // parametrosDoPreco would copy undefined over the default. A saved 10 in a marked field whose
  // default is 8.33 therefore ends as 8.33.
  return Object.fromEntries(Object.entries(parametros).filter(([campo]) => seguirLei[campo] !== true)) as P
}

/** Os do ambiente, prontos para `precificarPostos`: o servidor refaz o preço com os mesmos. */
export const parametrosDoPreco = ({
  comercial,
  noturno,
  risco,
}: Pick<ParametrosDoDp, 'comercial' | 'noturno' | 'risco'>): ParametrosDoPreco => ({
  ...PRECIFICACAO_PADRAO,
  ...semOsCamposDaLei(comercial ?? {}),
  noturno,
  risco,
})

type DosTributos = Pick<
  ParametrosDoPreco,
  'irpjCsllPresumidoPct' | 'diaDaProposta' | 'receitaAnualCentavos' | 'anoDeVigencia' | 'simplesRbt12Centavos'
>

/**
 * Year and RBT12 are left out when empty or zero, so a zero RBT12 counts as not informed. A
 * missing day stays undefined, which lets tributosNoPreco fall back to today.
 */
export const parametrosDosTributos = (parametros: DosTributos) => ({
  irpjCsllPresumidoPct: parametros.irpjCsllPresumidoPct,
  dia: parametros.diaDaProposta,
  receitaAnualCentavos: parametros.receitaAnualCentavos ?? null,
  ...(parametros.anoDeVigencia && { ano: parametros.anoDeVigencia }),
  ...(parametros.simplesRbt12Centavos && { simplesRbt12Centavos: parametros.simplesRbt12Centavos }),
})

export const REGIMES_DA_PROPOSTA: Readonly<Record<RegimeDaProposta, string>> = {
  simples: 'Simples Nacional',
  presumido: 'Lucro Presumido',
  real: 'Lucro Real',
}
export const ehRegime = (valor: unknown): valor is RegimeDaProposta =>
  typeof valor === 'string' && Object.hasOwn(REGIMES_DA_PROPOSTA, valor)

/**
 * An explicit regime wins over the simplesNacional flag, which only decides when there is none;
 * without either, the price is made as Lucro Presumido.
 */
export const regimeDoPreco = ({
  regime,
  simplesNacional,
}: Pick<ParametrosDoPreco, 'regime' | 'simplesNacional'>): RegimeDaProposta =>
  regime ?? (simplesNacional ? 'simples' : 'presumido')

/** O dia cuja lei dá os tributos: o da proposta ou, num ano mais adiante do contrato, o primeiro dele. */
function diaDosTributos(dia: Dia, ano: number | undefined): Dia {
  // ISO days sort correctly as plain text. A proposal made in August for the same year keeps its
  // own day, since January 1 comes before it; for the following year, January 1 is later and wins.
  // The result never goes back before the proposal.
  const doAno = ano ? `${ano}-01-01` : dia
  return doAno > dia ? doAno : dia
}

/**
 * Compared with the label of each parcela by exact equality: if the two texts drift apart, the
 * proposal's own rate is no longer applied, and no error appears.
 */
const IRPJ_CSLL = 'IRPJ + CSLL'

/** Os tributos por dentro do preço de uma função, quando são calculados pelo regime. */
export function tributosNoPreco(parametros: ParametrosDoPreco, familia: FamiliaDoCargo, baseLegal?: BaseParaCalculo) {
  const { irpjCsllPresumidoPct, dia = hoje(), ano, ...receitas } = parametrosDosTributos(parametros)
  const regime = regimeDoPreco(parametros)
  // Under the Simples the RBT12 is the revenue that counts, when there is one; in the other cases
  // it is the annual revenue.
  const carga = tributosDoRegime(
    regime,
    familia,
    tributosDaBase(baseLegal).issPadraoDaProposta,
    {
      dia: diaDosTributos(dia, ano),
      receitaAnualCentavos: (regime === 'simples' && receitas.simplesRbt12Centavos) || receitas.receitaAnualCentavos,
    },
    baseLegal,
  )
  // The test is on the type, not on truthiness, so a rate of 0 typed in the proposal does replace
  // the calculated one.
  if (regime !== 'presumido' || typeof irpjCsllPresumidoPct !== 'number') return carga
  const parcelas = carga.parcelas.map(parcela =>
    parcela.rotulo === IRPJ_CSLL ? { ...parcela, pct: irpjCsllPresumidoPct } : parcela,
  )
  // The total must be summed again after the swap. Rounding to four decimal places removes
  // floating-point residue, as in 0.1 + 0.2.
  const totalPct = Math.round(parcelas.reduce((soma, { pct }) => soma + pct, 0) * 10_000) / 10_000
  return { ...carga, parcelas, totalPct }
}
