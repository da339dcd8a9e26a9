import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso, instanteDoDia } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { presoAoExtrato } from '../presoAoExtrato'
import type { ConciliacaoDoPix, PassoDoPagamento, PresencaDeEvento, RemessaDeEvento } from '../tiposDaNoite'
import {
  aoSairDaRemessa,
  brutoNaRemessa,
  type ContagemDaRemessa,
  contagemDaRemessa,
  diariasDe,
  type EstadoDoPix,
  estadoDoPix,
  etiquetaDaDiaria,
  nomeDaRemessa,
  type PresencasPorId,
  pixDaRemessa,
  type RemessasPorId,
  remessaQueSegura,
  statusDosPix,
  valorPagoDaDiaria,
} from './estadoDasDiarias'
import {
  type ArquivoDeRetorno,
  decodificarEtiqueta,
  ehDaMesmaConta,
  explicarSemDono,
  type PixDoRetorno,
} from './lerRetornoCnab240'

export interface MudancaDaDiaria {
  presenca: PresencaDeEvento
  dados: Partial<PresencaDeEvento>
  historico?: PassoDoPagamento
}

export interface MudancaDaRemessa {
  remessa: RemessaDeEvento
  /** Só as entradas que mudaram. */
  conciliacao: Record<string, ConciliacaoDoPix>
  status: RemessaDeEvento['status']
  contagem: ContagemDaRemessa
}

export interface AlteracoesDaConciliacao {
  presencas: MudancaDaDiaria[]
  remessas: MudancaDaRemessa[]
  recusas: { etiqueta: string; texto: string }[]
  alertas: string[]
}

/** Um Pix já pago não perde o pagamento, e uma remessa cancelada não volta. */
function fecharRemessa(
  remessa: RemessaDeEvento,
  conciliacao: Record<string, ConciliacaoDoPix>,
  mudancas: readonly MudancaDaDiaria[],
  presencas: PresencasPorId,
): MudancaDaRemessa {
  const depois = new Map(presencas)
  for (const { presenca, dados } of mudancas) depois.set(presenca.id, { ...presenca, ...dados })
  const mudada = { ...remessa, conciliacao: { ...remessa.conciliacao, ...conciliacao } }
  const contagem = contagemDaRemessa(mudada, depois)
  const status = remessa.status === 'cancelada' ? remessa.status : (statusDosPix(contagem) ?? remessa.status)
  return { remessa, conciliacao, status, contagem }
}

/** Saiu da remessa, corrigiu-se o valor, e ela pagou-a assim mesmo pelo de antes. */
function pagaComOutroValor(presenca: PresencaDeEvento, remessa: RemessaDeEvento): string[] {
  const { prestadorNome, data, diariaCentavos = 0 } = presenca
  const foi = brutoNaRemessa(remessa, presenca)
  if (foi === diariaCentavos) return []
  return [
    `${prestadorNome}: a diária de ${diaBr(data)} foi corrigida para ${formatarCentavos(diariaCentavos)}, e a remessa ${nomeDaRemessa(remessa)} pagou-a como ia nela, de ${formatarCentavos(foi)}. Acerte a diferença com a pessoa.`,
  ]
}

export type AcaoDoReparo = 'devolver' | 'marcar_paga' | 'voltou'

interface PedidoDeReparo {
  acao: AcaoDoReparo
  remessa: RemessaDeEvento
  etiquetas: readonly string[]
  remessas: RemessasPorId
  presencas: PresencasPorId
  quem: { id: string | null; nome: string }
  motivo: string
  agora: string
  /** Uma linha do banco mostra que saiu: também paga a diária de uma remessa cancelada. */
  peloExtrato?: true
}

/** Sem a despesa, o caixa diria que saiu menos do que no banco. */
const DO_QUE_SAIU_A_MAIS =
  'combine com a pessoa a devolução e, na linha da segunda saída em Conciliação bancária, use "Criar uma despesa".'

interface Reparo {
  mudancas: MudancaDaDiaria[]
  entrada: ConciliacaoDoPix
  alertas: string[]
}

/** O Pix inteiro, que pode levar várias diárias, e o dia em que saiu do banco. */
interface SaidaDoPix {
  em: Dia
  centavos: number
}

/**
 * Quem viu a saída no extrato antes de o banco dizer de que arquivo era pode tê-la casado com a diária da fila: do mesmo dia e
 * do mesmo valor, deve ser o mesmo dinheiro. A que a linha só confirmou foi alguém que a pagou, e são dois; e cada linha só
 * explica um Pix.
 */
function podeSerAMesmaSaida(
  presenca: PresencaDeEvento,
  remessa: RemessaDeEvento,
  outra: RemessaDeEvento | undefined,
  pix: SaidaDoPix,
): string[] | null {
  const daLinha = outra?.semArquivo && outra.noExtrato?.[etiquetaDaDiaria(outra, presenca.id) ?? '']
  if (!daLinha || daLinha.baixaEm || daLinha.em !== pix.em) return null
  if (![null, undefined, outra.id, remessa.id].includes(presenca.remessaQueJaPagou)) return null
  const saiuNaLinha = daLinha.rateio?.totalCentavos ?? valorPagoDaDiaria(outra, presenca)
  // Há bancos que debitam o arquivo de uma vez.
  if (saiuNaLinha !== pix.centavos && saiuNaLinha !== remessa.totalCentavos) return null
  return [
    `${presenca.prestadorNome}: a diária de ${diaBr(presenca.data)} já estava paga por uma linha do extrato de ${diaBr(pix.em)}, do mesmo dia e valor do Pix da remessa ${nomeDaRemessa(remessa)}. Deve ser a mesma saída. Se houver outra linha igual, nesta ou noutra conta, a pessoa recebeu duas vezes: ${DO_QUE_SAIU_A_MAIS}`,
  ]
}

/** A diária que agora se dá por paga nesta remessa já tinha saído por outra. */
function pagaDuasVezes(
  presenca: PresencaDeEvento,
  outra: string | null | undefined,
  remessa: RemessaDeEvento,
  remessas: RemessasPorId,
  pix: SaidaDoPix,
): string[] {
  if (!outra || outra === remessa.id) return []
  const dela = remessas.get(outra)
  const aMais = formatarCentavos(valorPagoDaDiaria(remessa, presenca))
  return (
    podeSerAMesmaSaida(presenca, remessa, dela, pix) ?? [
      `${presenca.prestadorNome}: recebeu duas vezes a diária de ${diaBr(presenca.data)}, ${dela ? `pela remessa ${nomeDaRemessa(dela)}` : 'por outra remessa'} e pela ${nomeDaRemessa(remessa)}. São ${aMais} a mais: ${DO_QUE_SAIU_A_MAIS}`,
    ]
  )
}

const PAGOS: readonly EstadoDoPix[] = ['pago', 'pago_manual', 'pago_apos_devolver']

function porQueNaoSeRepara(acao: AcaoDoReparo, estado: EstadoDoPix, entrada?: ConciliacaoDoPix): string | null {
  if (acao === 'marcar_paga') return PAGOS.includes(estado) ? 'já consta como pago' : null
  if (acao === 'voltou') {
    if (PAGOS.includes(estado)) return null
    return entrada?.reparo?.oDinheiroVoltou
      ? 'já foi devolvido à fila'
      : 'ainda não consta como pago — se também não está na fila, use "Devolver à fila"'
  }
  if (estado === 'pago' || estado === 'pago_apos_devolver')
    return 'o banco disse que PAGOU este Pix — devolver geraria pagamento em dobro'
  if (estado === 'pago_manual')
    return 'já foi marcado como pago — desfaça só com o extrato na mão, falando com o financeiro'
  return entrada?.reparo?.acao === 'devolvida' ? 'já foi devolvido à fila' : null
}

/** A diária deixa de contar com o Pix que voltou; se outro também a pagou, é por ele que fica paga. */
function semOPixQueVoltou(
  { remessa, motivo, agora }: PedidoDeReparo,
  presenca: PresencaDeEvento,
): Partial<PresencaDeEvento> | null {
  const { pagamento, remessaId, remessaQueJaPagou, arquivoCancelado } = presenca
  const semEle = {
    ...(remessaQueJaPagou === remessa.id && { remessaQueJaPagou: null }),
    ...(arquivoCancelado?.remessaId === remessa.id && { arquivoCancelado: null }),
  }
  if (pagamento !== 'pago' || remessaId !== remessa.id) return 'remessaQueJaPagou' in semEle ? semEle : null
  return {
    pagoEm: null,
    dinheiroVoltouEm: diaNoFuso(agora),
    pagamentoConfirmadoPeloBanco: false,
    pagamentoRetornoMotivo: `devolvida à fila: ${motivo}`,
    ...semEle,
    ...aoSairDaRemessa({ ...presenca, ...semEle }, agora),
  }
}

const aoMeioDia = (dia: Dia): string => new Date(instanteDoDia(dia, 12 * 60)).toISOString()

/** O que muda numa diária do Pix: nulo, nada; uma frase, por que o Pix inteiro não se repara. */
function repararDiaria(
  pedido: PedidoDeReparo,
  presenca: PresencaDeEvento,
  pagaAntesEm: string | undefined,
): Partial<PresencaDeEvento> | string | null {
  const { acao, remessa, remessas, motivo, agora } = pedido
  if (acao === 'voltou') return semOPixQueVoltou(pedido, presenca)
  const dona = remessaQueSegura(presenca, remessas)
  const paga = presenca.pagamento === 'pago'
  if (acao === 'devolver') {
    if (paga) return 'uma das diárias deste Pix já está paga — confira antes'
    if (dona?.id !== remessa.id) return null
    return {
      pagamentoConfirmadoPeloBanco: false,
      pagamentoRetornoMotivo: `devolvida à fila: ${motivo}`,
      ...aoSairDaRemessa(presenca, agora),
    }
  }
  if (dona && dona.id !== remessa.id) return `a diária já foi relançada na remessa NSA ${dona.nsa} — tire-a de lá antes`
  // Paga por outra, este Pix também saiu: desfeito aquele pagamento, foi por aqui que a pessoa recebeu.
  if (paga) return presenca.remessaId === remessa.id ? null : { remessaQueJaPagou: remessa.id }
  return {
    pagamento: 'pago',
    pagoEm: pagaAntesEm ?? (remessa.semArquivo ? aoMeioDia(remessa.data) : agora),
    pagamentoConfirmadoPeloBanco: false,
    pagamentoOrigem: 'manual',
    remessaId: remessa.id,
    pagamentoRetornoMotivo: `${remessa.semArquivo ? 'paga por fora' : 'marcada como paga pelo extrato'}: ${motivo}`,
  }
}

/** O Pix que voltou tinha saído a mais: quem o devolve não fica à espera de outro. */
function continuaPaga(presenca: PresencaDeEvento, { remessa, remessas }: PedidoDeReparo): string[] {
  const { pagamento, remessaId, prestadorNome, data } = presenca
  const outra = pagamento === 'pago' && remessaId !== remessa.id && remessas.get(remessaId ?? '')
  return outra
    ? [
        `${prestadorNome}: a diária de ${diaBr(data)} não volta à fila, porque continua paga pela remessa ${nomeDaRemessa(outra)}. Se criou uma despesa do que saiu a mais, estorne-a.`,
      ]
    : []
}

function repararUm(pedido: PedidoDeReparo, etiqueta: string, ids: readonly string[]): Reparo | { recusa: string } {
  const { remessa, presencas, quem, motivo, agora } = pedido
  const entrada = remessa.conciliacao?.[etiqueta]
  const diarias = diariasDe(ids, presencas)
  const estado = estadoDoPix(entrada, diarias)
  const nome = diarias[0]?.prestadorNome || entrada?.nome || etiqueta
  // Da cancelada, só o que o banco pagou assim mesmo pode voltar, e só isso se desfaz.
  const cancelada =
    remessa.status === 'cancelada' &&
    !pedido.peloExtrato &&
    pedido.acao !== 'voltou' &&
    !entrada?.reparo?.oDinheiroVoltou &&
    'a remessa está cancelada: as diárias dela já voltaram para a fila'
  const recusa =
    cancelada ||
    (pedido.acao !== 'marcar_paga' && presoAoExtrato(remessa.noExtrato?.[etiqueta])) ||
    porQueNaoSeRepara(pedido.acao, estado, entrada)
  if (recusa) return { recusa: `${nome}: ${recusa}` }

  const acao = pedido.acao === 'marcar_paga' ? 'paga_manual' : 'devolvida'
  const feito = { acao, em: agora, porNome: quem.nome.trim() || 'usuário', porId: quem.id, motivo } as const
  const mudancas: MudancaDaDiaria[] = []
  const alertas: string[] = []
  const pix = {
    em: entrada?.dataRealISO ?? remessa.data,
    centavos: somaDe(diarias, presenca => valorPagoDaDiaria(remessa, presenca)),
  }
  for (const presenca of diarias) {
    const dados = repararDiaria(pedido, presenca, entrada?.reparo?.pagaAntesEm)
    if (typeof dados === 'string') return { recusa: `${nome}: ${dados}` }
    if (!dados) continue
    mudancas.push({ presenca, dados, historico: { ...feito, remessaId: remessa.id, nsa: remessa.nsa, etiqueta } })
    if (acao === 'paga_manual') {
      const { pagamento, remessaId, remessaQueJaPagou } = presenca
      const outra = pagamento === 'pago' ? remessaId : remessaQueJaPagou
      alertas.push(
        ...pagaDuasVezes(presenca, outra, remessa, pedido.remessas, pix),
        ...(dados.pagamento === 'pago' ? pagaComOutroValor(presenca, remessa) : []),
      )
    }
    if (pedido.acao === 'voltou') alertas.push(...continuaPaga({ ...presenca, ...dados }, pedido))
  }
  if (pedido.acao === 'voltou' && !mudancas.length)
    return { recusa: `${nome}: a diária não consta como paga por esta remessa` }
  const recusada = estado === 'recusado_devolvido'
  const base: ConciliacaoDoPix = entrada ?? {
    situacao: recusada ? 'rejeitado' : null,
    motivo: (recusada ? diarias.find(p => p.pagamentoRetornoMotivo)?.pagamentoRetornoMotivo : '') ?? '',
    ocorrencias: [],
    em: agora,
    arquivo: null,
    nome,
  }
  const pagaAntesEm = diarias.find(um => um.pagamento === 'pago' && um.remessaId === remessa.id)?.pagoEm
  const reparo = {
    ...feito,
    ...(pedido.acao === 'voltou' && { oDinheiroVoltou: true as const, ...(pagaAntesEm && { pagaAntesEm }) }),
  }
  return { mudancas, alertas, entrada: { ...base, reparo } }
}

/** Devolve à fila, ou dá por pagos, os Pix escolhidos de uma remessa. */
export function repararPix(pedido: PedidoDeReparo): AlteracoesDaConciliacao & { feitos: number } {
  const { remessa, etiquetas, presencas } = pedido
  const distintas = [...new Set(etiquetas)]
  const nada = { presencas: [], remessas: [], alertas: [] }
  const pix = pixDaRemessa(remessa)
  const recusas: AlteracoesDaConciliacao['recusas'] = []
  const mudancas: MudancaDaDiaria[] = []
  const alertas: string[] = []
  const conciliacao: Record<string, ConciliacaoDoPix> = {}
  for (const etiqueta of distintas) {
    const ids = pix.get(etiqueta)
    const feito = ids ? repararUm(pedido, etiqueta, ids) : { recusa: `${etiqueta} não é um Pix desta remessa` }
    if ('recusa' in feito) {
      recusas.push({ etiqueta, texto: feito.recusa })
      continue
    }
    mudancas.push(...feito.mudancas)
    alertas.push(...feito.alertas)
    conciliacao[etiqueta] = feito.entrada
  }
  const feitos = Object.keys(conciliacao).length
  if (!feitos) return { ...nada, feitos, recusas }
  return {
    feitos,
    recusas,
    presencas: mudancas,
    remessas: [fecharRemessa(remessa, conciliacao, mudancas, presencas)],
    alertas,
  }
}

export interface LinhaDoRetorno {
  nome: string
  valorCentavos: number
  motivo: string
}

export interface ImportacaoDoRetorno extends AlteracoesDaConciliacao {
  pagos: LinhaDoRetorno[]
  recusados: LinhaDoRetorno[]
  agendados: LinhaDoRetorno[]
  semDono: LinhaDoRetorno[]
  /** O banco já tinha dito o mesmo. */
  repetidos: number
  /** O que se sabe é de um arquivo mais novo. */
  maisAntigos: number
}

interface PedidoDeImportacao {
  arquivo: ArquivoDeRetorno
  nomeArquivo: string
  agora: string
  remessas: RemessasPorId
  presencas: PresencasPorId
}

interface Encontrado {
  linha: PixDoRetorno
  remessa: RemessaDeEvento
}

function acharDonos({ arquivo, remessas }: PedidoDeImportacao) {
  const porNsa = agruparPor([...remessas.values()], ({ nsa }) => nsa)
  const achados: Encontrado[] = []
  const semDono: LinhaDoRetorno[] = []
  for (const linha of arquivo.pagamentos) {
    const { seuNumero, nome, valorCentavos } = linha
    const comNumero = porNsa.get(decodificarEtiqueta(seuNumero)?.nsa ?? -1) ?? []
    const candidatas = comNumero.filter(
      remessa =>
        ehDaMesmaConta(remessa, arquivo) && (remessa.vinculos?.[seuNumero] || remessa.vinculosMultiplos?.[seuNumero]),
    )
    const certas = candidatas.filter(({ cnpjPagador }) => cnpjPagador && cnpjPagador === arquivo.cnpjPagador)
    const [remessa, outra] = certas.length ? certas : candidatas
    if (remessa && !outra) achados.push({ linha, remessa })
    else {
      const motivo = outra
        ? `há mais de uma remessa NSA ${remessa!.nsa} deste banco, e nenhuma diz de que empresa é — confira no banco e marque à mão`
        : explicarSemDono(seuNumero, arquivo, comNumero)
      semDono.push({ nome, valorCentavos, motivo })
    }
  }
  return { achados, semDono }
}

const mesmoVeredicto = (entrada: ConciliacaoDoPix | undefined, { situacao, ocorrencias, dataRealISO }: PixDoRetorno) =>
  entrada?.situacao === situacao &&
  entrada.ocorrencias.join() === ocorrencias.join() &&
  (entrada.dataRealISO ?? null) === dataRealISO

/** Depois de o dinheiro voltar, o que o banco diga daquele pagamento já não conta: a diária paga-se por outro. */
function ehDeAntesDeVoltar(
  { situacao, reparo }: ConciliacaoDoPix,
  linha: PixDoRetorno,
  { dataArquivoISO }: ArquivoDeRetorno,
): boolean {
  if (!reparo?.oDinheiroVoltou) return false
  if (situacao === 'pago') return true
  // Só alguém, e não o banco, a tinha dado por paga: o Pix pode não ter saído então, e sair agora.
  const dia = linha.dataRealISO ?? dataArquivoISO
  return !!dia && dia < diaNoFuso(reparo.em)
}

/** O que saiu do banco saiu, ainda que um arquivo mais novo, já importado, só diga que o Pix espera ou o que ninguém entende. */
const ehMaisAntigo = (
  { situacao, geradoEm }: ConciliacaoDoPix,
  linha: PixDoRetorno,
  { geradoEmISO }: ArquivoDeRetorno,
): boolean =>
  !!situacao &&
  !!geradoEm &&
  !!geradoEmISO &&
  geradoEmISO < geradoEm &&
  !(linha.situacao === 'pago' && situacao === 'agendado')

const CONFIRMADA = { pagamento: 'pago', pagamentoConfirmadoPeloBanco: true, pagamentoRetornoMotivo: null } as const

const devolvidaSozinha = (motivo: string, em: string): ConciliacaoDoPix['reparo'] => ({
  acao: 'devolvida',
  em,
  porNome: 'retorno do banco',
  porId: null,
  motivo,
  automatico: true,
})

/** O que o banco disse de um Pix, e o que se tem dele. */
interface PixDito {
  linha: PixDoRetorno
  remessa: RemessaDeEvento
  diarias: readonly PresencaDeEvento[]
  nome: string
}

interface EfeitoDoPix {
  mudancas: MudancaDaDiaria[]
  alertas: string[]
}

function aoSerPago(
  { linha, remessa, diarias, nome }: PixDito,
  { agora, remessas }: Pick<PedidoDeImportacao, 'agora' | 'remessas'>,
): EfeitoDoPix {
  const { valorCentavos, valorRealCentavos } = linha
  const mudancas: MudancaDaDiaria[] = []
  const alertas: string[] = []
  if (!diarias.length)
    alertas.push(
      `${nome}: o banco pagou ${formatarCentavos(valorCentavos)} pela remessa NSA ${remessa.nsa}, e a diária já foi excluída com o evento. Na linha desta saída em Conciliação bancária, use "Criar uma despesa".`,
    )
  if (valorRealCentavos && valorRealCentavos !== valorCentavos)
    alertas.push(
      `${nome}: o banco pagou ${formatarCentavos(valorRealCentavos)}, e não ${formatarCentavos(valorCentavos)}.`,
    )
  const pix = { em: linha.dataRealISO ?? remessa.data, centavos: valorRealCentavos || valorCentavos }
  for (const presenca of diarias) {
    const dona = remessaQueSegura(presenca, remessas)
    const emOutra = !!dona && dona.id !== remessa.id
    // Devolvida, ou de uma remessa cancelada, e paga assim mesmo: se ninguém a mandou de novo, sai da fila.
    if (!emOutra && (presenca.pagamento !== 'pago' || presenca.remessaId === remessa.id)) {
      const dados = { ...CONFIRMADA, pagoEm: presenca.pagoEm ?? agora, remessaId: remessa.id }
      mudancas.push({ presenca, dados })
      alertas.push(
        ...pagaDuasVezes(presenca, presenca.remessaQueJaPagou, remessa, remessas, pix),
        // Quem a deu por paga antes do retorno já a ouviu: dita outra vez, a diferença acertava-se duas.
        ...(presenca.pagamento === 'pago' ? [] : pagaComOutroValor(presenca, remessa)),
      )
      continue
    }
    // Também a que já está paga: desfeito o pagamento dela, foi por aqui que a pessoa recebeu.
    mudancas.push({ presenca, dados: { remessaQueJaPagou: remessa.id } })
    const quemPagou = emOutra ? undefined : remessas.get(presenca.remessaId ?? '')
    const centavos = formatarCentavos(valorPagoDaDiaria(remessa, presenca))
    alertas.push(
      ...(podeSerAMesmaSaida(presenca, remessa, quemPagou, pix) ?? [
        `${nome}: o banco pagou o Pix da remessa NSA ${remessa.nsa}, de onde a diária de ${diaBr(presenca.data)} já tinha saído, e ela ${emOutra ? `está na remessa NSA ${dona.nsa}` : 'já estava paga'} — risco de pagamento em dobro, de ${centavos}${emOutra ? '.' : `: ${DO_QUE_SAIU_A_MAIS}`}`,
      ]),
    )
  }
  return { mudancas, alertas }
}

const pagoAMao = ({ diarias, remessa }: PixDito): boolean =>
  diarias.some(({ pagamento, remessaId }) => pagamento === 'pago' && remessaId === remessa.id)

const seguradas = ({ diarias, remessa }: PixDito, remessas: RemessasPorId): PresencaDeEvento[] =>
  diarias.filter(presenca => remessaQueSegura(presenca, remessas)?.id === remessa.id)

const pagoAMaoSemOBanco = ({ nome, remessa }: PixDito, oQueFez: string): string =>
  `${nome}: foi dado como pago à mão (NSA ${remessa.nsa}), e o banco ${oQueFez}. A diária não volta sozinha à fila: confira no extrato se a pessoa recebeu e, se não, use "O dinheiro voltou", no detalhe da remessa.`

function aoSerRecusado(pix: PixDito, { agora, remessas }: Pick<PedidoDeImportacao, 'agora' | 'remessas'>): EfeitoDoPix {
  return {
    alertas: pagoAMao(pix) ? [pagoAMaoSemOBanco(pix, 'recusou o Pix')] : [],
    mudancas: [
      ...seguradas(pix, remessas).map(presenca => ({
        presenca,
        dados: {
          pagamentoConfirmadoPeloBanco: false,
          pagamentoRetornoMotivo: pix.linha.motivo,
          ...aoSairDaRemessa(presenca, agora),
        },
      })),
      ...pix.diarias
        .filter(({ arquivoCancelado }) => arquivoCancelado?.remessaId === pix.remessa.id)
        .map(presenca => ({ presenca, dados: { arquivoCancelado: null } })),
    ],
  }
}

function aoSerAgendado(pix: PixDito, { remessas }: Pick<PedidoDeImportacao, 'remessas'>): EfeitoDoPix {
  const { incerto, motivo } = pix.linha
  if (pagoAMao(pix)) return { mudancas: [], alertas: incerto ? [pagoAMaoSemOBanco(pix, `respondeu "${motivo}"`)] : [] }
  const saiu = pix.diarias.length > seguradas(pix, remessas).length
  const alerta = `${pix.nome}: o banco ainda vai pagar o Pix da remessa NSA ${pix.remessa.nsa}, de onde a diária já saiu. Cancele-o no banco, ou não a pague de novo.`
  return { mudancas: [], alertas: saiu ? [alerta] : [] }
}

const DESFECHOS = {
  pago: { lista: 'pagos', efeito: aoSerPago },
  rejeitado: { lista: 'recusados', efeito: aoSerRecusado },
  agendado: { lista: 'agendados', efeito: aoSerAgendado },
} as const

/** Sem se saber se o banco paga, a diária espera na remessa como a agendada. */
const comoSeGuarda = (linha: PixDoRetorno): PixDoRetorno => (linha.incerto ? { ...linha, situacao: 'agendado' } : linha)

const motivoQueSeGuarda = ({ incerto, motivo }: PixDoRetorno): string =>
  incerto ? `por conferir no banco: ${motivo}` : motivo

const avisoDosIncertos = (resposta: string, nomes: readonly string[]): string =>
  `O banco respondeu "${resposta}", e não se sabe se vai pagar a ${nomes.join(', ')}. As diárias ficam na remessa: veja no banco e, em "ver Pix a Pix", use "Marcar como pagos" ou "Devolver à fila".`

/** O banco pagou-o depois de o dinheiro constar como devolvido. */
function semAVolta(reparo: ConciliacaoDoPix['reparo']): ConciliacaoDoPix['reparo'] {
  if (!reparo?.oDinheiroVoltou) return reparo
  const { oDinheiroVoltou: _, pagaAntesEm: __, ...feito } = reparo
  return feito
}

function entradaNova(
  { linha, remessa, nome }: PixDito,
  entrada: ConciliacaoDoPix | undefined,
  { agora, nomeArquivo, arquivo }: PedidoDeImportacao,
): ConciliacaoDoPix {
  const { situacao, ocorrencias, dataRealISO } = linha
  const motivo = motivoQueSeGuarda(linha)
  const reparo =
    (situacao === 'pago' ? semAVolta(entrada?.reparo) : entrada?.reparo) ??
    ((remessa.status === 'cancelada' && devolvidaSozinha('remessa cancelada', remessa.canceladaEm ?? agora)) ||
      (situacao === 'rejeitado' && devolvidaSozinha(motivo, agora)))
  return {
    ...(reparo && { reparo }),
    situacao,
    motivo,
    ocorrencias,
    nome,
    em: agora,
    arquivo: nomeArquivo,
    ...(arquivo.geradoEmISO && { geradoEm: arquivo.geradoEmISO }),
    ...(dataRealISO && { dataRealISO }),
  }
}

/** O que o banco disse de cada Pix, e o que isso muda nas diárias que a remessa ainda segura. */
export function importarRetorno(pedido: PedidoDeImportacao): ImportacaoDoRetorno {
  // Um retorno traz várias remessas: a segunda encontra a diária como a primeira a deixou.
  const presencas = new Map(pedido.presencas)
  const { achados, semDono } = acharDonos(pedido)
  const saida: ImportacaoDoRetorno = {
    presencas: [],
    remessas: [],
    recusas: [],
    alertas: [],
    pagos: [],
    recusados: [],
    agendados: [],
    semDono,
    repetidos: 0,
    maisAntigos: 0,
  }
  const incertos: { motivo: string; nome: string }[] = []
  for (const daRemessa of agruparPor(achados, ({ remessa }) => remessa.id).values()) {
    const remessa = daRemessa[0]!.remessa
    const porEtiqueta = pixDaRemessa(remessa)
    const mudancas: MudancaDaDiaria[] = []
    const conciliacao: Record<string, ConciliacaoDoPix> = {}
    for (const { linha: dita } of daRemessa) {
      const linha = comoSeGuarda(dita)
      const { seuNumero: etiqueta, situacao, motivo, valorCentavos } = linha
      const entrada = conciliacao[etiqueta] ?? remessa.conciliacao?.[etiqueta]
      const diarias = diariasDe(porEtiqueta.get(etiqueta)!, presencas)
      const nome = diarias[0]?.prestadorNome || linha.nome || etiqueta
      if (mesmoVeredicto(entrada, linha) || (entrada && ehDeAntesDeVoltar(entrada, linha, pedido.arquivo)))
        saida.repetidos++
      else if (entrada && ehMaisAntigo(entrada, linha, pedido.arquivo)) saida.maisAntigos++
      // Uma diária paga não volta sozinha para a fila: quem decide é quem tem o extrato.
      else if (entrada?.situacao === 'pago')
        saida.alertas.push(
          `${nome}: constava como pago, e o banco agora diz "${motivo}" (NSA ${remessa.nsa}). Confira no extrato: se o dinheiro voltou, use "O dinheiro voltou", no detalhe da remessa.`,
        )
      else {
        const pix = { linha, remessa, diarias, nome }
        const { lista, efeito } = DESFECHOS[situacao]
        const feito = efeito(pix, pedido)
        saida[lista].push({ nome, valorCentavos, motivo: motivoQueSeGuarda(linha) })
        if (linha.incerto && seguradas(pix, pedido.remessas).length) incertos.push({ motivo, nome })
        if (entrada?.reparo?.oDinheiroVoltou && situacao === 'pago')
          saida.alertas.push(
            `${nome}: o dinheiro constava como devolvido, e o banco diz que pagou este Pix (NSA ${remessa.nsa}). Confira no extrato: se voltou mesmo, use outra vez "O dinheiro voltou", no detalhe da remessa.`,
          )
        saida.alertas.push(...feito.alertas)
        mudancas.push(...feito.mudancas)
        conciliacao[etiqueta] = entradaNova(pix, entrada, pedido)
      }
    }
    if (!Object.keys(conciliacao).length) continue
    saida.presencas.push(...mudancas)
    saida.remessas.push(fecharRemessa(remessa, conciliacao, mudancas, presencas))
    for (const { presenca, dados } of mudancas) presencas.set(presenca.id, { ...presenca, ...dados })
  }
  for (const [resposta, iguais] of agruparPor(incertos, ({ motivo }) => motivo))
    saida.alertas.push(
      avisoDosIncertos(
        resposta,
        iguais.map(({ nome }) => nome),
      ),
    )
  return saida
}
