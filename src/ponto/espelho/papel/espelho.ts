/*
 * Builds the printable monthly time sheet of one person as HTML. `montarEspelho` turns the
 * parameters into days once, and those days feed both the table and the footnote, so the two
 * agree. Month totals come ready from `freq` and are not summed again from the rows. The body is a
 * plain join of blocks in reading order: identification, schedule changes, days, summary or
 * notice, debt explanation, signatures. Whether the month could be assessed decides between the
 * summary and the notice, and also whether expected hours are printed.
 */
import { type Dia, diaDaSemana, type Mes, montarDia, ultimoDiaDoMes } from '@/data/calendario/dias'
import { agoraEmMs, horaDoInstante } from '@/data/calendario/fuso'
import type { SituacaoDoDia } from '@/data/calendario/situacaoDoDia'
import { DIAS_CURTOS, dataHoraBr, diaBr, diaEMes, duracaoEmHoras, mesBr } from '@/data/calendario/textos'
import {
  assinaturasDoPapel,
  type ColunaDoPapel,
  lugaresDeAssinatura,
  notaDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import { instanteDaBatida } from '@/escalas/batidas/turnosDeBatidas'
import { jornadaComHorario } from '@/escalas/jornada/jornadaParaFrequencia'
import { mudancasDeEscalaNoMes } from '@/escalas/jornada/trocaDeEscala'
import { emOutroDia, explicacaoDoDebito, ROTULOS_PARA_A_PESSOA, rotuloDoDia } from '../../frequencia/textos'
import type { Batida } from '../../tipos'
import {
  type DiaDoEspelho,
  diasDoEspelho,
  faltaDoTurno,
  HORARIOS_DO_TURNO,
  presencaSemBatida,
  type TurnoDoEspelho,
} from '../diasDoEspelho'
import type { ParametrosDoEspelho } from './parametros'
import { ESTILO_DO_RESUMO, resumoDoEspelho } from './resumo'

/** Um dia normal, ou que não se julga, não leva observação. */
const OBSERVACOES: Readonly<Record<SituacaoDoDia, string>> = {
  ...ROTULOS_PARA_A_PESSOA,
  presente: '',
  externo: '',
  neutro: '',
}

/**
 * Other code counts on these seven columns: a day without shifts spans the four time cells, and
 * the total row spans five, the day plus those four. The fixed widths add up to 75%, which leaves
 * the rest to the last column.
 */
const COLUNAS: readonly ColunaDoPapel[] = [
  { cabecalho: 'Dia', largura: '12%' },
  ...['Entrada', 'Saída almoço', 'Retorno', 'Saída'].map(cabecalho => ({ cabecalho, largura: '13%' })),
  { cabecalho: 'Trabalhado', alinhamento: 'direita', largura: '11%' },
  { cabecalho: 'Ocorrência' },
]

const ESTILO = `${ESTILO_DO_RESUMO}
.leve{color:#64748b}
.dias td{padding-top:.2mm;padding-bottom:.2mm}
.quem{display:grid;grid-template-columns:2fr 1fr 1fr;gap:1mm 4mm;margin:0 0 var(--vao)}
.quem span{display:block;color:#64748b;font-size:6.5pt}`

/**
 * The same constant marks the time in the table and opens the footnote, so a change here keeps
 * both in step.
 */
const DIGITADA = '*'
const O_QUE_E_DIGITADA = `${DIGITADA} Incluída à mão, e não pelo relógio.`

/**
 * A missing punch leaves the cell blank. The small text appears when `emOutroDia` has something to
 * say about the instant, as on a night shift that ends after midnight of the row's day.
 */
function horaDaBatidaNoEspelho(instante: number | undefined, dia: Dia, digitada = false): string {
  if (instante === undefined) return ''
  const outroDia = emOutroDia(instante, dia)
  return (
    horaDoInstante(instante) + (digitada ? DIGITADA : '') + (outroDia && ` <small class="leve">${outroDia}</small>`)
  )
}

/**
 * A day with no entry in the map arrives as undefined and becomes an empty list, hence an empty
 * text that the caller filters out. Two punches at 08:00 and 08:05 give "desconsideradas: 08:00,
 * 08:05".
 */
function textoDasDesconsideradas(batidas: readonly Batida[] = [], dia: Dia): string {
  const horas = batidas.map(batida => horaDaBatidaNoEspelho(instanteDaBatida(batida), dia))
  return horas.length ? `desconsiderada${horas.length > 1 ? 's' : ''}: ${horas.join(', ')}` : ''
}

function identificacao({ funcionario, jornada, postoNome }: ParametrosDoEspelho, mes: Mes): string {
  // The schedule is taken as of the last day of the month, so after a mid-month change the heading
  // shows the later one.
  const { tipoJornada, horaEntrada, horaSaida } = jornadaComHorario(jornada, ultimoDiaDoMes(mes))
  const { nome, cpf, pis, cargo, matricula, admissao } = funcionario
  // Both ends are needed; with one missing the value is falsy and prints as a dash instead of half
  // a range.
  const horario = horaEntrada && horaSaida && `${horaEntrada}–${horaSaida}`
  const campos = {
    Colaborador: nome,
    CPF: cpf,
    PIS: pis,
    Cargo: cargo,
    Matrícula: matricula,
    Admissão: diaBr(admissao),
    Posto: postoNome,
    Escala: tipoJornada,
    Horário: horario,
  }
  const celulas = Object.entries(campos).map(
    ([rotulo, valor]) => `<div><span>${rotulo}</span><b>${escaparHtml(valor || '—')}</b></div>`,
  )
  return `<div class="quem">${celulas.join('')}</div>`
}

function linhasDoDia({ dp, turnos }: DiaDoEspelho, parametros: ParametrosDoEspelho): string[] {
  const { data, feriado, trabalhadoMin } = dp
  // One day may take several rows, one per shift. Date, worked hours and the notes about the whole
  // day go on the first row alone, while `falta` belongs to its shift and prints on whichever row
  // that is.
  const linha = (horarios: string, primeira: boolean, falta = '') => {
    const dia = primeira ? `${diaEMes(data)} <span class="leve">${DIAS_CURTOS[diaDaSemana(data)]}</span>` : ''
    // Zero minutes are printed when the day has shifts, since someone did punch. With neither
    // minutes nor shifts the cell stays blank.
    const horas = primeira && (trabalhadoMin || turnos.length) ? duracaoEmHoras(trabalhadoMin) : ''
    const doDia = [
      rotuloDoDia(dp, OBSERVACOES),
      feriado && 'Feriado',
      textoDasDesconsideradas(parametros.desconsideradas?.get(data), data),
    ]
    const ocorrencia = [...(primeira ? doDia : []), falta].filter(Boolean).join(' · ')
    return `<tr><td>${dia}</td>${horarios}<td class="dir">${horas}</td><td>${ocorrencia}</td></tr>`
  }
  // The order of `HORARIOS_DO_TURNO` decides which heading each time falls under, so it has to
  // follow the four time columns of `COLUNAS`.
  const horariosDe = (turno: TurnoDoEspelho) =>
    HORARIOS_DO_TURNO.map(
      qual => `<td>${horaDaBatidaNoEspelho(turno[qual], data, turno.digitados.has(qual))}</td>`,
    ).join('')
  // A day without shifts still takes a row, so it keeps its place in the month and can show its
  // occurrence.
  if (!turnos.length) return [linha(`<td colspan="4" class="leve">${escaparHtml(presencaSemBatida(dp))}</td>`, true)]
  return turnos.map((turno, i) => linha(horariosDe(turno), i === 0, faltaDoTurno(turno, parametros)))
}

function tabelaDosDias(dias: readonly DiaDoEspelho[], parametros: ParametrosDoEspelho): string {
  const { apuravel, horasTrabalhadasMin, cargaEsperadaMin } = parametros.freq
  const linhas = dias.flatMap(dia => linhasDoDia(dia, parametros))
  // Expected hours are left out when the month was not assessed, though the worked total is still
  // shown.
  const previsto = apuravel ? `de ${duracaoEmHoras(cargaEsperadaMin)} previstas` : ''
  const total = `<tr><td colspan="5">Total do mês</td><td class="dir">${duracaoEmHoras(horasTrabalhadasMin)}</td><td>${previsto}</td></tr>`
  return secaoDoPapel('', `<div class="dias">${tabelaDoPapel(COLUNAS, linhas, total)}</div>`)
}

function assinaturas({
  funcionario,
  empresa,
  paraAssinaturaEletronica,
  assinaturaDaEmpresa,
}: ParametrosDoEspelho): string {
  // On paper both parties get a blank to sign. For electronic signature the lines carry markers
  // instead, and the company's line exists only if its signatory was given.
  if (!paraAssinaturaEletronica)
    return assinaturasDoPapel([
      { nome: funcionario.nome, dicaVazio: 'Colaborador — assinatura e data', respondeNoPortal: true },
      { nome: empresa?.nome || 'Empregador', dicaVazio: 'Pela empresa — assinatura, nome e cargo' },
    ])
  const daEmpresa = assinaturaDaEmpresa && {
    marca: 'assinatura_2',
    nome: `Pela empresa: ${assinaturaDaEmpresa.nome}`,
    dica: assinaturaDaEmpresa.cargo,
  }
  return lugaresDeAssinatura([
    { marca: 'assinatura_1', nome: funcionario.nome, dica: 'Colaborador' },
    ...(daEmpresa ? [daEmpresa] : []),
  ])
}

/** No rodapé, que não conta como conteúdo: publicado outra vez sem mudar o ponto, o papel não pede outra resposta. */
function notasDoPe(dias: readonly DiaDoEspelho[], emitidoEm: unknown): string {
  const temDigitada = dias.some(({ turnos }) => turnos.some(({ digitados }) => digitados.size))
  return `${temDigitada ? `${O_QUE_E_DIGITADA} ` : ''}Emitido em ${dataHoraBr(emitidoEm)}.`
}

export function montarEspelho(parametros: ParametrosDoEspelho): string {
  const { funcionario, escala, empresa, ano, freq, emitidoEm = agoraEmMs() } = parametros
  const dias = diasDoEspelho(parametros)
  // The month number gains its leading zero through a full date: 2026 and 3 become "2026-03-01",
  // cut to "2026-03".
  const mes = montarDia(ano, parametros.mes, 1).slice(0, 7)
  const competencia = mesBr(mes)
  const mudancas = mudancasDeEscalaNoMes(escala ?? {}, mes).join(' ')
  const debito = explicacaoDoDebito(freq, 'colaborador')
  // An empty `mudancas` stays an empty string and vanishes in the join, so no empty note box is
  // left on the page.
  return montarPapel({
    relatorio: 'espelho-ponto',
    marca: { empresa: empresa?.nome ?? '', sublinha: empresa?.cnpj && `CNPJ ${empresa.cnpj}` },
    titulo: 'Espelho de ponto',
    identificacao: competencia,
    tituloJanela: `Espelho de ponto ${competencia} — ${funcionario.nome}`,
    densidade: 'compacta',
    estiloExtra: ESTILO,
    emitidoEm,
    corpo: [
      identificacao(parametros, mes),
      mudancas && notaDoPapel(escaparHtml(mudancas)),
      tabelaDosDias(dias, parametros),
      // Sem apuração, as faltas e o saldo seriam zeros que ninguém contou.
      freq.apuravel
        ? resumoDoEspelho(freq)
        : notaDoPapel(`Mês sem apuração. ${escaparHtml(freq.motivoNaoApuravel)}`, 'atencao'),
      debito && notaDoPapel(escaparHtml(debito), 'atencao'),
      assinaturas(parametros),
    ].join(''),
    rodape: notasDoPe(dias, emitidoEm),
  })
}
