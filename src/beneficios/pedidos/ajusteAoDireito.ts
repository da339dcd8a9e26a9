/*
 * Fits a proposed order to what each person may still buy in the month, given the other orders
 * they are already in. Each line goes through one function that either drops it, with a text
 * saying why, or returns it cut in days or in money according to the benefit's rule. The side
 * lists fill up during that walk, and the total is summed again from the lines left. A wrapper
 * adds what is needed to compare the result with orders of the same key and of other keys.
 */
import { competenciaPorExtenso } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { inteiro } from '@/data/texto/numeros'
import { falaDaRegua, outrosPedidosDaPessoa, type Quantidade, reguaDoDireito } from './direito'
import { estadoNaTela, pedidoVivo } from './estados'
import { nomeDoTipoDoPedido } from './pedidoAvulso'
import { somaDasLinhas } from './proposta'
import type { CargaDoMes, LinhaDoPedido, PedidoBeneficio, PropostaDoPedido } from './tipos'
import { entre, valemTodosOMesmo } from './valorDaLinha'

/**
 * Cuts by days and keeps money in proportion. A line of 22 days and 22000 centavos with 8 days
 * missing becomes 8 days and 22000 × 8 / 22 = 8000, and the discount shrinks by the same ratio.
 */
function cortarLinhaEmDias(linha: LinhaDoPedido, falta: Quantidade): LinhaDoPedido {
  const tinha = Math.max(0, inteiro(linha.dias))
  const dias = entre(inteiro(falta.dias), 0, tinha)
  // Also covers a line with zero days, which would otherwise divide by zero in `parte`.
  if (dias === tinha) return linha
  // Os dias que faltam podem ser os caros: de valores diferentes, compra-se o que falta em dinheiro.
  if (!valemTodosOMesmo(linha)) return { ...cortarLinhaEmValor(linha, falta.centavos), dias }
  const parte = (centavos: number) => inteiro((inteiro(centavos) * dias) / tinha)
  // Shared by the line and its `vtPessoa`, so the two keep the same days and the same proportion.
  const cortar = <C extends CargaDoMes>(carga: C): C => ({
    ...carga,
    dias,
    carregarCentavos: parte(carga.carregarCentavos),
  })
  return {
    ...cortar(linha),
    descontoCentavos: parte(linha.descontoCentavos),
    vtPessoa: linha.vtPessoa && cortar(linha.vtPessoa),
  }
}

/**
 * Cuts by money and leaves the days alone. From 30000 to 10000 centavos, a discount of 6000
 * becomes 6000 × 10000 / 30000 = 2000. A line already at zero returns early, before the division.
 */
function cortarLinhaEmValor(linha: LinhaDoPedido, centavos: number): LinhaDoPedido {
  const tinha = Math.max(0, inteiro(linha.carregarCentavos))
  const carregarCentavos = entre(inteiro(centavos), 0, tinha)
  if (carregarCentavos === tinha) return linha
  return { ...linha, carregarCentavos, descontoCentavos: inteiro((linha.descontoCentavos * carregarCentavos) / tinha) }
}

type Direito = Quantidade & { valorDiaCentavos: number }
export type DireitoDe = (linha: LinhaDoPedido, proposta: PropostaDoPedido) => Direito | null

const direitoDaLinha = ({ dias, carregarCentavos, valorDiaCentavos }: LinhaDoPedido): Direito => ({
  dias: inteiro(dias),
  centavos: inteiro(carregarCentavos),
  valorDiaCentavos: inteiro(valorDiaCentavos),
})

/** O direito de quem entra num pedido de poucos dias continua sendo o do mês inteiro. */
export function direitoPelasLinhasDoMes(doMes: readonly Pick<PropostaDoPedido, 'chave' | 'linhas'>[]): DireitoDe {
  // Keyed by order key plus person, since the same person can appear under several keys. If a pair
  // repeats, the last line wins.
  const direitos = new Map(
    doMes.flatMap(({ chave, linhas }) =>
      linhas.map(linha => [`${chave} ${linha.funcionarioId}`, direitoDaLinha(linha)]),
    ),
  )
  // Null for someone absent from the month's lines; `ajustarAoDireitoDoMes` then takes the line
  // itself as the entitlement.
  return ({ funcionarioId }, { chave }) => direitos.get(`${chave} ${funcionarioId}`) ?? null
}

interface DaPessoa {
  funcionarioId: string
  nome: string
  texto: string
}

export interface AjusteAoDireito {
  proposta: PropostaDoPedido
  jaComprados: (DaPessoa & { pedidoId: string })[]
  peloSaldo: (DaPessoa & { faltaDias: number; faltaCentavos: number })[]
  /** Quem também está num pedido que ainda não foi congelado. */
  emRascunho: string[]
}

interface OpcoesDoAjuste {
  /** O que se está congelando de novo: não conta contra si mesmo. */
  pedidoId?: string
  direitoDe?: DireitoDe
}

/**
 * The text starts with the article "o" because the caller puts an "n" in front of it to form "no
 * pedido". Changing the opening words breaks that sentence.
 */
function rotuloDoPedido(pedido: PedidoBeneficio): string {
  const estado = pedidoVivo(pedido) ? estadoNaTela(pedido).rotulo.toLowerCase() : 'cancelado, com a conta a pagar de pé'
  return `o pedido ${nomeDoTipoDoPedido(pedido)} de ${pedido.operadoraNome || pedido.operadora || 'outra fornecedora'} (${estado})`
}

/** Corta cada linha ao que os outros pedidos do mês ainda não compraram. */
export function ajustarAoDireitoDoMes(
  proposta: PropostaDoPedido,
  pedidos: readonly PedidoBeneficio[],
  { pedidoId, direitoDe }: OpcoesDoAjuste = {},
): AjusteAoDireito {
  const { beneficio, competencia, operadora } = proposta
  const outrosDe = outrosPedidosDaPessoa({ id: pedidoId, beneficio, competencia, operadora }, pedidos)
  const porId = mapaPorId(pedidos)
  const mes = competenciaPorExtenso(competencia).split(' ')[0]
  // Filled by `ajustar` as a side effect while it walks the lines.
  const ajuste: Omit<AjusteAoDireito, 'proposta'> = { jaComprados: [], peloSaldo: [], emRascunho: [] }

  // Returning an empty array makes `flatMap` drop the line; returning an object keeps it.
  function ajustar(linha: LinhaDoPedido): LinhaDoPedido | [] {
    const { funcionarioId, nome } = linha
    const outros = outrosDe(funcionarioId)
    const tirar = (id: string, texto: string): [] => {
      ajuste.jaComprados.push({ funcionarioId, nome, pedidoId: id, texto })
      return []
    }
    // Being in a draft is only noted here: the line goes on to be measured against the other
    // orders.
    if (outros.rascunhos.length) ajuste.emRascunho.push(funcionarioId)
    // These orders have no amounts to subtract, so the person leaves the proposal before any
    // arithmetic is done.
    const [antigo] = outros.desconhecidos
    if (antigo)
      return tirar(
        antigo,
        `já está n${rotuloDoPedido(porId.get(antigo)!)}, conferido antes da régua do direito do mês — a diferença de dias, se houver, entra sozinha no próximo pedido pela conta corrente`,
      )

    const direito = direitoDe?.(linha, proposta) ?? direitoDaLinha(linha)
    const regua = reguaDoDireito(beneficio, direito.dias)
    const emDias = regua === 'dias'
    // With 22 days of entitlement and 15 bought elsewhere, 7 are missing; with 25 bought, the
    // floor gives 0 instead of −3.
    const falta = {
      dias: Math.max(0, direito.dias - outros.dias),
      centavos: Math.max(0, direito.centavos - outros.centavos),
    }
    // The cut runs even with no other orders. An order of 5 days against an entitlement of 22
    // keeps its 5, because the cut is bounded by what the line already had. The `direito` record
    // is attached in both cases, so the line carries the figures it was measured by.
    const cortada: LinhaDoPedido = {
      ...(emDias ? cortarLinhaEmDias(linha, falta) : cortarLinhaEmValor(linha, falta.centavos)),
      direito: {
        regua,
        dias: direito.dias,
        centavos: direito.centavos,
        liberacao: null,
        outrosDias: outros.dias,
        outrosCentavos: outros.centavos,
        outros: outros.pedidos.map(({ id }) => id),
      },
    }
    const [primeiro] = outros.pedidos
    if (!primeiro) return cortada

    const { numero, comUnidade, concordando, lista } = falaDaRegua(beneficio, regua)
    // Only the unit of the rule decides: days when it counts in days, centavos otherwise.
    if (!(emDias ? falta.dias : falta.centavos))
      return tirar(
        primeiro.id,
        `o direito de ${mes} já foi todo comprado: ${numero(outros)} de ${comUnidade(direito)} (${lista(outros.pedidos)})`,
      )
    // When every day is worth the same, the money shown follows the days: 7 days × 2500 = 17500
    // centavos. Otherwise days cannot be priced one by one, and the balance in money is shown.
    const iguais = valemTodosOMesmo({ ...direito, carregarCentavos: direito.centavos })
    const faltaEmReais = iguais ? falta.dias * direito.valorDiaCentavos : falta.centavos
    const emReais = emDias ? ` · ${formatarCentavos(faltaEmReais)}` : ''
    const texto = `faltam ${concordando(falta)}${emReais} (já comprados ${numero(outros)} de ${numero(direito)}, em ${lista(outros.pedidos)})`
    ajuste.peloSaldo.push({ funcionarioId, nome, faltaDias: falta.dias, faltaCentavos: falta.centavos, texto })
    // What is missing and what is bought can differ: with 7 days missing, a line of 5 still buys
    // 5. That is why the sentence reads the amount from the cut line.
    const compra = `Direito de ${mes}: ${texto}. Este pedido compra ${comUnidade(direitoDaLinha(cortada))}.`
    return { ...cortada, porQue: [...linha.porQue, compra] }
  }

  const linhas = proposta.linhas.flatMap(ajustar)
  return { ...ajuste, proposta: { ...proposta, linhas, totalCentavos: somaDasLinhas(linhas) } }
}

export function conferirPropostaNoMes(
  proposta: PropostaDoPedido,
  pedidos: readonly PedidoBeneficio[],
  opcoes: OpcoesDoAjuste = {},
) {
  const { proposta: novas, ...ajuste } = ajustarAoDireitoDoMes(proposta, pedidos, opcoes)
  // Only the first order found is recorded for a dropped person, so the `foraPorOutra` count
  // depends on that order's key, even if the person is in several.
  const deOutraChave = new Set(pedidos.filter(({ chave }) => chave !== proposta.chave).map(({ id }) => id))
  // The order being frozen again is left out of `vivos`, so it is not reported as a rival of
  // itself.
  return {
    ...ajuste,
    novas,
    vivos: pedidos.filter(
      pedido => pedido.chave === proposta.chave && pedido.id !== opcoes.pedidoId && pedidoVivo(pedido),
    ),
    foraPorOutra: ajuste.jaComprados.filter(({ pedidoId }) => deOutraChave.has(pedidoId)).length,
  }
}
