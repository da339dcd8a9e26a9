import { leColecaoInteira, type QuemLe } from '@/sessao/permissoes/dados'

/** Quem muda para onde vai a fatura e como se cobra. */
export const veDinheiroDosClientes = (quem: QuemLe): boolean => leColecaoInteira('faturas', quem)
