/*
 * Decides whether an entry may be created, cancelled, ended or moved to another company, and
 * builds the data to save. Nothing is saved here: each operation returns either a corpo or a
 * refusal with a message for the person. Checks run in order and the first failure is the one
 * shown. The closed-month rule comes in as a function and the time as text, so the result depends
 * on what the caller passes.
 */
import type { OpcaoDeLancamento } from '@/convencoes/rubricas/rubricasLancaveis'
import { ehMes, type Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { type Montagem, montado, recusado } from '../montagem'
import { ehDaEmpresa, fimDaRepeticao, valeNoMes } from './lancamentosDoMes'
import {
  type DescricaoDaNatureza,
  ehInteiroPositivo,
  ehNatureza,
  ehVerbaQueSeZera,
  MAXIMO_DE_CENTAVOS,
  MAXIMO_DE_MINUTOS,
  NATUREZAS_DO_LANCAMENTO,
} from './naturezas'
import { retratoDaRubrica, rubricaDoLancamentoValida } from './rubricaDoLancamento'
import { recusaDaRubrica } from './rubricaLiberada'
import type { CorpoDoLancamento, LancamentoDaPrevia, MesFechado, PedidoDeLancamento } from './tipos'

/**
 * Counted after trimming, and shared by creation, cancellation and ending.
 */
export const MINIMO_DO_MOTIVO = 5
/**
 * Longer text is cut, not refused.
 */
export const MAXIMO_DA_DESCRICAO = 200

const aparado = (texto: string | null | undefined) => (texto ?? '').trim()

type Quantia = Pick<CorpoDoLancamento, 'valorCentavos' | 'quantidadeMinutos' | 'verbaZerada'>

/**
 * A string is the refusal message and an object is the accepted amount; montarLancamento tells
 * them apart by typeof.
 */
function quantiaDoPedido(pedido: PedidoDeLancamento, { unidade }: DescricaoDaNatureza): Quantia | string {
  const { verbaZerada, quantidadeMinutos, valorCentavos } = pedido
  if (unidade === 'zerar')
    return ehVerbaQueSeZera(verbaZerada)
      ? { valorCentavos: 0, verbaZerada }
      : 'Escolha qual desconto não entra neste mês.'
  // Hours are kept in minutes with a value of zero: 3:30 is 210. The limit itself passes, so
  // 18,000 minutes are accepted and 18,001 are refused.
  if (unidade === 'horas') {
    if (!ehInteiroPositivo(quantidadeMinutos)) return 'Digite as horas (ex.: 3:30 ou 3,5).'
    if (quantidadeMinutos > MAXIMO_DE_MINUTOS) return 'Mais de 300 horas num mês para uma pessoa — confira a digitação.'
    return { valorCentavos: 0, quantidadeMinutos }
  }
  // Fractions of a centavo are refused along with zero and negatives, so rounding has to happen
  // before this point.
  if (!ehInteiroPositivo(valorCentavos)) return 'Digite um valor maior que zero.'
  if (valorCentavos > MAXIMO_DE_CENTAVOS)
    return 'Valor alto demais para um lançamento (acima de R$ 1.000.000,00) — confira.'
  return { valorCentavos }
}

function erroDaNatureza({ rubrica }: PedidoDeLancamento, { rotulo, aMao, soComRubrica }: DescricaoDaNatureza) {
  if (soComRubrica && !rubrica) return `"${rotulo}" só se lança escolhendo a rubrica da empresa (ex.: "397 — Atrasos").`
  // With neither flag the natureza belongs to the system, as with mediaDaMaternidade and
  // descontoSaldoDoDecimo.
  if (!aMao && !soComRubrica) return `"${rotulo}" é lançado pelo sistema — lançar à mão seria contar duas vezes.`
  return null
}

function erroDaReferencia({ referencia, competencia }: PedidoDeLancamento) {
  if (!ehMes(referencia)) return 'Diga de que mês é a diferença.'
  // Months are text like '2026-02', so comparing strings compares dates. The same month is
  // refused: a difference has to come from an earlier one.
  return referencia < competencia ? null : 'A diferença tem de ser de um mês anterior ao da folha em que entra.'
}

function erroDaRepeticao({ recorrencia, competencia }: PedidoDeLancamento, natureza: DescricaoDaNatureza) {
  if (!recorrencia) return null
  if (!natureza.repete) {
    const porque = natureza.unidade === 'horas' ? 'horas do mês são' : 'diferença de mês anterior é'
    return `"${natureza.rotulo}" não repete: ${porque} de um mês só.`
  }
  // A repetition without an end is valid and stays open; montarLancamento saves it with ate as
  // null.
  if (!recorrencia.ate) return null
  if (!ehMes(recorrencia.ate)) return 'O mês do fim da repetição é ilegível.'
  // The end may be the entry's own month, which makes it hold for that single month.
  return recorrencia.ate < competencia ? 'O fim da repetição tem de ser este mês ou depois.' : null
}

export function montarLancamento(
  pedido: PedidoDeLancamento,
  quem: { nome: string; uid: string },
  agoraISO: string,
  mesFechado: MesFechado,
): Montagem<CorpoDoLancamento> {
  const { competencia, natureza, recorrencia, rubrica } = pedido
  const funcionarioId = aparado(pedido.funcionarioId)
  const empresaId = aparado(pedido.empresaId)
  if (!ehMes(competencia)) return recusado('Competência ilegível.')
  if (!funcionarioId) return recusado('Escolha a pessoa.')
  if (!ehNatureza(natureza)) return recusado('Escolha o tipo do lançamento.')

  const tipo = NATUREZAS_DO_LANCAMENTO[natureza]
  // The natureza is checked first: a message from it skips the amount, and null lets the amount be
  // read. This way a type that cannot be used is not reported as a missing value.
  const quantia = erroDaNatureza(pedido, tipo) ?? quantiaDoPedido(pedido, tipo)
  if (typeof quantia === 'string') return recusado(quantia)
  const semReferencia = tipo.pedeOrigem && erroDaReferencia(pedido)
  if (semReferencia) return recusado(semReferencia)
  // Closure is asked for the month in which the entry is paid, not for the month it refers to.
  if (mesFechado(competencia, empresaId, funcionarioId))
    return recusado(
      `A folha de ${mesBr(competencia)} desta empresa já está fechada. Lance na folha seguinte (é para isso que existe o lançamento de mês anterior).`,
    )
  const naoRepete = erroDaRepeticao(pedido, tipo)
  if (naoRepete) return recusado(naoRepete)

  // Anything other than 'diferenca' becomes 'avulso', and with that the reason becomes mandatory.
  const origem = pedido.origem === 'diferenca' ? 'diferenca' : 'avulso'
  // Trimmed before cutting, so leading spaces neither use up the 200 characters nor count towards
  // the minimum of 5.
  const descricao = aparado(pedido.descricao).slice(0, MAXIMO_DA_DESCRICAO)
  if (origem === 'avulso' && descricao.length < MINIMO_DO_MOTIVO)
    return recusado(
      'Escreva o motivo (ex.: "plantão extra do dia 12, autorizado pelo supervisor") — ele fica na trilha e vai no contracheque.',
    )
  if (rubrica && !rubricaDoLancamentoValida(natureza, rubrica))
    return recusado('A rubrica escolhida não combina com o tipo do lançamento — escolha de novo na lista.')
  if (!aparado(quem.nome) || !aparado(quem.uid))
    return recusado('Sem o nome de quem lança, o lançamento não fica com dono.')

  // The reference is saved just for types that ask for one, even if the request brought it for
  // another. Spreading an absent recorrencia or rubrica adds no key, so a single-month entry has
  // no recorrente at all.
  return montado({
    competencia,
    empresaId,
    funcionarioId,
    funcionarioNome: (pedido.funcionarioNome ?? '').slice(0, 120),
    natureza,
    descricao,
    referencia: (tipo.pedeOrigem && pedido.referencia) || null,
    origem,
    situacao: 'ativo',
    criadoEm: agoraISO,
    criadoPor: aparado(quem.nome).slice(0, 120),
    criadoPorUid: aparado(quem.uid),
    ...quantia,
    ...(recorrencia && { recorrente: true, ate: recorrencia.ate || null }),
    ...(rubrica && { rubrica: retratoDaRubrica(rubrica) }),
  })
}

const JA_CANCELADO = 'Este lançamento já está cancelado.'

/** O ato de quem tira um lançamento, de um mês ou dos que vêm. */
interface Retirada {
  motivo: string
  nome: string
  /**
   * Saved as given; no clock is read here.
   */
  em: string
}

/**
 * Returns the fields to change, not the whole entry, so the original amount and author stay on
 * record.
 */
export function cancelarLancamento(
  lancamento: CorpoDoLancamento | null | undefined,
  { motivo, nome, em }: Retirada,
  mesFechado: MesFechado,
): Montagem<Partial<CorpoDoLancamento>> {
  // A null entry also ends here, with the same message as a cancelled one.
  if (lancamento?.situacao !== 'ativo') return recusado(JA_CANCELADO)
  const mes = mesBr(lancamento.competencia)
  // The month tested is the first one. For a repeating entry, cancelling would also undo months
  // already paid, so once that month is closed the way out is encerrarLancamento.
  if (mesFechado(lancamento.competencia, lancamento.empresaId, lancamento.funcionarioId))
    return recusado(
      lancamento.recorrente
        ? `Este lançamento repete desde ${mes}, e aquela folha já está fechada: o que foi pago fica. Use "Encerrar a partir de…" para ele parar daqui em diante.`
        : `A folha de ${mes} já está fechada com este lançamento: o que foi pago fica. Para desfazer, lance o contrário na folha seguinte.`,
    )
  if (aparado(motivo).length < MINIMO_DO_MOTIVO)
    return recusado('Escreva o motivo (é ele que explica depois por que o lançamento saiu).')
  if (!aparado(nome)) return recusado('Sem o nome de quem cancela, o cancelamento não fica com dono.')
  return montado({
    situacao: 'cancelado',
    canceladoEm: em,
    canceladoPor: aparado(nome).slice(0, 120),
    motivoCancelamento: aparado(motivo).slice(0, 500),
  })
}

/** `aPartirDe` é o primeiro mês em que o lançamento deixa de entrar. */
export function encerrarLancamento(
  lancamento: CorpoDoLancamento | null | undefined,
  aPartirDe: Mes,
  { motivo, nome, em }: Retirada,
  mesFechado: MesFechado,
): Montagem<Partial<CorpoDoLancamento>> {
  if (lancamento?.situacao !== 'ativo') return recusado(JA_CANCELADO)
  const { competencia, ate, empresaId, funcionarioId } = lancamento
  if (!lancamento.recorrente) return recusado('Só o lançamento que repete se encerra; o de um mês só se cancela.')
  if (!ehMes(aPartirDe)) return recusado('Diga a partir de que mês ele para.')
  // Stopping at or before the first month would leave no month at all, which is a cancellation.
  if (aPartirDe <= competencia)
    return recusado(`Ele começou em ${mesBr(competencia)}: para não valer em mês nenhum, use "Cancelar".`)
  // For an entry from 2026-01 with ate 2026-06, the accepted months run from 2026-02 to 2026-06;
  // the last of these takes out June alone.
  if (ate && aPartirDe > ate) return recusado(`Ele já termina em ${mesBr(ate)}.`)
  // Only the first month without the entry is tested, since earlier months do not change.
  if (mesFechado(aPartirDe, empresaId, funcionarioId))
    return recusado(`A folha de ${mesBr(aPartirDe)} já está fechada: encerre a partir do primeiro mês aberto.`)
  if (aparado(motivo).length < MINIMO_DO_MOTIVO) return recusado('Escreva o motivo (fica na trilha do lançamento).')
  if (!aparado(nome)) return recusado('Sem o nome de quem encerra, o encerramento não fica com dono.')
  return montado({
    ...fimDaRepeticao(lancamento, aPartirDe, { nome: aparado(nome).slice(0, 120) }, em),
    motivoEncerramento: aparado(motivo).slice(0, 500),
  })
}

interface Passagem {
  /**
   * The first month in which the entry counts for the new company.
   */
  mes: Mes
  empresaId: string
  /** As que a empresa de agora libera. */
  rubricas: readonly OpcaoDeLancamento[]
  mesFechado: MesFechado
}

/** O lançamento de quem mudou de empresa, na de agora. O que já repetia antes do mês acaba na antiga, e segue num novo. */
export function passarDeEmpresa(
  { id: _, ...lancamento }: LancamentoDaPrevia,
  { mes, empresaId, rubricas, mesFechado }: Passagem,
  quem: { nome: string; uid: string },
  agoraISO: string,
): Montagem<{ mudado: Partial<CorpoDoLancamento>; novo: CorpoDoLancamento | null }> {
  const { competencia, funcionarioId, natureza, rubrica } = lancamento
  // This also guarantees that the entry reaches mes, which the choice between changing it and
  // splitting it relies on.
  if (!ehMes(mes) || !valeNoMes(lancamento, mes)) return recusado('Este lançamento já não vale neste mês.')
  if (ehDaEmpresa(lancamento, empresaId)) return recusado('Este lançamento já está na empresa da pessoa.')
  // Both payrolls change, one losing the entry and the other gaining it, so both have to be open.
  if ([lancamento.empresaId, empresaId].some(empresa => mesFechado(mes, empresa, funcionarioId)))
    return recusado(`A folha de ${mesBr(mes)} já está fechada numa das duas empresas: lance de novo na folha seguinte.`)
  // The new company must offer the same rubrica for this natureza; otherwise the entry cannot
  // follow the person.
  const semRubrica = rubrica && recusaDaRubrica(natureza, rubrica, rubricas)
  if (semRubrica) return recusado(semRubrica)
  // Nothing was due before mes, so the entry just changes company and no second one is needed.
  if (competencia >= mes) return montado({ mudado: { empresaId }, novo: null })
  // An entry from 2026-01 moved in 2026-03 ends in the old company, where January and February
  // remain, and a new one starts in 2026-03.
  const fim = encerrarLancamento(
    lancamento,
    mes,
    { motivo: 'A pessoa mudou de empresa', nome: quem.nome, em: agoraISO },
    mesFechado,
  )
  if (!fim.corpo) return fim
  const autor = { criadoEm: agoraISO, criadoPor: aparado(quem.nome).slice(0, 120), criadoPorUid: quem.uid }
  // mudado and novo belong together: saving just the first stops the entry, and saving just the
  // second makes it count in both companies. The copy keeps the amount, the repetition and its
  // end, with a new author and no id.
  return montado({ mudado: fim.corpo, novo: { ...lancamento, ...autor, competencia: mes, empresaId } })
}
