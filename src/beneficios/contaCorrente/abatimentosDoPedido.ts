/*
 * Prepares, for a monthly order, the abatement each person brings from the month before. It first
 * sorts that month's orders into paid lines, orders of another company and orders awaiting
 * approval, then answers person by person. `contaDe` decides whether there is an account to
 * calculate or already a reason for none, and `responder` passes the account to
 * `abatimentoDaPessoa`. A caller may instead take the accounts through `contas`, calculate them
 * elsewhere with `contarOMes` and hand the results back through `aprender`. Answers are kept per
 * person, so results must be handed back before `de` is asked about that person.
 */
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, ehMes, type Mes, mesAnterior } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { inteiro } from '@/data/texto/numeros'
import { modoDaFaltaDoPonto } from '../parametros/faltaDoPonto'
import type { BaseDoPedido } from '../pedidos/baseDoPedido'
import { quemCompra } from '../pedidos/compraDaPessoa'
import { pedidoPaga, pedidoVivo } from '../pedidos/estados'
import { lugarNoMes } from '../pedidos/lugarNoMes'
import { daEmpresa } from '../pedidos/montar'
import { comprasDeAntes } from '../pedidos/pedidoAvulso'
import type { Abatimento, CabecalhoDoPedido, LinhaDoPedido, PedidoBeneficio } from '../pedidos/tipos'
import { abatimentoDaPessoa, type ContaEmCurso, diasSemBatida, type MesEmCurso } from './abatimentoDaPessoa'
import { abatimentosDoMes } from './acertosDosPedidos'
import { chaveDaConta } from './chaveDaConta'
import { compradoNosPedidos, type PedidosDoMes } from './comprado'
import { nomeDoMes } from './textos'

type DoPedido = Pick<CabecalhoDoPedido, 'id' | 'competencia' | 'empresaId' | 'beneficio' | 'operadora'>

/**
 * Matches by month and account key without comparing companies, so that a purchase by another
 * company of the group can be recognised. Callers that want one company filter again.
 */
const doMesAnterior = (pedido: DoPedido, pedidos: readonly PedidoBeneficio[]) =>
  pedidos.filter(
    outro => outro.competencia === mesAnterior(pedido.competencia) && chaveDaConta(outro) === chaveDaConta(pedido),
  )

/** Os que compraram o mês em curso, e cujas linhas o abatimento precisa ler. */
export const pedidosDoMesAnterior = (pedido: DoPedido, pedidos: readonly PedidoBeneficio[]): string[] =>
  doMesAnterior(pedido, pedidos)
    .flatMap(outro => (outro.empresaId === pedido.empresaId && pedidoPaga(outro) ? outro.id : []))
    .sort()

interface PedidoEmPreparo extends Pick<PedidosDoMes, 'pedidos' | 'linhasDe'> {
  pedido: DoPedido
  base: BaseDoPedido
  frequenciaDe?: (funcionarioId: string) => MesEmCurso['frequencia']
  ate: Dia
}

type Resposta = ReturnType<typeof abatimentoDaPessoa>
const nenhum = (porque: string): Resposta => ({ abatimento: null, porque })

export const mesEmCurso = (
  base: BaseDoPedido,
  ficha: Funcionario,
  competencia: Mes,
  { ate, frequencia }: Pick<MesEmCurso, 'ate' | 'frequencia'>,
): MesEmCurso => {
  // The record is first adjusted to the contract of that month, and the place is then looked up
  // with the adjusted record, so this order matters.
  const func = noContratoDoMes(ficha, competencia)
  const { config } = base.noMes(competencia)
  return { baseLegal: base.baseLegal, config, func, ate, lugar: lugarNoMes(base, func, competencia), frequencia }
}

/** O que o mês em curso diz de uma pessoa; sem conta, só os dias sem batida. */
export interface MesContado {
  /**
   * Null means no account was given, not that there is no abatement; `de` then calculates the
   * answer itself.
   */
  resposta: Resposta | null
  semBatida: Dia[]
}

export const contarOMes = (mes: MesEmCurso, conta: ContaEmCurso | undefined): MesContado => ({
  resposta: conta ? abatimentoDaPessoa(mes, conta) : null,
  semBatida: diasSemBatida(mes),
})

/** O que o mês em curso já se sabe que não vai usar, para sair adiantado do pedido do mês seguinte. */
export function abatimentosDoPedido({ pedido, pedidos, linhasDe, base, frequenciaDe, ate }: PedidoEmPreparo) {
  const { empresaId, beneficio } = pedido
  const legivel = ehMes(pedido.competencia)
  // An unreadable month becomes empty text instead of reaching `mesAnterior`; no earlier orders
  // are then selected and `contaDe` refuses every line.
  const competencia = legivel ? mesAnterior(pedido.competencia) : ''
  const chave = chaveDaConta(pedido)
  const oMes = nomeDoMes(competencia).toLowerCase()
  const faltaDoPonto = modoDaFaltaDoPonto(base.config)
  const fichas = mapaPorId(base.funcionarios)
  // Orders not yet approved stay in this list, because a person found only in one of them gets a
  // reason of their own below.
  const anteriores = legivel ? doMesAnterior(pedido, pedidos).filter(pedidoVivo) : []
  const comprado = compradoNosPedidos({ competencia, empresaId, pedidos: anteriores, linhasDe })
  const pessoasDe = (lista: readonly PedidoBeneficio[]) => new Set(lista.flatMap(({ pessoasIds }) => pessoasIds))
  const deOutraEmpresa = pessoasDe(anteriores.filter(outro => pedidoPaga(outro) && outro.empresaId !== empresaId))
  const porAprovar = pessoasDe(anteriores.filter(outro => !pedidoPaga(outro)))
  // Compares the benefit rather than the account key, so an order for the same benefit under a
  // different key also shows that the company bought the month.
  const daqui = pedidos.filter(
    outro =>
      outro.competencia === competencia &&
      outro.empresaId === empresaId &&
      outro.beneficio === beneficio &&
      pedidoPaga(outro),
  )
  // O pedido de uns poucos não diz que os outros ficaram sem nada; o da maioria diz, ainda que montado por partes.
  const compradoAqui =
    comprasDeAntes(pedidos, competencia).some(
      outro => outro.empresaId === empresaId && outro.beneficio === beneficio,
    ) ||
    daqui.some(({ recorte }) => recorte === 'todos') ||
    (daqui.length > 0 &&
      pessoasDe(daqui).size * 2 >= quemCompra(daEmpresa(base, empresaId, competencia), competencia, beneficio).length)
  // The order being prepared is left out, otherwise its own earlier abatement would count as
  // already taken when it is built again.
  const irmaos = pedidos.filter(({ id }) => id !== pedido.id)
  const jaAbatido = abatimentosDoMes(irmaos, competencia, empresaId).porPessoa

  function emCurso(funcionarioId: string): MesEmCurso | null {
    const func = legivel && fichas.get(funcionarioId)
    return func ? mesEmCurso(base, func, competencia, { ate, frequencia: frequenciaDe?.(funcionarioId) }) : null
  }

  /** Ou já a resposta, quando não é preciso olhar o mês da pessoa. */
  function contaDe({ funcionarioId, valorDiaCentavos }: LinhaDoPedido): { conta: ContaEmCurso } | Resposta {
    if (!legivel) return nenhum('competência ilegível')
    // One order with unread lines stops the calculation for everybody: a person whose line is
    // missing would look like someone for whom nothing was bought.
    if (comprado.semLinhas.length) return nenhum('linhas do pedido do mês anterior não vieram')
    const dela = comprado.porPessoa.get(funcionarioId)?.get(chave)
    if (!fichas.has(funcionarioId)) return nenhum('sem a ficha da pessoa')
    // The order of these checks decides the reason given. Being in another company's paid order
    // comes before awaiting approval, and both come before the general conclusion that nothing was
    // bought.
    if (!dela && deOutraEmpresa.has(funcionarioId))
      return nenhum(`${nomeDoMes(competencia)} foi comprado por outra empresa do grupo — o fechamento acerta lá`)
    if (!dela && porAprovar.has(funcionarioId))
      return nenhum(`o pedido de ${oMes} em que a pessoa está ainda não foi aprovado — o fechamento acerta`)
    // A full order or one covering at least half of the buyers settles the question: with 4
    // buyers, 2 people in the orders are enough (2 × 2 >= 4) and 1 is not. Otherwise the person
    // goes on without a purchase, and the forecast is used.
    if (!dela && compradoAqui)
      return nenhum(
        `a pessoa não estava ${daqui.length ? 'no pedido' : 'em pedido nenhum'} de ${oMes}: nada se comprou para ela`,
      )
    return {
      conta: {
        beneficio,
        faltaDoPonto,
        comprado: dela,
        valorDiaDaLinhaCentavos: inteiro(valorDiaCentavos),
        jaAbatidoCentavos: jaAbatido.get(funcionarioId)?.get(chave)?.centavos ?? 0,
      },
    }
  }

  function responder(linha: LinhaDoPedido): Resposta {
    const dela = contaDe(linha)
    // An account is returned only after the month and the person's record were checked, the same
    // two conditions that make `emCurso` return null, hence the `!`.
    return 'conta' in dela ? abatimentoDaPessoa(emCurso(linha.funcionarioId)!, dela.conta) : dela
  }

  const respostas = new Map<string, Resposta>()
  const contados = new Map<string, MesContado>()
  const naoLidos = comprado.semLinhas.map(({ id }) => id).join(', ')
  return {
    faltaDoPonto,
    avisos: naoLidos
      ? [
          `Não li as linhas do pedido de ${oMes} (${naoLidos}): ninguém foi abatido de ${oMes} — reabra o pedido para tentar de novo, ou o fechamento do mês acerta.`,
        ]
      : [],
    /** As contas a fazer noutra linha de trabalho; `aprender` recebe o que ela disse de cada pessoa. */
    contas: (linhas: readonly LinhaDoPedido[]) =>
      new Map(
        linhas.flatMap(linha => {
          // Lines that already have a reason are left out of the map; `de` answers them without
          // any month being counted.
          const dela = contaDe(linha)
          return 'conta' in dela ? [[linha.funcionarioId, dela.conta] as const] : []
        }),
      ),
    aprender: (funcionarioId: string, contado: MesContado) => void contados.set(funcionarioId, contado),
    de(linha: LinhaDoPedido): Abatimento | null {
      if (!linha.funcionarioId) return null
      const { funcionarioId } = linha
      // The first answer wins. Once `de` has replied for a person, a later `aprender` no longer
      // changes the abatement, though `semBatida` does use it.
      const resposta = respostas.get(funcionarioId) ?? contados.get(funcionarioId)?.resposta ?? responder(linha)
      respostas.set(linha.funcionarioId, resposta)
      return resposta.abatimento
    },
    // Reads only answers already given, so it returns null until `de` has been called for the
    // person.
    porque: (funcionarioId: string): string | null => respostas.get(funcionarioId)?.porque ?? null,
    semBatida(funcionarioId: string): Dia[] {
      const contado = contados.get(funcionarioId)
      if (contado) return contado.semBatida
      // Counts the month again on each call when nothing was learned about the person; without a
      // record the list is empty.
      const mes = emCurso(funcionarioId)
      return mes ? diasSemBatida(mes) : []
    },
  }
}
