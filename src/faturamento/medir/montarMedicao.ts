import { diasDoMes, type Mes, proximaCompetencia } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { naData } from '@/data/passado/passado'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { postoAtivo } from '@/escalas/jornada/situacaoDoPosto'
import type { Posto } from '@/escalas/tipos'
import { ratearPorPeso } from '@/financeiro/margens/ratearPorPeso'
import { valorDoMesDoContrato, valorReajustadoDoMes } from '../contratos/valorDoMes'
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
  return doContrato.map(({ id, nome, previstos = [] }) => ({
    postoId: id,
    nome,
    funcao: previstos[0]?.funcao ?? '',
    quantidadeContratada: previstos.reduce((soma, { quantidade }) => soma + (Number(quantidade) || 0), 0) || 1,
    valorMensalCentavos: Math.round(valorDoMesCentavos / doContrato.length),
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

export function paraMontar(contrato: Contrato, mes: Mes): NonNullable<Medicao['montadaCom']> {
  const { valorCentavos, proRata } = valorDoMesDoContrato(contrato, mes)
  return { valorCentavos, dias: proRata?.dias ?? diasDoMes(mes).length }
}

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

/** O mês copiado pode ter sido de alguns dias só, ou de antes de um reajuste: a parte de cada posto fica, o total não. */
export function postosComOValorDoMes(medicao: MedicaoMontada, contrato: Contrato, mes: Mes): PostoMedido[] {
  const { postos, competencia } = medicao
  const { reajustes = [] } = contrato
  const { valorCentavos: antes } = valorDoMesDoContrato(contrato, competencia)
  const { valorCentavos: agora } = valorDoMesDoContrato(contrato, mes)
  // Com um reajuste de data passada, o mês já medido tem agora outro valor do que tinha ao ser medido.
  const eraOContratoInteiro =
    somam(postos, antes) ||
    somam(postos, comoSeMontou(medicao, contrato).valorCentavos) ||
    reajustes.some(({ deCentavos: valorMensalCentavos }, i) => {
      const semEle = { ...contrato, valorMensalCentavos, reajustes: reajustes.slice(0, i) }
      return somam(postos, valorDoMesDoContrato(semEle, competencia).valorCentavos)
    })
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
  const { competencia } = medicao
  const mesmosDias = comoSeMontou(medicao, contrato).dias === paraMontar(contrato, competencia).dias
  const montada = mesmosDias ? { ...medicao, montadaCom: undefined } : medicao
  const postos = postosComOValorDoMes(montada, contrato, competencia)
  if (postos === medicao.postos) return null
  return mesmosDias ? postos : postos.map(posto => ({ ...posto, ...NADA_APURADO }))
}

export function avisoDoContratoQueMudou(medicao: MedicaoMontada, contrato: Contrato): string | null {
  const deAgora = postosComOContratoDeAgora(medicao, contrato)
  if (!deAgora) return null
  const [tem, teria] = [medicao.postos, deAgora].map(postos => formatarCentavos(valorDosPostos(postos)))
  return `o contrato mudou depois de a medição se montar: os postos somam ${tem}; pelo contrato, seriam ${teria} neste mês`
}

/** As que não o guardaram contaram também os dias fora do contrato, que o valor do mês já não cobra. */
export const contouDiasDeFora = ({ postos, competencia, montadaCom }: MedicaoMontada, contrato: Contrato): boolean =>
  !montadaCom &&
  postos.some(({ turnosPrevistos }) => turnosPrevistos > 0) &&
  paraMontar(contrato, competencia).dias < diasDoMes(competencia).length
