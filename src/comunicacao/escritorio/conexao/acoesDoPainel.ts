/*
 * Holds the panel actions that need a yes before they reach the server. Each one builds its own
 * question and hands it, with the call and the closing sentence, to a shared helper that asks,
 * acts and reports in that order. The caller receives either that sentence or null.
 */
import { dataHoraBr } from '@/data/calendario/textos'
import { type PedidoDeConfirmacao, pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import type { EstadoDoConector, ItemDeSaidaDoConector } from '../tipos'
import { chamarAcaoDoConector } from './chamarAcaoDoConector'
import { rotuloDaSaida } from './rotulos'

/**
 * Only the fields quoted in the questions, so a caller need not have the whole state at hand.
 */
type Conector = Pick<EstadoDoConector, 'computador' | 'pareadoEm' | 'reserva'>

/** Nulo quando a pessoa desistiu; senão, a frase a dizer. */
async function aoConfirmar(pedido: PedidoDeConfirmacao, fazer: () => Promise<unknown>, frase: string) {
  // `fazer` is a function, not a promise already started, so nothing is sent before the answer.
  if (!(await pedirConfirmacao(pedido))) return null
  await fazer()
  // Reached only if the call succeeded. A rejection passes through to the caller, and the sentence
  // of success is not returned.
  return frase
}

export const desparearComputador = ({ computador, pareadoEm }: Conector) =>
  aoConfirmar(
    {
      titulo: 'Desparear o computador do escritório?',
      tom: 'perigo',
      mensagem:
        'Ele sai do WhatsApp e para de funcionar até ser pareado de novo. Fica registrado no histórico que foi você.',
      detalhes: [
        { rotulo: 'Computador', valor: computador || 'Computador' },
        { rotulo: 'Pareado em', valor: dataHoraBr(pareadoEm) },
      ],
      aviso: 'Enquanto não for pareado de novo, nenhuma mensagem, convite ou grupo sai por ele.',
      confirmar: 'Desparear o computador',
      cancelar: 'Manter pareado',
    },
    () => chamarAcaoDoConector('desparear', {}),
    'Computador despareado.',
  )

/**
 * The closing sentence speaks of a request sent, not of a number already disconnected: the await
 * covers the server's answer only.
 */
export const desconectarNumero = ({ computador }: Conector) =>
  aoConfirmar(
    {
      titulo: 'Desconectar o número deste computador?',
      tom: 'perigo',
      mensagem: 'O número sai do WhatsApp neste computador. Fica registrado no histórico que foi você.',
      detalhes: [{ rotulo: 'Computador', valor: computador || 'Computador' }],
      confirmar: 'Desconectar o número',
      cancelar: 'Manter conectado',
    },
    () => chamarAcaoDoConector('desconectarNumero', {}),
    'Pedido de desconexão enviado.',
  )

/**
 * There is no separate removal action here: it goes through definirReserva, the action that also
 * sets the number.
 */
export const tirarReserva = ({ reserva }: Conector) =>
  aoConfirmar(
    {
      titulo: 'Tirar o número reserva?',
      tom: 'perigo',
      mensagem:
        'Os grupos novos deixam de recebê-lo como administrador. Os grupos que já existem continuam como estão.',
      detalhes: [{ rotulo: 'Número reserva', valor: reserva?.final || '—' }],
      confirmar: 'Tirar o número reserva',
      cancelar: 'Manter',
    },
    () => chamarAcaoDoConector('definirReserva', { telefone: '' }),
    'Número reserva retirado.',
  )

export const mandarDeNovo = ({ id, tipo, estado, texto, nome }: ItemDeSaidaDoConector) => {
  // A message has text, while other items may carry only a name. When both are missing, the spread
  // below adds no row, so the question has no blank "Conteúdo".
  const conteudo = texto || nome
  return aoConfirmar(
    {
      titulo: 'Mandar esta mensagem de novo?',
      tom: 'atencao',
      mensagem: 'O WhatsApp não confirmou se ela saiu. Ela volta para a fila de saída.',
      detalhes: [
        { rotulo: 'Tipo', valor: rotuloDaSaida(tipo) },
        { rotulo: 'Situação', valor: estado === 'incerta' ? 'incerta' : 'erro' },
        ...(conteudo ? [{ rotulo: 'Conteúdo', valor: conteudo }] : []),
      ],
      aviso: 'Se a mensagem já saiu, a pessoa recebe duas vezes.',
      confirmar: 'Mandar de novo',
      cancelar: 'Voltar',
    },
    () => chamarAcaoDoConector('reenviar', { itemId: id }),
    'Na fila de novo.',
  )
}
