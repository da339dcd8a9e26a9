/*
 * Gives payslips from different sources one common item shape, and the helpers that check, sort
 * and identify them.
 */
import type { Funcionario } from '@/cadastro/tipos'
import { compararTexto } from '@/data/texto/basico'
import { conferirContracheque } from '../conferirContracheque'
import { idDoContracheque } from '../contracheque'
import type { DocumentoDePagamento } from '../documento'

export interface ItemDaCentral {
  chave: string
  funcionarioId: string
  ficha: Funcionario | null
  empresaId: string
  postoId: string | null
  postoNome: string
  /** Todos os do mês, de quem esteve em vários. */
  postosDoMes?: readonly string[]
  /** O fechamento, ou a importação, de que ele saiu. */
  fechamentoId: string
  contracheque: DocumentoDePagamento
  /**
   * True when the check of the document fails; `motivosNaoFecha` then carries what it reported.
   */
  naoFecha: boolean
  motivosNaoFecha: string[]
}

type Origem = Pick<ItemDaCentral, 'funcionarioId' | 'ficha' | 'empresaId' | 'fechamentoId' | 'contracheque'>

export function itemConferido(item: Origem & Partial<ItemDaCentral>): ItemDaCentral {
  const { fecha, motivos } = conferirContracheque(item.contracheque)
  const chave = `${item.funcionarioId}|${item.empresaId}`
  // Order matters: the defaults come before `item`, so a source may set its own `chave` or post,
  // while the check's result comes after and can't be overridden.
  return { chave, postoId: null, postoNome: '', ...item, naoFecha: !fecha, motivosNaoFecha: motivos }
}

export const peloNome = (itens: readonly ItemDaCentral[]): ItemDaCentral[] =>
  itens.toSorted((a, b) => compararTexto(a.contracheque.pessoa.nome, b.contracheque.pessoa.nome))

/**
 * Uses the document's own month and type, so the id changes with them even for the same person and
 * company.
 */
export const idDoItem = ({ empresaId, funcionarioId, contracheque }: ItemDaCentral): string =>
  idDoContracheque(empresaId, contracheque.competencia, contracheque.tipo, funcionarioId)
