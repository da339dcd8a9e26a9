/*
 * Gathers the tax warnings of a proposal into one list. The alerts worked out from roles, cities
 * and regime start it, and the checks against the company record and the legal rate then add to
 * that same array in place. A proposal without roles leaves before the company checks, and only a
 * calculated Lucro Presumido price reaches the IRPJ + CSLL comparison. Nothing here changes a
 * parameter: the result is text for someone to read.
 */
import type { Empresa } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import {
  type AlertaTributario,
  alertasTributariosDaProposta,
} from '@/faturamento/tributos/alertasTributariosDaProposta'
import { irpjCsllNaMargemHoje } from '@/faturamento/tributos/lucroPresumido'
import type { ParametrosDoPreco } from '@/folha/parametros/formacaoDoPreco'
import { conferirRat, ENCARGOS_PADRAO } from '../precos/encargosGrupos'
import { parametrosDosTributos, REGIMES_DA_PROPOSTA, regimeDoPreco } from '../precos/parametros'
import { cargosDaProposta } from './dadosDoDocumento'
import type { Proposta } from './tipos'

/**
 * In percentage points, half of the last decimal that emPontos shows. Without this margin, 7.684
 * against 7.68 would raise a warning in which both numbers read 7,68.
 */
const DIFERENCA_QUE_CONTA = 0.005

const emPontos = (pct: number): string => pct.toLocaleString('pt-BR', { maximumFractionDigits: 2 })

function cidadesDaProposta({ itens, local }: Pick<Proposta, 'itens' | 'local'>): string[] {
  // A blank or missing municipio becomes an empty array, which flatMap drops. A city shared by two
  // posts stays in the list twice.
  const dosPostos = itens.flatMap(({ municipio }) => municipio?.trim() || [])
  // The proposal's local counts only when no item names a city; if it is blank too, the list is
  // empty.
  return dosPostos.length ? dosPostos : [local?.trim() ?? ''].filter(Boolean)
}

/**
 * A cópia, o rascunho e os parâmetros comerciais guardam o regime de quando se fizeram. Com um percentual único, o que ele ainda muda
 * são os encargos, e só se de um dos lados for o Simples.
 */
export function avisoDoRegime(
  parametros: Pick<ParametrosDoPreco, 'regime' | 'simplesNacional' | 'modoTributo'>,
  empresa: Pick<Empresa, 'regimeTributario'> | null | undefined,
): string | null {
  const doPreco = regimeDoPreco(parametros)
  const daEmpresa = empresa?.regimeTributario
  if (!daEmpresa || daEmpresa === doPreco) return null
  const peloRegime = parametros.modoTributo === 'calculado'
  if (!peloRegime && daEmpresa !== 'simples' && doPreco !== 'simples') return null
  return `A empresa é do ${REGIMES_DA_PROPOSTA[daEmpresa]}, e o preço usa os ${peloRegime ? 'tributos' : 'encargos'} do ${REGIMES_DA_PROPOSTA[doPreco]}.`
}

/** O que pode dar errado nos tributos desta proposta. */
export function avisosFiscaisDaProposta(
  proposta: Pick<Proposta, 'itens' | 'local'>,
  parametros: ParametrosDoPreco,
  empresa: Pick<Empresa, 'cnaePreponderante' | 'fap' | 'regimeTributario'> | null | undefined,
  baseLegal?: BaseParaCalculo,
): AlertaTributario[] {
  const regime = regimeDoPreco(parametros)
  const cargos = cargosDaProposta(proposta)
  const avisos = alertasTributariosDaProposta({
    cargos,
    simplesNacional: parametros.simplesNacional,
    regime,
    municipios: cidadesDaProposta(proposta),
  })
  if (!cargos.length) return avisos

  const doRegime = avisoDoRegime(parametros, empresa)
  // Goes to the front, ahead of the alerts already in the list; the later checks go to the end.
  if (doRegime) avisos.unshift({ gravidade: 'atencao', titulo: 'Regime da empresa', detalhe: doRegime })
  const doRat = conferirRat(parametros.encargos ?? ENCARGOS_PADRAO, {
    cnae: empresa?.cnaePreponderante,
    fap: empresa?.fap,
  })
  if (doRat) avisos.push({ gravidade: 'atencao', titulo: 'RAT (seguro acidente) da empresa', detalhe: doRat })

  if (regime !== 'presumido' || parametros.modoTributo !== 'calculado') return avisos
  const { irpjCsllPresumidoPct: informado, dia, receitaAnualCentavos } = parametrosDosTributos(parametros)
  const { margemPct: daLei } = irpjCsllNaMargemHoje({ dia, receitaAnualCentavos }, baseLegal)
  // The type check comes first, so a rate nobody filled in gives no warning. The difference counts
  // both ways: a rate above the legal one is reported as well.
  if (typeof informado === 'number' && Math.abs(informado - daLei) >= DIFERENCA_QUE_CONTA)
    avisos.push({
      gravidade: 'atencao',
      titulo: 'IRPJ + CSLL do Lucro Presumido',
      detalhe: `A lei dá ${emPontos(daLei)}% da receita (o imposto do próximo real faturado, já com o adicional de 10% do IRPJ); os Parâmetros dizem ${emPontos(informado)}%. O que está nos Parâmetros continua valendo — use "Usar o valor da lei" lá se não houver motivo. Um percentual menor que o da lei deixa o imposto sem ninguém que o pague.`,
    })
  return avisos
}
