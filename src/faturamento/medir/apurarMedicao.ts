import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import { fichaNaData } from '@/cadastro/contrato/vigenciaContratual'
import { calendariosDosPostos, fechaNoFeriado } from '@/data/calendario/calendarioDoPosto'
import { type Dia, diasDoMes, type Mes, type Periodo, somarDias, ultimoDiaDoMes } from '@/data/calendario/dias'
import { calendarioDoMes } from '@/data/calendario/feriados'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { somaDe } from '@/data/empresa/somaDe'
import { naData } from '@/data/passado/passado'
import { emLista, pluralizar } from '@/data/texto/basico'
import { chaveDoDia } from '@/escalas/agenda/celulas'
import { folgasDadas } from '@/escalas/agenda/dia/folgaNoDia'
import { contaNoPosto, contratados, type LinhaDeCobertura } from '@/escalas/agenda/efetivo'
import type { FeriadosDoAmbiente } from '@/escalas/agenda/feriadosDosPostos'
import { idDoTurno } from '@/escalas/agenda/turno'
import { diaDaBatida, instanteDaBatida, postoDaBatida } from '@/escalas/batidas/turnosDeBatidas'
import { familiaDaEscala } from '@/escalas/jornada/familiaDaEscala'
import { lotacaoValiaEm } from '@/escalas/jornada/lotacao'
import { lotacoesVividas } from '@/escalas/jornada/lotacoesVividas'
import type { Lotacao, Posto, Turno } from '@/escalas/tipos'
import { type Expedientes, expedientesDosPostos, linhasPedidas, pedidosNoDia } from '@/escalas/valendo/expedientes'
import { diasSemExpediente } from '@/escalas/valendo/lotacoesValendo'
import { presencasPorPessoa, provasDePresenca } from '@/escalas/valendo/presenca'
import { entrouNum, turnosDeReforco } from '@/escalas/valendo/reforcos'
import type { Ponto } from '@/ponto/tipos'
import { cobertosNoLugarVago } from './cobertosNoLugarVago'
import { compararTurnosComPonto, entradaQueConta } from './compararComPonto'
import { avisosDosTurnosAConferir, type OQueSeSabe, podeTerSidoFeito, provasDosTurnos } from './podeTerSidoFeito'
import type { ToleranciaDoTurno, TurnoPrevisto } from './tipos'
import { type PedidoDosTurnos, turnosPrevistosDasLotacoes } from './turnosPrevistos'

/** Quem entra à meia-noite do dia 1º bate na véspera. */
export const periodoDasBatidas = (competencia: Mes): Periodo => ({
  de: somarDias(`${competencia}-01`, -1),
  ate: somarDias(ultimoDiaDoMes(competencia), 1),
})

interface DadosDaApuracao extends Pick<PedidoDosTurnos, 'lotacoes' | 'fichaDe' | 'ferias' | 'ocorrencias' | 'ajustes'> {
  postos: readonly Posto[]
  /** De quem é a medição: os dias em que o posto era de outro cliente não são dele. */
  clienteId?: string
  /** Os que o valor do mês cobra: os de antes de o contrato começar já não estão nele. Sem eles, todos. */
  cobrados?: Periodo
  feriados: FeriadosDoAmbiente
  /** Os de `periodoDasBatidas`. */
  pontos: readonly Ponto[]
  /** Os avulsos destes postos nos mesmos dias: o reforço, que o cliente paga à parte, não cobre a falta de ninguém. */
  avulsos?: readonly Turno[]
  /**
   * O que mais diz quem veio: as rondas, as lotações também de quem cobriu ou bateu sem posto e, se `pontos` só traz as entradas, as
   * outras batidas.
   */
  presencas?: Pick<Parameters<typeof presencasPorPessoa>[0], 'batidas' | 'rondas' | 'lotacoes'>
  diarias?: OQueSeSabe['diarias']
  /** As da equipe que o aparelho escreveu noutro posto, e pela escala de agora são destes. */
  noPostoDeAntes?: readonly Ponto[]
  tolerancia?: ToleranciaDoTurno
  hoje?: Dia
}

const vendidosNo = (posto: Posto | undefined, dia: Dia): number =>
  posto ? somaDe(naData(posto, dia).previstos ?? [], contratados) : 0

const FEMININO = /^\S*(a|ção|dade)(?!\S)/i

/** O que o contrato paga dos dias em que o posto já não funcionava, só quem o combinou sabe. */
function fechadosNoMes(postos: readonly Posto[], periodo: Periodo, expedientes: Expedientes): string[] {
  return postos.flatMap(({ id, nome }) => {
    const fechado = diasSemExpediente({}, id, periodo, expedientes).filter(({ porque }) => porque === 'desativado')
    const dias = fechado.map(({ de, ate }) =>
      de === ate ? `em ${diaEMes(de)}` : `de ${diaEMes(de)} a ${diaEMes(ate)}`,
    )
    const ficou = FEMININO.test(nome) ? 'ficou fechada' : 'ficou fechado'
    return dias.length ? `${nome} ${ficou} ${emLista(dias)} — confira os turnos e o valor deste posto` : []
  })
}

interface EscalaDoMes {
  diasCobrados: (postoId: string) => readonly Dia[]
  expedientes: Expedientes
  pessoasNoPosto: (postoId: string, dia: Dia) => number
  turnosNoDia: (postoId: string, dia: Dia) => number
  contagem: (postoId: string) => { turnosPrevistos: number; turnosCobertos: number }
  cobertosNaVaga: (postoId: string, dia: Dia) => number
}

/** Os turnos previstos são os de quem está lotado: o lugar que nunca teve ninguém passaria por cumprido. */
function faltouGente(posto: Posto, escala: EscalaDoMes): string | null {
  const { id, nome } = posto
  const pedeNoDia = (dia: Dia) => pedidosNoDia(posto, dia, escala.expedientes)
  const dias = escala.diasCobrados(id).filter(pedeNoDia)
  // Num 12x36 a equipe está incompleta todos os dias, e só falta gente naqueles em que trabalharia quem não há.
  const comMenos = dias.filter(
    dia => escala.pessoasNoPosto(id, dia) < vendidosNo(posto, dia) && escala.turnosNoDia(id, dia) < pedeNoDia(dia),
  )
  const pede = somaDe(dias, pedeNoDia)
  const { turnosPrevistos: previu, turnosCobertos: cobertos } = escala.contagem(id)
  const cadastrado = diaNoFuso(paraMs(posto.criadoEm))
  // O contrato já corria quando se lhe juntou este lugar.
  if (previu && comMenos.length && comMenos.every(dia => dia < cadastrado))
    return `${nome} só existe no cadastro desde ${diaEMes(cadastrado)}, e o mês cobra-se desde ${diaEMes(escala.diasCobrados(id)[0]!)} — confira os turnos e o valor deste posto`
  const naVaga = somaDe(dias, dia => escala.cobertosNaVaga(id, dia))
  const conte = (turnos: number) =>
    `conte também em Turnos cobertos ${pluralizar(turnos, 'turno', 'turnos')} de quem cobriu a vaga`
  if (pede <= previu) {
    // Quem se afastou ocupa na conta o lugar vago, e quem o cobriu fica por contar.
    const porContar = Math.min(naVaga, previu - cobertos)
    return porContar ? `${nome}: ${conte(porContar)}` : null
  }
  // Feitos todos, o cliente paga o mês inteiro com a vaga ou sem ela.
  const feitos = !!previu && cobertos === previu && pede <= previu + naVaga
  // Com um só num 12x36, a escala chega; se outros cobrem as folgas dele, o cliente espera alguém todos os dias.
  if (feitos || !(comMenos.length || naVaga)) return null
  const faltou = comMenos.length
    ? `faltou gente na escala em ${pluralizar(comMenos.length, 'dia', 'dias')}. O posto`
    : 'o posto'
  return `${nome}: ${faltou} pede ${pluralizar(pede, 'turno', 'turnos')}, e a escala previu ${previu}: confira os turnos previstos antes de fechar${naVaga ? `, e ${conte(naVaga)}` : ''}`
}

/** Com um só num 12x36, só quem o combinou sabe se o cliente espera alguém nos dias em que ele folga. */
function deQuemSobra({ id, nome }: Posto, descobertos: readonly TurnoPrevisto[]): string | null {
  const seus = descobertos.filter(({ postoId }) => postoId === id).length
  return seus
    ? `${nome}: ${pluralizar(seus, 'turno previsto é', 'turnos previstos são')} de quem está afastado, e o posto já tem, sem ele, toda a gente que o contrato pede — se o cliente não espera ninguém nesses dias, tire-os de Turnos previstos antes de fechar`
    : null
}

export function apurarMedicao<P extends { postoId: string }>(
  { competencia, postos }: { competencia: Mes; postos: readonly P[] },
  dados: DadosDaApuracao,
) {
  if (!competencia) throw new Error('Informe a competência primeiro.')
  const postoDe = mapaPorId(dados.postos)
  const calendarios = calendariosDosPostos(dados.postos, dados.feriados)
  const expedientes = expedientesDosPostos({ calendarios })
  /** No feriado em que o posto abre, ninguém se pede no lugar de quem trabalha por dias da semana, a não ser que a linha seja de todos. */
  function folgaNele(postoId: string, dia: Dia, { funcionarioId, tipoJornada }: Lotacao): boolean {
    if (familiaDaEscala(tipoJornada).familia !== 'semanal') return false
    const { previstos = [] } = naData<Partial<Posto>>(postoDe.get(postoId) ?? {}, dia)
    const deTodosOsDias = previstos.filter(({ todosOsDias }) => todosOsDias)
    const pessoa = noContratoDoMes(dados.fichaDe(funcionarioId) ?? {}, competencia)
    return !contaNoPosto(deTodosOsDias, fichaNaData(pessoa, dia).cargo)
  }
  function semTurnoNoFeriado(postoId: string, dia: Dia, doDia: Lotacao): boolean {
    const calendario = calendarios.doPosto(postoId, dia)
    if (!calendarioDoMes(competencia, calendario).feriados.has(dia)) return false
    return fechaNoFeriado(calendario, dia) || folgaNele(postoId, dia, doDia)
  }
  const jaPedidas = new Map<string, readonly LinhaDeCobertura[]>()
  function pedidas(postoId: string, dia: Dia): readonly LinhaDeCobertura[] {
    const posto = postoDe.get(postoId)
    const chave = `${postoId} ${dia}`
    const linhas = jaPedidas.get(chave) ?? (posto ? linhasPedidas(posto, dia, expedientes) : [])
    jaPedidas.set(chave, linhas)
    return linhas
  }
  const pedeGente = (postoId: string, dia: Dia) => pedidas(postoId, dia).some(({ previsto }) => previsto)
  /**
   * O sábado a mais, que compensa uma greve, não é do contrato; o que ficou no lugar de uma folga num dia dele, é. Os da jornada de cada
   * um contam todos: quem folga à terça trabalha ao domingo.
   */
  function oContratoNaoPede(postoId: string, dia: Dia, { diasAjustados = [] }: Lotacao): boolean {
    if (!vendidosNo(postoDe.get(postoId), dia) || pedeGente(postoId, dia) || !expedientes.noDia(postoId, dia).aberto)
      return false
    const doMes = diasAjustados.filter(({ data }) => data.startsWith(competencia))
    const dadas = folgasDadas(diasAjustados)
    const folgas = doMes.filter(({ data, trabalha }) => !trabalha && !dadas.has(data) && pedeGente(postoId, data))
    const aMais = doMes.flatMap(({ data, trabalha }) => (trabalha && !pedeGente(postoId, data) ? data : [])).sort()
    return aMais.indexOf(dia) >= folgas.length
  }
  function deOutroCliente(postoId: string, dia: Dia): boolean {
    const posto = postoDe.get(postoId)
    return !!dados.clienteId && !!posto && naData(posto, dia).clienteId !== dados.clienteId
  }
  const cobrados = dados.cobrados ?? { de: `${competencia}-01`, ate: ultimoDiaDoMes(competencia) }
  const cobrado = (postoId: string, dia: Dia): boolean =>
    dia >= cobrados.de && dia <= cobrados.ate && !deOutroCliente(postoId, dia)
  const registrosDe = presencasPorPessoa({
    batidas: dados.pontos.filter(postoDaBatida),
    lotacoes: dados.lotacoes,
    ajustes: dados.ajustes,
    ...dados.presencas,
  })
  const aindaNoDeAntes = new Set(
    (dados.noPostoDeAntes ?? []).map(ponto => chaveDoDia(ponto.funcionarioId, diaDaBatida(ponto))),
  )
  const cobriu = new Set(
    (dados.avulsos ?? []).map(({ postoId, data, funcionarioId }) => idDoTurno(postoId, data, funcionarioId)),
  )
  const { turnos, talvezAMais, ignoradas, avisos, pessoasNoPosto } = turnosPrevistosDasLotacoes({
    ...dados,
    jaVinha: (postoId, data, funcionarioId) =>
      aindaNoDeAntes.has(chaveDoDia(funcionarioId, data)) ||
      (!cobriu.has(idDoTurno(postoId, data, funcionarioId)) &&
        provasDePresenca({ postoId, data, horario: '' }, registrosDe(funcionarioId)).length > 0),
    competencia,
    postosIds: new Set(postos.map(({ postoId }) => postoId)),
    semTurno: (postoId, dia, doDia) =>
      !cobrado(postoId, dia) || semTurnoNoFeriado(postoId, dia, doDia) || oContratoNaoPede(postoId, dia, doDia),
    vendidos: (postoId, dia) => vendidosNo(postoDe.get(postoId), dia),
    pedidas,
  })
  const daEquipe = new Set(turnos.map(({ postoId, data, funcionarioId }) => idDoTurno(postoId, data, funcionarioId)))
  const deFora = (dados.avulsos ?? []).filter(
    ({ postoId, data, funcionarioId }) => !daEquipe.has(idDoTurno(postoId, data, funcionarioId)),
  )
  const deReforco = entrouNum(turnosDeReforco(deFora))
  const reforcos = new Set(
    dados.pontos.filter(ponto =>
      deReforco({
        funcionarioId: ponto.funcionarioId,
        postoId: ponto.cobertura?.postoId ?? ponto.postoId,
        ms: instanteDaBatida(ponto),
      }),
    ),
  )
  const pontos = dados.pontos.filter(ponto => !reforcos.has(ponto))
  const comparacao = compararTurnosComPonto({ ...dados, pontos, turnos })
  const medidos = comparacao.flatMap(posto => posto.turnos)
  const quemVeio = provasDosTurnos(registrosDe)
  /** A reserva e o escritório não são de posto nenhum: a batida deles não falta a este cliente. */
  function ehDaBase(ponto: Ponto): boolean {
    const dia = diaDaBatida(ponto)
    const { lotacoes = [] } = registrosDe(ponto.funcionarioId)
    const noDia = lotacoesVividas(lotacoes).filter(lotacao => lotacaoValiaEm(lotacao, dia))
    return noDia.length > 0 && noDia.every(({ postoId }) => !postoId)
  }
  const aConferir = podeTerSidoFeito(medidos, { ...dados, quemVeio, deFora, pontos, deReforco: [...reforcos] })
  const cobertosNaVaga = cobertosNoLugarVago(medidos, aConferir, { deFora, quemVeio })
  const contagens = new Map(
    comparacao.map(({ postoId, turnosPrevistos, turnosCobertos }) => [postoId, { turnosPrevistos, turnosCobertos }]),
  )
  const semEscala = postos.filter(({ postoId }) => !contagens.has(postoId)).length
  if (semEscala) avisos.push(`${pluralizar(semEscala, 'posto', 'postos')} sem escala no período — informe à mão`)
  const semPosto = dados.pontos.filter(
    ponto => !ponto.postoId && entradaQueConta(ponto) && diaDaBatida(ponto).startsWith(competencia) && !ehDaBase(ponto),
  ).length
  if (semPosto)
    avisos.push(
      `${pluralizar(semPosto, 'batida do mês sem posto gravado ficou', 'batidas do mês sem posto gravado ficaram')} fora da conta`,
    )
  const porDia = agruparPor(turnos, ({ postoId, data }) => `${postoId} ${data}`)
  const osMedidos = postos.flatMap(({ postoId }) => postoDe.get(postoId) ?? [])
  const escala: EscalaDoMes = {
    expedientes,
    pessoasNoPosto,
    turnosNoDia: (postoId, dia) => porDia.get(`${postoId} ${dia}`)?.length ?? 0,
    diasCobrados: postoId => diasDoMes(competencia).filter(dia => cobrado(postoId, dia)),
    contagem: postoId => contagens.get(postoId) ?? { turnosPrevistos: 0, turnosCobertos: 0 },
    cobertosNaVaga: (postoId, dia) => cobertosNaVaga(postoId, dia, pedidas(postoId, dia)),
  }
  // O turno que alguém fez, ou pode ter feito, no lugar de quem se afastou, o cliente esperava-o.
  const comAlguem = new Set(
    medidos
      .filter(turno => turno.coberto || aConferir.has(turno))
      .map(({ postoId, data, escaladoId }) => idDoTurno(postoId, data, escaladoId)),
  )
  const semNinguem = talvezAMais.filter(
    ({ postoId, data, funcionarioId }) => !comAlguem.has(idDoTurno(postoId, data, funcionarioId)),
  )
  avisos.push(
    ...osMedidos.flatMap(posto => faltouGente(posto, escala) ?? deQuemSobra(posto, semNinguem) ?? []),
    ...fechadosNoMes(osMedidos, cobrados, expedientes),
    ...avisosDosTurnosAConferir(aConferir),
  )
  return {
    postos: postos.map(posto => ({ ...posto, ...contagens.get(posto.postoId) })),
    comparacao,
    aConferir,
    ignoradas,
    avisos,
    mensagem: avisos.length ? `Apurado. ${avisos.join(' · ')}.` : 'Apurado da escala e do ponto.',
  }
}
