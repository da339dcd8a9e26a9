import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer, ehTempoParcial } from '@/cadastro/vinculo'
import {
  type Dia,
  diaDaSemana,
  diasEntre,
  type Mes,
  type Periodo,
  somarDias,
  ultimoDiaDoMes,
} from '@/data/calendario/dias'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { compararTexto } from '@/data/texto/basico'
import { lembrando } from '@/data/texto/lembrando'
import type { Jornada, JornadaAnterior, Lotacao } from '../tipos'
import { datasDoPeriodo } from './ausenciasPorDia'
import { cargaDaEscala, diasAjustadosValidos, folgasDoPadrao, horasPorSemana, temTrabalhoNoturno } from './escala'
import {
  CAMPOS_DA_JORNADA,
  folgaNaData,
  jornadaNaData,
  jornadasAnterioresValidas,
  jornadasQueFaltam,
  retratoDaJornada,
  saoOutra,
} from './jornadaPorData'
import {
  desempateDasLotacoes,
  diaEmQueFoiCriada,
  diaEmQueFoiEncerrada,
  lotacaoAtiva,
  lotacaoAtivaDaPessoa,
  lotacaoEmVigor,
} from './lotacao'
import { lotacoesVividas, SEM_FIM } from './lotacoesVividas'
import { jornadasQueContam, jornadasQueSomam, juntarHorarios, semanaEmVariosPostos } from './semanaEmVariosPostos'

interface QuemELotado {
  id: string
  desligamentoEm?: Dia | null
}

/** Do dia em que foi criada até a véspera de `fim`, o dia em que foi encerrada. */
interface Vigencia {
  lotacao: Lotacao
  inicio: Dia
  fim: Dia
}

const vividasPor = (lotacoes: readonly Lotacao[], { id }: QuemELotado): readonly Lotacao[] =>
  lotacoesVividas(lotacoes.filter(({ funcionarioId }) => funcionarioId === id))

/** Lei 12.506: no começo dele já se pode ter encerrado a lotação. */
const MAIOR_AVISO_PREVIO = 90

/**
 * As últimas lotações de quem foi desligado não acabam: quem as limita é o dia do desligamento. Quem já estava há mais tempo sem
 * posto continuou sem ele.
 */
function vigenciasDe(dela: readonly Lotacao[], { desligamentoEm }: QuemELotado): Vigencia[] {
  const todas = dela.toSorted(desempateDasLotacoes).map(lotacao => ({
    lotacao,
    inicio: diaEmQueFoiCriada(lotacao),
    fim: lotacao.status === 'Ativo' ? SEM_FIM : diaEmQueFoiEncerrada(lotacao),
  }))
  const saida = ({ fim, lotacao }: Vigencia) => fim || diaNoFuso(paraMs(lotacao.atualizadoEm))
  const ultimoDia = desligamentoEm && todas.map(saida).sort().at(-1)
  const atePartir = !!desligamentoEm && (diasEntre(ultimoDia, desligamentoEm) ?? 0) <= MAIOR_AVISO_PREVIO
  for (const vigencia of todas) if (atePartir && saida(vigencia) === ultimoDia) vigencia.fim = SEM_FIM
  return todas.filter(({ inicio, fim }) => inicio < fim)
}

/** A que veio depois também fala do dia: muitas vezes só se cadastra com a pessoa já no posto. Menos quando se sabe em que dia lá chegou. */
const falaDoDia =
  (dia: Dia) =>
  ({ inicio, lotacao }: Vigencia): boolean =>
    inicio <= dia || !lotacao.noPostoDesde

/** Sem nenhuma em vigor no dia, valem as que vieram depois. */
function todasNoDia(vigencias: readonly Vigencia[], dia: Dia): Lotacao[] {
  const abertas = vigencias.filter(({ fim }) => dia < fim).filter(falaDoDia(dia))
  const desde = [dia, abertas.map(({ inicio }) => inicio).sort()[0] ?? ''].sort().at(-1)!
  return abertas.flatMap(({ inicio, lotacao }) => (inicio <= desde ? lotacao : []))
}

const emVigorNoDia = (vigencias: readonly Vigencia[], dia: Dia): Lotacao | undefined => todasNoDia(vigencias, dia)[0]

const aQueAcabouPorUltimo = (vigencias: readonly Vigencia[]): Vigencia | undefined =>
  vigencias.toSorted((a, b) => compararTexto(b.fim, a.fim))[0]

const soAJornada = (jornada: Jornada): Jornada => Object.fromEntries(CAMPOS_DA_JORNADA.map(c => [c, jornada[c]]))

/** As jornadas que acabaram num destes dias. */
const viradasDaJornada = (doDia: (dia: Dia) => Jornada, dias: readonly Dia[]): JornadaAnterior[] =>
  dias
    .filter(dia => saoOutra(doDia(dia), doDia(somarDias(dia, 1))))
    .sort()
    .map(dia => ({ ...retratoDaJornada(doDia(dia)), ate: dia }))

/** A jornada de cada dia até `ate`, contada como se a pessoa tivesse tido uma lotação só. */
function jornadasVividas(vigencias: readonly Vigencia[], atual: Vigencia, ate: Dia) {
  // Uma troca datada de antes de a lotação atual existir é a última palavra sobre os dias que ela alcança.
  const [maisAntiga] = jornadasAnterioresValidas(atual.lotacao.jornadasAnteriores)
  const datada = (dia: Dia) => !!maisAntiga && maisAntiga.ate < atual.inicio && maisAntiga.ate < dia && dia < atual.fim
  const doDia = (dia: Dia): Jornada => {
    const lotacao = datada(dia) ? atual.lotacao : emVigorNoDia(vigencias, dia)
    return soAJornada(lotacao ? jornadaNaData(lotacao, dia) : {})
  }
  const viradas = vigencias.flatMap(({ lotacao, inicio, fim }) => [
    ...[inicio, fim].filter(dia => dia && dia !== SEM_FIM).map(dia => somarDias(dia, -1)),
    ...jornadasAnterioresValidas(lotacao.jornadasAnteriores).map(anterior => anterior.ate),
  ])
  const jornadasAnteriores = viradasDaJornada(
    doDia,
    [...new Set(viradas)].filter(dia => dia < ate),
  )
  const diasAjustados = [atual, ...vigencias.filter(vigencia => vigencia !== atual)].flatMap(({ lotacao }) =>
    diasAjustadosValidos(lotacao.diasAjustados).filter(({ data }) =>
      lotacao === atual.lotacao ? data < atual.fim : !datada(data) && emVigorNoDia(vigencias, data) === lotacao,
    ),
  )
  return {
    ...doDia(ate),
    jornadasAnteriores,
    diasAjustados: diasAjustados.filter(({ data }, i) => diasAjustados.findIndex(outro => outro.data === data) === i),
  }
}

/** Uma só das lotações que valeram no período: para os outros postos de quem está em vários, é preciso perguntar por eles. */
export function umaLotacaoNoPeriodo(
  lotacoes: readonly Lotacao[],
  pessoa: QuemELotado,
  { de, ate }: Periodo,
): Lotacao | undefined {
  const dela = vividasPor(lotacoes, pessoa)
  if (dela.every(({ status }) => status === 'Ativo')) {
    // De quem está em vários, o posto que só depois lhe deram não é o deste período.
    const deEmprego = dela.length > 1 ? dela.filter(lotacao => !ehFreelancer(lotacao)) : []
    const noFim = todasNoDia(vigenciasDe(deEmprego, pessoa), ate)
    return lotacaoAtiva(noFim.length ? noFim : dela, pessoa.id)
  }
  const vigencias = vigenciasDe(dela, pessoa).filter(falaDoDia(ate))
  const atual = aQueAcabouPorUltimo(vigencias)
  if (!atual || atual.fim <= de) return undefined
  return {
    ...(emVigorNoDia(vigencias, ate) ?? atual.lotacao),
    ...jornadasVividas(vigencias, atual, ate),
    // São da pessoa, e se lançam na lotação de agora mesmo quando falam de um mês que passou.
    escalaZerada: atual.lotacao.escalaZerada,
    registroExterno: [...new Set(vigencias.flatMap(({ lotacao }) => lotacao.registroExterno ?? []))],
  }
}

const deEmpregado = ({ tipoJornada }: Jornada): boolean => !!tipoJornada?.trim() && !ehFreelancer({ tipoJornada })

const juntas = (jornadas: readonly Jornada[]) => ({
  semana: semanaEmVariosPostos(jornadas),
  dosPostos: jornadasQueContam(jornadas),
})

/** Responde pelas jornadas de empregado que a pessoa tem em cada dia, e pela semana que fazem juntas, se cabem numa só. */
function leitorDasJornadas(vigencias: readonly Vigencia[]) {
  const semanas = new Map<string, ReturnType<typeof juntas>>()
  return (dia: Dia) => {
    const todas = todasNoDia(vigencias, dia)
      .map(lotacao => jornadaNaData(lotacao, dia))
      .filter(deEmpregado)
    if (todas.length < 2) return { jornadas: todas, semana: null }
    // Duas lotações iguais são a mesma jornada, como nos dias em que se passa um posto a outra pessoa.
    const retratos = todas.map(jornada => JSON.stringify(retratoDaJornada(jornada)))
    const jornadas = todas.filter((_, i) => retratos.indexOf(retratos[i]!) === i)
    const chave = retratos.join()
    if (jornadas.length > 1 && !semanas.has(chave)) semanas.set(chave, juntas(jornadas))
    return { jornadas, semana: null, ...semanas.get(chave) }
  }
}

const ajusteDoDia = ({ diasAjustados }: Lotacao, dia: Dia): boolean | undefined =>
  diasAjustadosValidos(diasAjustados).find(({ data }) => data === dia)?.trabalha

/** O que cada posto pede à pessoa, de um dia em diante. */
export interface JornadasDosPostos {
  desde: Dia
  jornadas: readonly Jornada[]
}

/**
 * A lotação de um período, que não se grava. De quem trabalha em vários postos, a jornada pode ser outra a cada dia sem que nada tenha
 * mudado: o que mudou, dizem-no as dos postos.
 */
export interface LotacaoVivida extends Lotacao {
  jornadasDosPostos?: readonly JornadasDosPostos[]
}

interface DiaVivido {
  jornada: Jornada
  /** De quem está em vários: as que a fazem. */
  dosPostos?: readonly Jornada[]
  /** Só no dia que alguém mudou à mão. */
  trabalha?: boolean
}

function diaEmVariosPostos(jornadas: readonly Lotacao[], semana: readonly Jornada[], dia: Dia): DiaVivido {
  const padrao = semana[diaDaSemana(dia)]!
  if (jornadas.every(jornada => ajusteDoDia(jornada, dia) === undefined)) return { jornada: padrao }
  const pedem = jornadas.filter(
    jornada => ajusteDoDia(jornada, dia) || !folgasDoPadrao(jornada).includes(diaDaSemana(dia)),
  )
  const somam = jornadasQueSomam(pedem).filter(jornada => ajusteDoDia(jornada, dia) !== false)
  return { jornada: { ...(juntarHorarios(somam) ?? padrao), diasFolga: padrao.diasFolga }, trabalha: somam.length > 0 }
}

function jornadasDosPostos(dias: readonly Dia[], doDia: (dia: Dia) => readonly Jornada[]): JornadasDosPostos[] {
  const todas: JornadasDosPostos[] = []
  for (const desde of dias) {
    const jornadas = doDia(desde)
    const antes = todas.at(-1)?.jornadas ?? []
    if (jornadasQueFaltam(jornadas, antes).length || jornadasQueFaltam(antes, jornadas).length)
      todas.push({ desde, jornadas })
  }
  return todas
}

/**
 * A última lotação que valeu no período, ainda que já encerrada, trazendo a jornada de cada dia dele: `jornadaNaData`
 * responde por todos, e os de depois de a pessoa sair do posto ficam sem escala. De quem trabalha em vários postos, a jornada é a de
 * todos juntos, se couberem numa. Quem já escolheu um dos postos passa `uma`, a lotação dele. Serve para apurar, nunca para gravar.
 */
export function lotacaoNoPeriodo(
  lotacoes: readonly Lotacao[],
  pessoa: QuemELotado,
  periodo: Periodo,
  uma = umaLotacaoNoPeriodo(lotacoes, pessoa, periodo),
): LotacaoVivida | undefined {
  const dela = vividasPor(lotacoes, pessoa)
  if (!uma || dela.length < 2) return uma
  const soAtivas = dela.every(({ status }) => status === 'Ativo')
  const jornadasEm = leitorDasJornadas(vigenciasDe(dela, pessoa))
  const vivido = (dia: Dia): DiaVivido | null => {
    const { jornadas, semana, dosPostos } = jornadasEm(dia)
    if (semana) return { ...diaEmVariosPostos(jornadas, semana, dia), dosPostos }
    // O segundo posto não muda os dias de antes de a pessoa chegar a ele.
    const [so] = soAtivas && jornadas.length === 1 ? jornadas : []
    return so && so.id !== uma.id ? { jornada: so, trabalha: ajusteDoDia(so, dia) } : null
  }
  const dias = datasDoPeriodo(somarDias(periodo.de, -1), periodo.ate, Infinity)
  const vividos = new Map(dias.map(dia => [dia, vivido(dia)]))
  if ([...vividos.values()].every(doDia => !doDia)) return uma

  const jornadaDe = (dia: Dia) => soAJornada(vividos.get(dia)?.jornada ?? jornadaNaData(uma, dia))
  const ajustados = new Set(dela.flatMap(l => diasAjustadosValidos(l.diasAjustados).map(({ data }) => data)))
  return {
    ...uma,
    ...jornadaDe(periodo.ate),
    jornadasAnteriores: viradasDaJornada(jornadaDe, dias.slice(0, -1)),
    jornadasDosPostos: jornadasDosPostos(dias, dia => vividos.get(dia)?.dosPostos ?? [jornadaDe(dia)]),
    diasAjustados: [...ajustados].flatMap(data => {
      const doDia = vivido(data)
      const trabalha = doDia ? doDia.trabalha : ajusteDoDia(uma, data)
      return trabalha === undefined ? [] : { data, trabalha }
    }),
  }
}

function semanaDeAgora(lotacoes: readonly Lotacao[], funcionarioId: string): readonly Jornada[] | null {
  const ativas = lotacoes.filter(l => l.funcionarioId === funcionarioId && lotacaoEmVigor(l) && deEmpregado(l))
  return ativas.length > 1 ? semanaEmVariosPostos(ativas.sort(desempateDasLotacoes)) : null
}

/**
 * A lotação de agora, com a jornada de todos os postos da pessoa: `uma` delas, se não couberem numa só. Se a jornada muda com o dia, vale
 * a do que entra pela noite.
 */
export function lotacaoDeAgora(
  lotacoes: readonly Lotacao[],
  funcionarioId: string,
  uma = lotacaoAtivaDaPessoa(lotacoes, funcionarioId),
): Lotacao | undefined {
  const semana = uma && semanaDeAgora(lotacoes, funcionarioId)
  return uma && semana ? { ...uma, ...soAJornada(semana.find(temTrabalhoNoturno) ?? semana[1]!) } : uma
}

const horasDaSemana = (semana: readonly Jornada[]): number => {
  const deTrabalho = semana.filter(({ diasFolga = [] }, dia) => !diasFolga.includes(dia))
  return somaDe(deTrabalho, jornada => cargaDaEscala(jornada).minutos) / 60
}

/** As horas por semana em todos os postos da pessoa, ou só nesta lotação, se não couberem numa jornada; nulas quando nada as diz. */
export function horasPorSemanaDeAgora(lotacoes: readonly Lotacao[], uma: Lotacao): number | null {
  const semana = semanaDeAgora(lotacoes, uma.funcionarioId)
  return semana ? horasDaSemana(semana) : horasPorSemana(uma)
}

/** Passado este tempo, já não se espera por outro posto: a pessoa ficou a trabalhar menos. */
const MAIOR_ESPERA = 30

/**
 * De quem fica num posto e troca outro: o último dia no que deixou, e o primeiro no que lhe deram por ele. O que só começa no mês seguinte
 * não conta: a folha deste pode já estar paga, e a pessoa teria de devolver parte dela.
 */
function esperasPorOutroPosto(vigencias: readonly Vigencia[], dia: Dia): Periodo[] {
  const deEmprego = vigencias.filter(({ lotacao }) => deEmpregado(lotacao))
  const noMes = (outro: Dia) => outro.slice(0, 7) === dia.slice(0, 7)
  const deixados = deEmprego.flatMap(({ fim }) => (fim <= dia ? somarDias(fim, -1) : [])).sort()
  const seguintes = deEmprego.flatMap(({ inicio }) => (inicio > dia && noMes(inicio) ? inicio : []))
  const fica = ({ de, ate }: Periodo) =>
    todasNoDia(deEmprego, dia).some(lotacao => [de, ate].every(outro => todasNoDia(deEmprego, outro).includes(lotacao)))
  return deixados
    .flatMap(de => seguintes.map(ate => ({ de, ate })))
    .filter(espera => (diasEntre(espera.de, espera.ate) ?? Infinity) - 1 <= MAIOR_ESPERA && fica(espera))
}

/** Para o valor da hora, todas as semanas que não são de meio período contam o mesmo. */
const semanaDaHora = (horas: number | null): number => (ehTempoParcial(horas) ? horas : Infinity)

/**
 * Quantas horas por semana a pessoa trabalhava no dia: as do contrato, na ficha de então; sem elas, as da escala, com todos os postos
 * juntos. `previsto` é o horário do posto, para a lotação que não tem o seu. Nulas quando nada as diz, ou não cabem numa jornada.
 */
export function horasPorSemanaDaPessoa(
  pessoa: QuemELotado & Pick<Funcionario, 'esocial'>,
  lotacoes: readonly Lotacao[],
  dia: Dia,
  previsto?: Pick<Jornada, 'horaEntrada' | 'horaSaida'>,
): number | null {
  const doContrato = pessoa.esocial?.jornada?.qtdHrsSem
  if (doContrato) return doContrato
  const vigencias = vigenciasDe(vividasPor(lotacoes, pessoa), pessoa)
  const jornadasEm = leitorDasJornadas(vigencias)
  const horasEm = (quando: Dia): number | null => {
    const { jornadas, semana } = jornadasEm(quando)
    if (semana) return horasDaSemana(semana)
    const [so, outra] = jornadas
    if (!so || outra) return null
    return horasPorSemana(so.horaEntrada && so.horaSaida ? so : { ...so, ...previsto })
  }
  // Quem já saiu do posto continua a ganhar pelas horas que lá fazia.
  const fim = aQueAcabouPorUltimo(vigencias)?.fim ?? SEM_FIM
  const horas = horasEm(fim <= dia ? somarDias(fim, -1) : dia)
  if (!ehTempoParcial(horas)) return horas
  // Enquanto espera por um posto com que volta a trabalhar o mesmo, a hora dela vale o que valia.
  const espera = esperasPorOutroPosto(vigencias, dia).find(({ de, ate }) => {
    const antes = semanaDaHora(horasEm(de))
    return antes > horas && semanaDaHora(horasEm(ate)) >= antes
  })
  return espera ? horasEm(espera.de) : horas
}

/** As jornadas da pessoa como empregada em cada dia, também nos postos de que já saiu; nada para quem só teve uma lotação. */
function jornadasDeEmpregado(lotacoes: readonly Lotacao[], pessoa: QuemELotado) {
  const dela = vividasPor(lotacoes, pessoa)
  if (dela.length < 2) return undefined
  const vigencias = vigenciasDe(dela, pessoa)
  return (dia: Dia): Lotacao[] =>
    todasNoDia(vigencias, dia)
      .map(lotacao => jornadaNaData(lotacao, dia))
      .filter(deEmpregado)
}

export function postosDeEmpregado(lotacoes: readonly Lotacao[], pessoa: QuemELotado) {
  const jornadasEm = jornadasDeEmpregado(lotacoes, pessoa)
  return jornadasEm && ((dia: Dia): string[] => [...new Set(jornadasEm(dia).map(({ postoId }) => postoId))])
}

/** Os minutos por semana em cada posto, de quem trabalha em vários; se de algum não se sabem, cada posto conta o mesmo. */
export function semanaEmCadaPosto(lotacoes: readonly Lotacao[], pessoa: QuemELotado) {
  const jornadasEm = jornadasDeEmpregado(lotacoes, pessoa)
  if (!jornadasEm) return undefined
  return (dia: Dia): Record<string, number> => {
    const semanas = jornadasEm(dia).map(jornada => ({
      postoId: jornada.postoId,
      minutos: Math.round((horasPorSemana(jornada) ?? 0) * 60),
    }))
    const sabemSe = semanas.every(({ minutos }) => minutos)
    return Object.fromEntries(
      [...agruparPor(semanas, ({ postoId }) => postoId)].map(([postoId, nele]) => [
        postoId,
        sabemSe ? somaDe(nele, ({ minutos }) => minutos) : 1,
      ]),
    )
  }
}

/** Em algum dia do período, as jornadas da pessoa são muitas horas, ou plantões, para se contarem como uma só. */
export function jornadasNaoCabemNuma(lotacoes: readonly Lotacao[], pessoa: QuemELotado, { de, ate }: Periodo): boolean {
  const dela = vividasPor(lotacoes, pessoa)
  if (dela.length < 2) return false
  const jornadasEm = leitorDasJornadas(vigenciasDe(dela, pessoa))
  return datasDoPeriodo(de, ate, Infinity).some(dia => {
    const { jornadas, semana } = jornadasEm(dia)
    return jornadas.length > 1 && !semana
  })
}

/** O posto de cada dia até `ate`, de quem mudou de posto; nulo para quem não mudou. Fora de todos, conta o último. */
export function postoPorDia(lotacoes: readonly Lotacao[], pessoa: QuemELotado, ate: Dia) {
  const dela = vividasPor(lotacoes, pessoa)
  const umSo = dela.every(({ postoId }) => postoId === dela[0]?.postoId)
  if (umSo || dela.every(({ status }) => status === 'Ativo')) return null
  const vigencias = vigenciasDe(dela, pessoa)
  const ultima = emVigorNoDia(vigencias, ate) ?? aQueAcabouPorUltimo(vigencias)?.lotacao
  // Um segundo posto, que acabou no caminho, não tira dias do que a pessoa já tinha.
  const desde = vigencias.find(({ lotacao }) => lotacao === ultima)?.inicio ?? ''
  const ateEntao = (dia: Dia) => aQueAcabouPorUltimo(vigencias.filter(({ fim }) => fim <= dia))?.lotacao
  return (dia: Dia): string | undefined =>
    (dia >= desde ? ultima : (emVigorNoDia(vigencias, dia) ?? ateEntao(dia)))?.postoId
}

const diaSeguinte = lembrando(dia => somarDias(dia, 1))

/** Dias seguidos de uma pessoa num posto, enquanto ele foi do mesmo cliente. */
export interface EstadaNoPosto extends Periodo {
  postoId: string
  clienteId: string
}

/**
 * Em que postos, e de que clientes, a pessoa esteve no período, por ordem de chegada; quem trabalha em vários ao mesmo tempo está em
 * todos. `clienteEm` diz de quem era o posto no dia. Fora de todos, e na reserva técnica, não há estada.
 */
export function postosNoPeriodo(
  lotacoes: readonly Lotacao[],
  pessoa: QuemELotado,
  { de, ate }: Periodo,
  clienteEm: (postoId: string, dia: Dia) => string | undefined,
): EstadaNoPosto[] {
  const vigencias = vigenciasDe(vividasPor(lotacoes, pessoa), pessoa)
  const ultimoDia = pessoa.desligamentoEm && pessoa.desligamentoEm < ate ? pessoa.desligamentoEm : ate
  const viradas = new Set([de, ...vigencias.flatMap(({ inicio, fim }) => [inicio, fim])])
  const estadas: EstadaNoPosto[] = []
  let postos: string[] = []
  let daVespera: EstadaNoPosto[] = []
  for (let dia = de; dia <= ultimoDia; dia = diaSeguinte(dia)) {
    if (viradas.has(dia)) postos = [...new Set(todasNoDia(vigencias, dia).flatMap(({ postoId }) => postoId || []))]
    daVespera = postos.map(postoId => {
      const clienteId = clienteEm(postoId, dia) ?? ''
      const estada = daVespera.find(outra => outra.postoId === postoId && outra.clienteId === clienteId)
      if (estada) return Object.assign(estada, { ate: dia })
      estadas.push({ postoId, clienteId, de: dia, ate: dia })
      return estadas.at(-1)!
    })
  }
  return estadas
}

/** Os postos que pedem a pessoa em cada dia; na folga, todos em que está. Nada para quem só esteve num. */
export function postosDoDia(lotacoes: readonly Lotacao[], pessoa: QuemELotado) {
  const dela = vividasPor(lotacoes, pessoa)
  const jornadasEm = dela.some(({ postoId }) => postoId !== dela[0]?.postoId) && jornadasDeEmpregado(lotacoes, pessoa)
  if (!jornadasEm) return undefined
  return (dia: Dia): string[] => {
    const jornadas = jornadasEm(dia)
    const pedem = jornadas.length > 1 ? jornadas.filter(jornada => !folgaNaData(jornada, dia, false)) : []
    return (pedem.length ? pedem : jornadas).map(({ postoId }) => postoId)
  }
}

export const lotacaoDoMes = (lotacoes: readonly Lotacao[], pessoa: QuemELotado, mes: Mes): LotacaoVivida | undefined =>
  lotacaoNoPeriodo(lotacoes, pessoa, { de: `${mes}-01`, ate: ultimoDiaDoMes(mes) })
