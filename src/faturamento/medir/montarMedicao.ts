import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import { diasDoMes, type Mes, proximaCompetencia, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { ratearPorPeso } from '@/data/empresa/ratearPorPeso'
import { somaDe } from '@/data/empresa/somaDe'
import { naData } from '@/data/passado/passado'
import { emLista } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { contratados } from '@/escalas/agenda/efetivo'
import { livroDoPosto } from '@/escalas/relatorios/livroDoPosto'
import type { MovimentoDoPosto, Posto } from '@/escalas/tipos'
import { contratoNoMes } from '../contratos/contratoNoMes'
import { deveOMes, naVigencia } from '../contratos/contratoSituacao'
import {
  diasCobradosNoMes,
  precosQueTeveNoMes,
  valorDoMesDoContrato,
  valorReajustadoDoMes,
} from '../contratos/valorDoMes'
import type { Contrato } from '../tipos'
import type { ComoSeMontou, Medicao, PostoMedido } from './tipos'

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

/** Dos postos que já fecharam, em que ninguém tem lotação, os que ainda tiveram gente em algum dia do mês. */
export function ondeHouveGente(movimentos: readonly MovimentoDoPosto[], mes: Mes): ReadonlySet<string> {
  const dias = diasDoMes(mes)
  const dePessoas = agruparPor(movimentos, ({ postoId, funcionarioId }) => `${postoId}/${funcionarioId}`)
  return new Set(
    [...dePessoas.values()].flatMap(dela => {
      const { postoId, funcionarioId } = dela[0]!
      const { postoNoDia } = livroDoPosto({ funcionarioId, escalas: [], movimentos: dela })
      return dias.some(dia => postoNoDia(dia) === postoId) ? postoId : []
    }),
  )
}

/** O que só se abriu depois não leva parte do valor do mês; se nenhum é de antes, é o cadastro que se fez tarde. */
export function osQueJaHavia<P extends Pick<Posto, 'criadoEm'>>(postos: readonly P[], mes: Mes): readonly P[] {
  const jaHavia = postos.filter(({ criadoEm }) => diaNoFuso(paraMs(criadoEm)) <= ultimoDiaDoMes(mes))
  return jaHavia.length ? jaHavia : postos
}

function efetivoMedido(posto: Posto, mes: Mes) {
  const { previstos = [] } = naData(posto, ultimoDiaDoMes(mes))
  return { funcao: previstos[0]?.funcao ?? '', quantidadeContratada: somaDe(previstos, contratados) || 1 }
}

/** O posto pode ter ganho a sua parte da gente do contrato depois de a medição se montar. */
export function comOEfetivoDosPostos<M extends MedicaoMontada>(medicao: M, postos: readonly Posto[]): M {
  const postoDe = mapaPorId(postos)
  return {
    ...medicao,
    postos: medicao.postos.map(medido => {
      const posto = postoDe.get(medido.postoId)
      return posto?.previstos?.length ? { ...medido, ...efetivoMedido(posto, medicao.competencia) } : medido
    }),
  }
}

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
  const noMes = postos.filter(posto =>
    foiNoMes(posto, mes, noDia => ehDoContrato(contrato, noDia) && (postoAtivo(noDia) || comGente.has(posto.id))),
  )
  const doContrato = osQueJaHavia(noMes, mes)
  // Partes iguais, sem perder nem ganhar um centavo: a fatura não pode passar do valor do contrato.
  const valores = ratearPorPeso(
    doContrato.map(() => ({ peso: 1 })),
    valorDoMesCentavos,
  )
  return doContrato.map((posto, i) => ({
    postoId: posto.id,
    nome: posto.nome,
    ...efetivoMedido(posto, mes),
    valorMensalCentavos: valores[i]!,
    ...NADA_APURADO,
  }))
}

/** O que abriu com a medição já montada, como a que se copia do mês de antes: não se contariam os turnos dele. */
export function avisoDosPostosPorMedir(
  medicao: Pick<Medicao, 'postos' | 'competencia'> & { criadoEm?: unknown },
  contrato: ContratoMedido,
  postos: readonly Posto[],
): string | null {
  const montadaEm = paraMs(medicao.criadoEm)
  if (montadaEm === null) return null
  const medidos = new Set(medicao.postos.map(({ postoId }) => postoId))
  const depois = new Set(postos.flatMap(um => ((paraMs(um.criadoEm) ?? 0) > montadaEm ? um.id : [])))
  const faltam = postosDaMedicao(contrato, postos, 0, medicao.competencia).filter(
    ({ postoId }) => depois.has(postoId) && !medidos.has(postoId),
  )
  return faltam.length
    ? `Depois de esta medição se montar, o contrato ganhou ${emLista(faltam.map(({ nome }) => nome))}. Monte-a de novo, e apure os turnos.`
    : null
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

const porDias = (valorCentavos: number, { dias }: ComoSeMontou, mes: Mes): number =>
  Math.round((valorCentavos * dias) / diasDoMes(mes).length)

/** O que está mais perto da sua parte do valor; os que se mudaram à mão já não são parte exata dele. */
const distanciaAoValor = (postos: readonly PostoMedido[], valorCentavos: number): number =>
  Math.min(
    ...postos.map(({ valorMensalCentavos: valor }) => {
      const partes = Math.max(postos.length, Math.round(valorCentavos / valor))
      return Math.abs(valorCentavos / partes - valor) / valor
    }),
  )

/**
 * As antigas não o guardaram, e algumas valem o mês inteiro de um contrato que afinal começava ou acabava no meio dele: pelo valor
 * dos postos se sabe quais.
 */
function comoSeMontou({ postos, competencia, montadaCom }: MedicaoMontada, contrato: Contrato): ComoSeMontou {
  if (montadaCom) return montadaCom
  const deAgora = paraMontar(contrato, competencia)
  const doMesInteiro = { dias: diasDoMes(competencia).length }
  const { valorCentavos } = valorReajustadoDoMes(contrato, competencia)
  const valores = precosQueTeveNoMes(contrato, competencia).toReversed()
  const possiveis = [
    ...valores.map(valor => ({ ...doMesInteiro, valorCentavos: valor })),
    ...valores.map(valor => ({ ...deAgora, valorCentavos: porDias(valor, deAgora, competencia) })),
  ]
  const semPrecoEscrito = postos.filter(({ escritoCom, valorMensalCentavos }) => !escritoCom && valorMensalCentavos > 0)
  const inteira = possiveis.find(um => somam(semPrecoEscrito, um.valorCentavos))
  if (inteira || !semPrecoEscrito.length) return inteira ?? deAgora
  const valeOMesInteiro =
    distanciaAoValor(semPrecoEscrito, valorCentavos) < distanciaAoValor(semPrecoEscrito, deAgora.valorCentavos)
  return valeOMesInteiro ? { ...doMesInteiro, valorCentavos } : deAgora
}

/** Depois de ela se montar, o contrato começou, acabou ou renovou-se noutro dia do mês. Fora da vigência não há dias a cobrar. */
const cobraOutrosDias = (medicao: MedicaoMontada, contrato: Contrato): boolean =>
  naVigencia(contrato, medicao.competencia) &&
  !mesmosDias(comoSeMontou(medicao, contrato), paraMontar(contrato, medicao.competencia))

/**
 * Cada posto com a parte que tinha do contrato de quando se montou, ou de quando alguém lhe escreveu o preço: o mês copiado pode ter
 * sido de alguns dias só, ou de antes de um reajuste.
 */
export function postosComOValorDoMes(medicao: MedicaoMontada, contrato: Contrato, mes: Mes): PostoMedido[] {
  const { postos } = medicao
  const montada = comoSeMontou(medicao, contrato)
  const deAgora = paraMontar(contrato, mes)
  const { valorCentavos: agora } = deAgora
  const acertar = (valor: number, { valorCentavos: era }: ComoSeMontou) =>
    era ? Math.round((valor * agora) / era) : valor
  const escritos = postos.map(
    ({ escritoCom, valorMensalCentavos }) => escritoCom && acertar(valorMensalCentavos, escritoCom),
  )
  const outros = postos.filter(({ escritoCom }) => !escritoCom)
  const era = valorDosPostos(outros)
  // O que os escritos deixam por repartir é dos outros: a soma não perde nem ganha um centavo.
  const resto = agora - escritos.reduce<number>((soma, valor = 0) => soma + valor, 0)
  const porParte = somam(outros, montada.valorCentavos) ? agora : acertar(era, montada)
  const total = Math.abs(resto - porParte) <= postos.length ? resto : porParte
  const valores = ratearPorPeso(
    postos.map(({ escritoCom, valorMensalCentavos }) => ({ peso: escritoCom ? 0 : valorMensalCentavos })),
    total,
  )
  const muda = total && Math.abs(total - era) > outros.length
  return postos.map((posto, i) => ({
    ...posto,
    valorMensalCentavos: escritos[i] ?? (muda ? valores[i]! : posto.valorMensalCentavos),
    ...(posto.escritoCom && { escritoCom: deAgora }),
  }))
}

/**
 * No mês copiado, o posto que entretanto fechou deixa a sua parte aos outros, e o que se abriu tem a dele. O que alguém tirou de
 * propósito da medição de antes continua fora.
 */
export function comOsPostosDoMes(
  copiados: readonly PostoMedido[],
  contrato: Contrato,
  postos: readonly Posto[],
  { de, para }: { de: Mes; para: Mes },
): PostoMedido[] {
  const [deAntes, deAgora] = [de, para].map(mes => postosDaMedicao(contratoNoMes(contrato, mes), postos, 0, mes))
  const nao = (lista: readonly PostoMedido[]) => (um: PostoMedido) =>
    !lista.some(({ postoId }) => postoId === um.postoId)
  const fecharam = copiados.filter(nao(deAgora!))
  const novos = deAgora!.filter(nao([...deAntes!, ...copiados]))
  const ficam = copiados.filter(nao(fecharam))
  if (!ficam.length || !(fecharam.length || novos.length)) return [...copiados]
  const total = valorDosPostos(copiados)
  const peso = valorDosPostos(ficam) / ficam.length
  const doMes = [...ficam, ...novos.map(novo => ({ ...novo, valorMensalCentavos: peso }))]
  const valores = ratearPorPeso(
    doMes.map(({ valorMensalCentavos }) => ({ peso: valorMensalCentavos })),
    total,
  )
  return doMes.map((posto, i) => ({ ...posto, valorMensalCentavos: valores[i]! }))
}

type Montagem = Pick<Medicao, 'postos' | 'montadaCom'>

function montadaAgora(medicao: MedicaoMontada, contrato: Contrato): Montagem {
  return {
    postos: postosComOValorDoMes(medicao, contrato, medicao.competencia),
    montadaCom: paraMontar(contrato, medicao.competencia),
  }
}

/**
 * A medição que ficou com o valor de antes de o contrato mudar, com o de agora; nulo quando não é o caso. Os turnos contados
 * noutros dias já não são os que ele cobra.
 */
export function comOContratoDeAgora(medicao: MedicaoMontada, contrato: Contrato): Montagem | null {
  if (!naVigencia(contrato, medicao.competencia)) return null
  const { postos, montadaCom } = montadaAgora(medicao, contrato)
  const mudou = postos.some((posto, i) => posto.valorMensalCentavos !== medicao.postos[i]!.valorMensalCentavos)
  const semContagem = cobraOutrosDias(medicao, contrato) && NADA_APURADO
  return mudou ? { postos: postos.map(posto => ({ ...posto, ...semContagem })), montadaCom } : null
}

/** Quem escreve o valor de um posto escreve-o pelo contrato que tem à vista: o reajuste já lançado não se soma outra vez. */
export const comOPrecoEscrito = (posto: PostoMedido, contrato: Contrato, mes: Mes): PostoMedido => ({
  ...posto,
  escritoCom: paraMontar(contrato, mes),
})

type Contagem = Pick<PostoMedido, 'postoId' | 'turnosPrevistos' | 'turnosCobertos'>

/**
 * Os turnos contam-se nos dias que o contrato cobra agora: o valor dos postos passa a ser o desses dias também, e o que se
 * tinha contado noutros, à mão, conta-se outra vez.
 */
export function comOsTurnosContados<M extends MedicaoMontada>(
  medicao: M,
  contrato: Contrato,
  contagens: readonly Contagem[],
  contadoEm?: string,
): M {
  const { postos, montadaCom } = cobraOutrosDias(medicao, contrato)
    ? montadaAgora(medicao, contrato)
    : { postos: medicao.postos, montadaCom: comoSeMontou(medicao, contrato) }
  const semContagem = pedeOutraContagem(medicao, contrato) && NADA_APURADO
  const doPosto = new Map(
    contagens.map(({ postoId, turnosPrevistos, turnosCobertos }) => [
      postoId,
      { turnosPrevistos, turnosCobertos, ...(contadoEm && { contadoEm }) },
    ]),
  )
  return {
    ...medicao,
    postos: postos.map(posto => ({ ...posto, ...semContagem, ...doPosto.get(posto.postoId) })),
    montadaCom,
  }
}

export function avisoDoContratoQueMudou(medicao: MedicaoMontada, contrato: Contrato): string | null {
  const deAgora = comOContratoDeAgora(medicao, contrato)
  if (!deAgora) return null
  const [tem, teria] = [medicao.postos, deAgora.postos].map(postos => formatarCentavos(valorDosPostos(postos)))
  return `o contrato mudou depois de a medição se montar: os postos somam ${tem}; pelo contrato, seriam ${teria} neste mês`
}

/** Quem tira um posto da medição tira com ele a sua parte do contrato, e raramente é isso que quer. */
export function avisoDoQueFaltaAosPostos({ postos, competencia }: MedicaoMontada, contrato: Contrato): string | null {
  const { valorCentavos } = paraMontar(contrato, competencia)
  const somados = valorDosPostos(postos)
  if (!somados || postos.some(({ escritoCom }) => escritoCom) || valorCentavos - somados <= postos.length) return null
  return `Os postos somam ${formatarCentavos(somados)}, e o contrato vale ${formatarCentavos(valorCentavos)} neste mês: confira o valor de cada um.`
}

/** O contrato acabou antes do mês, só começa depois dele, ou estava suspenso. */
export const avisoDoMesForaDoContrato = (
  { competencia }: Pick<MedicaoMontada, 'competencia'>,
  contrato: Contrato,
): string | false =>
  !deveOMes(contrato, competencia) && 'a medição é de um mês em que o contrato não vigorava — confira se é para faturar'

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
