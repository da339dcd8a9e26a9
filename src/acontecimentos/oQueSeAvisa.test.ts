// @vitest-environment happy-dom
import type { Filtro } from '@nuvem/comum/consulta'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { cleanup, render } from '@testing-library/react'
import { createElement, type FunctionComponent } from 'react'
import { expect, test } from 'vitest'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Funcionario } from '@/cadastro/tipos'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { type Dia, diaDaSemana, diasEntre, somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje, instanteDoDia, paraMs } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { chaveDoDia } from '@/escalas/agenda/celulas'
import { publicarTurnos } from '@/escalas/agenda/gravarTurnos'
import { criarQuadro, diasSeguidos, SEM_TURNOS } from '@/escalas/agenda/quadro'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import type { Lotacao, Posto, ResumoDasVagas, Turno } from '@/escalas/tipos'
import { CartaoOperacaoCompleta } from '@/paineis/cartoes/operacao/CartaoOperacaoCompleta'
import { CartaoPostosIncompletos } from '@/paineis/cartoes/operacao/CartaoPostosIncompletos'
import { CartaoChegadaDeHoje } from '@/paineis/cartoes/ponto/CartaoChegadaDeHoje'
import { contarFaltas, contarPendencias } from '@/paineis/cartoes/ponto/mes/contasDoMes'
import type { CobrancaDoGestor } from '@/paineis/gestor/tipos'
import { noPainel } from '@/paineis/quadro/paraTestes'
import { presencaAoVivo } from '@/ponto/conferir/presenca/presencaAoVivo'
import { separarPorConfirmar } from '@/ponto/frequencia/faltas'
import { lerPontoDeTodos } from '@/ponto/frequencia/servidor/lerRegistrosDoPonto'
import { abrirCasa } from './paraTestes'

/*
 * Uma quinzena como as outras, em quatro postos. Há quem se atrase, quem almoce 58 minutos, quem bata no posto do lado e quem trabalhe
 * sem sinal; um lugar está por preencher, e duas pessoas não vêm. O que se diz ao escritório lê-se contra o que aconteceu.
 */

const [PRIMEIRO, DIAS] = ['2026-09-15', 14]
const MINUTO = 60_000
/**
 * Builds an instant from Brazilian wall time at a fixed -03:00, so the result does not depend on
 * the machine's zone. It only computes; casa.em is what moves the clock.
 */
const em = (dia: Dia, hora: string) => paraMs(`${dia}T${hora}:00-03:00`)!

const POSTOS = { portaria: 'Portaria', patio: 'Pátio', recepcao: 'Recepção', loja: 'Loja' }
type IdDoPosto = keyof typeof POSTOS
/** De que postos, em que horas, se pagam quantas pessoas. */
const LUGARES = [
  { posto: 'portaria', tipo: '12x36', entrada: '07:00', saida: '19:00', quantos: 1 },
  { posto: 'portaria', tipo: '12x36', entrada: '19:00', saida: '07:00', quantos: 1 },
  { posto: 'patio', tipo: '12x36', entrada: '19:00', saida: '07:00', quantos: 1 },
  { posto: 'recepcao', tipo: '5x2', entrada: '08:00', saida: '17:00', quantos: 2 },
  { posto: 'recepcao', tipo: '5x2', entrada: '11:00', saida: '15:00', quantos: 1 },
  { posto: 'loja', tipo: '12x36', entrada: '07:00', saida: '19:00', quantos: 1 },
] as const satisfies { posto: IdDoPosto; [campo: string]: unknown }[]
type Lugar = (typeof LUGARES)[number]
/**
 * Names are taken by position, so LUGARES cannot be reordered freely. Later code compares these
 * objects by identity, as servir does with NA_RECEPCAO.
 */
const [DE_DIA, DE_NOITE, NO_PATIO, NA_RECEPCAO, AO_ALMOCO, NA_LOJA] = LUGARES
/** Com o dia em que cada um começa: no 12x36, vem dia sim, dia não. */
const EQUIPE: Readonly<Record<string, [Lugar, Dia]>> = {
  Davi: [DE_DIA, '2026-09-15'],
  Dora: [DE_DIA, '2026-09-16'],
  Nara: [DE_NOITE, '2026-09-15'],
  Nilo: [DE_NOITE, '2026-09-16'],
  Felipe: [NO_PATIO, '2026-09-15'],
  Flora: [NO_PATIO, '2026-09-16'],
  Rita: [NA_RECEPCAO, '2026-09-15'],
  Rute: [NA_RECEPCAO, '2026-09-15'],
  Lia: [AO_ALMOCO, '2026-09-15'],
  // Nos outros dias, ninguém.
  Luis: [NA_LOJA, '2026-09-15'],
}
const ehDiaUtil = (dia: Dia) => ![0, 6].includes(diaDaSemana(dia))
/**
 * Nobody works before their own first day. On 12x36 an even distance from it is a working day:
 * Davi, from the 15th, works the 25th (10 days on) and not the 16th.
 */
const trabalha = ([{ tipo }, desde]: [Lugar, Dia], dia: Dia) =>
  dia >= desde && (tipo === '5x2' ? ehDiaUtil(dia) : diasEntre(desde, dia)! % 2 === 0)

/** A Nara falta na noite de sábado, e o Davi numa sexta em que a Rosa, chamada às 08:52, vai no lugar dele. */
const FALTAS = ['Nara 2026-09-19', 'Davi 2026-09-25']
/**
 * chega replaces the entry time of the place. On the 25th that is 09:48 less the usual two
 * minutes, so Rosa is at the gate from 09:46.
 */
const CHAMADAS: Readonly<Record<Dia, { para: Lugar; noLugarDe?: string; chega: string }>> = {
  '2026-09-18': { para: NA_LOJA, chega: '07:00' },
  '2026-09-25': { para: DE_DIA, noLugarDe: 'Davi', chega: '09:48' },
}
const ATRASOS: Readonly<Record<string, number>> = { 'Rita 2026-09-16': 20, 'Luis 2026-09-21': 25 }
const SEM_SINAL = ['Flora 2026-09-18', 'Felipe 2026-09-23', 'Felipe 2026-09-25']
/**
 * Rute serves at the gatehouse that day, so it is the reception that is short, with one person out
 * of two.
 */
const NO_VIZINHO = 'Rute 2026-09-22'
const SEM_SAIDA = 'Dora 2026-09-18'

const casa = await abrirCasa('2026-09-14', 'Admin')
const { banco, raiz, servidor } = casa

/**
 * One shift as it really happened, whatever the punches say. The checks compare the screens with
 * these records, and desde is the real arrival in milliseconds.
 */
interface Servico {
  quem: string
  dia: Dia
  posto: IdDoPosto
  entrada: string
  desde: number
}
const feitos: Servico[] = []
/**
 * ms is when the punch reaches the database, which can be later than the time it records.
 */
const porChegar: { ms: number; dados: object }[] = []

/** O que a pessoa fez nesse dia, e as batidas que disso hão de chegar. */
function servir(quem: string, dia: Dia, lugar: Lugar, chega?: string) {
  const chave = `${quem} ${dia}`
  const posto = chave === NO_VIZINHO ? 'portaria' : lugar.posto
  // Rita on the 16th: 08:00 plus 20 minutes gives 08:20. Without an entry in ATRASOS she arrives
  // two minutes early, at 07:58.
  const desde = em(dia, chega ?? lugar.entrada) + (ATRASOS[chave] ?? -2) * MINUTO
  // Times compare as text: an exit at 07:00 is not after an entry at 19:00, so it falls on the
  // next day.
  const fim = em(lugar.saida > lugar.entrada ? dia : somarDias(dia, 1), lugar.saida)
  feitos.push({ quem, dia, posto, entrada: lugar.entrada, desde })
  const almoco = em(dia, '12:00')
  // On an ordinary day Rute has four punches: 07:58, 12:00, 12:58 and 17:04. Dora on the 18th has
  // only her entry.
  const batidas: [string, number][] = [
    ['Entrada', desde],
    ...(lugar === NA_RECEPCAO
      ? ([
          ['Saída Almoço', almoco],
          ['Retorno Almoço', almoco + 58 * MINUTO],
        ] satisfies [string, number][])
      : []),
    ...(chave === SEM_SAIDA ? [] : [['Saída', fim + 4 * MINUTO] satisfies [string, number]]),
  ]
  // Without signal, every punch of the shift arrives at 10:00 on the next day but keeps its own
  // time in data. The yard has no registered device, so its punches carry an id for each person.
  for (const [tipo, ms] of batidas)
    porChegar.push({
      ms: SEM_SINAL.includes(chave) ? em(somarDias(dia, 1), '10:00') : ms,
      dados: {
        ...{ funcionarioId: quem, funcionarioNome: quem, tipo, data: new Date(ms).toISOString(), metodo: 'facial' },
        ...{ postoId: posto, clienteId: 'c', dispositivoId: posto === 'patio' ? `cel-${quem}` : `r-${posto}` },
      },
    })
}

async function abrir() {
  await casa.gravar('config/gestor', { operacoes: { ligado: true } })
  await casa.gravar('clientes/c', { nome: 'Condomínio', status: 'Ativo' })
  for (const [id, nome] of Object.entries(POSTOS)) {
    // A 12x36 place takes two people in alternation, so one paid person at a time means a quantity
    // of 2; on 5x2 the number stays as it is. The shop therefore plans for two while only Luis is
    // assigned, which leaves his days off uncovered.
    const previstos = LUGARES.filter(({ posto }) => posto === id).map(({ tipo, entrada, saida, quantos }) => ({
      ...{ funcao: 'Porteiro', quantidade: tipo === '12x36' ? quantos * 2 : quantos, escala: tipo },
      ...{ horaInicio: entrada, horaFim: saida, horario: `${entrada}–${saida}` },
    }))
    await casa.gravar(`postos/${id}`, { nome, clienteId: 'c', status: 'Ativo', previstos })
    if (id !== 'patio') await casa.gravar(`dispositivos/r-${id}`, { nome, tipo: 'ponto', postoId: id, ativo: true })
  }
  const ficha = { cargo: 'Porteiro', status: 'Ativo', admissao: '2025-06-02', pontoDesde: PRIMEIRO }
  await casa.gravar('funcionarios/Rosa', { ...ficha, nome: 'Rosa', vinculo: 'Freelancer' })
  for (const [id, [{ posto, tipo, entrada, saida }, diaBase]] of Object.entries(EQUIPE)) {
    await casa.gravar(`funcionarios/${id}`, { ...ficha, nome: id, almocoAutomatico: tipo === '12x36' })
    await casa.gravar(`escalas/${id}`, {
      ...{ funcionarioId: id, funcionarioNome: id, postoId: posto, status: 'Ativo', pontoDesde: PRIMEIRO },
      ...{ tipoJornada: tipo, horaEntrada: entrada, horaSaida: saida, intervaloMin: entrada === '11:00' ? 0 : 60 },
      ...(tipo === '12x36' ? { diaBase } : { diasFolga: [0, 6] }),
    })
  }
  const [postos, escalas, funcionarios] = await cadastros()
  // Computed from the schedules alone, with no earlier turns, and then published for all 14 days.
  // The posts, schedules and people must be saved before this point.
  const quadro = criarQuadro({
    ...{ postos, escalas, funcionarios, ocorrencias: [], ferias: [], config: null },
    dias: diasSeguidos(PRIMEIRO, DIAS),
  })(SEM_TURNOS)
  await publicarTurnos(
    quadro.flatMap(({ celulas }) => celulas),
    'a quinzena',
  )
  await servidor.gatilhos.esperar()
}
const cadastros = () =>
  Promise.all([casa.ler<Posto>('postos'), casa.ler<Lotacao>('escalas'), casa.ler<Funcionario>('funcionarios_quadro')])

/**
 * Does nothing on a day without a call. Otherwise it saves the published turn and records Rosa's
 * service, whose punches wait for the next irPara. With nobody to replace, as on the 18th, cobre
 * has blank names and the reason "vaga".
 */
async function chamar(dia: Dia) {
  const chamada = CHAMADAS[dia]
  if (!chamada) return
  const { para, noLugarDe: id, chega } = chamada
  const horario = `${para.entrada}–${para.saida}`
  await casa.gravar(`turnos/Rosa-${dia}`, {
    ...{ funcionarioId: 'Rosa', funcionarioNome: 'Rosa', postoId: para.posto, data: dia, horario, funcao: 'Porteiro' },
    ...{ estado: 'publicado', publicadoEm: agoraEmISO(), origem: 'avulso' },
    cobre: { funcionarioId: id ?? '', nome: id ?? '', motivo: id ? 'falta' : 'vaga' },
  })
  servir('Rosa', dia, para, chega)
}

/** O relógio anda até esta hora, com as batidas que entretanto chegaram. */
async function irPara(dia: Dia, hora: string, ...rotinas: string[]) {
  // The clock moves first, because the filter on arrivals and the access timestamps both read the
  // current time.
  casa.em(dia, hora)
  const lote = banco.lote()
  // filter returns a new array, so removing items from porChegar inside the loop does not skip
  // any.
  const chegaram = porChegar.filter(({ ms }) => ms <= Date.now())
  for (const batida of chegaram) {
    porChegar.splice(porChegar.indexOf(batida), 1)
    lote.gravar(`${raiz}/pontos/${crypto.randomUUID()}`, batida.dados)
  }
  for (const id of ['portaria', 'recepcao', 'loja'])
    lote.gravar(`${raiz}/aparelhos/t-${id}`, {
      ...{ dispositivoTipo: 'ponto', dispositivoPareadoId: `r-${id}`, ultimoAcesso: agoraEmISO() },
    })
  await banco.escrever(lote)
  await servidor.gatilhos.esperar()
  for (const rotina of ['alarmeDeFalta', ...rotinas]) await casa.rotina(rotina)
  await servidor.gatilhos.esperar()
}

/**
 * Keyed by day and text, so the same mistake seen at 09:31 and again at 20:31 counts once.
 */
const ditas = new Map<string, { dia: Dia; especie: 'falsa' | 'calada'; texto: string }>()
const contar = (especie: 'falsa' | 'calada', dia: Dia, texto: string) =>
  ditas.set(`${dia} ${texto}`, { dia, especie, texto })
/**
 * Guards against an empty pass: if the card never said that all posts were complete, nothing would
 * have tested that claim.
 */
const diasCompletos = new Set<Dia>()
/**
 * Holds for the whole day, even before the person arrives, and at whichever post they served.
 */
const veio = (quem: string, dia: Dia) => feitos.some(feito => feito.quem === quem && feito.dia === dia)

/** Onde, neste instante, está menos gente do que se paga. */
function comMenosGente(): Set<IdDoPosto> {
  const agora = Date.now()
  // The window includes the entry minute and excludes the end. Arrivals count only for the same
  // post, day and entry time, so Rute at the gatehouse from 08:00 does not fill the 07:00 place
  // there.
  const falta = ({ posto, tipo, entrada, saida, quantos }: Lugar, dia: Dia) => {
    const fim = em(saida > entrada ? dia : somarDias(dia, 1), saida)
    if (dia < PRIMEIRO || agora < em(dia, entrada) || agora >= fim || (tipo === '5x2' && !ehDiaUtil(dia))) return false
    const la = feitos.filter(um => um.posto === posto && um.dia === dia && um.entrada === entrada && um.desde <= agora)
    return la.length < quantos
  }
  // Yesterday matters at 00:40, when the 19:00 shift of the day before is still running.
  const dias = [somarDias(hoje(), -1), hoje()]
  return new Set(LUGARES.flatMap(lugar => (dias.some(dia => falta(lugar, dia)) ? lugar.posto : [])))
}

async function lerInicio() {
  const dia = hoje()
  const filtros: Filtro[] = [
    ['data', '>=', somarDias(dia, -1)],
    ['data', '<=', dia],
  ]
  const [[postos, escalas, funcionarios], turnos, vagas, ponto] = await Promise.all([
    cadastros(),
    banco.buscar<Turno>(`${raiz}/turnos`, { filtros }),
    banco.buscar<ResumoDasVagas>(`${raiz}/escalas_resumos`, { filtros }),
    lerPontoDeTodos(banco, AMBIENTE_DE_TESTE, { de: `${dia.slice(0, 7)}-01`, ate: dia }),
  ])
  const quadro = { clientes: [{ id: 'c', nome: 'Condomínio' }], postos, escalas, funcionarios }
  const aoVivo = presencaAoVivo({ ...quadro, ...ponto, turnos, vagas, hoje: dia, agora: new Date() })
  const ver = (Cartao: FunctionComponent) => {
    const { container } = render(
      noPainel({ ...quadro, clientes: [], aoVivo, hoje: dia, linhasNoBloco: 99 }, createElement(Cartao)),
    )
    const texto = container.textContent ?? ''
    cleanup()
    return texto
  }
  return {
    ...{ quadro, ponto },
    completa: ver(CartaoOperacaoCompleta).includes('Todos os postos completos'),
    incompletos: ver(CartaoPostosIncompletos),
    chegada: ver(CartaoChegadaDeHoje),
  }
}

async function conferirInicio() {
  const dia = hoje()
  const { quadro, ponto, completa, incompletos, chegada } = await lerInicio()
  const faltam = comMenosGente()
  if (completa) diasCompletos.add(dia)
  if (completa && faltam.size) contar('falsa', dia, '"Todos os postos completos", e não estavam')
  // Mistakes go both ways: a post named though fully staffed is a false accusation, and one that
  // is short but not named is a silence.
  for (const [id, nome] of Object.entries(POSTOS) as [IdDoPosto, string][]) {
    const dito = incompletos.includes(`${nome} · `)
    if (dito && !faltam.has(id)) contar('falsa', dia, `${nome} incompleto, e tinha toda a gente`)
    if (!dito && faltam.has(id)) contar('calada', dia, `${nome} com gente a menos`)
  }
  const ditoDe = (quem: string) =>
    new RegExp(`${quem} · [^—]*— (não apareceu|ainda não bateu|chegou)`).exec(chegada)?.[1]
  for (const quem of [...Object.keys(EQUIPE), 'Rosa']) {
    const dito = ditoDe(quem)
    // "chegou" is right only on a day listed in ATRASOS. The other two phrases are right only if
    // the person did not serve and nobody was called: on the 25th, even naming Davi counts as
    // wrong.
    const certo = dito === 'chegou' ? ATRASOS[`${quem} ${dia}`] : !veio(quem, dia) && !CHAMADAS[dia]
    if (dito && !certo) contar('falsa', dia, `${quem} "${dito}" tarde, ou não veio`)
  }

  const turnosDoMes = await casa.ler<Turno>('turnos')
  // Turns with this mark are handed to separarPorConfirmar, and only the absences it leaves in
  // faltas are judged below.
  const semFonte = new Set(
    turnosDoMes.flatMap(um => (um.semFonteDePresenca ? chaveDoDia(um.funcionarioId, um.data) : [])),
  )
  const dados = {
    ...{ mes: dia.slice(0, 7), hoje: dia, agora: Date.now(), ponto, config: PARAMETROS_DO_DP_PADRAO },
    ...{ escalas: porPessoa(quadro.escalas), postos: mapaPorId(quadro.postos), contratosDoCliente: new Map() },
    calendarios: calendariosDosPostos(quadro.postos, null),
  }
  const [pendencias, faltas] = [contarPendencias(dados), contarFaltas(dados)]
  for (const ficha of quadro.funcionarios) {
    // One pendency is legitimate: the open day Dora left on the 18th by not punching out. Anything
    // else, such as one over the 58-minute lunch, counts as false.
    for (const { data, tipo, oQue } of pendencias(ficha))
      if (tipo !== 'dia-aberto' || `${ficha.id} ${data}` !== SEM_SAIDA) contar('falsa', data, `${ficha.id}: ${oQue}`)
    for (const { data } of separarPorConfirmar(faltas(ficha)?.faltas ?? [], semFonte).faltas)
      if (veio(ficha.id, data)) contar('falsa', data, `${ficha.id} com falta sem justificativa`)
  }
}

async function conferirPendencias() {
  const cobrancas = await casa.ler<CobrancaDoGestor>('gestor_cobrancas')
  const turnos = mapaPorId(await casa.ler<Turno>('turnos'))
  const cobradas = new Set<string>()
  for (const { reguaId, itens, motivoEncerramento } of cobrancas)
    for (const { texto, chave = '' } of itens) {
      // The second part of the key is the turn id. An item without a key, or whose turn is not
      // found, is skipped.
      const turno = turnos.get(chave.split('/')[1] ?? '')
      if (!turno) continue
      const { funcionarioId: quem, data } = turno
      cobradas.add(`${quem} ${data}`)
      // The charge is noted before this exit, so that real absences still reach the check on
      // FALTAS. Items about another post are accepted for someone who worked.
      if (!veio(quem, data) || texto.includes('outro posto')) continue
      if (reguaId === 'operacoes.sem-comparecimento') contar('falsa', data, `${quem} cobrado como quem não veio`)
      if (motivoEncerramento === 'saiu-da-janela') contar('falsa', data, `${quem} encerrado "sem registro"`)
    }
  for (const falta of FALTAS)
    if (!cobradas.has(falta)) contar('calada', falta.split(' ')[1]!, `a falta de ${falta} não chegou às pendências`)
}

test('numa quinzena como as outras, não se acusa ninguém que trabalhou, e nenhum lugar vazio fica por dizer', async () => {
  await abrir()
  await irPara('2026-09-14', '18:00', 'vagasDeAmanha')
  for (const dia of diasSeguidos(PRIMEIRO, DIAS)) {
    // The day's services are recorded all at once; comMenosGente counts each only from its desde,
    // and irPara delivers the punches when they fall due.
    for (const [quem, dela] of Object.entries(EQUIPE))
      if (trabalha(dela, dia) && !FALTAS.includes(`${quem} ${dia}`)) servir(quem, dia, dela[0])
    await irPara(dia, '00:40')
    await conferirInicio()
    // Runs before Rosa is called, so on the 25th the rounds meet Davi's place still empty.
    await irPara(dia, '08:52', 'rodadasDoGestor')
    await chamar(dia)
    // On the 25th Rosa arrives only at 09:46, so the gatehouse is still short at this check.
    await irPara(dia, '09:31')
    await conferirInicio()
    await irPara(dia, '18:00', 'vagasDeAmanha')
    // The night shift is 91 minutes in, and punches held back for lack of signal are not there
    // yet: on the 18th Flora is at the yard with no record to show it.
    await irPara(dia, '20:31')
    await conferirInicio()
  }
  await conferirPendencias()
  expect(diasCompletos.size).toBeGreaterThan(0)
  const inicio = instanteDoDia(PRIMEIRO)
  // Whole weeks since the first day: the 21st is 6 days on and gives 0, the 22nd gives 1.
  const porSemana = agruparPor([...ditas.values()], ({ dia }) =>
    Math.floor((instanteDoDia(dia) - inicio) / (7 * 24 * 60 * MINUTO)),
  )
  const linhas = [0, 1].map(semana => {
    const [falsas, caladas] = ['falsa', 'calada'].map(
      qual => (porSemana.get(semana) ?? []).filter(({ especie }) => especie === qual).length,
    )
    return `${semana + 1}ª semana: ${falsas} acusações falsas, ${caladas} lugares vazios ou faltas por dizer`
  })
  // Printed before the last assertion, so the summary shows even when that one fails.
  console.info(linhas.join('\n'))
  expect([...ditas.values()].map(({ dia, especie, texto }) => `${dia} ${especie}: ${texto}`).sort()).toEqual([])
})
