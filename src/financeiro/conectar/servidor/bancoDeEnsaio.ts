/*
 * Plays the part of an Open Finance aggregator with two fixed accounts and a weekly pattern of
 * entries. Entries are computed from the account and the date, so reading the same period again
 * yields the same ones and sincronizar does not count them as new.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { type Dia, diaDaSemana, somarDias } from '@/data/calendario/dias'
import { ehDiaUtil } from '@/data/calendario/diasUteis'
import type { TransacaoDoExtrato } from '../../conciliacao/casar/tipos'
import type { ContaNoBanco } from '../tipos'
import type { Agregador } from './agregador'

/**
 * Balances are in cents, with the last group holding the cents: 48_230_15 is R$ 48.230,15.
 */
const CONTAS: ContaNoBanco[] = [
  { idNoProvedor: 'corrente', nome: 'Conta corrente', numero: '90001-5', tipo: 'corrente', saldoCentavos: 48_230_15 },
  { idNoProvedor: 'cartao', nome: 'Cartão empresarial', numero: '4417', tipo: 'cartao', saldoCentavos: -1_284_60 },
]

const TODA_SEMANA: Readonly<Record<string, [diaDaSemana: number, memo: string, centavos: number][]>> = {
  corrente: [
    [1, 'TARIFA PACOTE DE SERVICOS', -24_90],
    [3, 'RENDIMENTO DE APLICACAO', 61_37],
    [5, 'PIX ENVIADO PAPELARIA CENTRAL', -183_40],
  ],
  cartao: [[2, 'POSTO AVENIDA COMBUSTIVEIS', -321_15]],
}

/**
 * An entry whose weekday falls on a non-working day is skipped, not moved. The fitid holds just
 * account and date, so two rows on the same weekday of one account would share it.
 */
const lancamentosDoDia = (conta: string, data: Dia): TransacaoDoExtrato[] =>
  (TODA_SEMANA[conta] ?? [])
    .filter(([dia]) => dia === diaDaSemana(data) && ehDiaUtil(data))
    .map(([, memo, valorCentavos]) => ({
      fitid: `ensaio-${conta}-${data}`,
      data,
      valorCentavos,
      memo: `${memo} (ENSAIO)`,
      tipo: valorCentavos < 0 ? 'DEBIT' : 'CREDIT',
    }))

/** Não guarda nada: a senha da janela já é a autorização, e traz o dono escrito. */
export const bancoDeEnsaio: Agregador = {
  ambiente: 'sandbox',
  ensaio: true,
  abrirJanela: async (dono, itemId) => itemId ?? `ensaio:${dono}:${novoId()}`,
  async item(itemId) {
    // Reads the owner back out of the password: ensaio:acme:x1 gives acme. Text in another shape
    // gives null, which bancoRegistrarItem refuses.
    const dono = /^ensaio:(.+):\w+$/.exec(itemId)?.[1]
    return dono ? { dono, instituicao: { nome: 'Banco de Ensaio' }, status: 'ativa', contas: CONTAS } : null
  },
  async lancamentos(_, conta, { de, ate }) {
    const todos: TransacaoDoExtrato[] = []
    // Both ends of the period are included.
    for (let dia = de; dia <= ate; dia = somarDias(dia, 1)) todos.push(...lancamentosDoDia(conta, dia))
    return todos
  },
  revogar: async () => {},
}
