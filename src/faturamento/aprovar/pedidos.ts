import { bancoDeDados, horaDoServidor, novoLote } from '@nuvem/cliente/banco'
import { updateItem } from '@/data/gravacao/itens'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { inteiroPositivo } from '@/data/texto/numeros'
import { contarNaGravacao } from '@/data/trilha/registrar'
import {
  alvoDaChave,
  idDoPedidoDoFaturamento,
  MINIMO_DO_MOTIVO,
  motivoBasta,
  validarPedidoDoFaturamento,
} from './alcadaDoFaturamento'
import type { NovoPedidoDoFaturamento, PedidoDeAprovacaoDoFaturamento, Quem } from './tipos'

const COLECAO = 'faturamento_aprovacoes'

export async function pedirAprovacaoDoFaturamento(novo: NovoPedidoDoFaturamento, quem: Quem): Promise<string> {
  const resumo = {
    acao: novo.acao,
    alvoId: alvoDaChave(novo.alvoId),
    valorCentavos: inteiroPositivo(novo.valorCentavos),
    motivo: novo.motivo.trim(),
  }
  const pedido = {
    ...resumo,
    descricao: novo.descricao,
    faturaId: novo.faturaId ?? null,
    brutoCentavos: novo.brutoCentavos ?? null,
    competencia: novo.competencia || null,
    clienteId: novo.clienteId ?? null,
    empresaId: novo.empresaId ?? null,
    dados: novo.dados ?? null,
  }
  const recusa = validarPedidoDoFaturamento(pedido)
  if (recusa) throw new Error(recusa)
  const id = idDoPedidoDoFaturamento(pedido.acao, pedido.alvoId)
  const lote = novoLote(bancoDeDados).gravar(docDoAmbiente(COLECAO, id), {
    ...pedido,
    status: 'pendente',
    porUid: quem.uid,
    porNome: quem.nome,
    criadoEm: horaDoServidor(),
    decididoPorUid: null,
    decididoPorNome: null,
    decididoEm: null,
    motivoDecisao: null,
  })
  contarNaGravacao(lote, { acao: 'criacao', colecao: COLECAO, docId: id, antes: null, depois: resumo })
  await lote.confirmar()
  return id
}

const decidir = (id: string, quem: Quem, decisao: Partial<PedidoDeAprovacaoDoFaturamento>) =>
  updateItem(COLECAO, id, {
    ...decisao,
    decididoPorUid: quem.uid,
    decididoPorNome: quem.nome,
    decididoEm: horaDoServidor(),
  })

export const aprovarPedidoDoFaturamento = (id: string, quem: Quem) => decidir(id, quem, { status: 'aprovado' })

export const retirarPedidoDoFaturamento = (id: string, quem: Quem) => decidir(id, quem, { status: 'retirado' })

export async function recusarPedidoDoFaturamento(id: string, motivo: string, quem: Quem): Promise<void> {
  if (!motivoBasta(motivo))
    throw new Error(`Diga por que está recusando (pelo menos ${MINIMO_DO_MOTIVO} letras) — quem pediu vai ler.`)
  await decidir(id, quem, { status: 'recusado', motivoDecisao: motivo.trim() })
}
