/*
 * Works out what each person buys of one benefit in one month. People are picked by the contract
 * valid in that month, an account covering all three benefits is calculated for each, and the part
 * for the requested benefit is reshaped into a common form, with its explanations, credit day,
 * late-payment fine and split by card. The last two functions take the person, post and schedule
 * out of the result and put them back, so the account can travel without them.
 */
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import type { Funcionario } from '@/cadastro/tipos'
import type { Mes, Periodo } from '@/data/calendario/dias'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { type Beneficio, type CompraDoMes, calcularCompraDoMes, pessoaRecebeBeneficio } from '../compraDeBeneficio'
import type { PoliticaDaPessoa } from '../politica/escolha'
import { dividirVtPorCartao } from '../transporte/vtPorCartao'
import type { BaseDoPedido } from './baseDoPedido'
import { lugarNoMes } from './lugarNoMes'
import { ehDiaDoMes } from './prazos'
import type { CompraDaPessoaNoMes, CreditoDaLinha } from './tipos'

type Politica = Pick<PoliticaDaPessoa, 'recuo' | 'usadas' | 'vt'>

/**
 * VT has its own single rule; for VR and VA the first matching item with a credit rule, in policy
 * order, is taken, and later ones are not tried.
 */
function creditoDaPolitica({ recuo, usadas, vt }: Politica, beneficio: Beneficio): CreditoDaLinha | null {
  const [achado] =
    beneficio === 'VT'
      ? [{ regra: vt?.credito, politica: vt?.politicaNome ?? '' }]
      : usadas.flatMap(({ nome, alimentacao }) =>
          (alimentacao ?? []).flatMap(item =>
            item?.tipo === beneficio && item.credito ? { regra: item.credito, politica: nome } : [],
          ),
        )
  // Of several valid days the earliest counts: [20, 5] gives 5. No rule, no valid day or a
  // fallback policy (`recuo`) gives null.
  const dias = achado?.regra?.dias?.filter(ehDiaDoMes) ?? []
  if (recuo || !achado?.regra || !dias.length) return null
  const { texto, clausula } = achado.regra
  return { dia: Math.min(...dias), texto, clausula, politica: achado.politica }
}

/**
 * The same note must contain "multa" and a word starting with "atras", in either case: "Multa de
 * 2% por atraso" matches, a fine for anything else does not. The first match in policy order wins.
 */
function multaDaPolitica({ usadas }: Pick<Politica, 'usadas'>): string | null {
  for (const { nome, observacoes } of usadas) {
    const multa = observacoes?.find(texto => /multa/i.test(texto) && /\batras/i.test(texto))
    if (multa) return `${nome}: ${multa}`
  }
  return null
}

/** O valor do perfil é do mês inteiro: compra-se e usa-se como uma unidade só, e não um por dia. */
export const vtPorMes = ({ vt, perfil }: Pick<CompraDoMes, 'vt' | 'perfil'>): boolean =>
  vt.origemValor === 'perfil' && perfil?.vtUnidade === 'mes'

function transporte(compra: CompraDoMes) {
  const { valorDiaCentavos, carregarCentavos, descontoCentavos, foraPorque, avisos } = compra.vt
  // A monthly pass counts as one unit when there is something to load and zero when there is not.
  // By day, 22 days at 1000 centavos read as 22 × 1000 = 22000.
  const dias = vtPorMes(compra) ? Math.sign(carregarCentavos) : compra.vt.dias
  const explicacao = vtPorMes(compra)
    ? `${formatarCentavos(carregarCentavos)} por mês, pelo perfil de benefício`
    : `${dias} dia(s) × ${formatarCentavos(valorDiaCentavos)} = ${formatarCentavos(carregarCentavos)}`
  const porQue = [compra.dias.explicacaoVT, ...avisos].filter(Boolean)
  return { dias, valorDiaCentavos, carregarCentavos, descontoCentavos, foraPorque, explicacao, porQue }
}

/**
 * The co-payment is renamed to `descontoCentavos`, so food and transport come out in the same
 * shape.
 */
function alimentacao(compra: CompraDoMes, beneficio: 'VR' | 'VA') {
  const { coparticipacaoCentavos, explicacao, ...carga } = beneficio === 'VR' ? compra.vr : compra.va
  // VA falls back to the VR explanation of the days when it has none of its own.
  const dosDias = (beneficio === 'VA' && compra.dias.explicacaoVA) || compra.dias.explicacaoVR
  const porQue = [dosDias, ...explicacao].filter(Boolean)
  return { ...carga, descontoCentavos: coparticipacaoCentavos, explicacao: explicacao.join(' '), porQue }
}

interface MesDaCompra {
  competencia: Mes
  beneficio: Beneficio
  /** Só no pedido avulso. */
  periodo?: Periodo | null
}

/** Uma conta só serve aos três benefícios. */
export function contaDaPessoa(func: Funcionario, base: BaseDoPedido, competencia: Mes, periodo?: Periodo | null) {
  const { hoje, baseLegal } = base
  const lugar = lugarNoMes(base, func, competencia)
  const compra = calcularCompraDoMes(func, base.noMes(competencia).config, { ...lugar, periodo, hoje }, baseLegal)
  // The place is returned along with the account so that `compraDaPessoa` need not look it up
  // again.
  return { escala: lugar.escala, posto: lugar.posto, compra }
}

/**
 * Pass the last argument to reuse one account for several benefits. It must come from the same
 * person, month and period, as nothing here checks that it does.
 */
export function compraDaPessoa(
  func: Funcionario,
  base: BaseDoPedido,
  { competencia, beneficio, periodo }: MesDaCompra,
  { escala, posto, compra } = contaDaPessoa(func, base, competencia, periodo),
): CompraDaPessoaNoMes {
  const { baseLegal } = base
  // As passagens do mês, como na conta: por outras, o valor do dia não fecharia com a rota nem se dividiria pelos cartões.
  const { config } = base.noMes(competencia)
  const { politica } = compra
  const carga = beneficio === 'VT' ? transporte(compra) : alimentacao(compra, beneficio)
  const tarifas = { competencia, tabela: config.tarifasVT ?? [], integracoes: config.integracoesVT ?? [] }
  const cartoes = beneficio === 'VT' ? dividirVtPorCartao({ func, ...carga }, tarifas, baseLegal) : null
  const salario = beneficio === 'VT' ? (func.salarioCentavos ?? 0) : 0
  // The share of salary is rounded to one decimal: 18000 of 250000 centavos gives 72 / 10 = 7.2.
  // It is null without a salary, which avoids dividing by zero, and outside VT. Day reductions are
  // read from the field of the benefit (`tiraVT`, for instance), and those that took nothing off
  // are left out.
  return {
    func,
    posto,
    escala,
    ...carga,
    convencao: politica.usadas[0]?.nome ?? null,
    recuo: politica.recuo,
    porQueRecuo: politica.porQueRecuo || null,
    descontosDoMes: compra.dias.descontos
      .map(desconto => ({ n: desconto[`tira${beneficio}`], rotulo: desconto.rotulo }))
      .filter(({ n }) => n > 0),
    credito: creditoDaPolitica(politica, beneficio),
    multaPorAtraso: multaDaPolitica(politica),
    vtPctDoSalario: salario > 0 ? Math.round((carga.carregarCentavos * 1000) / salario) / 10 : null,
    porCartao: cartoes?.partes ?? [],
    semCartao: cartoes?.fora ?? null,
  }
}

/** Todos os que recebem o benefício no mês, no contrato que valia nele; com `ids`, só eles. */
export function quemCompra(
  { funcionarios }: BaseDoPedido,
  competencia: Mes,
  beneficio: Beneficio,
  ids?: Iterable<string> | null,
): Funcionario[] {
  // Null or absent `ids` means everyone, but an empty list means nobody.
  const escolhidos = ids && new Set(ids)
  // The contract of the month is applied before the benefit test, so someone who changed contract
  // later is judged, and returned, as they were then.
  return funcionarios
    .filter(({ id }) => !escolhidos || escolhidos.has(id))
    .map(func => noContratoDoMes(func, competencia))
    .filter(func => pessoaRecebeBeneficio(func, competencia, beneficio))
}

/**
 * Each account is calculated afresh here. To get several benefits for the same people, call
 * `contaDaPessoa` once and hand its result to `compraDaPessoa`.
 */
export const comprasDoMes = (
  base: BaseDoPedido,
  competencia: Mes,
  beneficio: Beneficio,
  { periodo, ids }: { periodo?: Periodo | null; ids?: Iterable<string> | null } = {},
): CompraDaPessoaNoMes[] =>
  quemCompra(base, competencia, beneficio, ids).map(func =>
    compraDaPessoa(func, base, { competencia, beneficio, periodo }),
  )

/** Sem os registros, que quem pediu a conta já tem: o que volta de outra linha de trabalho. */
export type ContaDaCompra = Omit<CompraDaPessoaNoMes, 'func' | 'posto' | 'escala'>

/**
 * Naming the three records in the pattern removes them; a new field of the purchase travels along
 * by itself.
 */
export function soAConta({ func: _, posto: __, escala: ___, ...conta }: CompraDaPessoaNoMes): ContaDaCompra {
  return conta
}

export function comOsRegistros(
  conta: ContaDaCompra,
  func: Funcionario,
  base: BaseDoPedido,
  competencia: Mes,
): CompraDaPessoaNoMes {
  // Post and schedule are looked up again in the base, so `base` and `competencia` must be those
  // of the original calculation, and `func` the person as `quemCompra` returned them.
  const { escala, posto } = lugarNoMes(base, func, competencia)
  return { func, escala, posto, ...conta }
}
