import type { Cliente } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { CONTRATO_DE_EXEMPLO } from '../contratos/demonstracao'
import { idDaFaturaAutomatica } from '../contratos/faturamentoRecorrente'
import { mesesAtras, naManhaDe, QUEM_FATURA } from '../demonstracao/historia'
import { auditarAdicional } from '../emitir/auditoriaDoFaturamento'
import { chaveDoItemDeEmissao } from '../emitir/resultadoDaEmissao'
import { MOTIVOS_DA_NOTA_DE_CREDITO } from '../fatura/notaDeCredito'
import type { Fatura } from '../tipos'
import { alvoDaChave, idDoPedidoDoFaturamento } from './alcadaDoFaturamento'
import { pedidoDeCancelamento, pedidoDeDesconto, pedidoDeNotaDeCredito } from './pedidosDaFatura'
import type { NovoPedidoDoFaturamento } from './tipos'

function liberacaoDeAdicional(doMes: Fatura, cliente: string, hoje: Dia): NovoPedidoDoFaturamento {
  const { contratoId = '', competencia = '', clienteId, empresaId } = doMes
  const valorCentavos = 52_300_00
  const descricao = 'Vigilância reforçada durante a reforma do saguão'
  const corpo = {
    contratoId,
    competencia,
    clienteId,
    empresaId,
    valorCentavos,
    descricao,
    status: 'Prevista' as const,
    dataVencimento: somarDias(hoje, 20),
    adicional: true,
  }
  const chave = chaveDoItemDeEmissao({ tipo: 'avulsa', corpo, idempotencia: '' })
  const { achados } = auditarAdicional({ contratoId, competencia, brutoCentavos: valorCentavos }, [doMes])
  return {
    acao: 'liberar-triagem',
    alvoId: alvoDaChave(chave),
    valorCentavos,
    competencia,
    clienteId,
    empresaId,
    descricao: `${cliente} — ${descricao}`,
    motivo: 'Serviço a mais, autorizado por ofício do fiscal do contrato.',
    dados: { origem: 'avulsa', corpo, chave, achados: achados.map(({ texto }) => texto) },
  }
}

/** Um de cada tipo, todos sobre o órgão federal, que deve os dois últimos meses. */
function gerar(hoje: Dia, acervo: Acervo) {
  const faturas = acervo<Fatura>('faturas')
  const [recente, anterior] = [1, 2].map(meses =>
    faturas.find(({ id }) => id === idDaFaturaAutomatica(CONTRATO_DE_EXEMPLO.orgaoFederal, mesesAtras(hoje, meses))),
  ) as [Fatura, Fatura]
  const cliente = acervo<Cliente>('clientes').find(({ id }) => id === recente.clienteId)!.nome
  const glosa = { motivo: 'glosa', descricao: 'Seis turnos descobertos na greve dos ônibus' }
  const nota = { ...glosa, valorCentavos: 2_880_00, competencia: mesesAtras(hoje, 0) }
  const pedidos = [
    pedidoDeNotaDeCredito(anterior, nota, MOTIVOS_DA_NOTA_DE_CREDITO.glosa!),
    pedidoDeDesconto(anterior, 750_00, 'Combinado para o pagamento sair ainda nesta semana.'),
    pedidoDeCancelamento(recente, 'O órgão pediu a fatura com o número do empenho novo.', false, cliente),
    liberacaoDeAdicional(recente, cliente, hoje),
  ]
  return pedidos.map(pedido =>
    documento('faturamento_aprovacoes', {
      id: idDoPedidoDoFaturamento(pedido.acao, pedido.alvoId),
      faturaId: null,
      brutoCentavos: null,
      ...pedido,
      status: 'pendente',
      porUid: QUEM_FATURA.uid,
      porNome: QUEM_FATURA.nome,
      decididoPorUid: null,
      decididoPorNome: null,
      decididoEm: null,
      motivoDecisao: null,
      criadoEm: new Date(naManhaDe(hoje)),
    }),
  )
}

export const parte: ParteDaDemonstracao = { depoisDe: ['faturamento'], gerar }
