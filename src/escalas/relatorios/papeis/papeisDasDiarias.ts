/*
 * Produces the two monthly papers about diárias: one for a posto, as a paged grid of prestadores
 * by day, and one for a single prestador, as a calendar. Both read the diárias from dados, colour
 * days through classeDasDiarias and finish in papelDaEscala with the stylesheet their layout
 * needs. They return null when the posto or the person cannot be identified, but a month without
 * diárias still gives a paper that says so. Accepted and pending diárias are told apart
 * throughout, in colours, counts and text.
 */
import { type Dia, diaDaSemana } from '@/data/calendario/dias'
import { DIAS_DA_SEMANA, diaEMes } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { destaquesDoPapel } from '@/data/papel/blocos'
import { compararTexto, pluralizar } from '@/data/texto/basico'
import { horasDoTurno } from '../../agenda/turno'
import { minutosDoHorario } from '../../jornada/escala'
import { type DadosDosPapeisDaEscala, peloId } from '../dadosDosPapeis'
import {
  type DiariaDoPrestador,
  diariasDaPessoa,
  type PrestadorDoPosto,
  prestadoresDoPosto,
  quemEOPrestador,
} from '../diarias'
import { diasDoPeriodo } from '../diasDaPessoa'
import { CABECALHO_DA_SEMANA, diaDoCalendario, estiloDoCalendario, gradeDoCalendario } from './calendario'
import {
  caixaDoPeriodo,
  caixaDoPosto,
  clienteDoPosto,
  emFolhas,
  fraseDosPostos,
  legenda,
  mesDoPapel,
  observacoes,
  papelDaEscala,
  paragrafo,
  paragrafoFraco,
} from './folha'
import { ESTILO_DA_GRADE, gradeDoQuadro, type LinhaDaGrade } from './grade'

const LINHAS_POR_FOLHA = 10
const FECHO = 'Cada diária é combinada à parte, e o prestador pode aceitá-la ou recusá-la.'
const ATE_AGORA = 'Este papel mostra as diárias registradas no sistema até o momento em que foi gerado.'

/**
 * The empty case must be tested first, because every is true on an empty list and would paint free
 * days as accepted. One pending diária is enough to mark the whole day: one accepted and one not
 * gives 'l-dia-p'.
 */
const classeDasDiarias = (diarias: readonly DiariaDoPrestador[]): string =>
  !diarias.length ? '' : diarias.every(({ aceita }) => aceita) ? 'l-dia' : 'l-dia-p'

/**
 * The accepted label is a parameter because the cells differ: the grid prints the arrival hour and
 * the calendar the full schedule.
 */
const legendaDasDiarias = (aceita: string): string =>
  legenda([
    { classe: 'l-dia', texto: aceita },
    { classe: 'l-dia-p', texto: 'Diária oferecida, a confirmar' },
  ])

/**
 * Returns the explanation only if some diária crosses midnight, and an empty string otherwise,
 * which observacoes discards.
 */
function notaDaMeiaNoite(diarias: readonly DiariaDoPrestador[]): string {
  const vira = diarias.some(({ horario }) => {
    // Relies on horasDoTurno listing the entry before the exit. A missing or unreadable time ends
    // up as null and does not count.
    const [entrada = null, saida = null] = Object.values(horasDoTurno(horario)).map(minutosDoHorario)
    // For 19:00–07:30 the minutes are 1140 and 450, and 450 <= 1140 means it ends the next day;
    // equal times count too. An entry at 00:00 is a valid 0, hence the comparison with null, while
    // an exit at 00:00 is left out because the shift stops at midnight without passing it.
    return entrada !== null && !!saida && saida <= entrada
  })
  return vira ? paragrafo('A diária que passa da meia-noite começa no dia marcado e termina no dia seguinte.') : ''
}

/** "19:00–07:30" fica "19–7h30". */
const abreviado = (horario: string): string =>
  horario.replace(/0?(\d{1,2}):(\d{2})/g, (_, hora, minutos) => (minutos === '00' ? hora : `${hora}h${minutos}`))

/**
 * Expects a prestador with at least one diária, since the first schedule is read without a check.
 * The Set also holds a blank for a missing schedule, so one diária with hours and one without
 * already print 'varia'. If a day has several diárias, the cell shows the first one's arrival
 * hour, or 'D' when it has none, but the colour considers them all and the total counts each.
 */
function linhaDoPrestador({ nome, funcao, diarias }: PrestadorDoPosto, dias: readonly Dia[]): LinhaDaGrade {
  const horarios = [...new Set(diarias.map(({ horario }) => horario ?? ''))]
  const doDia = dias.map(dia => diarias.filter(({ dataISO }) => dataISO === dia))
  return {
    nome,
    apoio: funcao,
    horario: horarios.length > 1 ? 'varia' : abreviado(horarios[0]!),
    celulas: doDia.map(([diaria]) => (diaria ? abreviado(horasDoTurno(diaria.horario).entrada) || 'D' : '')),
    classes: doDia.map(classeDasDiarias),
    totais: [diarias.length],
  }
}

function listaPorDia(prestadores: readonly PrestadorDoPosto[]): string {
  const todas = prestadores.flatMap(({ nome, diarias }) => diarias.map(diaria => ({ ...diaria, nome })))
  // Grouping follows the order of prestadores, so days must be sorted afterwards; the ISO date
  // used as key sorts correctly as text.
  const dias = [...agruparPor(todas, ({ dataISO }) => dataISO)]
    .sort(([a], [b]) => compararTexto(a, b))
    .map(([dia, diarias]) => {
      const quem = diarias.map(({ nome, horario, aceita }) =>
        [nome, horario, !aceita && '(a confirmar)'].filter(Boolean).join(' '),
      )
      // paragrafo prints the bold date first, and the leading space separates it from the names.
      return paragrafo(` ${quem.join('; ')}`, `${diaEMes(dia)} ${DIAS_DA_SEMANA[diaDaSemana(dia)]}`)
    })
  return `<div style="columns:3">${dias.join('')}</div>`
}

export function papelDiariasDoPosto(dados: DadosDosPapeisDaEscala, postoId: string): string | null {
  const posto = peloId(dados.postos, postoId)
  if (!posto) return null
  const dias = diasDoPeriodo(dados)
  const prestadores = prestadoresDoPosto(dados, postoId)
  // Flattened across all prestadores, so the counts in the highlights cover the whole month and
  // repeat unchanged on each sheet.
  const diarias = prestadores.flatMap(prestador => prestador.diarias)
  const aceitas = diarias.filter(({ aceita }) => aceita).length
  const grade = (daFolha: readonly PrestadorDoPosto[]) =>
    gradeDoQuadro(
      dias,
      daFolha.map(prestador => linhaDoPrestador(prestador, dias)),
      true,
      { pessoa: 'Prestador de serviço', totais: [{ titulo: 'Diárias', dica: 'Diárias no mês', largura: '5.5%' }] },
    ) + legendaDasDiarias('Diária aceita (o número é a hora de chegada)')
  const ninguem = paragrafo(
    '',
    `Nenhuma diária de prestador de serviço neste posto em ${mesDoPapel(dados).toLowerCase()}.`,
  )
  const notas = observacoes(
    paragrafo(fraseDosPostos(dados, [posto])),
    notaDaMeiaNoite(diarias),
    listaPorDia(prestadores),
    paragrafo(FECHO),
    paragrafoFraco(`${ATE_AGORA} O que foi combinado depois disso não aparece aqui.`),
  )
  // With 23 prestadores this gives sheets of 10, 10 and 3, and the notes go only on the third.
  // With none, emFolhas still returns one empty sheet, which carries the "ninguem" message and the
  // notes, being first and last at once.
  const paginas = emFolhas(prestadores, LINHAS_POR_FOLHA).map((daFolha, i, { length: folhas }) =>
    [
      destaquesDoPapel([
        caixaDoPosto(dados, posto),
        { rotulo: 'Prestadores de serviço', valor: `${prestadores.length}` },
        {
          rotulo: 'Diárias no mês',
          valor: `${diarias.length}`,
          apoio: `${aceitas} aceita(s) · ${diarias.length - aceitas} a confirmar`,
        },
        { rotulo: 'Página', valor: `${i + 1} de ${folhas}`, apoio: `${dias.length} dias` },
      ]),
      daFolha.length ? grade(daFolha) : ninguem,
      i === folhas - 1 ? notas : '',
    ].join(''),
  )
  return papelDaEscala(dados, {
    relatorio: 'escala-diarias-posto',
    titulo: 'Diárias do posto',
    paginas,
    estiloExtra: ESTILO_DA_GRADE,
  })
}

/** O de mais diárias primeiro. */
const postosDasDiarias = (dados: DadosDosPapeisDaEscala, diarias: readonly DiariaDoPrestador[]) =>
  [...agruparPor(diarias, ({ postoId }) => postoId)]
    .map(([id, { length: vezes }]) => ({ id, vezes, posto: peloId(dados.postos, id) }))
    .map(item => ({ ...item, nome: item.posto?.nome || 'outro posto' }))
    .sort((a, b) => b.vezes - a.vezes || compararTexto(a.nome, b.nome))

export function papelDiariasDoPrestador(dados: DadosDosPapeisDaEscala, funcionarioId: string): string | null {
  const { nome, funcao } = quemEOPrestador(dados, funcionarioId)
  // A missing employee record alone does not stop the paper: it is enough that quemEOPrestador
  // finds a name. A record without a name also passes and gets the generic label below.
  if (!nome && !peloId(dados.funcionarios, funcionarioId)) return null
  const diarias = diariasDaPessoa(dados, funcionarioId)
  const aceitas = diarias.filter(({ aceita }) => aceita).length
  const postos = postosDasDiarias(dados, diarias)
  // The list comes sorted by number of diárias, with ties broken by name, so the first is the main
  // posto. With 8 diárias at one and 3 at another, the first is the headline and the second
  // becomes "+ 1 outro posto".
  const [principal, ...outros] = postos
  const { html, semanas } = gradeDoCalendario(dados.deISO, dados.ateISO, dia => {
    const doDia = diarias.filter(({ dataISO }) => dataISO === dia)
    // Only postos in outros are named in the day cell, so a diária without a posto name belongs to
    // the main one. An empty apoio prints nothing.
    const anotacoes = doDia.map(({ horario, postoId, aceita }) => ({
      texto: horario || 'Diária',
      apoio: [peloId(outros, postoId)?.nome, !aceita && 'a confirmar'].filter(Boolean).join(' · '),
    }))
    return diaDoCalendario(dia, classeDasDiarias(doDia), anotacoes)
  })
  const onde = principal
    ? fraseDosPostos(
        dados,
        postos.map(({ posto }) => posto),
      )
    : `Nenhuma diária em ${mesDoPapel(dados).toLowerCase()}.`
  const corpo = [
    destaquesDoPapel([
      { rotulo: 'Prestador de serviço', valor: nome || 'Prestador de serviço', apoio: funcao },
      {
        rotulo: 'Posto',
        valor: principal?.nome ?? '—',
        apoio: outros.length
          ? `+ ${pluralizar(outros.length, 'outro posto', 'outros postos')} (no dia)`
          : clienteDoPosto(dados, principal?.posto),
      },
      caixaDoPeriodo(dados),
      { rotulo: 'Diárias', valor: `${diarias.length}`, apoio: 'no mês' },
      { rotulo: 'Aceitas', valor: `${aceitas}`, apoio: `${diarias.length - aceitas} a confirmar` },
    ]),
    CABECALHO_DA_SEMANA,
    html,
    legendaDasDiarias('Diária aceita (horário)'),
    observacoes(
      '<h2>Observações</h2>',
      paragrafo(onde),
      notaDaMeiaNoite(diarias),
      paragrafo(ATE_AGORA),
      paragrafo(FECHO),
    ),
  ]
  // semanas comes from the same grid as html, so a month spread over six weeks gets six rows and
  // the taller minimum height.
  return papelDaEscala(dados, {
    relatorio: 'escala-diarias-prestador',
    titulo: 'Diárias do mês',
    corpo: corpo.join(''),
    estiloExtra: estiloDoCalendario(semanas),
  })
}
