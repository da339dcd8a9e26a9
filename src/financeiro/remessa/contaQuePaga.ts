/*
 * Finds which registered account should pay a set of bills, and serves the screens around that
 * choice with a label, an identity key, form errors and a verdict when a bill would leave through
 * another company's account. Accounts hold no company id, so account and company are matched by
 * document number, cleaned on both sides. Both the suggested account and the check between
 * companies rest on that match.
 */
import type { Empresa } from '@/cadastro/tipos'
import type { Despesa } from '@/data/lancamentos/despesa'
import { nomeDoBanco } from '@/data/tabelas/bancos'
import { conferirDocumento, limparDocumento } from '@/data/texto/documento'
import { porCampo } from '@/data/ui/formulario/errosPorCampo'
import { type ContaDaBaixa, veredictoDaBaixa } from '../entreEmpresas/veredictoDaBaixa'
import type { ContaDaRemessa } from './tipos'

/**
 * 20931 with 7 gives 20931-7. A digit '0' is kept, because it is a non-empty string.
 */
export const comDigito = (numero: string, digito?: string): string => (digito ? `${numero}-${digito}` : numero)

export const rotuloDaContaQuePaga = ({ bancoCodigo, conta, contaDv, nomeEmpresa }: ContaDaRemessa): string =>
  `${nomeDoBanco(bancoCodigo)} ${comDigito(conta, contaDv)} · ${nomeEmpresa}`

/** As contas não têm id, e a posição de uma muda quando alguém exclui outra. */
export const chaveDaContaQuePaga = ({ cnpj, bancoCodigo, agencia, conta }: ContaDaRemessa): string =>
  [limparDocumento(cnpj), bancoCodigo, agencia, conta].join('|')

const SO_NUMEROS = 'Agência e conta vão só com os números: o dígito tem o campo dele.'
const OBRIGATORIOS = ['nomeEmpresa', 'cnpj', 'agencia', 'conta'] as const

/**
 * An entry whose check passes carries a false or empty text. An empty agencia or conta gives two
 * entries, the one for the missing value ahead of the one about digits.
 */
export const errosDaContaQuePaga = (conta: ContaDaRemessa) =>
  porCampo([
    ...OBRIGATORIOS.map(campo => ({
      campo,
      texto: !conta[campo].trim() && 'Preencha empresa, CNPJ, agência e conta.',
    })),
    { campo: 'bancoCodigo', texto: !conta.bancoCodigo && 'Escolha o banco.' },
    { campo: 'agencia', texto: !/^\d{1,5}$/.test(conta.agencia) && SO_NUMEROS },
    { campo: 'conta', texto: !/^\d{1,12}$/.test(conta.conta) && SO_NUMEROS },
    { campo: 'cnpj', texto: conferirDocumento(conta.cnpj, 'PJ') },
  ])

export const empresaQuePaga = (conta: { cnpj: string }, empresas: readonly Empresa[]): Empresa | undefined =>
  empresas.find(({ cnpj }) => limparDocumento(cnpj) === limparDocumento(conta.cnpj))

/** Enquanto ninguém escolhe, paga a conta da empresa que deve: a de outra seria um empréstimo que ninguém pediu. */
export const contaDeQuemDeve = (
  contas: readonly ContaDaRemessa[],
  despesas: readonly Pick<Despesa, 'empresaId'>[],
  empresas: readonly Empresa[],
): ContaDaRemessa | undefined =>
  contas.find(conta => {
    const pagadora = empresaQuePaga(conta, empresas)?.id
    // A bill with no company fits any account, so an empty list, or one where no bill has a
    // company, picks the first account. An account whose company is not found can only match bills
    // of that kind.
    return despesas.every(({ empresaId }) => !empresaId || empresaId === pagadora)
  })

/** O veredicto da primeira conta que sairia pelo banco de outra empresa do grupo; nada, quando não há nenhuma. */
export function remessaEntreEmpresas(
  despesas: readonly Despesa[],
  pagadora: ContaDaRemessa,
  { empresas, politica }: { empresas: readonly Empresa[]; politica: ContaDaBaixa['politica'] },
) {
  // The part shared by all the bills. With confirmou false, each verdict is that of a payment
  // nobody has confirmed yet.
  const pedido = {
    conta: { apelido: rotuloDaContaQuePaga(pagadora), empresaId: empresaQuePaga(pagadora, empresas)?.id },
    nomeDaEmpresa: (id: string) => empresas.find(empresa => empresa.id === id)?.nome ?? 'outra empresa',
    politica,
    confirmou: false,
    por: '',
    agoraIso: '',
  }
  // The order of the bills decides which verdict comes back when several cross between companies.
  return despesas.map(titulo => veredictoDaBaixa({ ...pedido, titulo, tipo: 'pagar' })).find(({ entre }) => entre)
}
