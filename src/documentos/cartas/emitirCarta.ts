/*
 * Issues a letter through the server function, records the creation in the trail and returns the
 * complete letter; a second function turns a failure into a sentence for the user. The trail entry
 * comes after the awaited call, so a rejected call leaves none.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { registrarNaTrilha } from '@/data/trilha/registrar'
import { classeDoErro } from '@/sessao/erros/classes'
import { mensagemDeErro, motivoDoErro } from '@/sessao/erros/frases'
import { insistir, semResposta } from '../insistir'
import type { CartaDeApresentacao, RetratoDaCarta } from '../tipos'

const cartaEmitir = noServidor<typeof import('./servidor/cartaEmitir.funcao')>('cartaEmitir')

type PedidoDeCarta = Parameters<typeof cartaEmitir>[0]

/** A carta emitida, pronta para imprimir. */
export async function emitirCarta(
  pedido: PedidoDeCarta,
  retrato: RetratoDaCarta,
  emitidaPor: CartaDeApresentacao['emitidaPor'],
): Promise<CartaDeApresentacao> {
  const feita = await insistir(() => cartaEmitir(pedido))
  const id = String(feita.numero)
  const { funcionarioId, postoId, motivo, inicio } = retrato
  registrarNaTrilha({
    acao: 'criacao',
    colecao: 'cartas_apresentacao',
    docId: id,
    antes: null,
    depois: {
      numero: feita.numero,
      funcionarioId,
      postoId,
      motivo,
      inicio,
    },
  })
  // Order matters in this spread: what the server returned wins over the same field in the
  // retrato, and id, emitidaPor and situacao win over both.
  return { ...retrato, ...feita, id, emitidaPor, situacao: 'emitida' }
}

/** Só diz que nenhum número foi gasto quando o servidor respondeu que não. */
export function fraseDaEmissao(erro: unknown): string {
  const classe = classeDoErro(erro)
  if (classe === 'failed-precondition') return mensagemDeErro(erro)
  if (classe === 'already-exists')
    return 'Esta carta já tinha sido emitida, com o que estava escrito antes. Feche esta janela e confira-a na lista.'
  if (classe === 'permission-denied')
    return 'O servidor recusou a gravação (permissão). Só Admin e RH emitem carta — e o número não foi gasto.'
  // Must be tested before the last return: that sentence states that no number was spent, which
  // nobody can know when no answer arrived.
  if (semResposta(erro))
    return 'A resposta do servidor não chegou, e a carta pode ter sido emitida. Aperte "Emitir" de novo sem mudar nada: se ela já existe, é a mesma que abre.'
  return `Não consegui emitir a carta: ${motivoDoErro(erro)}. Nenhum número foi gasto.`
}
