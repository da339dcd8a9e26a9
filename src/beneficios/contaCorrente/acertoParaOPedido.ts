import { type Mes, mesAnterior } from '@/data/calendario/dias'
import {
  type Abatimento,
  type AcertoDaLinha,
  type CabecalhoDoPedido,
  type LinhaDoPedido,
  type PedidoBeneficio,
  SEM_POSTO,
} from '../pedidos/tipos'
import { acertoDoSaldo, juntarAbatimentoDoMes } from './acertoDaLinha'
import { mesesSemApuracao, ultimaApuracaoAntesDe } from './cadeia'
import { chaveDaConta } from './chaveDaConta'
import type { ContratosNoMes } from './contratoDaConta'
import { type ContasDaEmpresa, extratoDasEmpresas, extratoPeloRetrato } from './extrato'
import { rotuloDaCompetencia } from './textos'
import type { ApuracaoBeneficio, ContaApurada, ExtratoDaConta, Retrato } from './tipos'

type DoPedido = Pick<CabecalhoDoPedido, 'id' | 'competencia' | 'empresaId' | 'beneficio' | 'operadora'>
type Motivos = ReadonlyMap<string, string | null>

/** As contas de uma empresa, vistas do mês do pedido. */
export interface ContasAntesDoPedido extends ContasDaEmpresa {
  /** A última apuração dela, se tem de ser refeita. */
  porRefazer: Pick<ApuracaoBeneficio, 'competencia' | 'empresaNome'> | null
  /** O último mês que ela apurou, ainda que seja de depois do pedido. */
  apuradaAte: Mes | null
}

interface FontesDoAcerto {
  pedido: DoPedido
  apuracoes: readonly Retrato[]
  desatualizadas: Motivos
  pedidos: readonly PedidoBeneficio[]
  /** Até que mês há apuração, ainda que as pessoas dela não tenham vindo. */
  retratoAte?: Mes | null
  abatimentoDe?: (linha: LinhaDoPedido) => Abatimento | null
  /** Sem ele, ninguém foi readmitido. */
  mesmoContrato?: ContratosNoMes
  /** De quem passou por várias neste contrato, as contas de todas. */
  empresasDe?: (funcionarioId: string) => readonly ContasAntesDoPedido[] | undefined
}

/** É só pelo pedido seguinte que se sabe de uma compra feita por fora: sem isto, refazê-lo a apagaria da apuração. */
function lembrarACompraPorFora(mes: Mes, pedido: DoPedido, linha: LinhaDoPedido, conta: ContaApurada): Abatimento {
  return {
    competencia: mes,
    ate: `${mes}-01`,
    centavos: 0,
    dias: pedido.beneficio === 'VT' ? 0 : null,
    postoId: linha.postoId || SEM_POSTO,
    frase: `${rotuloDaCompetencia(mes)} já foi apurado (comprado fora do sistema, considerado pela escala) — nada a abater aqui.`,
    foraDoSistema: {
      previstoCentavos: conta.previstoCentavos,
      previstoDias: conta.diasPrevistos,
      valorDiaCentavos: conta.valorDiaCentavos,
      postoId: Object.keys(conta.realizadoPorPosto)[0] ?? null,
    },
  }
}

/** O que cada linha leva ao ser congelada: o saldo apurado e o que já se sabe perdido do mês em curso. */
export function acertoParaOPedido(fontes: FontesDoAcerto): (linha: LinhaDoPedido) => AcertoDaLinha | null {
  const { pedido, desatualizadas, pedidos, retratoAte, abatimentoDe, mesmoContrato = () => true, empresasDe } = fontes
  const { beneficio } = pedido
  const chave = chaveDaConta(pedido)
  const retrato = ultimaApuracaoAntesDe(fontes.apuracoes, pedido)
  const valeOSaldo = retrato && !desatualizadas.get(retrato.id)
  const emCurso = mesAnterior(pedido.competencia)
  const jaApurado = [retrato?.competencia, retratoAte].some(mes => mes && mes >= emCurso)

  function abatimentoDa(linha: LinhaDoPedido): Abatimento | null {
    if (!mesmoContrato(linha.funcionarioId, emCurso)) return null
    if (!jaApurado) return abatimentoDe?.(linha) ?? null
    const conta = retrato?.competencia === emCurso ? retrato.pessoas[linha.funcionarioId]?.contas[chave] : null
    return conta?.pelaEscala ? lembrarACompraPorFora(emCurso, pedido, linha, conta) : null
  }

  // Os pedidos de depois de outra apuração acertaram diferenças que este saldo não tem: descontá-los dele as desfaria.
  const superado = ({ movimentos }: ExtratoDaConta, apuradaAte: Mes | null | undefined) =>
    !!apuradaAte &&
    apuradaAte >= pedido.competencia &&
    movimentos.some(({ competencia }) => competencia > pedido.competencia)

  function saldoNaEmpresa(funcionarioId: string): ExtratoDaConta | null {
    if (!valeOSaldo || !mesmoContrato(funcionarioId, retrato.competencia)) return null
    const extrato = extratoPeloRetrato({ funcionarioId, chave, retrato, pedidos, excluirPedido: pedido.id })
    return superado(extrato, retratoAte) ? null : extrato
  }

  /** Ou todas ou nenhuma: a que já acertou o que outra devia tem-no por sobra. */
  function saldoEmTodas(funcionarioId: string, empresas: readonly ContasAntesDoPedido[]): ExtratoDaConta | null {
    if (empresas.some(({ porRefazer }) => porRefazer)) return null
    const noContrato = ({ competencia }: { competencia: Mes }) => mesmoContrato(funcionarioId, competencia)
    const contas = empresas.map(({ empresaId, retrato, pedidos }) => ({
      empresaId,
      retrato: retrato && noContrato(retrato) ? retrato : null,
      pedidos: pedidos.filter(noContrato),
    }))
    const extrato = extratoDasEmpresas({ funcionarioId, chave, excluirPedido: pedido.id }, contas)
    return empresas.some(({ apuradaAte }) => superado(extrato, apuradaAte)) ? null : extrato
  }

  return linha => {
    const { funcionarioId } = linha
    const empresas = empresasDe?.(funcionarioId)
    const extrato = empresas ? saldoEmTodas(funcionarioId, empresas) : saldoNaEmpresa(funcionarioId)
    const regular = extrato && acertoDoSaldo({ beneficio, linha, extrato })
    return juntarAbatimentoDoMes({ beneficio, linha, regular, abatimento: abatimentoDa(linha) })
  }
}

interface ApuracoesDoPedido {
  pedido: DoPedido
  cabecalhos: readonly ApuracaoBeneficio[]
  estado: Motivos
  invalidas: Motivos
  pedidos: readonly CabecalhoDoPedido[]
}

export function ultimaApuracaoDoPedido({ pedido, cabecalhos, estado, invalidas, pedidos }: ApuracoesDoPedido) {
  const ultima = ultimaApuracaoAntesDe(cabecalhos, pedido)
  if (!ultima) return null
  const { id, competencia, versao, empresaId } = ultima
  const motivo = estado.get(id) || invalidas.get(id)
  return {
    id,
    competencia,
    versao,
    trava: motivo
      ? `Refaça a apuração de ${rotuloDaCompetencia(competencia)} na Conta Corrente de Benefícios (${motivo}) — enquanto isso, nenhum acerto entra neste pedido.`
      : null,
    faltaApurar: mesesSemApuracao({ empresaId, de: competencia, ate: mesAnterior(pedido.competencia), pedidos }),
  }
}
