/*
 * Takes a financial account to its form and back: `formularioDaConta` fills in the blanks,
 * `errosDaConta` checks what was typed and `contaAGravar` builds the record to save. The account
 * as it was when opened is needed again at the end, to tell a balance someone changed from one
 * merely shown. `contasQueDeixamDeReceber` then finds the accounts that lose the role of receiving
 * for the same company.
 */
import { conferirChavePixDaEmpresa } from '@/cadastro/empresas/chavePixDaEmpresa'
import type { Empresa } from '@/cadastro/tipos'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { type ContaFinanceira, ehCaixa } from './tipos'

export const TIPOS_DE_CONTA = { corrente: 'Conta corrente', cartao: 'Cartão', caixinha: 'Caixa em dinheiro' } as const

const LETRAS_DA_CIDADE_NO_PIX = 15

/**
 * `entraNoCaixa` stays undefined when the account doesn't say, so that the type chosen in the form
 * decides it on saving. `saldoEm` starts empty, which on saving means today.
 */
export const formularioDaConta = (conta: Partial<ContaFinanceira>) => ({
  apelido: conta.apelido ?? '',
  tipo: conta.tipo ?? 'corrente',
  banco: conta.banco ?? '',
  agencia: conta.agencia ?? '',
  conta: conta.conta ?? '',
  empresaId: conta.empresaId ?? '',
  recebimentoPadrao: !!conta.recebimentoPadrao,
  chavePix: conta.chavePix ?? '',
  pixCidade: conta.pixCidade ?? '',
  entraNoCaixa: conta.entraNoCaixa,
  ativo: conta.ativo !== false,
  observacao: conta.observacao ?? '',
  saldoCentavos: conta.saldo?.valorCentavos ?? 0,
  saldoEm: '',
  esqueceODigitado: false,
  prazoDoExtrato: conta.regraExtrato?.prazoDiasUteis ?? 0,
})

export type FormularioDaConta = ReturnType<typeof formularioDaConta>

/** O saldo de um cartão é dívida, e não dinheiro com que se conta. */
export const entraNoCaixa = (conta: Pick<ContaFinanceira, 'tipo' | 'entraNoCaixa'>): boolean =>
  conta.entraNoCaixa ?? conta.tipo !== 'cartao'

export function errosDaConta(
  { apelido, recebimentoPadrao, chavePix }: FormularioDaConta,
  empresa: Pick<Empresa, 'nome' | 'cnpj'> | undefined,
): ErrosPorCampo<keyof FormularioDaConta> {
  const semApelido = !apelido.trim() && 'Dê um apelido à conta ("Itaú Segurança").'
  // An account that doesn't receive invoices needs no company or Pix key, so just the nickname is
  // checked.
  if (!recebimentoPadrao) return { apelido: semApelido }
  return {
    apelido: semApelido,
    empresaId: !empresa && 'Escolha a empresa desta conta: é dela que o cliente vai pagar as faturas.',
    chavePix: chavePix.trim()
      ? empresa && conferirChavePixDaEmpresa(chavePix, empresa)
      : 'Informe a chave Pix desta conta — é ela que vai no código da fatura.',
  }
}

/** `aberta` é a conta como estava ao abrir o formulário: o saldo em que ninguém mexeu não se regrava. */
export function contaAGravar(
  { saldoCentavos, saldoEm, esqueceODigitado, prazoDoExtrato, ...form }: FormularioDaConta,
  aberta: Partial<ContaFinanceira>,
  hoje: Dia,
): Omit<ContaFinanceira, 'id'> {
  // An empty, malformed or future day becomes today.
  const em = ehDiaIso(saldoEm) && saldoEm <= hoje ? saldoEm : hoje
  // The balance of a cash box comes from its movements and is never taken from the form. An
  // account opened without a balance compares 0 with undefined, so it is saved with a typed zero.
  const digitouOSaldo = !ehCaixa(form) && saldoCentavos !== aberta.saldo?.valorCentavos
  // The fields taken out of `form` in the signature belong to the form alone. The conditional
  // spreads omit the key instead of writing an empty value; the statement rule is also written at
  // zero when there was one before, so that it can be cleared.
  return {
    ...form,
    apelido: form.apelido.trim(),
    banco: form.banco.trim(),
    agencia: form.agencia.trim(),
    conta: form.conta.trim(),
    chavePix: form.chavePix.trim(),
    pixCidade: form.pixCidade.trim().slice(0, LETRAS_DA_CIDADE_NO_PIX),
    observacao: form.observacao.trim(),
    entraNoCaixa: entraNoCaixa(form),
    ...((prazoDoExtrato > 0 || aberta.regraExtrato) && { regraExtrato: { prazoDiasUteis: prazoDoExtrato } }),
    ...(esqueceODigitado && { saldoDigitado: null }),
    // O nulo cala também o que uma transferência deixou enquanto se editava.
    ...(digitouOSaldo && { saldo: { valorCentavos: saldoCentavos, em, origem: 'digitado', conhecido: null } }),
  }
}

/** Cada empresa recebe por uma conta só. */
export const contasQueDeixamDeReceber = (
  salva: Omit<ContaFinanceira, 'id'>,
  id: string,
  contas: readonly ContaFinanceira[],
) =>
  contas.filter(
    outra =>
      salva.recebimentoPadrao && outra.recebimentoPadrao && outra.id !== id && outra.empresaId === salva.empresaId,
  )
