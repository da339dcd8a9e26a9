import { diasDoMes, type Mes, proximaCompetencia } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { naData } from '@/data/passado/passado'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { postoAtivo } from '@/escalas/jornada/situacaoDoPosto'
import type { Posto } from '@/escalas/tipos'
import { ratearPorPeso } from '@/financeiro/margens/ratearPorPeso'
import { vigoraNoMes } from '../contratos/contratoSituacao'
import {
  diasCobradosNoMes,
  valorDoMesDoContrato,
  valoresQueTeveNoMes,
  valorReajustadoDoMes,
} from '../contratos/valorDoMes'
import type { Contrato } from '../tipos'
import type { Medicao, PostoMedido } from './tipos'

export const CLIENTE_SEM_POSTO = 'Este cliente não tem posto ativo cadastrado — cadastre os postos primeiro.'

const NADA_APURADO = { turnosPrevistos: 0, turnosCobertos: 0 }

type ContratoMedido = Pick<Contrato, 'id' | 'clienteId'>

const foiNoMes = (posto: Posto, mes: Mes, era: (noDia: Posto) => boolean): boolean =>
  diasDoMes(mes).some(dia => era(naData(posto, dia)))

const ehDoContrato = ({ id, clienteId }: ContratoMedido, posto: Posto): boolean =>
  posto.clienteId === clienteId && (posto.contratoId || id) === id

/** Os que não constam ativos em dia nenhum do mês: só o livro deles diz se ainda assim alguém lá trabalhou. */
export const postosAConferir = (contrato: ContratoMedido, postos: readonly Posto[], mes: Mes): Posto[] =>
  postos.filter(
    posto => foiNoMes(posto, mes, noDia => ehDoContrato(contrato, noDia)) && !foiNoMes(posto, mes, postoAtivo),
  )

/**
 * Os do contrato em algum dia do mês, ainda que já tenham fechado. O valor é o do contrato no mês medido, com o reajuste e o
 * pro rata dele, e não o de hoje.
 */
export function postosDaMedicao(
  contrato: ContratoMedido,
  postos: readonly Posto[],
  valorDoMesCentavos: number,
  mes: Mes,
  comGente: ReadonlySet<string> = new Set(),
): PostoMedido[] {
  const doContrato = postos.filter(posto =>
    foiNoMes(posto, mes, noDia => ehDoContrato(contrato, noDia) && (postoAtivo(noDia) || comGente.has(posto.id))),
  )
  // Partes iguais, sem perder nem ganhar um centavo: a fatura não pode passar do valor do contrato.
  const valores = ratearPorPeso(
    doContrato.map(() => ({ peso: 1 })),
    valorDoMesCentavos,
  )
  return doContrato.map(({ id, nome, previstos = [] }, i) => ({
    postoId: id,
    nome,
    funcao: previstos[0]?.funcao ?? '',
    quantidadeContratada: previstos.reduce((soma, { quantidade }) => soma + (Number(quantidade) || 0), 0) || 1,
    valorMensalCentavos: valores[i]!,
    ...NADA_APURADO,
  }))
}

/** A segunda dobraria o previsto do mês e, fechada, nunca mais sairia do "a faturar". */
export function recusaDeRepetir({ id, contratoId, competencia }: Medicao, medicoes: readonly Medicao[]): string | null {
  return medicoes.some(outra => outra.id !== id && outra.contratoId === contratoId && outra.competencia === competencia)
    ? `Já existe medição deste contrato em ${mesBr(competencia)} — abra a que existe.`
    : null
}

export const recusaDeDuplicar = (medicao: Medicao, medicoes: readonly Medicao[]): string | null =>
  recusaDeRepetir({ ...medicao, competencia: proximaCompetencia(medicao.competencia) }, medicoes)

export function medicaoDoMesSeguinte(medicao: Medicao, competencia: Mes, novoId: () => string): Omit<Medicao, 'id'> {
  const { contratoId, clienteId, clienteNome, empresaId, imr } = medicao
  return {
    contratoId,
    clienteId,
    clienteNome,
    ...(empresaId && { empresaId }),
    ...(imr && { imr }),
    competencia,
    status: 'Aberta',
    postos: medicao.postos.map(posto => ({ ...posto, ...NADA_APURADO })),
    indicadores: medicao.indicadores.map(indicador => ({ ...indicador, id: novoId(), pontosObtidos: 0 })),
  }
}

type MedicaoMontada = Pick<Medicao, 'postos' | 'competencia' | 'montadaCom'>

type ComoSeMontou = NonNullable<Medicao['montadaCom']>

export function paraMontar(contrato: Contrato, mes: Mes): ComoSeMontou {
  const { valorCentavos, proRata } = valorDoMesDoContrato(contrato, mes)
  return { valorCentavos, dias: proRata?.dias ?? diasDoMes(mes).length, de: diasCobradosNoMes(contrato, mes).de }
}

/** O contrato de dez dias que passa para os dez seguintes vale o mesmo, mas os turnos são outros. */
const mesmosDias = (era: ComoSeMontou, agora: ComoSeMontou): boolean =>
  era.dias === agora.dias && (!era.de || era.de === agora.de)

const valorDosPostos = (postos: readonly PostoMedido[]): number =>
  postos.reduce((soma, { valorMensalCentavos }) => soma + valorMensalCentavos, 0)

/** O valor do contrato reparte-se pelos postos, e cada um se arredonda. */
const somam = (postos: readonly PostoMedido[], valorCentavos: number): boolean =>
  Math.abs(valorCentavos - valorDosPostos(postos)) <= postos.length

/** A que não o guardou, e vale o mês inteiro, montou-se antes de se saber que o contrato começava ou acabava no meio dele. */
export function comoSeMontou({ postos, competencia, montadaCom }: MedicaoMontada, contrato: Contrato) {
  const { valorCentavos } = valorReajustadoDoMes(contrato, competencia)
  if (montadaCom) return montadaCom
  return somam(postos, valorCentavos)
    ? { valorCentavos, dias: diasDoMes(competencia).length }
    : paraMontar(contrato, competencia)
}

/** O que hoje está suspenso, ou encerrado, ainda se cobra pelos meses que foram dele. */
const vigorava = (contrato: Contrato, mes: Mes): boolean => vigoraNoMes({ ...contrato, status: 'Ativo' }, mes)

/** Depois de ela se montar, o contrato começou, acabou ou renovou-se noutro dia do mês. Fora da vigência não há dias a cobrar. */
const cobraOutrosDias = (medicao: MedicaoMontada, contrato: Contrato): boolean =>
  vigorava(contrato, medicao.competencia) &&
  !mesmosDias(comoSeMontou(medicao, contrato), paraMontar(contrato, medicao.competencia))

/** O mês copiado pode ter sido de alguns dias só, ou de antes de um reajuste: a parte de cada posto fica, o total não. */
export function postosComOValorDoMes(medicao: MedicaoMontada, contrato: Contrato, mes: Mes): PostoMedido[] {
  const { postos, competencia } = medicao
  const { valorCentavos: antes } = comoSeMontou(medicao, contrato)
  const { valorCentavos: agora } = valorDoMesDoContrato(contrato, mes)
  const eraOContratoInteiro = [antes, ...valoresQueTeveNoMes(contrato, competencia)].some(valor => somam(postos, valor))
  const total = eraOContratoInteiro ? agora : antes && Math.round((valorDosPostos(postos) * agora) / antes)
  if (!total || somam(postos, total)) return postos
  const valores = ratearPorPeso(
    postos.map(({ valorMensalCentavos }) => ({ peso: valorMensalCentavos })),
    total,
  )
  return postos.map((posto, i) => ({ ...posto, valorMensalCentavos: valores[i]! }))
}

/**
 * Os postos da medição que ficou com o valor de antes de o contrato mudar, com o de agora; nulo quando não é o caso: o valor
 * corrigido à mão só vale do mês em que se corrige. Os turnos contados noutros dias já não são os que ele cobra.
 */
export function postosComOContratoDeAgora(medicao: MedicaoMontada, contrato: Contrato): PostoMedido[] | null {
  const { competencia, montadaCom } = medicao
  const outrosDias = cobraOutrosDias(medicao, contrato)
  const valia = !!montadaCom && valoresQueTeveNoMes(contrato, competencia).includes(montadaCom.valorCentavos)
  const montada = outrosDias || valia ? medicao : { ...medicao, montadaCom: undefined }
  const postos = postosComOValorDoMes(montada, contrato, competencia)
  if (postos === medicao.postos) return null
  return outrosDias ? postos.map(posto => ({ ...posto, ...NADA_APURADO })) : postos
}

/** Quem escreve o valor de um posto escreve-o pelo contrato que tem à vista: o reajuste já lançado não se soma outra vez. */
export const comOPrecoEscrito = ({ postos, competencia, montadaCom }: MedicaoMontada, contrato: Contrato) => {
  const deAgora = paraMontar(contrato, competencia)
  return { postos, montadaCom: montadaCom && mesmosDias(montadaCom, deAgora) ? deAgora : montadaCom }
}

type Contagem = Pick<PostoMedido, 'postoId' | 'turnosPrevistos' | 'turnosCobertos'>

/**
 * Os turnos contam-se nos dias que o contrato cobra agora: o valor dos postos passa a ser o desses dias também, e o que se
 * tinha contado noutros, à mão, conta-se outra vez.
 */
export function comOsTurnosContados<M extends MedicaoMontada>(
  medicao: M,
  contrato: Contrato,
  contagens: readonly Contagem[],
): M {
  const outrosDias = cobraOutrosDias(medicao, contrato)
  const postos = (outrosDias && postosComOContratoDeAgora(medicao, contrato)) || medicao.postos
  const semContagem = pedeOutraContagem(medicao, contrato) && NADA_APURADO
  const doPosto = new Map(
    contagens.map(({ postoId, turnosPrevistos, turnosCobertos }) => [postoId, { turnosPrevistos, turnosCobertos }]),
  )
  return {
    ...medicao,
    postos: postos.map(posto => ({ ...posto, ...semContagem, ...doPosto.get(posto.postoId) })),
    montadaCom: outrosDias ? paraMontar(contrato, medicao.competencia) : comoSeMontou(medicao, contrato),
  }
}

export function avisoDoContratoQueMudou(medicao: MedicaoMontada, contrato: Contrato): string | null {
  const deAgora = postosComOContratoDeAgora(medicao, contrato)
  if (!deAgora) return null
  const [tem, teria] = [medicao.postos, deAgora].map(postos => formatarCentavos(valorDosPostos(postos)))
  return `o contrato mudou depois de a medição se montar: os postos somam ${tem}; pelo contrato, seriam ${teria} neste mês`
}

/** O contrato acabou antes do mês, ou só começa depois dele. */
export const avisoDoMesForaDoContrato = ({ competencia }: MedicaoMontada, contrato: Contrato): string | false =>
  !vigorava(contrato, competencia) && 'a medição é de um mês em que o contrato não vigorava — confira se é para faturar'

/**
 * Os turnos de uns dias com o valor de outros cobrariam a mais, ou descontariam os dias de fora do contrato duas vezes. As que
 * não guardaram como se montaram contaram sempre o mês inteiro.
 */
export function pedeOutraContagem(medicao: MedicaoMontada, contrato: Contrato): boolean {
  const { postos, competencia, montadaCom } = medicao
  const contouOMesInteiro = !montadaCom && postos.some(({ turnosPrevistos }) => turnosPrevistos > 0)
  const parteDoMes = paraMontar(contrato, competencia).dias < diasDoMes(competencia).length
  return (contouOMesInteiro && parteDoMes) || cobraOutrosDias(medicao, contrato)
}
