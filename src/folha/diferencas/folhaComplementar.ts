/*
 * Checks and assembles the complementary payroll of a closed month, numbers it, cancels it and
 * words its eSocial notices. Nothing is saved here: assembling and cancelling return either the
 * data to record or a refusal with its message. The same error map that can mark the form fields
 * also decides whether the record may be assembled, so both follow the same rules.
 */
import type { ComLinhas } from '@nuvem/comum/linhas'
import { empresaNoMes, type FichaComEmpresas } from '@/cadastro/contrato/empresaDeOrigem'
import { type Dia, ehDiaIso, type Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { type CabecalhoDaFolha, procuraDaLinha } from '../folhaFechada'
import { type Montagem, montado, recusado } from '../montagem'
import type { OpcaoDaComplementar } from '../parametros/mesJaPago'
import { MINIMO_DO_MOTIVO_DO_ACERTO } from './recados'
import type { CabecalhoDaComplementar, FolhaComplementar, LinhaDaComplementar } from './tipos'

export const COMPLEMENTAR_COM_LINHAS: ComLinhas<Omit<FolhaComplementar, 'id'>, 'linhas'> = {
  colecao: 'folhas_complementares',
  linhas: 'folhas_complementares_linhas',
  campo: 'linhas',
  // The payment day comes from the header and is repeated on the search fields of each line;
  // placed last, it wins over a field of the same name.
  procura: (linha, complementar) => ({
    ...procuraDaLinha(linha, complementar),
    pagamentoEm: complementar.pagamentoEm,
  }),
}

export const COMPLEMENTAR_DESLIGADA =
  'A folha complementar está desligada. Para ligar: Parâmetros DP → Folha e adicionais → Folha complementar (o contador escolhe como declarar ao eSocial).'

/**
 * Closing "abc" with number 2 gives "abc__c2". The same pair gives the same id, so a number must
 * not be used twice within a closing.
 */
export const idDaComplementar = (fechamentoId: string, numero: number): string => `${fechamentoId}__c${numero}`

/** A cancelada também gasta o seu número. */
export const proximoNumeroDaComplementar = (todas: readonly CabecalhoDaComplementar[], fechamentoId: string): number =>
  1 + Math.max(0, ...todas.filter(outra => outra.fechamentoId === fechamentoId).map(({ numero }) => numero))

export interface PedidoDaComplementar {
  opcao: OpcaoDaComplementar | null
  fechamento: CabecalhoDaFolha | null
  numero: number
  pagamentoEm: Dia
  motivo: string
  linhas: readonly LinhaDaComplementar[]
  quem: { uid: string; nome: string } | null
  agora: string
}

/**
 * Lines with a net of zero or less are left out both when checking that someone is to be paid and
 * when assembling, so they reach neither the record nor its totals.
 */
const comValor = ({ linhas }: PedidoDaComplementar) => linhas.filter(({ liquidoCentavos }) => liquidoCentavos > 0)

/**
 * Each key holds false or the message for that field. Within a key the first failing test wins, so
 * an invalid day is reported before an early one.
 */
export function errosDaComplementar(pedido: PedidoDaComplementar) {
  const { opcao, fechamento, numero, pagamentoEm, quem } = pedido
  // Compares year and month as text, which works because both are written year first. For
  // competence 2024-05, a payment on 2024-05-31 is early and one on 2024-06-01 is accepted.
  // Without a closing this stays false, and the missing closing is the error shown.
  const cedo = !!fechamento && pagamentoEm.slice(0, 7) <= fechamento.competencia
  return {
    opcao: !opcao && COMPLEMENTAR_DESLIGADA,
    fechamento:
      (!fechamento && 'O mês não está fechado: com o mês aberto, lance a diferença na própria folha.') ||
      (!!fechamento?.reabertaEm && 'O mês está reaberto: a diferença entra na própria folha ao fechar de novo.'),
    pagamentoEm:
      (!ehDiaIso(pagamentoEm) && 'Diga o dia do pagamento.') ||
      (cedo && 'A complementar é paga a partir do mês seguinte ao original.'),
    motivo:
      pedido.motivo.trim().length < MINIMO_DO_MOTIVO_DO_ACERTO &&
      `Escreva o motivo (pelo menos ${MINIMO_DO_MOTIVO_DO_ACERTO} letras) — ele fica na trilha e no papel.`,
    linhas: !comValor(pedido).length && 'Escolha pelo menos uma pessoa com valor a pagar.',
    quem: !quem?.uid && 'Sem login: entre de novo para gravar.',
    numero: (!Number.isInteger(numero) || numero < 1) && 'Número da complementar inválido.',
  }
}

export function montarFolhaComplementar(pedido: PedidoDaComplementar): Montagem<Omit<FolhaComplementar, 'id'>> {
  const { opcao, fechamento, numero, pagamentoEm, quem, agora } = pedido
  const motivo = pedido.motivo.trim()
  const linhas = comValor(pedido)
  const erro = primeiroErro(errosDaComplementar(pedido))
  // The error map already covers these nulls; testing them again lets TypeScript treat the three
  // values as present below.
  if (erro || !opcao || !fechamento || !quem) return recusado(erro ?? COMPLEMENTAR_DESLIGADA)
  // Month, company and closing id are taken from the closing itself, and the totals are summed
  // from the filtered lines, so header and lines agree.
  return montado({
    competencia: fechamento.competencia,
    empresaId: fechamento.empresaId,
    fechamentoId: fechamento.id,
    numero,
    pagamentoEm,
    motivo,
    opcaoEsocial: opcao,
    linhas,
    totalBrutoCentavos: somaDasLinhas(linhas, 'brutoCentavos'),
    totalLiquidoCentavos: somaDasLinhas(linhas, 'liquidoCentavos'),
    totalCustoCentavos: somaDasLinhas(linhas, 'custoCentavos'),
    criadaEm: agora,
    criadaPor: quem.uid,
    criadaPorNome: quem.nome,
    canceladaEm: null,
  })
}

/**
 * The type of campo admits only keys ending in Centavos, so the sum stays in cents; an empty list
 * gives 0.
 */
export const somaDasLinhas = (
  linhas: readonly LinhaDaComplementar[],
  campo: Extract<keyof LinhaDaComplementar, `${string}Centavos`>,
): number => linhas.reduce((soma, linha) => soma + linha[campo], 0)

/** A que se fez para todas as empresas de uma vez divide-se por onde cada pessoa estava. */
export const linhasDaEmpresa = (
  { empresaId, competencia, linhas }: Pick<FolhaComplementar, 'empresaId' | 'competencia' | 'linhas'>,
  empresa: string,
  pessoas: ReadonlyMap<string, FichaComEmpresas>,
): LinhaDaComplementar[] =>
  linhas.filter(({ funcionarioId }) => {
    // When the payroll has its own empresaId, that decides for all lines alike. When it is null,
    // each person's company in that month decides, and someone absent from the map matches no
    // company.
    const ficha = pessoas.get(funcionarioId)
    return (empresaId ?? (ficha && empresaNoMes(ficha, competencia))) === empresa
  })

/**
 * Returns just the fields to change, leaving lines, totals and number as they were. A second
 * cancellation is refused, which keeps the first date and reason.
 */
export function cancelarFolhaComplementar(
  complementar: CabecalhoDaComplementar | null | undefined,
  motivo: string,
  quem: { uid: string } | null,
  agora: string,
): Montagem<Partial<CabecalhoDaComplementar>> {
  if (!complementar) return recusado('Complementar não encontrada.')
  if (complementar.canceladaEm) return recusado('Esta complementar já foi cancelada.')
  if (motivo.trim().length < MINIMO_DO_MOTIVO_DO_ACERTO)
    return recusado(`Escreva o motivo do cancelamento (pelo menos ${MINIMO_DO_MOTIVO_DO_ACERTO} letras).`)
  if (!quem?.uid) return recusado('Sem login: entre de novo.')
  return montado({ canceladaEm: agora, canceladaPor: quem.uid, motivoCancelamento: motivo.trim(), atualizadoEm: agora })
}

/**
 * For competence 2024-05 paid on 2024-06-05, "retificar" points to the S-1200 of May and the
 * S-1210 of June; the other option points to the S-1200 of June.
 */
export function avisosDaComplementarNoEsocial(
  opcao: OpcaoDaComplementar,
  competencia: Mes,
  pagamentoEm: Dia,
): string[] {
  const doPagamento = mesBr(pagamentoEm.slice(0, 7))
  return [
    'O IRRF é pelo mês do pagamento (regime de caixa), somado ao que a pessoa já recebeu nesse mês: o contador confere.',
    opcao === 'retificar'
      ? `No eSocial, o S-1200 de ${mesBr(competencia)} precisa ser RETIFICADO com esta diferença (se o mês já foi encerrado, reabre com o S-1298), e o S-1210 sai em ${doPagamento}. Nada vai sozinho ao governo.`
      : `No eSocial, a diferença é declarada no S-1200 de ${doPagamento} (mês do pagamento). Nada vai sozinho ao governo.`,
  ]
}
