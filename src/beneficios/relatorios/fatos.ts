/*
 * Turns benefit orders into flat facts, one for each post that an order line touches, carrying the
 * amounts next to the person, post and contract data they are filtered and grouped by. The orders
 * inside the period that count as bought are sorted, and each line is then expanded with its share
 * of the fee and its adjustment split by post. The cache of person data and the set of accounts
 * already seen live for a single call, and the set makes the result depend on the order in which
 * the orders are visited. Orders and monthly closings that had to stay out come back as warnings
 * beside the facts.
 */
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import { dataDaSaida, estaAtivaEm, situacaoNaData } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { lerDataIso } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { inteiro, repartirProporcional } from '@/data/texto/numeros'
import { lotacaoDoMes } from '@/escalas/jornada/lotacaoNoPeriodo'
import { acertosDe } from '../contaCorrente/acertosDosPedidos'
import { chaveDaConta } from '../contaCorrente/chaveDaConta'
import { pedidoEmPreparo, pedidoPaga } from '../pedidos/estados'
import { type CabecalhoDoPedido, type LinhaDoPedido, type PedidoBeneficio, SEM_POSTO } from '../pedidos/tipos'
import { acertoAplicado, diasComprados, valorComprado, valorNoCartao } from '../pedidos/valorDaLinha'
import { lugaresDe } from './base'
import { noPeriodo } from './filtros'
import type { BaseDosRelatorios, FatoDoRelatorio, FatosDoPeriodo, FiltrosDoRelatorio } from './tipos'

export type Recorte = Pick<FiltrosDoRelatorio, 'de' | 'ate' | 'empresa' | 'incluirNaoPagos'>

export const SEM_CARGO = 'Sem cargo'

/**
 * linhasVersao above zero is required in both cases: incluirNaoPagos widens the choice to orders
 * in preparation, but not to those without a version of their lines.
 */
export const contaComoComprado = (pedido: CabecalhoDoPedido, incluirNaoPagos: boolean): boolean =>
  pedido.linhasVersao > 0 && (pedidoPaga(pedido) || (incluirNaoPagos && pedidoEmPreparo(pedido)))

/**
 * An empty company in the filter lets every company through.
 */
export const noRecorte = (registro: { competencia: string; empresaId: string }, recorte: Recorte): boolean =>
  noPeriodo(registro.competencia, recorte) && (!recorte.empresa || registro.empresaId === recorte.empresa)

export const nomeDoPedido = ({ competencia, empresaNome, beneficio, operadoraNome }: CabecalhoDoPedido): string =>
  `${beneficio} ${operadoraNome} de ${mesBr(competencia)} (${empresaNome})`

/**
 * With no record at all the departure date is null, which the period filters treat as outside any
 * period.
 */
export const datasDaFicha = (ficha: Funcionario | undefined) => ({
  admissao: lerDataIso(ficha?.admissao),
  desligamento: ficha ? dataDaSaida(ficha) : null,
})

/** A carga, a taxa e o desconto ficam no posto da linha; o acerto vai para os postos que o geraram. */
function partesDaLinha(linha: LinhaDoPedido, taxa: number, acertoPorPosto: Record<string, number> = {}) {
  // Both sides use the same fallback id, so a line without a post is compared with the
  // adjustment's posts under SEM_POSTO.
  const postoId = linha.postoId || SEM_POSTO
  // The posts other than the line's own each get a part with only the adjustment; days, load, fee
  // and discount are zero there so that sums don't count them twice. The line's own part keeps
  // what is left of the applied adjustment, not its own entry in the map. With 1000 applied and
  // {A: 300, B: 700} on a line of post A, B gets 700 and A gets 1000 - 700 = 300, so the parts
  // still add up to 1000.
  const deFora = Object.entries(acertoPorPosto).filter(([id]) => id !== postoId)
  return [
    {
      postoId,
      taxa,
      dias: diasComprados(linha),
      carga: valorComprado(linha),
      acerto: deFora.reduce((resto, [, centavos]) => resto - centavos, acertoAplicado(linha).centavos),
      desconto: inteiro(linha.descontoCentavos),
    },
    ...deFora.map(([postoId, acerto]) => ({ postoId, acerto, taxa: 0, dias: 0, carga: 0, desconto: 0 })),
  ]
}

function taxasDasLinhas({ totais }: PedidoBeneficio, linhas: readonly LinhaDoPedido[]): Record<number, number> {
  const taxa = inteiro(totais.taxaCentavos)
  if (!taxa) return {}
  return repartirProporcional(taxa, Object.fromEntries(linhas.map(valorNoCartao).entries())) ?? { 0: taxa }
}

function avisosDoPeriodo(base: BaseDosRelatorios, recorte: Recorte): string[] {
  const pedidos = base.pedidos.filter(pedido => noRecorte(pedido, recorte))
  const contam = (pedido: PedidoBeneficio) => contaComoComprado(pedido, recorte.incluirNaoPagos)
  // These orders do count as bought, but with no lines loaded they yield no facts, so the totals
  // would be short without a word if this warning were dropped.
  const semLinhas = pedidos.filter(pedido => contam(pedido) && !base.linhas.has(pedido.id))
  // With incluirNaoPagos on, what remains here is in preparation with linhasVersao still not above
  // zero; that is why the text switches from "aprovado(s)" to "congelado(s)".
  const emPreparo = pedidos.filter(pedido => pedidoEmPreparo(pedido) && !contam(pedido))
  const inteiras = new Set(base.apuracoes.map(({ id }) => id))
  // A header inside the period whose id has no counterpart among the loaded closings gets a
  // warning of its own.
  const quebradas = base.cabecalhos.filter(cabecalho => noRecorte(cabecalho, recorte) && !inteiras.has(cabecalho.id))
  return [
    semLinhas.length > 0 &&
      `Não consegui ler as linhas de ${semLinhas.length} pedido(s), que ficaram FORA destes números: ${semLinhas.map(nomeDoPedido).join('; ')}. Recarregue a tela.`,
    emPreparo.length > 0 &&
      `${emPreparo.length} pedido(s) do período ainda não ${recorte.incluirNaoPagos ? 'congelado(s)' : 'aprovado(s)'} — fora destes números.`,
    ...quebradas.map(
      ({ competencia, empresaNome }) =>
        `A apuração de ${mesBr(competencia)} (${empresaNome}) não confere e ficou de fora — refaça em Conta Corrente de Benefícios.`,
    ),
  ].filter(aviso => aviso !== false)
}

export function fatosDoPeriodo(base: BaseDosRelatorios, recorte: Recorte): FatosDoPeriodo {
  const fichas = mapaPorId(base.funcionarios)
  const lugar = lugaresDe(base)
  const escalas = agruparPor(base.escalas, ({ funcionarioId }) => funcionarioId)
  // Shared by all orders of the call, unlike the per-order maps inside doPedido.
  const contasVistas = new Set<string>()
  const lidas = new Map<string, ReturnType<typeof lerFicha>>()

  function lerFicha(funcionarioId: string, competencia: string) {
    const guardada = fichas.get(funcionarioId)
    // Dates and work schedule come from the contract in force in the order's month, while situacao
    // and saiu are read from the stored record as of base.hoje. A report on an old month therefore
    // shows the person's present situation.
    const ficha = guardada && noContratoDoMes(guardada, competencia)
    const lotacao = ficha && lotacaoDoMes(escalas.get(funcionarioId) ?? [], ficha, competencia)
    return {
      ...datasDaFicha(ficha),
      escala: lotacao?.tipoJornada || 'Sem escala',
      situacao: guardada ? situacaoNaData(guardada, base.hoje) : seNaoVeio('funcionarios', 'Ficha removida'),
      saiu: !guardada || !estaAtivaEm(guardada, base.hoje),
    }
  }

  function daFicha(funcionarioId: string, competencia: string) {
    // The month is part of the key because the same person may have another contract or schedule
    // in another month.
    const chave = `${funcionarioId}|${competencia}`
    if (!lidas.has(chave)) lidas.set(chave, lerFicha(funcionarioId, competencia))
    return lidas.get(chave)!
  }

  function doPedido(pedido: PedidoBeneficio): FatoDoRelatorio[] {
    const { empresaId, empresaNome, beneficio, operadora, operadoraNome, competencia } = pedido
    const conta = chaveDaConta(pedido)
    const linhas = base.linhas.get(pedido.id)?.linhas ?? []
    const taxas = taxasDasLinhas(pedido, linhas)
    const acertos = new Map(acertosDe(pedido).map(({ funcionarioId, porPosto }) => [funcionarioId, porPosto]))
    // A closing is matched by month and company, so an order without one leaves `apurada`
    // undefined in its facts.
    const apuracao = base.apuracoes.find(outra => outra.competencia === competencia && outra.empresaId === empresaId)
    return linhas.flatMap((linha, i) => {
      const { admissao, desligamento, escala, situacao, saiu } = daFicha(linha.funcionarioId, competencia)
      const apurada = apuracao?.pessoas[linha.funcionarioId]?.contas[conta]
      // Several lines can point to the same monthly account, and each carries the same `apurada`.
      // Only the first part of the first line seen is marked primeiroDaConta, so a sum of the
      // closing's amounts can take each account once. With orders 1 and 2 on one account, the mark
      // falls on order 1.
      const contaNoMes = [competencia, empresaId, linha.funcionarioId, conta].join('|')
      const primeiraLinha = !contasVistas.has(contaNoMes)
      contasVistas.add(contaNoMes)
      // Each part yields its own set of amounts. A load of 20000, an adjustment of -1500, a fee of
      // 300 and a discount of 6000 give 18500 effective, 18800 gross and 12800 as cost to the
      // company.
      return partesDaLinha(linha, taxas[i] ?? 0, acertos.get(linha.funcionarioId)).map(
        ({ postoId, dias, carga, acerto, taxa, desconto }, parte) => {
          // The post name written on the line belongs to part 0 alone; the other parts are for
          // other posts and pass null.
          const onde = lugar(postoId, competencia, parte ? null : linha.postoNome)
          // Campo a campo: são dezenas de milhares de fatos, e espalhar objetos neles custa segundos.
          return {
            funcionarioId: linha.funcionarioId,
            nome: linha.nome,
            cpf: linha.cpf,
            cargo: linha.cargo || SEM_CARGO,
            convencao: linha.convencao || 'Sem convenção',
            salarioCentavos: linha.ficha?.salarioCentavos ?? null,
            cidade: linha.ficha?.cidade ?? '',
            vtPessoaCentavos: parte ? null : (linha.vtPessoa?.carregarCentavos ?? null),
            descontosDoMes: linha.descontosDoMes ?? [],
            admissao,
            desligamento,
            escala,
            situacao,
            saiu,
            postoId,
            postoNome: onde.postoNome,
            clienteId: onde.clienteId,
            clienteNome: onde.clienteNome,
            contratoId: onde.contratoId,
            contratoNome: onde.contratoNome,
            empresaId,
            empresaNome,
            beneficio,
            operadora,
            operadoraNome,
            competencia,
            conta,
            dias,
            cargaCentavos: carga,
            acertoCentavos: acerto,
            efetivoCentavos: carga + acerto,
            taxaCentavos: taxa,
            brutoCentavos: carga + acerto + taxa,
            descontoCentavos: desconto,
            custoEmpresaCentavos: carga + acerto + taxa - desconto,
            apurada: apurada?.soSaldo ? undefined : apurada,
            primeiroDaConta: primeiraLinha && !parte,
          }
        },
      )
    })
  }

  // The filter makes a new array, so sorting leaves base.pedidos untouched. The sort must come
  // before flatMap, since it decides which line becomes the first of its account.
  const fatos = base.pedidos
    .filter(pedido => noRecorte(pedido, recorte) && contaComoComprado(pedido, recorte.incluirNaoPagos))
    .sort((a, b) => a.competencia.localeCompare(b.competencia) || a.sequencia - b.sequencia)
    .flatMap(doPedido)
  return { fatos, avisos: avisosDoPeriodo(base, recorte) }
}
