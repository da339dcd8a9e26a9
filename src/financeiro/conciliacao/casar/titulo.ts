import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { faturaEmAberto } from '@/data/empresa/faturas'
import type { CarimboDaConciliacao } from '@/data/lancamentos/conciliacao'
import {
  type Despesa,
  ORIGEM_DOS_EVENTOS,
  type PagamentoDaDespesa,
  vencimentoDaDespesa,
} from '@/data/lancamentos/despesa'
import { lembrando } from '@/data/texto/lembrando'
import { TOLERANCIA_CENTAVOS } from '@/eventos/faturas/fatura'
import { recebimentosDaFatura, saldoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { DIAS_DO_MES_COMERCIAL, JUROS_AO_MES_PCT, MULTA_PCT } from '@/faturamento/fatura/vencimento'
import { encargosDoAtraso } from '@/faturamento/receber/receberFatura'
import { receberPelaNota, registrarRecebimento } from '@/faturamento/receber/registrarRecebimento'
import { saldoSePagoEm } from '@/faturamento/retencoes/retencoesNaBaixa'
import type { Fatura, Recebimento } from '@/faturamento/tipos'
import { ehProvisaoDaFolha } from '@/folha/contas/categoriasDaFolha'
import { ehValorEstimado } from '../../recorrentes/mesesDaContaFixa'
import { pagamentosQueFicam, registrarPagamento } from '../../registrarPagamento'
import { pagamentosDaDespesa, saldoAPagar } from '../../saldoDaDespesa'
import type { ColecaoDoTitulo, LadoDoTitulo, Titulo, TituloAPagar, Titulos } from './tipos'

export const COLECAO_DO_LADO = { fatura: 'faturas', despesa: 'despesas' } as const
const COLECAO_DOS_EVENTOS = { fatura: 'eventos_faturas', despesa: 'eventos_remessas' } as const
export const LADO_DA_COLECAO = {
  faturas: 'fatura',
  despesas: 'despesa',
  eventos_faturas: 'fatura',
  eventos_remessas: 'despesa',
} as const

export const JANELA_DE_DIAS = 10

export const umaFatura = (registro: Fatura): Titulo => ({ lado: 'fatura', registro })
export const umaDespesa = (registro: Despesa): TituloAPagar => ({ lado: 'despesa', registro })

export const todosOsTitulos = ({ faturas, despesas }: Titulos): Titulo[] => [
  ...faturas.map(umaFatura),
  ...despesas.map(umaDespesa),
]

/** O dinheiro dos eventos entra aqui com a forma dos outros títulos, e grava-se no registro de onde veio. */
export const ehDosEventos = ({ origem }: { origem?: string }): boolean => origem === ORIGEM_DOS_EVENTOS

export const colecaoDoTitulo = (titulo: { lado: LadoDoTitulo; registro: { origem?: string } }): ColecaoDoTitulo =>
  (ehDosEventos(titulo.registro) ? COLECAO_DOS_EVENTOS : COLECAO_DO_LADO)[titulo.lado]

export type Baixa = Recebimento & PagamentoDaDespesa
/** O campo que vem `undefined` sai do título. */
export type MudancaDoTitulo = Partial<Fatura> | Partial<Despesa>

/** Um título, com quem lhe grava uma mudança no registro de onde veio. */
export interface TituloNaMesa {
  titulo: Titulo
  gravar(mudanca: MudancaDoTitulo): void
}

export const comMudanca = ({ lado, registro }: Titulo, mudanca: MudancaDoTitulo): Titulo =>
  ({ lado, registro: { ...registro, ...mudanca } }) as Titulo

export const descricaoDaFatura = ({ id, numero }: Fatura): string => `Fatura ${numero || id.slice(0, 6)}`

export const descricaoDaDespesa = (despesa: Despesa): string =>
  ehDosEventos(despesa)
    ? (despesa.descricao ?? '')
    : [despesa.fornecedorNome, despesa.descricao].filter(Boolean).join(' — ')

export const descricaoDoTitulo = ({ lado, registro }: Titulo): string =>
  lado === 'fatura' ? descricaoDaFatura(registro) : descricaoDaDespesa(registro)

/** Até R$ 2,00 ou 2% do que o banco trouxe, o que for maior. */
export const folgaDoValor = (valorCentavos: number): number => Math.max(200, Math.floor(valorCentavos * 0.02))

export const valorProximo = (emAberto: number, valorCentavos: number): boolean =>
  Math.abs(emAberto - valorCentavos) <= folgaDoValor(valorCentavos)

/** O dinheiro dos eventos não tem desconto nem juros de baixa: a fatura tem a tolerância dela, e o Pix, nenhuma. */
export function folgaDoTitulo({ lado, registro }: Titulo): number {
  if (!ehDosEventos(registro)) return Infinity
  return lado === 'fatura' ? TOLERANCIA_CENTAVOS : 0
}

/** Do que o banco levou. */
export const MAIS_ENCARGOS = 0.05

/**
 * O boleto pago depois de vencer leva multa e juros, que passam da folga comum. O que se estimou não os tem: estava errado, se ninguém
 * o pagou ainda por esse valor.
 */
export const comEncargosDoAtraso = (
  despesa: Despesa,
  emAberto: number,
  { data, valorCentavos }: { data: Dia; valorCentavos: number },
): boolean => {
  const encargos = Math.abs(valorCentavos) - emAberto
  if (encargos <= 0 || encargos > Math.abs(valorCentavos) * MAIS_ENCARGOS) return false
  const porConferir = ehValorEstimado(despesa) && despesa.status !== 'Pago'
  return !ehDosEventos(despesa) && !porConferir && (vencimentoDaDespesa(despesa) ?? data) < data
}

type LinhaQuePaga = { data: Dia; valorCentavos: number }

/** O que se paga na sexta à noite, com os juros desse dia, só aparece no extrato de segunda. */
const DIAS_ATE_O_EXTRATO = 3

/** Sem olhar aos feriados, nem ao que já se pagou: nunca são mais. */
export const encargosPorAlto = (emAberto: number, diasDeAtraso: number): number =>
  (emAberto * (MULTA_PCT + (JUROS_AO_MES_PCT * diasDeAtraso) / DIAS_DO_MES_COMERCIAL)) / 100

/** A multa e os juros que, com o saldo da fatura, são ao centavo o que a linha trouxe; zero quando não são. */
export function multaEJurosNaLinha(fatura: Fatura, emAberto: number, { data, valorCentavos }: LinhaQuePaga): number {
  const aMais = valorCentavos - emAberto
  const vence = fatura.dataVencimento ?? data
  if (aMais <= 0 || vence >= data || !faturaEmAberto(fatura) || ehDosEventos(fatura)) return 0
  const dias = distanciaEmDias(vence, data)
  // Quem já pagou uma parte com a multa não a paga de novo.
  const jaPagouParte = recebimentosDaFatura(fatura).length > 0
  for (let antes = 0; antes <= DIAS_ATE_O_EXTRATO; antes++) {
    // A milhares de faturas, a conta certa, com os feriados, só se faz às que passam perto.
    const aMenos = encargosPorAlto(emAberto, dias - antes) - aMais
    if (aMenos < -1 || (aMenos > 1 && !jaPagouParte)) continue
    const { multaCentavos, jurosCentavos } = encargosDoAtraso(fatura, emAberto, somarDias(data, -antes))
    if (multaCentavos + jurosCentavos === aMais) return aMais
  }
  return 0
}

export function fechaOTitulo(titulo: Titulo, emAberto: number, linha: LinhaQuePaga): boolean {
  const valorCentavos = Math.abs(linha.valorCentavos)
  const proximo = valorProximo(emAberto, valorCentavos)
  if (proximo && Math.abs(emAberto - valorCentavos) <= folgaDoTitulo(titulo)) return true
  return titulo.lado === 'despesa'
    ? comEncargosDoAtraso(titulo.registro, emAberto, linha)
    : multaEJurosNaLinha(titulo.registro, emAberto, linha) > 0
}

export const numeroDoDia = lembrando(dia => Date.parse(dia.slice(0, 10)) / 86_400_000)

export const distanciaEmDias = (um: string, outro: string): number => Math.abs(numeroDoDia(um) - numeroDoDia(outro))

export const ladoDaLinha = ({ valorCentavos }: { valorCentavos: number }): LadoDoTitulo =>
  valorCentavos > 0 ? 'fatura' : 'despesa'

export const tituloCancelado = ({ status }: { status: string }): boolean => /^Cancelad[ao]$/.test(status)

export const emAbertoNoDia = ({ lado, registro }: Titulo, dia: Dia): number =>
  lado === 'fatura' ? saldoSePagoEm(registro, dia) : saldoAPagar(registro)

/** O que está em aberto se o cliente reteve o que a nota dizia, e não o que manda a lei do dia da linha. */
export const emAbertoPelaNota = ({ lado, registro }: Titulo): number =>
  lado === 'fatura' ? saldoDaFatura(registro) : saldoAPagar(registro)

/** Quem pagou na véspera, ou seguiu a nota, reteve por ela: só o valor que entrou o diz. */
const reteveComoNaNota = (saldos: { pelaNota: number; noDia: number }, valorCentavos: number): boolean =>
  saldos.noDia !== saldos.pelaNota && saldos.noDia !== valorCentavos && valorProximo(saldos.pelaNota, valorCentavos)

/** O que a linha paga da fatura: o saldo do dia ou, se é com ele que a conta fecha, o da nota; e os juros que vieram com ele. */
export function saldoNaLinha(fatura: Fatura, saldos: { pelaNota: number; noDia: number }, linha: LinhaQuePaga) {
  const { pelaNota, noDia } = saldos
  const jurosDoDia = multaEJurosNaLinha(fatura, noDia, linha)
  const soODoDia = jurosDoDia > 0 || noDia === pelaNota || noDia === linha.valorCentavos
  const jurosDaNota = soODoDia ? 0 : multaEJurosNaLinha(fatura, pelaNota, linha)
  return jurosDaNota || (!soODoDia && reteveComoNaNota(saldos, linha.valorCentavos))
    ? { emAberto: pelaNota, comoNaNota: true, encargosCentavos: jurosDaNota }
    : { emAberto: noDia, comoNaNota: false, encargosCentavos: jurosDoDia }
}

export const baixasDoTitulo = ({ lado, registro }: Titulo) =>
  (lado === 'fatura' ? recebimentosDaFatura(registro) : pagamentosDaDespesa(registro)) as readonly Baixa[]

/**
 * Os juros da baixa que a linha explica: os que lhe deixou e, se só a confirmou, também os que já lá estavam. Sem se guardar como ela
 * era, não se sabem.
 */
export function jurosDaLinha({ antes, baixaEm, rateio }: CarimboDaConciliacao): number | undefined {
  if (!baixaEm) return Math.max(0, -(rateio?.ajusteCentavos ?? 0))
  const era = antes?.baixa as Baixa | undefined
  return era && Math.max(0, (era.encargosCentavos ?? 0) + (rateio?.parteCentavos ?? 0) - era.valorCentavos)
}

/** De duas baixas iguais, a que tem os juros que a linha lhe deixou: os da outra são dela. */
export function posicaoDaBaixa(
  baixas: readonly Baixa[],
  serve: (baixa: Baixa) => boolean,
  carimbo: CarimboDaConciliacao,
): number {
  const servem = baixas.filter(serve)
  const juros = jurosDaLinha(carimbo)
  const dela = servem.findLast(baixa => (baixa.encargosCentavos ?? 0) === juros) ?? servem.at(-1)
  return dela ? baixas.indexOf(dela) : -1
}

export const BAIXAS_DO_LADO = { fatura: 'recebimentos', despesa: 'pagamentos' } as const

export function registrarBaixa({ lado, registro }: Titulo, baixa: Baixa, pelaNota = false) {
  if (lado === 'despesa') return registrarPagamento(registro, baixa)
  return pelaNota ? receberPelaNota(registro, baixa) : registrarRecebimento(registro, baixa)
}

export const baixasQueFicam = ({ lado, registro }: Titulo, ficam: Baixa[]): Baixa[] =>
  lado === 'despesa' ? (pagamentosQueFicam(registro, ficam) as Baixa[]) : ficam

/** A conta que ainda espera aprovação se baixa, pois o dinheiro já saiu; a recusada e a provisão, não. */
export function recusaDoTitulo({ lado, registro }: Titulo, descricao: string): string | null {
  if (tituloCancelado(registro)) return `O título ${descricao} foi cancelado — escolha outro título.`
  if (lado === 'fatura') return null
  if (ehProvisaoDaFolha(registro))
    return `${descricao} é uma provisão da folha, que não se paga — escolha outro título.`
  return registro.recusaDoPagamento
    ? `${descricao} teve o pagamento recusado — reenvie para aprovação antes de conciliar.`
    : null
}

/** À mão, ou por um arquivo, já não se pagaria. O banco já pagou. */
export const dinheiroDoTermoSemEfeito = (despesa: Despesa): string =>
  `${descricaoDaDespesa(despesa)}: o termo de ${diaBr(despesa.termoSemEfeito)} deixou de valer, e isto já não se devia. Peça o dinheiro de volta a quem o recebeu.`
