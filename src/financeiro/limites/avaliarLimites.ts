/*
 * Measures spending against each active limit, for one month and, where the limit has an annual
 * ceiling, from January to that month. avaliadorDeLimites groups expenses, orders, invoices and
 * contracts once and returns a function that can be called for several months. Month and year
 * follow the same path: contraOTeto does the sums and situacaoDe picks the verdict. avaliarLimites
 * runs this for a single month and puts the worst first, while primeiroMesDosLimites tells how far
 * back the data must reach.
 */
import { type Dia, diasEntre, type Mes, mesAnterior, mesesEntre } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { inteiroPositivo, percentualEmTexto } from '@/data/texto/numeros'
import { clientesQueTeve } from '@/faturamento/contratos/contratoNoMes'
import { andamentoDoMes, ritmoDoMes } from '../orcamento/ritmoDoMes'
import { percentualSobre } from '../percentual'
import { nomeDoAlvo } from './alvos'
import {
  type Consumo,
  contasFixasPorLancar,
  type GastoDoMes,
  gastosPorLimite,
  pedidosEmAberto,
  separarPorLimite,
  somarConsumo,
  vigiasDosLugares,
} from './consumo'
import { coberturaDeCentros } from './gastoSemLimite'
import { MESES_DA_MEDIA, type ReceitaDoCliente, receitaDoCliente } from './receitaDoCliente'
import { alertaDoLimite } from './registroDoLimite'
import {
  type AvaliacaoDoAno,
  DA_PIOR_A_MELHOR,
  type DadosDoMes,
  type DadosDosLimites,
  ehPercentual,
  type LimiteDeGasto,
  type LinhaDoLimite,
  limiteAtivo,
  type OrigemDaReceita,
  passouDoTeto,
  type SituacaoDoLimite,
  type Teto,
} from './tipos'

/** Um pedido esquecido em aberto não pesa no mês corrente para sempre. */
const DIAS_DO_PEDIDO_EM_ABERTO = 45
/**
 * No annual pace is projected below two twelfths of the year, reached on the last day of February;
 * with less, one large bill would distort the projection.
 */
const FRACAO_MINIMA_DO_RITMO = 2 / 12

const BASE_DO_PERCENTUAL: Record<OrigemDaReceita, string> = {
  faturas: 'da receita faturada no mês',
  contrato: 'do valor mensal do contrato',
  media: 'da média faturada nos meses anteriores',
  nenhuma: 'da receita — sem receita para calcular',
}

const SEM_RECEITA: ReceitaDoCliente = { centavos: 0, origem: 'nenhuma' }
/**
 * Shared by every limit and month without spending, so it must not be changed in place.
 */
const SEM_GASTO: GastoDoMes = { centavos: 0, variavelCentavos: 0 }

const janeiroDe = (mes: Mes): Mes => `${mes.slice(0, 4)}-01`

/** De que mês em diante é preciso ter os títulos para avaliar estes limites. */
export function primeiroMesDosLimites(limites: readonly LimiteDeGasto[], mes: Mes): Mes {
  // For 2024-05 an annual limit pulls the start to 2024-01. A limit by client goes back
  // MESES_DA_MEDIA months more, because its revenue may come from an average of earlier months.
  const inicio = limites.some(({ anual }) => anual) ? janeiroDe(mes) : mes
  return limites.some(({ escopo }) => escopo === 'cliente') ? mesAnterior(inicio, MESES_DA_MEDIA) : inicio
}

/**
 * One limit with its sources. Spending and revenue are asked for by month, while pedidos holds all
 * open orders of the limit, and each evaluation filters them its own way.
 */
interface Vigiado {
  limite: LimiteDeGasto
  gastoEm: (mes: Mes) => GastoDoMes
  pedidos: Consumo[]
  receitaEm: (mes: Mes) => ReceitaDoCliente
}

function contraOTeto(teto: Teto, realizadoCentavos: number, comprometidoCentavos: number, receitaCentavos: number) {
  const { tipo, percentual = 0 } = teto
  // 90% of a revenue of 1_000_000 cents gives a ceiling of 900_000. Without revenue the ceiling is
  // null, which later reads as 'sem-teto' and not as exceeded.
  const daReceita = receitaCentavos > 0 ? Math.round((receitaCentavos * percentual) / 100) : null
  const tetoCentavos = ehPercentual(teto) ? daReceita : inteiroPositivo(teto.valorCentavos)
  const totalCentavos = realizadoCentavos + comprometidoCentavos
  return {
    tipo,
    tetoCentavos,
    realizadoCentavos,
    comprometidoCentavos,
    totalCentavos,
    receitaCentavos,
    ...(ehPercentual(teto) && { percentual }),
    pct: percentualSobre(totalCentavos, tetoCentavos ?? 0),
  }
}

/** Um teto em valor fixo pode passar da receita de propósito: só o percentual acusa prejuízo. */
function situacaoDe(conta: ReturnType<typeof contraOTeto>, fechaEm: number, limite: LimiteDeGasto): SituacaoDoLimite {
  const { tetoCentavos: teto, totalCentavos: total, receitaCentavos: receita } = conta
  // Comes before the ceiling tests because it is the graver case. With revenue 100_000 and 90%, a
  // total of 95_000 is 'estourado' and 105_000 is 'deficitario'.
  if (ehPercentual(conta) && receita > 0 && total > receita) return 'deficitario'
  // Past this line the ceiling is neither null nor zero; avaliarOMes counts on that when it sees
  // 'vai-estourar'.
  if (!teto) return 'sem-teto'
  if (total > teto) return 'estourado'
  if (fechaEm > teto) return 'vai-estourar'
  // Multiplying both sides avoids a division: with a ceiling of 100_000 and an alert at 80,
  // 'atencao' starts at exactly 80_000.
  return total * 100 >= teto * alertaDoLimite(limite) ? 'atencao' : 'dentro'
}

/** De janeiro ao mês avaliado. */
function avaliarOAno(vigiado: Vigiado, teto: Teto, meses: readonly Mes[], hoje: Dia): AvaliacaoDoAno {
  const { limite, gastoEm, receitaEm } = vigiado
  // The list must be in order and hold at least one month.
  const [janeiro, mes] = [meses[0]!, meses.at(-1)!]
  const gasto = meses.reduce((soma, um) => soma + gastoEm(um).centavos, 0)
  // Months compare as text, year first. An order without an approval date has an empty month and
  // falls outside the range.
  const pedidos = vigiado.pedidos.filter(pedido => pedido.mes >= janeiro && pedido.mes <= mes)
  const receita = ehPercentual(teto) ? meses.reduce((soma, um) => soma + receitaEm(um).centavos, 0) : 0
  const conta = contraOTeto(teto, gasto, somarConsumo(pedidos), receita)
  const { dia, dias } = andamentoDoMes(mes, hoje)
  // On day 15 of a June of 30 days this is (6 - 1 + 0.5) / 12, about 0.458.
  const fracaoDoAno = (Number(mes.slice(5)) - 1 + dia / dias) / 12
  // O teto percentual cresce com a receita: não há um valor do ano inteiro contra o qual medir o ritmo.
  const temRitmo = !ehPercentual(teto) && conta.realizadoCentavos > 0 && fracaoDoAno >= FRACAO_MINIMA_DO_RITMO
  // Only what was spent is stretched over the year; orders are added once. At that 0.458, 550_000
  // spent projects to 1_200_000, and 50_000 in orders makes 1_250_000.
  const ritmoCentavos = temRitmo ? Math.round(conta.realizadoCentavos / fracaoDoAno) + conta.comprometidoCentavos : null
  const periodo = `de janeiro a ${mesBr(mes)}`
  const base = receita > 0 ? periodo : `do ano — sem receita ${periodo} para calcular`
  return {
    fracaoDoAno,
    ritmoCentavos,
    tetoExplicado: ehPercentual(teto)
      ? `${percentualEmTexto(conta.percentual!)} da receita ${base}`
      : `valor fixo para o ano de ${mes.slice(0, 4)}`,
    teoricoCentavos: ehPercentual(teto) ? null : Math.round(conta.tetoCentavos! * fracaoDoAno),
    situacao: situacaoDe(conta, ritmoCentavos ?? 0, limite),
    ...conta,
  }
}

/** O pedido pesa no mês em que foi aprovado e, enquanto não chega, no mês corrente. */
const pesaNoMes = (pedido: Consumo, mes: Mes, hoje: Dia) =>
  pedido.mes === mes || (hoje.startsWith(mes) && (diasEntre(pedido.aprovadoEm, hoje) ?? 0) <= DIAS_DO_PEDIDO_EM_ABERTO)

function avaliarOMes(vigiado: Vigiado, previstoCentavos: number, mes: Mes, hoje: Dia) {
  const { limite } = vigiado
  // In the current month older approved orders still count, up to DIAS_DO_PEDIDO_EM_ABERTO days;
  // in other months, just those approved in them.
  const pedidos = vigiado.pedidos.filter(pedido => pesaNoMes(pedido, mes, hoje))
  // Uma conta fixa não se repete até o fim do mês: só o resto tem ritmo.
  const { centavos: gasto, variavelCentavos: variavel } = vigiado.gastoEm(mes)
  const receita = vigiado.receitaEm(mes)
  const conta = contraOTeto(limite, gasto, somarConsumo(pedidos), receita.centavos)
  const andamento = andamentoDoMes(mes, hoje)
  // Fixed bills and orders already counted, which enter the projection at face value. With a total
  // of 100_000 and 60_000 variable, 40_000 is certain.
  const certo = conta.totalCentavos - variavel
  const ritmo = ritmoDoMes(variavel, andamento)
  // Keeps an absent or zero pace as it is, so the certain part alone never passes for a
  // projection.
  const ritmoCentavos = ritmo && ritmo + certo
  const projetadoCentavos = conta.totalCentavos + previstoCentavos
  // Two separate forecasts, one by the bills still to be entered and one by the pace; the higher
  // decides.
  const situacaoDoMes = situacaoDe(conta, Math.max(projetadoCentavos, ritmoCentavos ?? 0), limite)
  const peloRitmo = situacaoDoMes === 'vai-estourar' && (ritmoCentavos ?? 0) > conta.tetoCentavos!
  // What the ceiling leaves for variable spending. With a ceiling of 100_000, 40_000 certain and
  // 30_000 variable by day 10, the room is 60_000 and the ceiling is reached on day 60_000 * 10 /
  // 30_000 = 20.
  const folga = conta.tetoCentavos! - certo
  return {
    ritmoCentavos,
    previstoCentavos,
    projetadoCentavos,
    situacaoDoMes,
    pedidos: pedidos.length,
    receitaOrigem: receita.origem,
    estouraNoDia: peloRitmo ? Math.ceil((folga * andamento.dia) / variavel) : null,
    tetoExplicado: ehPercentual(limite)
      ? `${percentualEmTexto(conta.percentual!)} ${BASE_DO_PERCENTUAL[receita.origem]}`
      : 'valor fixo por mês',
    ...conta,
  }
}

/** Abre os rateios e separa os lançamentos uma vez só; a função devolvida avalia os limites ligados em qualquer mês. */
export function avaliadorDeLimites(dados: DadosDosLimites) {
  const { hoje } = dados
  const vigiasDe = vigiasDosLugares(dados)
  const gastoDe = gastosPorLimite(dados, vigiasDe)
  // Open orders are assigned by today's month, whatever month is evaluated later.
  const pedidos = separarPorLimite(pedidosEmAberto(dados), vigiasDe, hoje.slice(0, 7))
  const faturas = agruparPor(dados.faturas ?? [], ({ clienteId }) => clienteId)
  // A contract that passed through two clients is listed under both.
  const deQuemForam = (dados.contratos ?? []).flatMap(um => clientesQueTeve(um).map(cliente => [cliente, um] as const))
  const contratos = agruparPor(deQuemForam, ([cliente]) => cliente)
  // The filter keeps the same limit objects, and it has to: the maps of spending and orders are
  // keyed by the object, not by its id.
  const vigiados = dados.limites.filter(limiteAtivo).map((limite): Vigiado => {
    const clienteId = limite.alvoId
    const seus = contratos.get(clienteId)?.map(([, contrato]) => contrato)
    const doCliente = { clienteId, faturas: faturas.get(clienteId), contratos: seus }
    return {
      limite,
      gastoEm: mes => gastoDe(limite, mes) ?? SEM_GASTO,
      pedidos: pedidos.get(limite) ?? [],
      receitaEm: limite.escopo === 'cliente' ? receitaDoCliente(doCliente) : () => SEM_RECEITA,
    }
  })
  return (mes: Mes): LinhaDoLimite[] => {
    const previstas = separarPorLimite(contasFixasPorLancar(dados, mes), vigiasDe, mes)
    const doAno = mesesEntre(janeiroDe(mes), mes)
    return vigiados.map(vigiado => {
      const { limite } = vigiado
      const doMes = avaliarOMes(vigiado, somarConsumo(previstas.get(limite) ?? []), mes, hoje)
      const anual = limite.anual ? avaliarOAno(vigiado, limite.anual, doAno, hoje) : undefined
      // The year takes over the verdict just when the month is still within bounds. situacaoDoMes
      // keeps the month's own verdict, which is how oQuePassou knows which of the two to explain.
      const soOAnoPassou = anual && passouDoTeto(anual.situacao) && !passouDoTeto(doMes.situacaoDoMes)
      return {
        anual,
        limiteId: limite.id,
        alvoNome: nomeDoAlvo(dados, limite) || limite.alvoNome || limite.alvoId,
        situacao: soOAnoPassou ? anual.situacao : doMes.situacaoDoMes,
        ...doMes,
      }
    })
  }
}

/**
 * Ties within a situation go to the higher percentage, and a missing one counts as 0.
 */
const pelaGravidade = (a: LinhaDoLimite, b: LinhaDoLimite) =>
  DA_PIOR_A_MELHOR.indexOf(a.situacao) - DA_PIOR_A_MELHOR.indexOf(b.situacao) || (b.pct ?? 0) - (a.pct ?? 0)

export function avaliarLimites(dados: DadosDoMes) {
  return {
    linhas: avaliadorDeLimites(dados)(dados.mes).sort(pelaGravidade),
    cobertura: coberturaDeCentros(dados),
  }
}
