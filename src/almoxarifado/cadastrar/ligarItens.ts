/*
 * Switches a group of stock items on or off. One function keeps the rows whose state would change,
 * another builds the question to confirm before switching off, and the last writes the flag and
 * returns a sentence about the result. The write does no filtering of its own, so the rows must be
 * chosen before it.
 */
import { updateItem } from '@/data/gravacao/itens'
import type { PedidoDeConfirmacao } from '@/data/ui/janelas/perguntas'
import { quantosPorExtenso } from '../saldos/quantidades'
import type { LinhaDoItem } from './linhaDoItem'

type Linha = Pick<LinhaDoItem, 'item' | 'locaisComSaldo'>

const NOMES_A_VISTA = 8

/** Os escolhidos que ainda não estão como se quer. */
export const itensAMudar = <L extends Linha>(escolhidos: readonly L[], ativo: boolean): L[] =>
  escolhidos.filter(({ item }) => (item.ativo !== false) !== ativo)

export const fraseDeNenhumAMudar = (ativo: boolean): string =>
  `Os itens escolhidos já estão ${ativo ? 'ativos' : 'desativados'}.`

/**
 * Without any balance the tone drops to 'info' and both the warning and its detail row disappear.
 */
export function perguntaDeDesativar(linhas: readonly Linha[]): PedidoDeConfirmacao {
  const n = linhas.length
  const comSaldo = linhas.filter(({ locaisComSaldo }) => locaisComSaldo.length).length
  const nomes = linhas.slice(0, NOMES_A_VISTA).map(({ item }) => `• ${item.nome}`)
  // Nine rows give "…e mais 1."; eight or fewer give no tail at all.
  const resto = n > NOMES_A_VISTA ? `\n\n…e mais ${n - NOMES_A_VISTA}.` : ''
  return {
    titulo: `Desativar ${quantosPorExtenso(n, 'item', 'itens')}?`,
    tom: comSaldo ? 'atencao' : 'info',
    mensagem: `Item desativado não aparece na busca das saídas; o histórico continua e dá para reativar depois.\n\n${nomes.join('\n')}${resto}`,
    detalhes: [{ rotulo: 'Itens', valor: n }, ...(comSaldo ? [{ rotulo: 'Ainda com saldo', valor: comSaldo }] : [])],
    aviso: comSaldo
      ? `${comSaldo} ${comSaldo === 1 ? 'deles ainda tem' : 'deles ainda têm'} saldo — o material continua contado no estoque.`
      : undefined,
    confirmar: n === 1 ? 'Desativar o item' : `Desativar os ${n} itens`,
    cancelar: 'Voltar',
  }
}

export async function ligarItens(linhas: readonly Linha[], ativo: boolean): Promise<string> {
  // The updates start together. If one rejects, no sentence is returned, yet the others are not
  // cancelled and may still be saved.
  await Promise.all(linhas.map(({ item }) => updateItem('almox_itens', item.id, { ativo })))
  const feito = `${ativo ? 'reativado' : 'desativado'}${linhas.length === 1 ? '' : 's'}`
  return `${quantosPorExtenso(linhas.length, 'item', 'itens')} ${feito}.`
}
