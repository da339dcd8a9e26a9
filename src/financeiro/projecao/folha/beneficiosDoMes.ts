/*
 * Prices the VT, VR and VA purchase of a month for a group of people, and separately picks out of
 * the expenses the benefit orders already launched. The purchase goes person by person, adding up
 * what is to be loaded, and the people with VT are then passed on together so the operators' fees
 * can be worked out over the group. The launched orders serve to tell which estimates have been
 * replaced by a real expense.
 */
import {
  type Beneficio,
  calcularCompraDoMes,
  type OpcoesDaCompra,
  pessoaRecebeBeneficio,
} from '@/beneficios/compraDeBeneficio'
import { resumoVtPorSistema, type VtDaPessoa } from '@/beneficios/transporte/vtPorCartao'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Funcionario } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Mes } from '@/data/calendario/dias'
import { type Despesa, ORIGEM_DO_PEDIDO_DE_BENEFICIO } from '@/data/lancamentos/despesa'
import { paraCentavos } from '@/faturamento/fatura/leitura'

const BENEFICIOS: readonly Beneficio[] = ['VT', 'VR', 'VA']

export interface PedidoDeBeneficioLancado {
  competencia: Mes
  beneficio: Beneficio
  empresaId: string
  carregarCentavos: number
  taxaCentavos: number
}

export const pedidosDeBeneficioLancados = (despesas: readonly Despesa[]): PedidoDeBeneficioLancado[] =>
  despesas.flatMap(({ origem, status, empresaId, beneficioPedido: pedido }) => {
    // Searching the known list, rather than trusting the stored value, gives a typed benefit and
    // drops an order whose benefit is missing or unknown.
    const beneficio = BENEFICIOS.find(um => um === pedido?.beneficio)
    if (origem !== ORIGEM_DO_PEDIDO_DE_BENEFICIO || status === 'Cancelada' || !pedido?.competencia || !beneficio)
      return []
    return {
      competencia: pedido.competencia.slice(0, 7),
      beneficio,
      empresaId: empresaId ?? '',
      carregarCentavos: paraCentavos(pedido.carregarCentavos),
      taxaCentavos: paraCentavos(pedido.taxaCentavos),
    }
  })

export interface FontesDaCompra {
  config: ParametrosDoDp
  compraDe: (pessoa: Funcionario, competencia: Mes) => Omit<OpcoesDaCompra, 'competencia'>
}

function taxasDoTransporte(
  pessoas: VtDaPessoa[],
  config: ParametrosDoDp,
  competencia: Mes,
  baseLegal: BaseParaCalculo,
) {
  const { tarifasVT: tabela = [], integracoesVT: integracoes = [], taxasDasOperadorasVT: taxas } = config
  const pedido = { pessoas, competencia, tabela, integracoes, taxas, compraPorEmpresa: config.operadorasPorEmpresa }
  // Systems without a fee, or with a fee of zero, are left out, so the list holds just what adds
  // to the cost.
  return resumoVtPorSistema(pedido, baseLegal).flatMap(({ sistema, nome, taxa, taxaCentavos, taxaPorPadrao }) =>
    sistema && taxa && taxaCentavos > 0
      ? { ...taxa, sistema, nome, centavos: taxaCentavos, porPadrao: taxaPorPadrao }
      : [],
  )
}

/** `vr` traz a alimentação dentro; `va` diz quanto dele ela é. */
export function compraDeBeneficiosDoMes(
  pessoas: readonly Funcionario[],
  { compraDe, config }: FontesDaCompra,
  competencia: Mes,
  baseLegal: BaseParaCalculo,
) {
  const cargas = { VT: 0, VR: 0, VA: 0 }
  const comTransporte: VtDaPessoa[] = []
  for (const func of pessoas) {
    const dela = BENEFICIOS.filter(beneficio => pessoaRecebeBeneficio(func, competencia, beneficio))
    if (!dela.length) continue
    try {
      // The three purchases come from one calculation, but the loop below adds just the benefits
      // this person receives. If the calculation throws, nothing of the person has been added yet:
      // they are left out with a warning and the others go on.
      const {
        vt: VT,
        vr: VR,
        va: VA,
      } = calcularCompraDoMes(func, config, { ...compraDe(func, competencia), competencia }, baseLegal)
      for (const beneficio of dela) cargas[beneficio] += { VT, VR, VA }[beneficio].carregarCentavos
      if (dela.includes('VT')) comTransporte.push({ ...VT, func })
    } catch {
      console.warn('compra do mês não calculada para', func.nome || func.id)
    }
  }
  const taxasVT = taxasDoTransporte(comTransporte, config, competencia, baseLegal)
  const taxaVT = taxasVT.reduce((soma, { centavos }) => soma + centavos, 0)
  // With 30000 of VR and 20000 of VA, `vr` is 50000 and `va` is 20000, so adding the two would
  // count VA twice.
  return { vt: cargas.VT, vr: cargas.VR + cargas.VA, va: cargas.VA, fonte: 'pedido' as const, taxaVT, taxasVT }
}

export type CompraDeBeneficiosDoMes = ReturnType<typeof compraDeBeneficiosDoMes>
