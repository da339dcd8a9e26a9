/*
 * Lists the meal and food voucher suppliers, each with its file layout and the working days from
 * payment to credit. `fornecedora` fills in whatever deadline a supplier does not state with the
 * system's default, so all three payment forms have an entry in every supplier.
 */
import type { TipoDeVale } from '../tipos'

export type FormaDePagamento = 'boleto' | 'pix' | 'saldo'

export interface PrazoDaOperadora {
  forma: FormaDePagamento
  /** Do pagamento ao crédito. */
  diasUteis: number
  /**
   * Explains the number beside it. Changing `diasUteis` without this sentence leaves the two in
   * disagreement.
   */
  texto: string
  fonteUrl: string | null
}

export interface Fornecedora {
  id: string
  nome: string
  beneficios: readonly TipoDeVale[]
  layout: string
  prazos: Readonly<Record<FormaDePagamento, PrazoDaOperadora>>
}

/**
 * Days and explanation travel as a pair, so one cannot be replaced without the other.
 */
type Prazos = Record<FormaDePagamento, [diasUteis: number, texto: string]>

/** Para quem não publica o seu: o lado seguro. */
const PRAZOS_PADRAO: Prazos = {
  boleto: [4, 'prazo padrão do sistema: 4 dias úteis do pagamento do boleto ao crédito'],
  pix: [2, 'prazo padrão do sistema: 2 dias úteis do Pix ao crédito'],
  saldo: [1, 'prazo padrão do sistema: 1 dia útil com o saldo que a empresa já tem na fornecedora'],
}

function fornecedora(id: string, nome: string, layout: string, proprios: Partial<Prazos> = {}): Fornecedora {
  const prazo = (forma: FormaDePagamento): PrazoDaOperadora => {
    // The fallback works form by form. Caju states boleto and saldo but no Pix, so its Pix takes
    // the default 2 days together with the default text. Since `??` tests the pair and not the
    // number, a deadline of 0 days is kept.
    const [diasUteis, texto] = proprios[forma] ?? PRAZOS_PADRAO[forma]
    return { forma, diasUteis, texto, fonteUrl: null }
  }
  const prazos = { boleto: prazo('boleto'), pix: prazo('pix'), saldo: prazo('saldo') }
  // All suppliers built here offer both vouchers; one with a single voucher would need a new
  // parameter.
  return { id, nome, beneficios: ['VR', 'VA'], layout, prazos }
}

/**
 * The days cover the whole way from payment to credit, so boleto clearing is added in: Pluxee is 3
 * + 1 = 4 and Alelo 2 + 1 = 3. Credits that take minutes or hours by Pix count as 1 day. Suppliers
 * with no fourth argument use the defaults throughout.
 */
export const OPERADORAS_VR_VA: readonly Fornecedora[] = [
  fornecedora('flash', 'Flash', 'vr-flash', {
    boleto: [
      4,
      'boleto compensa em 1 dia útil (pago até 22h) e o benefício é liberado em até 3 dias úteis após compensar',
    ],
    pix: [1, 'Pix: minutos — contado 1 dia útil, o lado seguro'],
    saldo: [0, 'Flash Cash (carteira da empresa): tempo real'],
  }),
  fornecedora('caju', 'Caju', 'vr-caju', {
    boleto: [4, 'no agendamento o boleto vence 4 dias úteis antes da data escolhida'],
    saldo: [0, 'Créditos Caju: imediato'],
  }),
  fornecedora('swile', 'Swile', 'vr-swile', {
    boleto: [2, 'boleto: até 2 dias úteis → crédito no mínimo 2 dias úteis depois'],
    pix: [1, 'QR Code (Pix): compensa em até 1 dia útil'],
    saldo: [0, 'Swile Crédito: imediato'],
  }),
  fornecedora('ifood', 'iFood Benefícios', 'vr-ifood'),
  fornecedora('pluxee', 'Pluxee (ex-Sodexo)', 'vr-pluxee', {
    boleto: [4, 'crédito em 3 dias úteis após confirmar o pagamento, mais 1 dia útil para o boleto compensar'],
    pix: [3, 'crédito em 3 dias úteis após confirmar o pagamento'],
  }),
  fornecedora('alelo', 'Alelo', 'vr-alelo', {
    boleto: [3, 'carga em até 2 dias úteis, mais 1 dia útil para o boleto compensar'],
    pix: [2, 'carga em até 2 dias úteis'],
  }),
  fornecedora('ticket', 'Ticket', 'vr-ticket', {
    boleto: [3, 'boleto: crédito em até 3 dias úteis após compensar'],
    pix: [1, 'Pix até 17h libera em até 4 horas — contado 1 dia útil, o lado seguro'],
  }),
  fornecedora('vr', 'VR Benefícios', 'vr'),
  fornecedora('up', 'Up Brasil', 'vr-up'),
  fornecedora('outra', 'Outra fornecedora (planilha)', 'generico-vr'),
]
