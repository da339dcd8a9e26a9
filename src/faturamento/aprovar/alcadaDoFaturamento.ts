import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { inteiroNaoNegativo, valorDaLista } from '../fatura/fatos'
import { paraCentavos } from '../fatura/leitura'
import { ACOES_COM_ALCADA, type AcaoComAlcada, type AlcadaDoFaturamento, type NovoPedidoDoFaturamento } from './tipos'

export const MINIMO_DO_MOTIVO = 5
export const NINGUEM_APROVA_O_PROPRIO = 'Ninguém aprova o próprio pedido.'

export const motivoBasta = (motivo: unknown): boolean =>
  typeof motivo === 'string' && motivo.trim().length >= MINIMO_DO_MOTIVO

export const recusaDoMotivo = (motivo: string): string | null =>
  motivoBasta(motivo) ? null : `Escreva o motivo (pelo menos ${MINIMO_DO_MOTIVO} letras) — fica na trilha.`

export const recusaDoMotivoDoPedido = (motivo: unknown): string | null =>
  motivoBasta(motivo)
    ? null
    : `Escreva o motivo do pedido (pelo menos ${MINIMO_DO_MOTIVO} letras) — quem aprova vai ler.`

export const normalizarAlcada = (alcada: Partial<AlcadaDoFaturamento> | null | undefined) =>
  Object.fromEntries(ACOES_COM_ALCADA.map(acao => [acao, inteiroNaoNegativo(alcada?.[acao])])) as AlcadaDoFaturamento

export function precisaDeAprovacao(
  acao: AcaoComAlcada,
  { valorCentavos }: { valorCentavos: number },
  alcadaBruta: Partial<AlcadaDoFaturamento> | null | undefined,
): { precisa: boolean } {
  const limite = normalizarAlcada(alcadaBruta)[acao]
  return { precisa: limite !== null && (limite === 0 || paraCentavos(valorCentavos) > limite) }
}

export const alvoDaChave = (chave: string): string => chave.trim().replace(/[^\w-]/g, '-')

export const idDoPedidoDoFaturamento = (acao: AcaoComAlcada, alvoId: string): string =>
  `${acao}__${alvoDaChave(alvoId)}`

/** O outro vencimento que quem pediu a liberação deu à fatura; vazio, o combinado. */
export const vencimentoPedido = ({ dados }: Pick<NovoPedidoDoFaturamento, 'dados'>): Dia =>
  ehDiaIso(dados?.dataVencimento) ? dados.dataVencimento : ''

/** Onde cada pedido traz o valor que será gravado: tem de ser o mesmo que quem aprova lê. */
const VALOR_NOS_DADOS: Partial<Record<AcaoComAlcada, string>> = {
  'nota-de-credito': 'valorCentavos',
  desconto: 'descontoCentavos',
}

const SOBRE_A_FATURA: readonly AcaoComAlcada[] = ['cancelar-fatura', 'nota-de-credito', 'desconto']

export function validarPedidoDoFaturamento(pedido: NovoPedidoDoFaturamento): string | null {
  const { acao, alvoId, faturaId, valorCentavos, dados } = pedido
  if (!valorDaLista(ACOES_COM_ALCADA, acao)) return 'Ação desconhecida.'
  if (typeof alvoId !== 'string' || !alvoId.trim() || (SOBRE_A_FATURA.includes(acao) && faturaId !== alvoId))
    return 'O pedido não diz a que se refere.'
  const semMotivo = recusaDoMotivoDoPedido(pedido.motivo)
  if (semMotivo) return semMotivo
  const campo = VALOR_NOS_DADOS[acao]
  if (inteiroNaoNegativo(valorCentavos) === null || (campo && dados?.[campo] !== valorCentavos))
    return 'O valor do pedido não confere.'
  return null
}
